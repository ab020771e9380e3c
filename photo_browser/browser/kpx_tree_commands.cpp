// Commands of the folder tree, its menu, and new names for folders.
#include <algorithm>
#include <array>

#include "KPX5Res_folders_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/shell_commands.h"
#include "browser_core/utilities.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/desktop_dialogs.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/browser/renaming.h"
#include "photo_browser/shell/favorite_dialogs.h"
#include "platform/base/path.h"
#include "platform/classes/cmd_ui.h"
#include "platform/classes/win_app.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"

namespace ids = KPX5Res_ids;

// ---- modes ---------------------------------------------------------------------------------------------------------

namespace {
// The position of a command is the number of its mode, so the order must match the mode values.
// The 0 at the front stands for the mode that has no command.
constexpr std::array<UINT, 5> modeCommands{0, ids::ShowAllFolders, ids::ShowAlbumFolders, ids::ShowSearchResults,
                                           ids::ShowPictureFolders};
} // namespace

void CKpxTreeCtrl::OnMode(UINT command) {
    // ShowAlbumFolders is found at position 2 and so sets mode 2. The command must be in the list,
    // as find would otherwise lead to 5, past its end.
    SetNavigatorMode(int(std::ranges::find(modeCommands, command) - modeCommands.begin()));
}
void CKpxTreeCtrl::OnUpdateMode(CCmdUI& ui) { ui.SetRadio(ui.id == modeCommands.at(size_t(mode))); }

// ---- names ---------------------------------------------------------------------------------------------------------

bool CKpxTreeCtrl::isOnSelectedPath(HTREEITEM item) const {
    // Climbs from the selected folder to the root; true if item is that folder or one above it.
    // With no selection the result is false.
    HTREEITEM each = GetSelectedItem();
    while (each && each != item)
        each = GetParentItem(each);
    return each;
}

// Volumes, the computer and the trash are called as the desktop calls them.
bool CKpxTreeCtrl::canRename(HTREEITEM item) const {
    // The child is null if the item stands for the opened folder itself, as a root does; such an
    // item can't be renamed.
    const auto [folder, child] = branches.GetPlace(item);
    const ItemIdList* const id = child ? KpxFolderGetRelITEMIDLIST(folder, child) : nullptr;
    return id && !id->isDesktop() && id->elements()[0].kind == ItemKind::Name;
}

void CKpxTreeCtrl::rename(HTREEITEM item) {
    if (!canRename(item)) return;
    // An item outside the selected path is edited without being selected, so the browser keeps its
    // folder.
    if (isOnSelectedPath(item)) SelectItem(item);
    // The tree control edits a label only while it has the focus.
    SetFocus(*this);
    EnsureVisible(item);
    EditLabel(item);
}

LRESULT CKpxTreeCtrl::OnBeginLabelEdit(NMTVDISPINFO& notice) {
    // Remembered for branches.onRenamed, which selects the renamed folder unless this is set.
    keepsSelection = !isOnSelectedPath(notice.item.hItem);
    // A nonzero result forbids the editing. The check is repeated here because the control can
    // also start it itself, after a click on the name.
    return !canRename(notice.item.hItem);
}

// The control takes over the new text only if the result is true; after a cancelled, unchanged or
// failed renaming the old name stays.
LRESULT CKpxTreeCtrl::OnEndLabelEdit(NMTVDISPINFO& notice) {
    const auto [folder, item] = branches.GetPlace(notice.item.hItem);
    if (!(notice.item.mask & TVIF_TEXT) || !item) return false;
    if (notice.item.pszText == GetItemText(notice.item.hItem)) return false;
    context->PauseBackground(true);
    const bool isRenamed = RenameItem(core, *this, folder, item, notice.item.pszText);
    // Resumed whether or not the renaming worked, and before the folder is rescanned.
    context->PauseBackground(false);
    if (isRenamed) KpxFolderRescan(folder);
    return isRenamed;
}

void CKpxTreeCtrl::OnRename() { rename(currentItem()); }
void CKpxTreeCtrl::OnUpdateRename(CCmdUI& ui) { ui.Enable(canRename(currentItem())); }

void CKpxTreeCtrl::OnNewFolder() {
    const std::string parent = pathOf(currentItem());
    std::string name;
    if (parent.empty() ||
        !KpxUtilCreateNewFolder(core, parent.c_str(), &name, GetAppText(ids::NewFolderName).c_str(), KpxPlainFolder))
        return;
    // The call above has filled in the name of the new folder; its item is looked up by the joined
    // path and opened for editing at once.
    rename(FindItemByPath(path::join(parent, name)));
}
void CKpxTreeCtrl::OnUpdateNewFolder(CCmdUI& ui) { ui.Enable(!pathOf(currentItem()).empty()); }

// ---- favourites and the menu ---------------------------------------------------------------------------------------

void CKpxTreeCtrl::OnAddToFavorites() {
    const std::string path = pathOf(currentItem());
    if (path.empty()) return;
    const ModalScope scope(*this);
    CFavoriteEditDialog(*this, path).DoModal();
}
void CKpxTreeCtrl::OnUpdateAddToFavorites(CCmdUI& ui) { ui.Enable(!pathOf(currentItem()).empty()); }

void CKpxTreeCtrl::OnContextMenu(HWND, POINT point) {
    const HTREEITEM item = currentItem();
    if (!item) return;
    // Called with the keyboard: the menu opens at the middle of the folder's name. That rectangle
    // is in client coordinates, so the point is converted, while a mouse position already refers
    // to the screen.
    if (point.x == -1 && point.y == -1) {
        EnsureVisible(item);
        const RECT name = GetItemRect(item, TVIR_LABEL);
        point = {(name.left + name.right) / 2, (name.top + name.bottom) / 2};
        ClientToScreen(*this, &point);
    }
    // Owns the whole menu; the submenu used below is a part of it and is valid only as long as
    // this object lives.
    const CMenu all = LoadMenu(GetResourceModule(), ids::FolderMenu);
    const HMENU menu = GetSubMenu(all, 0);
    UpdateMenuCmdUI(menu, *this);
    const auto [folder, child] = branches.GetPlace(item);
    // Stays -1 unless the call below sets it, so closing the menu without a choice sends nothing.
    int command = -1;
    {
        // Lives only while the menu is shown and is gone before the chosen command runs.
        const DesktopDialogs owner(core, *this);
        // A root has no child, so the menu is then asked for with 0 items, for the folder itself.
        KpxFolderDoContextMenu(folder, &child, child ? 1 : 0, menu, &point, GetMenuItemCount(menu), &command);
    }
    if (command > 0) SendMessage(*this, WM_COMMAND, WPARAM(command));
}
