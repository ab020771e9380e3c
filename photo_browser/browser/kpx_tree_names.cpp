// Renaming in the folder tree, and its context menu.
#include "KPX5Res_folders_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/shell_commands.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/desktop_dialogs.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/browser/renaming.h"
#include "photo_browser/files/drag_files.h"
#include "photo_browser/files/file_actions.h"
#include "platform/classes/win_app.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"

namespace ids = KPX5Res_ids;

// ---- renaming ------------------------------------------------------------------------------------------------------

bool CKpxTreeCtrl::CanRename(HTREEITEM item) const {
    // Renaming takes the old name out of the folder, so it is allowed exactly where the item could
    // be taken away.
    const auto [folder, child] = branches.GetPlace(item);
    return CanTakeAway(folder, {child});
}

void CKpxTreeCtrl::BeginRename(HTREEITEM item) {
    if (!CanRename(item)) return;
    // If the selection is on this item or in its branch, it is moved to the item. Otherwise it
    // stays, and OnBeginLabelEdit notes that in keepsSelection.
    if (branches.HoldsSelection(item)) SelectItem(item);
    SetFocus(*this);
    EnsureVisible(item);
    EditLabel(item);
}

LRESULT CKpxTreeCtrl::OnBeginLabelEdit(NMTVDISPINFO& notice) {
    keepsSelection = !branches.HoldsSelection(notice.item.hItem);
    // A result other than 0 forbids the editing. The check is repeated here because the control
    // also starts editing by itself, without BeginRename.
    return !CanRename(notice.item.hItem);
}

// False makes the control keep the old text. This applies to a cancelled edit, which comes without
// TVIF_TEXT, to the root, to an unchanged name and to a failed renaming.
LRESULT CKpxTreeCtrl::OnEndLabelEdit(NMTVDISPINFO& notice) {
    const auto [folder, item] = branches.GetPlace(notice.item.hItem);
    if (!(notice.item.mask & TVIF_TEXT) || !item) return false;
    if (notice.item.pszText == GetItemText(notice.item.hItem)) return false;
    // Must be resumed before either exit below, so the result is tested only afterwards.
    context->PauseBackground(true);
    const auto renamed = RenameItem(core, *this, folder, item, notice.item.pszText);
    context->PauseBackground(false);
    if (!renamed) return false;
    FollowMovedFiles(*context, *this, {*renamed});
    KpxFolderRescan(folder);
    return true;
}

// ---- the menu ------------------------------------------------------------------------------------------------------

void CKpxTreeCtrl::OnContextMenu(HWND, POINT point) {
    const bool isByKeyboard = point.x == -1 && point.y == -1;
    if (!isByKeyboard) returnKeys();
    const HTREEITEM item = GetCommandItem();
    if (!item) return;
    if (isByKeyboard) {
        EnsureVisible(item);
        const RECT name = GetItemRect(item, TVIR_LABEL);
        point = {(name.left + name.right) / 2, (name.top + name.bottom) / 2};
        ClientToScreen(*this, &point);
    }
    const CMenu all = LoadMenu(GetResourceModule(), ids::FolderMenu);
    // The submenu belongs to the menu in all, which therefore has to live until the command is
    // known.
    const HMENU menu = GetSubMenu(all, 0);
    UpdateMenuCmdUI(menu, *this);
    const auto [folder, child] = branches.GetPlace(item);
    int command = -1;
    {
        const DesktopDialogs owner(core, *this);
        // The root has no child item, so the count is 0 and the menu is that of the folder itself.
        KpxFolderDoContextMenu(folder, &child, child ? 1 : 0, menu, &point, GetMenuItemCount(menu), &command);
    }
    // Sent only after the owner for dialogs is gone. The initial -1 remains if nothing was chosen,
    // and then nothing is sent.
    if (command > 0) SendMessage(*this, WM_COMMAND, WPARAM(command));
}
