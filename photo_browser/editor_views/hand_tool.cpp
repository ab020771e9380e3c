/*
 * Moves the picture step by step while the left or middle button is down: each mouse move scrolls
 * by the distance from the previous point, which then becomes the new start. hasMoved separates
 * drags from clicks.
 */
#include "photo_browser/editor_views/hand_tool.h"

#include <cstdlib>

#include "KPX5Res_editor_ids.h"
#include "KPX5Res_editor_views_ids.h"
#include "photo_browser/editor_views/editor_view.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"

using enum MouseButton;

bool CHandTool::OnSetCursor(POINT) {
    SetCursor(LoadCursor(GetResourceModule(), KPX5Res_ids::HandCursor));
    return true;
}

void CHandTool::OnButtonDown(MouseButton button, POINT point) {
    if (button == Right) return;
    from = point;
    hasMoved = false;
}

void CHandTool::OnMouseMove(POINT point) {
    if (!pressed(Left).isDown && !pressed(Middle).isDown) return;
    // Start minus current point: moving the mouse 10 to the right gives x = -10.
    const POINT distance{from.x - point.x, from.y - point.y};
    // Stays true once the limit is exceeded, so later steps of a single pixel count too. Until
    // then from is kept, and the first scroll covers the whole way.
    hasMoved = hasMoved || std::abs(distance.x) > px(2) || std::abs(distance.y) > px(2);
    if (!hasMoved || distance == POINT{}) return;
    view.ScrollBy(distance);
    from = point;
}

void CHandTool::OnButtonUp(MouseButton button, POINT point) {
    OnMouseMove(point);
    if (hasMoved)
        view.EndScroll();
    else if (button == Middle && view.GetHost())
        PostMessage(view.GetHost()->HostWindow(), WM_COMMAND, KPX5Res_ids::FillScreen, 0);
}
