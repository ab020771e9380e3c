/*
 * Shows messages and folder pickers, and fits long file names into controls. The message functions
 * end in AppMessageBox, which adds defaults for the icon and caption. Both it and BrowseForFolder
 * hold a ModalScope while their dialog is open.
 */
#include "photo_browser/base/message_boxes.h"

#include "KPX5Res_program_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"
#include "platform/base/text.h"
#include "platform/classes/file_dialog.h"
#include "platform/graphics/text.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

int AppMessageBox(HWND owner, const std::string& text, UINT type, const std::string& caption) {
    constexpr UINT buttons = 0xF, icons = 0xF0;
    const UINT kind = type & buttons;
    // MB_YESNO | MB_DEFBUTTON2 has no icon bits, so it gets the warning icon; MB_RETRYCANCEL stays
    // without one.
    if (!(type & icons) && (kind == MB_OK || kind == MB_OKCANCEL || kind == MB_YESNOCANCEL || kind == MB_YESNO))
        type |= MB_ICONWARNING;
    const ModalScope modal(owner);
    return MessageBox(owner, text, caption.empty() ? GetAppText(KPX5Res_ids::ProgramName) : caption, type);
}

int AppMessageBoxId(HWND owner, UINT textId, UINT type, int captionId) {
    // The empty caption makes AppMessageBox use the program's name.
    return AppMessageBox(owner, GetAppText(textId), type, captionId == -1 ? "" : GetAppText(UINT(captionId)));
}

void WriteSettings(HWND owner, const std::function<void()>& write) {
    // Without this, an older notice would be shown as if this write had failed.
    SettingsStore::shared().takeNotice(); // discards the notice of earlier errors
    write();
    if (const std::string notice = SettingsStore::shared().takeNotice(); !notice.empty()) AppMessageBox(owner, notice);
}

void ShowTextWithName(HWND control, const std::string& name,
                      const std::function<std::string(const std::string& name)>& textWith) {
    const RECT room = GetClientRect(control);
    const HDC dc = CreateCompatibleDC(nullptr);
    const HFONT old = SelectObject(dc, GetInterfaceFont());
    std::string text = textWith(name);
    const auto fits = [&] {
        // With DT_CALCRECT nothing is drawn: the width is kept and the height grows to what the
        // wrapped text needs.
        RECT needed{0, 0, room.width(), 0};
        DrawText(dc, text, &needed, DT_CALCRECT | DT_WORDBREAK);
        return needed.height() <= room.height();
    };
    // Widens a gap from the middle: of 20 plain letters, the first round keeps 9 at each end, the
    // next 8. It ends when the text fits or nothing is left before the gap.
    for (size_t start = name.size() / 2, end = start; !fits() && start > 0;) {
        start = previousBorder(name, start);
        end = nextBorder(name, end);
        text = textWith(name.substr(0, start) + "..." + name.substr(end));
    }
    // The font must leave the device context before that is deleted.
    SelectObject(dc, old);
    DeleteDC(dc);
    SetWindowText(control, text);
}

void CompleteText(HWND dialog, int control, const std::string& name) {
    const HWND field = GetDlgItem(dialog, control);
    ShowTextWithName(field, name,
                     [format = GetWindowText(field)](const std::string& shown) { return formatText(format, {shown}); });
}

bool BrowseForFolder(HWND owner, UINT titleId, std::string& path, FolderShown first) {
    CFileDialog dialog(CFileDialog::Purpose::Folder, owner);
    dialog.title = GetAppText(titleId);
    dialog.folder = path;
    dialog.makesFolder = first == FolderShown::Around; // the last name is selected, so another one is typed
    const std::string around = path::parent(path);
    // For "/photos/2023" the dialog shows "/photos" with "2023" as the name. If the parent is on
    // another volume, the path is the top of its disk and is shown itself. Without an answer from
    // the disk, the parent must be out of reach too.
    if (first == FolderShown::Around && (isOutOfReach(path) ? isOutOfReach(around) : path::sameVolume(path, around))) {
        dialog.folder = around;
        dialog.path = path::fileName(path);
    }
    // Uses the nearest existing parent. If the disk doesn't answer, the dialog begins elsewhere.
    while (isMissing(dialog.folder) && !path::isRoot(dialog.folder))
        dialog.folder = path::parent(dialog.folder);
    const ModalScope modal(owner);
    // After a cancel, the caller's path is unchanged.
    if (dialog.DoModal() != IDOK) return false;
    path = dialog.path;
    return true;
}

std::optional<ItemIdList> BrowseForItem(HWND owner, UINT titleId) {
    std::string path;
    return BrowseForFolder(owner, titleId, path) ? SHParseDisplayName(path) : std::nullopt;
}
