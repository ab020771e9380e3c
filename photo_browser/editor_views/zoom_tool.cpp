/*
 * Tells clicks from drags by `corner`. It stays empty until the pointer has moved too far for a
 * click, then follows the pointer while the rectangle is painted. Releasing the left button zooms
 * to the rectangle, or in at the point if there is none.
 */
#include "photo_browser/editor_views/zoom_tool.h"

#include "KPX5Res_editor_views_ids.h"
#include "photo_browser/editor_views/tool_feedback.h"
#include "platform/classes/win_app.h"
#include "platform/geometry/plane.h"
#include "platform/windows/resources.h"

using enum MouseButton;

void CZoomTool::Paint(HDC dc) {
    if (corner) DrawDottedRect(dc, boxBetween(pressed(Left).point, *corner));
}

bool CZoomTool::OnSetCursor(POINT) {
    SetCursor(LoadCursor(GetResourceModule(), KPX5Res_ids::ZoomCursor));
    return true;
}

void CZoomTool::setCorner(std::optional<POINT> next) {
    if (corner == next) return;
    corner = next;
    InvalidateRect(view, nullptr, false);
}

void CZoomTool::OnMouseMove(POINT point) {
    // Once there is a rectangle, it remains one even if the pointer returns to its start.
    if (isDragging() && (corner || !isClick(point))) setCorner(point);
}

void CZoomTool::OnButtonDown(MouseButton button, POINT point) {
    if (button == Right && !isDragging()) view.ZoomOut(&point);
}

void CZoomTool::OnButtonUp(MouseButton button, POINT point) {
    if (button != Left) return;
    // Must be read before setCorner({}) removes the outline.
    const bool isRect = corner.has_value();
    setCorner({});
    if (isRect)
        view.ZoomToRect(boxBetween(pressed(Left).point, point));
    else
        view.ZoomIn(&point);
}

bool CZoomTool::OnKeyDown(int key) {
    if (key != VK_ESCAPE || !isDragging()) return false;
    cancelDrag();
    setCorner({});
    return true;
}
