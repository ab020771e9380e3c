// The browser's commands for what is shown: modes, order, places; and what opens.
#include <cstdlib>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_viewer_ids.h"
#include "browser_core/shell_commands.h"
#include "interface/modal_state.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/select_dialog.h"
#include "photo_browser/docking/gallery.h"
#include "platform/classes/cmd_ui.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

// ---- modes ----------------------------------------------------------------------------------------------------------

void CBrowserWnd::OnListMode(UINT command) { SetListMode(ListModeOf(command)); }
void CBrowserWnd::OnUpdateListMode(CCmdUI& ui) { ui.SetRadio(ListModeOf(ui.id) == listMode); }

void CBrowserWnd::OnNextListMode() {
    // The modes count from 0 to ThumbnailMode, the last one, after which the remainder leads back
    // to 0.
    SetListMode((listMode + 1) % (ThumbnailMode + 1));
    SetFocus(*this);
}

void CBrowserWnd::OnUpdateShowFileNames(CCmdUI& ui) {
    ui.Enable(listMode == ThumbnailMode);
    ui.SetCheck(showFilenames);
}

// ---- order ----------------------------------------------------------------------------------------------------------

void CBrowserWnd::OnSortKey(UINT command) {
    // The size of `sortOrder` is the key and its sign the direction, negative for descending. A
    // new key keeps the direction: descending by name becomes descending by the new key. Nothing
    // happens for a command without a key, or while there is no order.
    const int key = SortKeyOf(command);
    if (key && sortOrder) SetSortOrder(sortOrder < 0 ? -key : key);
}

void CBrowserWnd::OnUpdateSortKey(CCmdUI& ui) { ui.SetRadio(SortKeyOf(ui.id) == std::abs(sortOrder)); }

void CBrowserWnd::OnSortDirection(UINT command) {
    // Takes the sign off first, so choosing the direction that already holds changes nothing
    // instead of reversing it.
    const int key = std::abs(sortOrder);
    SetSortOrder(command == KPX5Res_ids::SortDownwards ? -key : key);
}

void CBrowserWnd::OnUpdateSortDirection(CCmdUI& ui) {
    // The user's own order has no direction to choose.
    ui.Enable(std::abs(sortOrder) != KpxSortUser);
    // An order of 0 is neither above nor below zero, so neither direction is marked.
    ui.SetRadio(ui.id == KPX5Res_ids::SortDownwards ? sortOrder < 0 : sortOrder > 0);
}

void CBrowserWnd::OnNextSortKey() {
    SetSortOrder(NextSortKeyAfter(sortOrder));
    SetFocus(*this);
}

void CBrowserWnd::OnForgetOwnOrder() {
    // Goes over to names in the same direction before the stored order is dropped, so the list no
    // longer depends on it at that moment.
    SetSortOrder(sortOrder < 0 ? -KpxSortName : KpxSortName);
    KpxFolderResetSortIndex(folder);
}

void CBrowserWnd::OnUpdateForgetOwnOrder(CCmdUI& ui) { ui.Enable(std::abs(sortOrder) == KpxSortUser); }

// ---- places ---------------------------------------------------------------------------------------------------------

void CBrowserWnd::goTo(const ItemIdList* place) {
    // The history returns a pointer, which is null if there is no such place. The browser then
    // stays where it is.
    if (!place) return;
    OpenPidl(ItemIdList(*place), {}, true); // the history may change meanwhile
    SetFocus(*this);
}

void CBrowserWnd::OnUpdateGoBack(CCmdUI& ui) { ui.Enable(history.GetBackCount() > 0); }
void CBrowserWnd::OnUpdateGoForward(CCmdUI& ui) { ui.Enable(history.GetForwardCount() > 0); }
// The flag makes this a mere question, since updating a button must not change the folder.
void CBrowserWnd::OnUpdateGoUp(CCmdUI& ui) { ui.Enable(GoUp(true)); }

// ---- the selection --------------------------------------------------------------------------------------------------

void CBrowserWnd::OnUpdateSelectNone(CCmdUI& ui) { ui.Enable(GetNewestSelected()); }

void CBrowserWnd::OnSelectByName(UINT command) {
    // A command other than adding or removing replaces the selection.
    CSelectDialog dialog(*this, command == KPX5Res_ids::AddByName      ? PatternUse::Add
                                : command == KPX5Res_ids::RemoveByName ? PatternUse::Remove
                                                                       : PatternUse::Only);
    // Lasts to the end of the function, so it also covers the selecting. After Cancel the
    // selection stays as it was.
    const ModalScope modal(*this);
    if (dialog.DoModal() == IDOK) SelectByPattern(dialog.use, dialog.pattern);
}

// ---- menus below the buttons ----------------------------------------------------------------------------------------

