/*
 * Registers a function that creates a viewer, attaches it to the application's cache and returns
 * it as a pane, or null if one of these steps fails.
 */
#include "photo_browser/viewer/viewer_panes.h"

#include "photo_browser/base/application.h"
#include "photo_browser/viewer/viewer_wnd.h"

namespace {
std::unique_ptr<Pane> createViewer(HWND parent, CAppContext& context) {
    auto pane = std::make_unique<CViewerWnd>();
    if (!pane->Create(parent, 0, GetClientRect(parent))) return nullptr;
    if (!pane->Attach(GetApplicationState().cache, context)) return nullptr;
    return pane;
}
} // namespace

void RegisterViewerPanes() { RegisterPane(PaneKind::Viewer, createViewer); }
