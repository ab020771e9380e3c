#include "photo_browser/files/converted_copies.h"

#include <algorithm>
#include <map>

#include "KPX5Res_hand_over_ids.h"
#include "KPX5Res_program_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "platform/base/file.h"
#include "platform/windows/dialogs/dialog.h"

namespace ids = KPX5Res_ids;

namespace {
std::map<std::string, std::string> copies; // by their originals
}

void RememberCopy(const std::string& original, const std::string& copy) { copies[original] = copy; }

void FollowInCopies(const MovedFiles& moved) {
    std::map<std::string, std::string> followed;
    for (const auto& [original, copy] : copies)
        followed[moved.find(original).value_or(original)] = moved.find(copy).value_or(copy);
    copies = std::move(followed);
}

std::vector<std::string> CopiesOrOriginals(HWND owner, const std::vector<std::string>& files) {
    std::vector<std::string> withCopies = files;
    for (std::string& file : withCopies) {
        const auto copy = copies.find(file);
        if (copy == copies.end() || !fileExists(copy->second)) continue;
        if (std::ranges::find(files, copy->second) != files.end()) return files; // both were selected
        file = copy->second;
    }
    if (withCopies == files) return files;
    const ModalScope modal(owner);
    const int answer =
        ShowMessage(owner, GetAppText(ids::CopiesOrOriginalsText), GetAppText(ids::ProgramName), MessageSign::Question,
                    {{IDYES, GetAppText(ids::SendCopies)}, {IDNO, GetAppText(ids::SendOriginals)}}, IDYES, IDCANCEL);
    return answer == IDYES ? withCopies : answer == IDNO ? files : std::vector<std::string>();
}
