// The menus of the browser's buttons and items.
#include "photo_browser/browser/browser_menus.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "browser_core/shell_commands.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/favorites.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/desktop_dialogs.h"
#include "photo_browser/browser/picture_files.h"
#include "platform/classes/win_app.h"
#include "platform/shell/volumes.h"
#include "platform/windows/resources.h"

namespace ids = KPX5Res_ids;

namespace {
// Returns the id of the chosen entry, or 0 if the menu was closed without a choice. TPM_RETURNCMD
// makes the choice a return value instead of a WM_COMMAND, so the callers decide what to do with
// it.
int trackBelow(HMENU menu, HWND button, HWND owner) {
    const RECT place = GetWindowRect(button);
    return int(
        TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_VERTICAL, place.left, place.bottom, owner, &place));
}

// Missing folders are forgotten before the entries are counted, because that can shorten the list.
// The same positions are then used for the names and for the jump.
int trackHistory(CBrowserWnd& browser, HWND button, bool back) {
    CHistoryList& history = browser.GetHistory();
    back ? history.ForgetMissingBack(CHistoryList::longestMenu)
         : history.ForgetMissingForward(CHistoryList::longestMenu);
    const CMenu menu = CreatePopupMenu();
    const int count = back ? history.GetBackCount() : history.GetForwardCount();
    // Ids are positions plus 1, since 0 means that nothing was chosen. The third entry has i = 2
    // and id 3, and choosing it calls GoBack(2) or GoForward(2).
    for (int i = 0; i < count; ++i)
        AppendMenu(menu, MF_STRING, uintptr_t(i) + 1,
                   MenuText(back ? history.GetBackName(i) : history.GetForwardName(i)));
    // With an empty history no menu appears and the result is 0, but the browser still gets the
    // focus below.
    const int chosen = count > 0 ? trackBelow(menu, button, browser) : 0;
    if (chosen > 0) back ? browser.GoBack(chosen - 1) : browser.GoForward(chosen - 1);
    SetFocus(browser);
    return chosen;
}

// Returns the chosen command.
int runFromMenu(CBrowserWnd& browser, HWND button, HMENU menu) {
    UpdateMenuCmdUI(menu, browser);
    const int chosen = trackBelow(menu, button, browser);
    // SendMessage returns after the command was handled, so the focus is set last and overrides
    // what the command did with it.
    if (chosen > 0) SendMessage(browser, WM_COMMAND, WPARAM(chosen));
    SetFocus(browser);
    return chosen;
}

int trackMenu(CBrowserWnd& browser, HWND button, UINT menuId) {
    const CMenu menu = LoadMenu(GetResourceModule(), menuId);
    // The entries are in the first submenu, as a loaded menu is a bar that can't be tracked
    // itself. The submenu belongs to the bar, so the bar must last until the choice is made.
    return runFromMenu(browser, button, GetSubMenu(menu, 0));
}

int trackFavorites(CBrowserWnd& browser, HWND button) {
    const CMenu menu = LoadMenu(GetResourceModule(), ids::FavouritesMenu);
    const HMENU shown = GetSubMenu(menu, 0);
    const auto& favorites = CFavoritesList::shared();
    if (!favorites.empty()) AppendMenu(shown, MF_SEPARATOR, 0);
    UINT id = FirstFavorite;
    // The id gives the position in the list: after the first entry it is FirstFavorite + 1, so
    // at(1) is next. The loop ends at a null node or after LastFavorite; favorites beyond that
    // aren't shown, as their ids would leave the range.
    for (const auto* node = favorites.at(0); node && id <= LastFavorite; node = favorites.at(id - FirstFavorite))
        AppendMenu(shown, MF_STRING, id++, MenuText(node->item.name));
    return runFromMenu(browser, button, shown);
}
} // namespace

void SetButtonMenus(CBrowserReBar& bar, CBrowserWnd& browser) {
    // The handlers keep a reference to the browser and run long after this function has returned,
    // so the browser must outlive them.
    const auto menuBelow = [&](UINT command, auto show) { bar.GetDropDownButton(command).SetDropDownHandler(show); };
    menuBelow(ids::GoBack, [&browser](HWND button) { return trackHistory(browser, button, true); });
    menuBelow(ids::GoForward, [&browser](HWND button) { return trackHistory(browser, button, false); });
    menuBelow(ids::ShowFavourites, [&browser](HWND button) { return trackFavorites(browser, button); });
    menuBelow(ids::NextListMode, [&browser](HWND button) { return trackMenu(browser, button, ids::ViewMenu); });
    menuBelow(ids::NextSortKey, [&browser](HWND button) { return trackMenu(browser, button, ids::SortMenu); });
}

// Without a selection, shows the menu for the folder.
void CBrowserWnd::TrackItemMenu(POINT point) {
    ClientToScreen(*this, &point);
    const std::vector<KpxItem> items = GetSelection();
    const UINT id = items.empty() ? ids::GroundMenu : ids::ItemMenu;
    const CMenu menu = LoadMenu(GetResourceModule(), id);
    const HMENU shown = GetSubMenu(menu, 0);
    UpdateMenuCmdUI(shown, *this);
    // The desktop's own commands would access the files, which may not respond.
    if (items.empty() || isOutOfReach(GetFolderPath()) ||
        HasPictureFile(*this, PicturesOf::Selection, OnSilentDisk())) {
        // Without TPM_RETURNCMD, the choice reaches this window as WM_COMMAND by itself, so
        // nothing is sent here.
        TrackPopupMenu(shown, TPM_RIGHTBUTTON, point.x, point.y, *this);
        return;
    }
    int chosen = -1;
    {
        // The block ends this object before the chosen command is sent. InvokeVerb(), for example,
        // makes one of its own.
        const DesktopDialogs owner(GetApplicationState().cache, *this);
        KpxFolderDoContextMenu(folder, items.data(), int(items.size()), shown, &point, GetMenuItemCount(shown),
                               &chosen);
    }
    if (chosen != -1) SendMessage(*this, WM_COMMAND, WPARAM(chosen));
}
