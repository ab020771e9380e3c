// Scrolls the picture by dragging. A click with the middle button switches to the full screen.
#pragma once

#include "photo_browser/editor_views/editor_tool.h"

class CHandTool : public CEditorTool {
public:
    explicit CHandTool(CKpxEditorView& view)
        : view(view) {}

    bool OnSetCursor(POINT point) override;

private:
    void OnButtonDown(MouseButton button, POINT point) override;
    void OnButtonUp(MouseButton button, POINT point) override;
    void OnMouseMove(POINT point) override;

    CKpxEditorView& view;
    POINT from;            // the previous point of the drag
    bool hasMoved = false; // until then, it may be a click
};
