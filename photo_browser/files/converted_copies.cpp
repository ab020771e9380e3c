/*
 * Maps originals to their latest copies and asks once for a whole list which are meant. Entries
 * are added after a conversion and follow files that are moved. They are kept in memory only, and
 * a copy that has vanished is noticed when it is looked up.
 */
#include "photo_browser/files/converted_copies.h"

#include <algorithm>
#include <map>

#include "KPX5Res_hand_over_ids.h"
#include "KPX5Res_program_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "platform/base/file.h"
#include "platform/base/file_stamp.h"
#include "platform/shell/volumes.h"
#include "platform/windows/dialogs/dialog.h"

namespace ids = KPX5Res_ids;

namespace {
struct Copy {
    std::string path;
    FileStamp madeOf; // the original's state
};
std::map<std::string, Copy> copies; // by their originals
} // namespace

void RememberCopy(const std::string& original, const std::string& copy) {
    // Replaces an earlier copy of the same original. If the original's state can't be read, an
    // empty stamp is kept.
    copies[original] = {copy, FileStamp::of(original).value_or(FileStamp())};
}

void FollowInCopies(const MovedFiles& moved) {
    std::map<std::string, Copy> followed;
    // Keys can't be changed in place, so a new map is built. Either side may have moved without
    // the other.
    for (const auto& [original, copy] : copies)
        followed[moved.find(original).value_or(original)] = {moved.find(copy.path).value_or(copy.path), copy.madeOf};
    copies = std::move(followed);
}

std::vector<std::string> CopiesOrOriginals(HWND owner, const std::vector<std::string>& files,
                                           const std::vector<std::string>& targets) {
    const std::vector<std::string> silent = silentMounts(); // any access to these would block the window
    const auto isSilent = [&](const std::string& file) { return !silent.empty() && leadsBelowAny(file, silent); };
    std::vector<std::string> withCopies = files;
    UINT question = ids::CopiesOrOriginalsText;
    for (size_t i = 0; i < files.size(); ++i) {
        // Looked up by what a link leads to, but replaced at the same index in `files`, so both
        // lists must match in length and order.
        const auto found = copies.find(targets[i]);
        if (found == copies.end() || isSilent(targets[i])) continue;
        const auto& [original, copy] = *found;
        // The disk is checked first, since fileExists() would access it.
        if (isSilent(copy.path) || !fileExists(copy.path)) continue;
        if (std::ranges::find(targets, copy.path) != targets.end()) return files; // both were selected
        const auto now = FileStamp::of(original);
        // A single outdated copy changes the question for the whole list.
        if (now && !now->mayBeMovedFrom(copy.madeOf)) question = ids::CopiesAreOlder;
        withCopies[i] = copy.path;
    }
    if (withCopies == files) return files;
    const ModalScope modal(owner);
    const int answer =
        ShowMessage(owner, GetAppText(question), GetAppText(ids::ProgramName), MessageSign::Question,
                    {{IDYES, GetAppText(ids::SendCopies)}, {IDNO, GetAppText(ids::SendOriginals)}}, IDYES, IDCANCEL);
    return answer == IDYES ? withCopies : answer == IDNO ? files : std::vector<std::string>();
}