static int trackBelow(HMENU menu, HWND button, HWND owner) {
    // In screen coordinates, as TrackPopupMenu expects them; the menu opens at the button's lower
    // left corner.
    const RECT place = GetWindowRect(button);
    return int(
        TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_VERTICAL, place.left, place.bottom, owner, &place));
}

int CBrowserWnd::trackHistory(HWND button, bool back) {
    const CMenu menu = CreatePopupMenu();
    const int count = back ? history.GetBackCount() : history.GetForwardCount();
    // The numbers start at 1 because TrackPopupMenu returns 0 if nothing is chosen. The third
    // entry has number 3 and becomes step 2 of the history below.
    for (int i = 0; i < count; ++i)
        AppendMenu(menu, MF_STRING, uintptr_t(i) + 1, back ? history.GetBackName(i) : history.GetForwardName(i));
    // Without entries no menu opens, and the result is 0 as if it had been closed.
    const int chosen = count > 0 ? trackBelow(menu, button, *this) : 0;
    if (chosen > 0) goTo(back ? history.GoBack(chosen - 1) : history.GoForward(chosen - 1));
    SetFocus(*this);
    return chosen;
}

int CBrowserWnd::trackMenu(HWND button, UINT menuId) {
    const CMenu menu = LoadMenu(GetResourceModule(), menuId);
    // A menu from the resources is a bar, and only its first submenu can pop up. It belongs to
    // `menu`, which must live until the choice is made.
    const HMENU shown = GetSubMenu(menu, 0);
    // Sets check marks and disabled entries through the browser's own update handlers, before the
    // menu is seen.
    UpdateMenuCmdUI(shown, *this);
    const int chosen = trackBelow(shown, button, *this);
    // With TPM_RETURNCMD the choice is only returned, so the command has to be sent here.
    if (chosen > 0) SendMessage(*this, WM_COMMAND, WPARAM(chosen));
    SetFocus(*this);
    return chosen;
}

// ---- opening --------------------------------------------------------------------------------------------------------

void CBrowserWnd::OnOpenItem(UINT command) {
    OpenItem(GetFocusedItem(), {.inPlace = command == KPX5Res_ids::OpenItem});
}

// Asks the function that also does the opening, so both apply the same conditions. Without a
// focused item it returns false.
void CBrowserWnd::OnUpdateOpenItem(CCmdUI& ui) { ui.Enable(OpenItem(GetFocusedItem(), {.queryOnly = true})); }

bool CBrowserWnd::OpenItem(KpxItem item, const OpenWay& way) {
    KpxItemInfo info;
    if (!item || !KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) return false;
    const bool isFolder = info.kind == KpxItemInfo::folder || info.kind == KpxItemInfo::virtualFolder;
    // Folders are refused if only files are wanted. Of the other items only real files pass.
    if (isFolder ? way.filesOnly : info.kind != KpxItemInfo::file) return false;
    // Everything below opens something, so a question has to be answered before it.
    if (way.queryOnly) return true;
    if (isFolder) {
        const KpxFolder inside = KpxFolderOpenFromItem(folder, item, false);
        if (way.inPlace) return ShowFolder(inside, {}, true, false);
        context->OpenFolderInNewBrowser(inside);
        KpxFolderClose(inside, false);
        return true;
    }
    // Pictures go to the editor if there is one, otherwise to the full screen. If that isn't
    // possible either, they are opened by the shell like other files.
    if (KpxFolderGetImageType(folder, item) != KpxNoImage) {
        if (HasPane(PaneKind::Editor)) return context->OpenItemInEditor(folder, item, way.inPlace, way.imageMode);
        // The full screen shows the focused item, so another one can't be opened this way.
        if (item == GetFocusedItem() && ShowFullScreen()) return true;
    }
    // A file that no editor took is left alone with `filesOnly`. Otherwise the shell's open verb
    // decides whether it worked.
    return !way.filesOnly && SUCCEEDED(KpxFolderInvokeVerb(folder, &item, 1, KpxOpen));
}

// The viewer shows what has the focus.
bool CBrowserWnd::ShowFullScreen() {
    const ViewerPane* viewer = context->GetViewer();
    // The viewer may be absent or have a parent that isn't a gallery. Both give null, and the
    // caller then tries another way to open the item.
    auto* gallery = viewer ? objectOf<CGallery>(GetParent(viewer->PaneWindow())) : nullptr;
    if (!gallery) return false;
    // Gives the gallery its place in the docking layout before it is enlarged.
    if (!gallery->HasPlace()) gallery->RecalcDocking();
    SendMessage(viewer->PaneWindow(), WM_COMMAND, KPX5Res_ids::ShowPicture); // also where it listed details before
    gallery->SetFullScreen(true);
    return true;
}
