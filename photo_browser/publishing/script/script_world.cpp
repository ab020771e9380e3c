/*
 * Connects scripts with files, dialogs and limits. Paths are settled with the workshop before use,
 * so that background work on a file is finished first. File dialogs and questions share one
 * counter, and exceeding a limit ends the script by throwing ScriptStop.
 */
#include "photo_browser/publishing/script/script_world.h"

#include <algorithm>
#include <cerrno>

#include "KPX5Res_galleries_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/publishing/script/geometry.h"
#include "photo_browser/publishing/script/global_functions.h"
#include "photo_browser/publishing/script/script_app.h"
#include "photo_browser/publishing/script/script_image.h"
#include "photo_browser/publishing/script/strings.h"
#include "photo_browser/publishing/script/text_template.h"
#include "platform/base/path.h"
#include "platform/shell/failure_reason.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"

namespace {
constexpr int mostQuestions = 1000;
constexpr size_t longestPath = 4096;
} // namespace

std::string ScriptWorld::file(const std::string& path, FileUse use) {
    const std::string found = files.native(path, use);
    if (!found.empty()) workshop.settleFile(found);
    return found;
}

std::string ScriptWorld::chosenFile(const std::string& path, int flags, FileUse use, const std::string& filter,
                                    const std::string& extension) {
    if (!(flags & DLG_SHOW_DIALOG)) return file(path, use);
    // Counted before comparing: the thousandth question is still shown, the next one ends the
    // script.
    if (++questions > mostQuestions) throw ScriptStop{"too many questions"};
    const std::string chosen =
        dialogs.chooseFile({toNativePath(path.substr(0, longestPath)), filter, extension, use == FileUse::write});
    if (!chosen.empty())
        workshop.settleFile(chosen);
    else if (questions > 1) // the script may ask in a loop, so let the user end it
        ask(GetAppText(KPX5Res_ids::FileForTemplate), "", MB_OK);
    return chosen;
}

int ScriptWorld::ask(const std::string& text, const std::string& caption, UINT type) {
    if (++questions > mostQuestions) throw ScriptStop{"too many questions"};
    // From the second question on, the user is also offered to end the script.
    const int answer = dialogs.ask(text, caption, questions > 1 ? type | offersEnd : type);
    pulse(); // throws if the user has ended the script
    return answer;
}

void ScriptWorld::checkLimits() {
    constexpr auto often = std::chrono::milliseconds(20);
    const auto now = std::chrono::steady_clock::now();
    // Makes frequent calls cheap: pulse runs at most once in 20 milliseconds.
    if (now < checked + often) return;
    checked = now;
    pulse();
}

bool ScriptWorld::isWritten(const std::string& file, const Result<void>& written) {
    // Errors that a script can cause with wrong names.
    constexpr int ofNames[] = {EEXIST, ENOENT, ENOTDIR, EISDIR, EINVAL};
    // Errors in the list just make the result false, which the script can handle. Others are also
    // reported to the workshop with their reason.
    if (!written && std::ranges::find(ofNames, written.error().code) == std::end(ofNames))
        workshop.fail(formatText(GetAppText(KPX5Res_ids::GalleryFileRefused),
                                 {path::fileName(file), FailureReason(written.error())}));
    return bool(written);
}

// Scripts often drop pictures without closing them. The engine doesn't know how large these are, so garbage is
// collected here when they need too much memory.
void ScriptWorld::hold(size_t before, size_t now) {
    // If now is smaller, the unsigned difference wraps around, and adding it still lowers the sum
    // correctly.
    heldBytes += now - before;
    if (now <= before || heldBytes <= mostHeldBytes) return;
    // Collected pictures lower heldBytes in their destructors, so the limit is checked again
    // afterwards.
    engine->collect();
    if (heldBytes > mostHeldBytes) throw ScriptStop{"too many pictures at once"};
}

// For callers that need an answer instead of an exception.
bool ScriptWorld::mayGoOn() {
    try {
        checkLimits();
        return true;
    } catch (const ScriptStop&) {
        return false;
    }
}

std::vector<ScriptClass> scriptClasses(ScriptWorld& world) {
    return {globalClass(world), appClass(world), stringsClass(),    pointClass(),
            rectClass(),        fontClass(),     imageClass(world), templateClass(world)};
}
