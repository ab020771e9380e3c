#include "photo_browser/base/message_boxes.h"

#include "KPX5Res_program_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/file_dialog.h"
#include "platform/shell/special_folders.h"

int AppMessageBox(HWND owner, const std::string& text, UINT type, const std::string& caption) {
    constexpr UINT buttons = 0xF, icons = 0xF0;
    const UINT kind = type & buttons;
    if (!(type & icons) && (kind == MB_OK || kind == MB_OKCANCEL || kind == MB_YESNOCANCEL || kind == MB_YESNO))
        type |= MB_ICONWARNING;
    const ModalScope modal(owner);
    return MessageBox(owner, text, caption.empty() ? GetAppText(KPX5Res_ids::ProgramName) : caption, type);
}

int AppMessageBoxId(HWND owner, UINT textId, UINT type, int captionId) {
    return AppMessageBox(owner, GetAppText(textId), type, captionId == -1 ? "" : GetAppText(UINT(captionId)));
}

bool BrowseForFolder(HWND owner, UINT titleId, std::string& path) {
    CFileDialog dialog(CFileDialog::Purpose::Folder, owner);
    dialog.title = GetAppText(titleId);
    dialog.folder = path;
    while (!dialog.folder.empty() && !folderExists(dialog.folder) && !path::isRoot(dialog.folder))
        dialog.folder = path::parent(dialog.folder); // as near as possible
    const ModalScope modal(owner);
    if (dialog.DoModal() != IDOK) return false;
    path = dialog.path;
    return true;
}

std::optional<ItemIdList> BrowseForItem(HWND owner, UINT titleId) {
    std::string path;
    return BrowseForFolder(owner, titleId, path) ? SHParseDisplayName(path) : std::nullopt;
}
