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
#include "platform/windows/format_text.h"

namespace {
constexpr int mostQuestions = 1000; // a script that goes on asking can't be left otherwise
constexpr size_t mostHeldBytes = size_t(2) << 30;
} // namespace

std::string ScriptWorld::file(const std::string& path, FileUse use) {
    const std::string found = files.native(path, use);
    if (!found.empty()) workshop.settleFile(found);
    return found;
}

std::string ScriptWorld::chosenFile(const std::string& path, int flags, FileUse use, const std::string& filter,
                                    const std::string& extension) {
    if (!(flags & DLG_SHOW_DIALOG)) return file(path, use);
    if (++questions > mostQuestions) throw ScriptStop{"too many questions"};
    const std::string chosen = dialogs.chooseFile({toNativePath(path), filter, extension, use == FileUse::write});
    if (!chosen.empty()) workshop.settleFile(chosen);
    return chosen;
}

int ScriptWorld::ask(const std::string& text, const std::string& caption, UINT type) {
    if (++questions > mostQuestions) throw ScriptStop{"too many questions"};
    return dialogs.ask(text, caption, type);
}

bool ScriptWorld::isWritten(const std::string& file, const Result<void>& written) {
    constexpr int ofNames[] = {EEXIST, ENOENT, ENOTDIR, EISDIR, EINVAL}; // what a script may try
    if (!written && std::ranges::find(ofNames, written.error().code) == std::end(ofNames))
        workshop.fail(formatText(GetAppText(KPX5Res_ids::GalleryFileRefused),
                                 {path::fileName(file), FailureReason(written.error())}));
    return bool(written);
}

// Scripts forget pictures instead of closing them, and the engine doesn't see how much they take.
void ScriptWorld::hold(size_t before, size_t now) {
    heldBytes += now - before;
    if (now <= before || heldBytes <= mostHeldBytes) return;
    engine->collect();
    if (heldBytes > mostHeldBytes) throw ScriptStop{"too many pictures at once"};
}

std::vector<ScriptClass> scriptClasses(ScriptWorld& world) {
    return {globalClass(world), appClass(world), stringsClass(),    pointClass(),
            rectClass(),        fontClass(),     imageClass(world), templateClass(world)};
}
