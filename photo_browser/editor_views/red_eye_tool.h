// Removes red from eyes with a round brush. Each stroke is one change of the picture.
#pragma once

#include "photo_browser/editor_views/editor_tool.h"

class CKpxEditorViewBmp;

class CRedEyeTool : public CEditorTool {
public:
    explicit CRedEyeTool(CKpxEditorViewBmp& view)
        : view(view) {}

    void SetRadius(int pixels); // in pixels of the screen

    bool OnSetCursor(POINT point) override;
    bool OnKeyDown(int key) override;

private:
    void OnButtonDown(MouseButton button, POINT point) override;
    void OnButtonUp(MouseButton button, POINT point) override;
    void OnMouseMove(POINT point) override;
    void OnDragLost() override;
    void applyAt(POINT point);

    CKpxEditorViewBmp& view;
    int radius = 5;
};
