/*
 * Tracks which buttons are down and forwards mouse events to the virtual handlers. The handlers
 * run before lastPoint is updated, so they can compare the new point with the previous one.
 */
#include "photo_browser/editor_views/editor_tool.h"

#include "interface/image_geometry.h"
#include "platform/graphics/scale.h"

void CEditorTool::Enter() {
    for (Pressed& button : buttons)
        button.isDown = false;
    Activate();
}

void CEditorTool::Leave() {
    LoseMouse();
    Deactivate();
}

void CEditorTool::Press(MouseButton button, POINT point) {
    buttons[size_t(button)] = {true, point};
    OnButtonDown(button, point);
    lastPoint = point;
}

void CEditorTool::Release(MouseButton button, POINT point) {
    // Skips a release whose press this tool didn't get, or whose drag was cancelled.
    if (!buttons[size_t(button)].isDown) return;
    buttons[size_t(button)].isDown = false;
    OnButtonUp(button, point);
    lastPoint = point;
}

void CEditorTool::Move(POINT point) {
    OnMouseMove(point);
    lastPoint = point;
}

void CEditorTool::LoseMouse() {
    const bool wasDragging = isDragging();
    for (Pressed& button : buttons)
        button.isDown = false;
    if (wasDragging) OnDragLost();
}

bool CEditorTool::isClick(POINT point) const {
    // Compares squares: with a reach of 5, an offset of 3 and 4 gives 25 and still counts.
    const int reach = px(5);
    return DistanceSquared(pressed(MouseButton::Left).point, point) <= reach * reach;
}
