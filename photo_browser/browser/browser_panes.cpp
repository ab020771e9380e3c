/*
 * Registers the functions that create the tree and browser panes, together with the item verbs. A
 * pane gets its window first, with the size of the parent's client area, and is then attached to
 * the shared cache and the context.
 */
#include "photo_browser/browser/browser_panes.h"

#include "photo_browser/base/application.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/item_verbs.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"

namespace {
template <typename PaneWindow>
std::unique_ptr<Pane> create(HWND parent, CAppContext& context) {
    auto pane = std::make_unique<PaneWindow>();
    RECT all;
    GetClientRect(parent, &all);
    // Attach() runs only if the window was created. If either step fails, the pane is destroyed
    // and the caller gets null.
    if (!pane->Create(parent, 0, all) || !pane->Attach(GetApplicationState().cache, context)) return nullptr;
    return pane;
}
} // namespace

void RegisterBrowserPanes() {
    RegisterItemVerbs();
    RegisterPane(PaneKind::Tree, create<CKpxTreeCtrl>);
    RegisterPane(PaneKind::Browser, create<CBrowserWnd>);
}
