// The menus of the browser's buttons and items.
#include "KPX5Res_browser_ids.h"
#include "browser_core/shell_commands.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/desktop_dialogs.h"
#include "photo_browser/browser/picture_files.h"
#include "platform/classes/win_app.h"
#include "platform/shell/volumes.h"
#include "platform/windows/resources.h"

namespace {
int trackBelow(HMENU menu, HWND button, HWND owner) {
    const RECT place = GetWindowRect(button);
    return int(
        TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_VERTICAL, place.left, place.bottom, owner, &place));
}
} // namespace

int CBrowserWnd::trackHistory(HWND button, bool back) {
    back ? history.ForgetMissingBack(CHistoryList::longestMenu)
         : history.ForgetMissingForward(CHistoryList::longestMenu);
    const CMenu menu = CreatePopupMenu();
    const int count = back ? history.GetBackCount() : history.GetForwardCount();
    for (int i = 0; i < count; ++i)
        AppendMenu(menu, MF_STRING, uintptr_t(i) + 1,
                   MenuText(back ? history.GetBackName(i) : history.GetForwardName(i)));
    const int chosen = count > 0 ? trackBelow(menu, button, *this) : 0;
    if (chosen > 0) back ? GoBack(chosen - 1) : GoForward(chosen - 1);
    SetFocus(*this);
    return chosen;
}

int CBrowserWnd::trackMenu(HWND button, UINT menuId) {
    const CMenu menu = LoadMenu(GetResourceModule(), menuId);
    return runFromMenu(GetSubMenu(menu, 0), button);
}

int CBrowserWnd::runFromMenu(HMENU menu, HWND button) {
    UpdateMenuCmdUI(menu, *this);
    const int chosen = trackBelow(menu, button, *this);
    if (chosen > 0) SendMessage(*this, WM_COMMAND, WPARAM(chosen));
    SetFocus(*this);
    return chosen;
}

// Without a selection, shows the menu for the folder.
void CBrowserWnd::TrackItemMenu(POINT point) {
    ClientToScreen(*this, &point);
    const std::vector<KpxItem> items = GetSelection();
    const UINT id = items.empty() ? KPX5Res_ids::GroundMenu : KPX5Res_ids::ItemMenu;
    const CMenu menu = LoadMenu(GetResourceModule(), id);
    const HMENU shown = GetSubMenu(menu, 0);
    UpdateMenuCmdUI(shown, *this);
    // The desktop's own commands would access the files, which may not respond.
    if (items.empty() || isOutOfReach(GetFolderPath()) ||
        HasPictureFile(*this, PicturesOf::Selection, OnSilentDisk())) {
        TrackPopupMenu(shown, TPM_RIGHTBUTTON, point.x, point.y, *this);
        return;
    }
    int chosen = -1;
    {
        const DesktopDialogs owner(GetApplicationState().cache, *this);
        KpxFolderDoContextMenu(folder, items.data(), int(items.size()), shown, &point, GetMenuItemCount(shown),
                               &chosen);
    }
    if (chosen != -1) SendMessage(*this, WM_COMMAND, WPARAM(chosen));
}
