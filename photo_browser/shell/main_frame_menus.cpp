// Adds open panes and workspaces to the menus of the main caption.
#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/shell/main_frame.h"
#include "photo_browser/shell/workspaces.h"

namespace {
// Zero-based, as GetSubMenu() counts, so they must change if the submenus move.
constexpr int browsersPosition = 2, editorsPosition = 3;

// Inserts an item for each pane above the existing items.
template <typename Kind, typename Name>
void insertPanes(HMENU menu, CFlagList<Kind*>& panes, UINT firstCommand, UINT lastCommand, Name nameOf) {
    // Serves as both the menu index and the command offset: the third pane of the list lands at
    // index 2 with firstCommand + 2.
    UINT position = 0;
    panes.forEach([&](Kind* pane) {
        // Leaves only the lambda, not the loop. Since position no longer grows, the remaining
        // panes are skipped as well.
        if (firstCommand + position > lastCommand) return;
        InsertMenu(menu, position, MF_STRING | MF_BYPOSITION, firstCommand + position, MenuText(nameOf(*pane)));
        ++position;
    });
    // After the loop position equals the number of inserted items, so the separator falls between
    // them and the existing ones. Without panes there is none.
    if (position > 0) InsertMenu(menu, position, MF_SEPARATOR | MF_BYPOSITION, 0);
}
} // namespace

void CMainFrame::BuildBrowsersMenu(HMENU menu) {
    insertPanes(GetSubMenu(menu, browsersPosition), context.GetBrowserList(), FirstBrowserCommand, LastBrowserCommand,
                [](BrowserPane& pane) {
                    const std::string path = pane.GetFolderPath();
                    return path.empty() ? pane.GetFolderDisplayName() : path;
                });
}

void CMainFrame::BuildEditorsMenu(HMENU menu) {
    insertPanes(GetSubMenu(menu, editorsPosition), context.GetEditorList(), FirstEditorCommand, LastEditorCommand,
                [](EditorPane& pane) {
                    const std::string path = pane.GetFileName();
                    return path.empty() ? GetAppText(KPX5Res_ids::UnnamedPicture) : path;
                });
}

void CMainFrame::BuildWorkspacesMenu(HMENU menu) { ::BuildWorkspacesMenu(menu); }
