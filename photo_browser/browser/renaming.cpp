#include "photo_browser/browser/renaming.h"

#include <algorithm>
#include <cctype>
#include <set>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_files_ids.h"
#include "browser_core/shell_commands.h"
#include "browser_core/utilities.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/desktop_dialogs.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/files/side_files.h"
#include "platform/base/edited_names.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/associations.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/file_operation.h"
#include "platform/shell/same_item.h"
#include "platform/windows/format_text.h"

// Checks the cases in which the browser core fails without a message. Other errors are reported by the desktop.
static std::string reasonAgainst(const std::string& path, const std::string& name) {
    if (name.find('/') != name.npos) return GetAppText(KPX5Res_ids::NameHasSlash);
    const std::string target = path::join(path::parent(path), name);
    if (target == path || !fileInfo(target) || isOtherSpelling(path, target)) return {};
    return formatText(GetAppText(KPX5Res_ids::NameIsTaken), {name});
}

// Names that begin with a dot are hidden in the browser and in most other programs, so the user is asked.
static bool wantsToHide(HWND owner, const std::string& path, const std::string& name) {
    const std::string before = path::fileName(path);
    if (!name.starts_with('.') || before.starts_with('.')) return true;
    const std::string question = formatText(GetAppText(KPX5Res_ids::HideByName), {displayText(before), name});
    return AppMessageBox(owner, question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

// Once the user has agreed, there are no further questions in that folder.
static bool mayLeaveRawFiles(HWND owner, const std::string& path, const std::string& name) {
    static std::set<std::string> agreed; // folders
    const std::string folder = path::parent(path);
    const bool isSameShot = lowerText(path::baseName(path)) == lowerText(path::baseName(name));
    if (isSameShot || !IsPictureOrFilm(path) || agreed.contains(folder)) return true;
    const std::vector<std::string> staying = RawFilesBeside({path});
    if (!MayLeaveCameraFiles(owner, staying)) return false;
    if (!staying.empty()) agreed.insert(folder);
    return true;
}

static bool mayBecome(HWND owner, const std::string& path, const std::string& name) {
    const std::string reason = reasonAgainst(path, name);
    if (!reason.empty()) AppMessageBox(owner, reason);
    return reason.empty() && wantsToHide(owner, path, name) && mayLeaveRawFiles(owner, path, name);
}

// Whether the name ends like a file of some type. Shorter endings and numbers are rather parts of a name: "Walk 1.5".
static bool hasTypedEnding(const std::string& name) {
    constexpr int fewestLetters = 3;
    const std::string ending = path::extension(name);
    const auto letters = std::ranges::count_if(ending, [](unsigned char c) { return std::isalpha(c); });
    return letters >= fewestLetters && !typeOfExtension(ending).empty();
}

// Without its ending, hardly any program would still open a photograph.
static std::string nameFor(const std::string& path, const std::string& text) {
    const std::string name = editedName(path::fileName(path), text);
    const bool losesEnding = IsPictureOrFilm(path) && !IsPictureOrFilm(name) && !hasTypedEnding(name);
    return losesEnding ? name + path::extension(path) : name;
}

std::optional<MovedFile> RenameItem(KpxContext core, HWND owner, KpxFolder folder, KpxItem item,
                                    const std::string& text) {
    KpxItemInfo info;
    if (trimText(text).empty() || !KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) return std::nullopt;
    const std::string path = info.path; // a copy, since the item may change while mayBecome() asks
    const std::string name =
        info.kind == KpxItemInfo::file ? nameFor(path, text) : editedName(path::fileName(path), text);
    if (!mayBecome(owner, path, name)) return std::nullopt;
    const MovedFile renamed{path, path::join(path::parent(path), name)};
    const DesktopDialogs dialogs(core, owner);
    return KpxFolderRenameItem(core, folder, item, name.c_str()) ? std::optional(renamed) : std::nullopt;
}

bool RenameFile(CAppContext& context, HWND owner, const std::string& path, const std::string& text) {
    const std::string name = nameFor(path, text), target = path::join(path::parent(path), name);
    if (target == path) return true;
    if (!mayBecome(owner, path, name)) return false;
    KpxUtilExpectRenaming(path.c_str(), target.c_str()); // keeps the file's position in other browsers
    return DoFileOperation(context, owner, target, {path}, FileAction::Rename);
}

bool RenameNewFolder(HWND owner, const std::string& path, const std::string& name) {
    const std::string target = path::join(path::parent(path), name);
    if (trimText(name).empty() || target == path) return true;
    if (!mayBecome(owner, path, name)) return false;
    const auto renamed = moveFile(path, target);
    if (!renamed)
        AppMessageBox(owner, formatText(GetAppText(KPX5Res_ids::FileNotRenamed),
                                        {displayText(path::fileName(path)), FailureReason(renamed.error())}));
    return bool(renamed);
}
