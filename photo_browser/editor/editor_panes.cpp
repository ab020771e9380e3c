/*
 * Builds the editor pane for a parent window and registers this builder for PaneKind::Editor; if
 * creating or attaching fails, the caller gets null and the pane is destroyed.
 */
#include "photo_browser/editor/editor_panes.h"

#include "photo_browser/base/application.h"
#include "photo_browser/editor/editor_wnd.h"

namespace {
std::unique_ptr<Pane> createEditor(HWND parent, CAppContext& context) {
    auto pane = std::make_unique<CEditorWnd>();
    if (!pane->Create(parent, 0, GetClientRect(parent))) return nullptr;
    if (!pane->Attach(GetApplicationState().cache, context)) return nullptr;
    return pane;
}
} // namespace

void RegisterEditorPanes() { RegisterPane(PaneKind::Editor, createEditor); }
