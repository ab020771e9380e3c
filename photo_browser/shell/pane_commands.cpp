// Commands of the main frame that open, close and activate panes.
#include <algorithm>
#include <array>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "browser_core/folders.h"
#include "browser_core/library.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/shell/main_frame.h"
#include "photo_browser/shell/main_frame_commands.h"
#include "photo_browser/shell/workspaces.h"
#include "platform/classes/wait_cursor.h"

namespace ids = KPX5Res_ids;

namespace {
using FrameCommands = CommandFamily<CMainFrame>;

// ---- the tree and the viewer ------------------------------------------------------------------------------------

WindowCommand<CMainFrame> toggle(UINT id, CGalleryView GallerySite::*gallery) {
    // Looks the gallery up at each call through the pointer to member, so one function serves both
    // the tree and the viewer.
    const auto toggled = [gallery](CMainFrame& frame) -> CGallery& { return frame.GetGalleries().*gallery; };
    return {.id = id,
            .run =
                [toggled](CMainFrame& frame) {
                    CGallery& pane = toggled(frame);
                    // HasPlace() also sets the check mark, so the mark and the direction of the
                    // toggle agree. A gallery without a place is docked only while there is a bar;
                    // with neither, the command does nothing.
                    if (pane.HasPlace())
                        pane.Close();
                    else if (frame.GetGalleries().HasBar())
                        pane.LeaveKeys([&] { pane.RecalcDocking(); });
                },
            .isChecked = [toggled](CMainFrame& frame) { return toggled(frame).HasPlace(); }};
}

// Does nothing if no gallery contains the pane.
void showPaneMode(CMainFrame& frame, const Pane& pane) {
    if (CGalleryView* gallery = frame.GetGalleries().FindGallery(pane)) gallery->UpdateModeCaption();
}

void showNextTreeMode(CMainFrame& frame) {
    TreePane* pane = frame.GetContext().GetTree();
    if (!pane) return;
    // AllFolders stands at both ends so that the last mode needs no wrap-around. The search stops
    // at the first match, which is never the final element, so now[1] exists: SearchResultFolders
    // at index 3 leads to AllFolders at index 4, and AllFolders at index 0 leads to
    // PictureFolders.
    constexpr std::array cycle{AllFolders, PictureFolders, AlbumFolders, SearchResultFolders, AllFolders};
    const auto now = std::ranges::find(cycle, pane->GetNavigatorMode());
    // A mode outside the cycle gives end(), which must not be read, and restarts at AllFolders.
    pane->SetNavigatorMode(now == cycle.end() ? AllFolders : now[1]);
    showPaneMode(frame, *pane);
}

void toggleViewerMode(CMainFrame& frame) {
    ViewerPane* pane = frame.GetContext().GetViewer();
    if (!pane) return;
    pane->TogglePage();
    showPaneMode(frame, *pane);
}

// ---- the active browser -----------------------------------------------------------------------------------------

WindowCommand<CMainFrame> toBrowser(UINT id) {
    // Forwards the frame's own command id, so the browser's window has to handle the same id.
    // Without an active browser, nothing happens.
    return {.id = id, .run = [id](CMainFrame& frame) {
                if (BrowserPane* pane = frame.GetContext().GetActiveBrowser())
                    SendMessage(pane->PaneWindow(), WM_COMMAND, id);
            }};
}

void printFolder(CMainFrame& frame) {
    if (BrowserPane* pane = frame.GetContext().GetActiveBrowser()) pane->PrintFolder();
}

void refreshFolders(CMainFrame&) {
    const CWaitCursor wait;
    KpxFolderRefreshAll(GetApplicationState().cache);
    KpxCheckForEvents(0);
}

const FrameCommands paneCommands{
    toggle(ids::ToggleTree, &GallerySite::tree),
    toggle(ids::ToggleViewer, &GallerySite::viewer),
    {.id = NextTreeMode, .run = showNextTreeMode},
    {.id = ToggleViewerMode, .run = toggleViewerMode},
    {.id = ids::NewBrowser, .run = [](CMainFrame& frame) { frame.NewBrowser(nullptr, false); }},
    {.id = ids::NewEditor,
     .run = &CMainFrame::NewEmptyEditor,
     .canRun = [](CMainFrame&) { return HasPane(PaneKind::Editor); }},
    toBrowser(ids::ShowSlides),
    toBrowser(ids::SearchFiles),
    toBrowser(ids::GoBack),
    toBrowser(ids::GoForward),
    toBrowser(ids::MakeAlbum),
    toBrowser(ids::MakeFolder),
    {.id = PrintFolder, .run = printFolder},
    {.id = RefreshFolders, .run = refreshFolders},
    {.id = ids::DefaultLayout, .run = &CMainFrame::ShowDefaultLayout},
};

// ---- lists of panes in menus ------------------------------------------------------------------------------------

template <typename Kind>
void activate(CMainFrame& frame, CFlagList<Kind*>& panes, UINT index) {
    // Walks `index` nodes from the first. The index is compared before it is decreased, so 0 stays
    // at the first node. An index beyond the list ends at null and activates nothing: with two
    // panes, index 2 passes the second node and runs out.
    auto* node = panes.GetFirst();
    while (node && index-- > 0)
        node = panes.GetNext(node);
    if (node) frame.GetGalleries().Activate(*node->item);
}

FrameCommands::Commands listCommands() {
    FrameCommands::Commands all;
    // Both ends of the range are commands. Each function keeps its own id, whose distance from the
    // first is the position in the list when the command runs: FirstBrowserCommand + 2 activates
    // the third browser.
    for (UINT id = FirstBrowserCommand; id <= LastBrowserCommand; ++id)
        all.push_back({id, [id](CMainFrame& frame) {
                           activate(frame, frame.GetContext().GetBrowserList(), id - FirstBrowserCommand);
                       }});
    for (UINT id = FirstEditorCommand; id <= LastEditorCommand; ++id)
        all.push_back({id, [id](CMainFrame& frame) {
                           activate(frame, frame.GetContext().GetEditorList(), id - FirstEditorCommand);
                       }});
    return all;
}

const FrameCommands lists(listCommands());
} // namespace
