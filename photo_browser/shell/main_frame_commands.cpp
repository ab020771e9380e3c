// Commands of the main frame, and the lists in its menus.
#include <algorithm>

#include "KPX5Res_main_frame_ids.h"
#include "browser_core/folders.h"
#include "browser_core/library.h"
#include "browser_core/utilities.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/file_associations.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/shell/main_frame.h"
#include "photo_browser/shell/workspace_dialogs.h"
#include "photo_browser/shell/workspaces.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/cmd_ui.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/special_folders.h"

// ---- lists in menus -------------------------------------------------------------------------------------------------

namespace {
constexpr int browsersPosition = 2, editorsPosition = 3;

// One item for each pane, in front of what the menu has already.
template <typename Kind, typename Name>
void insertPanes(HMENU menu, CFlagList<Kind*>& panes, UINT firstCommand, UINT lastCommand, Name nameOf) {
    UINT position = 0;
    panes.forEach([&](Kind* pane) {
        if (firstCommand + position > lastCommand) return;
        InsertMenu(menu, position, MF_STRING | MF_BYPOSITION, firstCommand + position, nameOf(*pane));
        ++position;
    });
    if (position > 0) InsertMenu(menu, position, MF_SEPARATOR | MF_BYPOSITION, 0);
}

template <typename Kind>
Kind* paneAt(CFlagList<Kind*>& panes, UINT index) {
    auto* node = panes.GetFirst();
    while (node && index-- > 0)
        node = panes.GetNext(node);
    return node ? node->item : nullptr;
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

void CMainFrame::OnActivateBrowser(UINT command) {
    activatePane(paneAt(context.GetBrowserList(), command - FirstBrowserCommand));
}
void CMainFrame::OnActivateEditor(UINT command) {
    activatePane(paneAt(context.GetEditorList(), command - FirstEditorCommand));
}

// ---- commands for panes ---------------------------------------------------------------------------------------------

void CMainFrame::OnRefresh() {
    const CWaitCursor wait;
    KpxFolderRefreshAll(GetApplicationState().cache);
    KpxCheckForEvents(0);
}

void CMainFrame::OnToBrowser(UINT command) {
    if (BrowserPane* pane = context.GetActiveBrowser()) SendMessage(pane->PaneWindow(), WM_COMMAND, command);
}

void CMainFrame::OnPrint() {
    if (BrowserPane* pane = context.GetActiveBrowser()) pane->PrintFolder();
}

void CMainFrame::OnNextTreeMode() {
    TreePane* pane = context.GetTree();
    if (!pane) return;
    const int mode = pane->GetNavigatorMode();
    pane->SetNavigatorMode(mode == 1 ? 4 : mode == 4 ? 2 : mode == 2 ? 3 : 1);
    showPaneMode(*pane);
}

void CMainFrame::OnToggleViewerMode() {
    ViewerPane* pane = context.GetViewer();
    if (!pane) return;
    pane->TogglePage();
    showPaneMode(*pane);
}

void CMainFrame::OnNewBrowser() { NewBrowser(nullptr, false); }

void CMainFrame::OnNewEditor() {
    creatingEditor = true;
    OpenGallery({}, nullptr, false);
    creatingEditor = false;
}

// ---- workspaces -----------------------------------------------------------------------------------------------------

void CMainFrame::OnSaveWorkspace() {
    const size_t count = LoadWorkspaces().size();
    CWorkspaceNameDialog dialog(*this, GetAppText(KPX5Res_ids::WorkspaceName) + " " + std::to_string(count + 1));
    {
        const ModalScope modalScope(*this);
        if (dialog.DoModal() != IDOK) return;
    }
    const std::string section = AddWorkspace(dialog.name);
    savePanes(section);
    SaveWindowPlacement(section, "Main", *this);
}

void CMainFrame::OnUpdateDeleteWorkspace(CCmdUI& ui) { ui.Enable(!LoadWorkspaces().empty()); }

void CMainFrame::OnDeleteWorkspace() {
    CWorkspaceChooseDialog dialog(*this);
    const ModalScope modalScope(*this);
    if (dialog.DoModal() == IDOK && dialog.chosen >= 0) DeleteWorkspace(size_t(dialog.chosen));
}

void CMainFrame::OnApplyWorkspace(UINT command) {
    const std::vector<Workspace> all = LoadWorkspaces();
    const size_t index = command - FirstWorkspaceCommand;
    if (index >= all.size() || !closeAllPanes()) return;
    if (all[index].section.empty()) return;
    restoring = true;
    RestoreWindowPlacement(all[index].section, "Main", *this);
    restoring = false;
    repaintFrame();
    loadPanes(all[index].section);
}

// ---- the first start ------------------------------------------------------------------------------------------------

void CMainFrame::RegisterShellExtensionOnce() {
    if (context.GetMyPicturesFolder(false).empty() && !IsShellHookRegistered()) RegisterShellHook();
}

void CMainFrame::ChooseStartFolder(bool force) {
    if (!force && !context.GetMyPicturesFolder(false).empty()) return;
    std::string pictures = SHGetSpecialFolderPath(CSIDL_MYPICTURES);
    BrowseForFolder(*this, KPX5Res_ids::ChoosePicturesFolder, pictures); // cancelled, it stays the usual folder
    const std::string parent = path::parent(pictures);
    const std::string albums = path::join(parent, GetAppText(KPX5Res_ids::AlbumsFolderName));
    const std::string results = path::join(parent, GetAppText(KPX5Res_ids::SearchResultsFolderName));
    context.SetMyPicturesFolder(pictures);
    context.SetAlbumsFolder(albums);
    context.SetSearchResultsFolder(results);
    for (const std::string& folder : {pictures, albums, results})
        if (!folderExists(folder)) KpxUtilCreateDirectoryRecursive(GetApplicationState().cache, folder.c_str());
}

// Importing pictures from a device has its own dialog; it is registered by those who have it.
void CMainFrame::OnDeviceArrival(const std::string& volume) {
    if (!context.GetDeviceChangeNotify() || context.menuOpen || !importFromDevice) return;
    const auto* browserNode = context.GetBrowserList().GetFirst();
    SetForegroundWindow(*this);
    importFromDevice(volume, browserNode ? browserNode->item->GetFolderPath() : std::string());
}
