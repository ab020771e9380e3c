// A click shows more of the details, one with the right button less of them; a dragged rectangle fills the window.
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
    std::optional<POINT> corner; // of the rectangle, opposite to where the button went down
};
