// The panes of the main frame: how they are made, arranged and closed.
#include "look_tokens.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/shell/main_frame.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"
#include "platform/classes/cmd_ui.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int sideWidth = 240, gap = 6;
}

void CMainFrame::createPanes() {
    context.LoadPreferences();
    tree = CreatePane(PaneKind::Tree, *this, context);
    viewer = CreatePane(PaneKind::Viewer, *this, context);
    context.SetTreeAndViewer(dynamic_cast<TreePane*>(tree.get()), dynamic_cast<ViewerPane*>(viewer.get()));
    NewBrowser(nullptr, true);
    context.BroadcastAll();
}

void CMainFrame::layOutPanes() {
    if (!tree || !viewer || !browser) return;
    RECT all;
    GetClientRect(*this, &all);
    const int side = px(sideWidth), space = px(gap), lower = all.bottom - px(sideWidth);
    const auto place = [](const Pane& pane, int left, int top, int right, int bottom) {
        MoveWindow(pane.PaneWindow(), left, top, std::max(right - left, 0), std::max(bottom - top, 0), true);
    };
    place(*tree, 0, 0, side, lower - space);
    place(*viewer, 0, lower, side, all.bottom);
    place(*browser, side + space, 0, all.right, all.bottom);
}

BrowserPane* CMainFrame::NewBrowser(KpxFolder folder, bool) {
    if (!browser) {
        browser = CreatePane(PaneKind::Browser, *this, context);
        context.AddBrowser(dynamic_cast<BrowserPane*>(browser.get()));
        context.RefreshPane(browser.get());
    }
    auto* pane = dynamic_cast<BrowserPane*>(browser.get());
    if (pane && folder) pane->OpenDuplicate(folder, {}, true);
    layOutPanes();
    return pane;
}

EditorPane* CMainFrame::OpenGallery(const std::string&, IDataObject*, bool) { return nullptr; }
EditorPane* CMainFrame::FindGallery(const std::string& path, IDataObject* data) {
    return OpenGallery(path, data, false);
}

void CMainFrame::BrowsePath(const std::string& path) {
    BrowserPane* pane = context.GetActiveBrowser() ? context.GetActiveBrowser() : NewBrowser(nullptr, false);
    if (!pane || path.empty()) return;
    const bool file = fileExists(path);
    const std::string folder = file ? path::parent(path) : path;
    if (!file)
        pane->OpenPath(folder, {}, true);
    else if (path::sameFile(pane->GetFolderPath(), folder))
        pane->FocusFile(path);
    else
        pane->OpenPath(folder, path::fileName(path), true);
    if (IsIconic(*this)) ShowWindow(*this, SW_RESTORE);
    SetFocus(pane->PaneWindow());
}

void CMainFrame::OpenInitialPath() {
    if (const auto path = TakeStartPath()) BrowsePath(*path);
}

void CMainFrame::OpenEditorStart(const std::string& path) { OpenGallery(path, nullptr, false); }

void CMainFrame::activatePane(Pane* pane) {
    if (pane) SetFocus(pane->PaneWindow());
}

void CMainFrame::showPaneMode(Pane&) {}
bool CMainFrame::closeAllPanes() { return true; }
void CMainFrame::savePanes(const std::string&) {}
void CMainFrame::loadPanes(const std::string&) {}
void CMainFrame::OnToggleTree() {}
void CMainFrame::OnToggleViewer() {}
void CMainFrame::OnUpdateToggleTree(CCmdUI& ui) { ui.SetCheck(tree != nullptr); }
void CMainFrame::OnUpdateToggleViewer(CCmdUI& ui) { ui.SetCheck(viewer != nullptr); }
void CMainFrame::OnDefaultLayout() {}
void CMainFrame::UpdateIdle() {}

void CMainFrame::OnSkinChanged() {
    SetWindowPos(*this, nullptr, 0, 0, 0, 0,
                 SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    repaintFrame();
}

void CMainFrame::OnGetMinMaxInfo(MINMAXINFO& limits) {
    Default();
    limits.ptMinTrackSize.x = std::max<LONG>(limits.ptMinTrackSize.x, caption.GetNarrowWidth());
}

void CMainFrame::OnSetFocus() {
    if (BrowserPane* pane = context.GetActiveBrowser()) SetFocus(pane->PaneWindow());
}

void CMainFrame::OnDestroy() {
    context.SetTreeAndViewer(nullptr, nullptr);
    if (browser) context.RemoveBrowser(dynamic_cast<BrowserPane*>(browser.get()));
    tree.reset(), viewer.reset(), browser.reset();
    Default();
}

void CMainFrame::OnClose() {
    if (HasModalState(*this)) return;
    if (!IsLayoutDeferred()) SaveWindowPlacement("Windows", "Main", *this);
    context.SavePreferences();
    Default();
}
