// What the browser does with its files.
#include "KPX5Res_browser_ids.h"
#include "browser_core/shell_commands.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/desktop_dialogs.h"
#include "photo_browser/browser/renaming.h"
#include "platform/base/path.h"
#include "platform/classes/cmd_ui.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

// ---- menus ----------------------------------------------------------------------------------------------------------

// Without a selection it is about the folder.
void CBrowserWnd::TrackItemMenu(POINT point) {
    // The point comes in client coordinates, but popup menus are placed on the screen.
    ClientToScreen(*this, &point);
    std::vector<KpxItem> items;
    for (KpxItem item = nullptr; (item = GetNextSelected(item));)
        items.push_back(item);
    const UINT id = items.empty() ? KPX5Res_ids::GroundMenu : KPX5Res_ids::ItemMenu;
    // Owns the menu and must outlive `shown`, which is only a part of it.
    const CMenu menu = LoadMenu(GetResourceModule(), id);
    const HMENU shown = GetSubMenu(menu, 0);
    UpdateMenuCmdUI(shown, *this);
    if (items.empty()) {
        TrackPopupMenu(shown, TPM_RIGHTBUTTON, point.x, point.y, *this);
        return;
    }
    // Stays -1 if no command is left for the browser to carry out.
    int chosen = -1;
    {
        const DesktopDialogs owner(GetApplicationState().cache, *this);
        KpxFolderDoContextMenu(folder, items.data(), int(items.size()), shown, &point, GetMenuItemCount(shown),
                               &chosen);
    }
    // Sent after the block above, so that `owner` is already gone when the command runs.
    if (chosen != -1) SendMessage(*this, WM_COMMAND, WPARAM(chosen));
}

// ---- names ----------------------------------------------------------------------------------------------------------

void CBrowserWnd::OnUpdateRenameItem(CCmdUI& ui) { ui.Enable(GetFocusedItem()); }

void CBrowserWnd::OnRenameItem() {
    const KpxItem item = GetFocusedItem();
    listMode == ThumbnailMode ? thumbnails.BeginRename(item) : itemList.BeginRename(item);
}

bool CBrowserWnd::RenameFocused(const std::string& name) {
    KpxItemInfo info;
    const KpxItem item = GetFocusedItem();
    // The item must be checked first, since a null item would give the information of the folder
    // itself.
    if (!item || !KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) return false;
    // An unchanged or empty name ends the renaming quietly. Only a failed attempt below starts it
    // again.
    if (!*info.path || name.empty() || name == info.displayName) return false;
    // Names may be shown without their ending. What else differs are signs that no text can hold.
    const std::string ending(path::extension(info.path));
    // If "lake.jpg" is shown as "lake", adding the ending gives the file name, so a typed "sea"
    // becomes "sea.jpg". If it is shown as "lake.jpg", the sum "lake.jpg.jpg" doesn't match, and
    // the typed name is used as it is.
    const bool hidesEnding = !ending.empty() && info.displayName + ending == path::fileName(info.path);
    const std::string wanted = hidesEnding ? name + ending : name;
    context->PauseBackground(true);
    // The result is kept in a variable, so that the background work goes on again after a failure
    // too.
    const bool renamed = RenameItem(GetApplicationState().cache, *this, folder, item, wanted);
    context->PauseBackground(false);
    // Posted, so that the next attempt begins only after this call has returned to the view.
    if (!renamed) PostMessage(*this, WM_COMMAND, KPX5Res_ids::RenameItem); // once more
    return renamed;
}
