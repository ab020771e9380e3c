// Moves the picture under the window. A click with the middle button fills the screen with it.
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
    POINT from;            // where the picture has followed the pointer to
    bool hasMoved = false; // else it may still be a click
};
