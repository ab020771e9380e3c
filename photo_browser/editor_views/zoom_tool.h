// A click zooms in, a click with the right button zooms out, and a dragged rectangle is zoomed to fill the window.
#pragma once

#include "photo_browser/editor_views/editor_tool.h"

class CZoomTool : public CEditorTool {
public:
    explicit CZoomTool(CKpxEditorView& view)
        : view(view) {}

    void Paint(HDC dc) override;
    bool OnSetCursor(POINT point) override;
    bool OnKeyDown(int key) override;

private:
    void OnMouseMove(POINT point) override;
    void OnButtonDown(MouseButton button, POINT point) override;
    void OnButtonUp(MouseButton button, POINT point) override;
    void OnDragLost() override { setCorner({}); }
    void setCorner(std::optional<POINT> next);

    CKpxEditorView& view;
    std::optional<POINT> corner; // the corner of the dragged rectangle under the pointer
};
