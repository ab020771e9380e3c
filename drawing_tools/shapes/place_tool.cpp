/*
 * Turns one drag into the two points between which a derived tool puts its content. Both ends snap
 * to the page, and a short drag collapses to its start, so that it counts as a click. If a ratio
 * is set, the end moves onto the diagonal with these proportions.
 */
#include "drawing_tools/shapes/place_tool.h"

#include "KVect5Res_shapes_ids.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/handles.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

CPlaceTool::CPlaceTool() {
    constexpr int placing = 7;
    isForOneDrag = true;
    ownMode = placing;
}

HRESULT CPlaceTool::OnAttach(HWND mainFrame) {
    cursor = LoadCursor(KmfGetResourceInstExt(), KVect5Res_ids::PlaceCursor);
    return CTrackTool::OnAttach(mainFrame);
}

void CPlaceTool::OnViewActivated(IVnxView& active) { // sets the focus, so that Escape works before the first click
    HWND window = nullptr;
    if (SUCCEEDED(active.GetHWND(&window)) && window) SetFocus(window);
}

void CPlaceTool::SetStartPoint(POINT& start) { start = snapped(dragMapper(), dragPage, start); }

void CPlaceTool::TrackPoint(POINT& current) {
    constexpr int still = 5; // shorter drags count as a click, in pixels
    const POINT start = dragStart(), free = current;
    current = snapped(dragMapper(), dragPage, free);
    if (IsNearPoint(dragMapper(), start, current, still)) {
        current = start;
    } else if (ratio > 0) {
        constexpr double length = 100000;
        const bool isRising = (free.x > start.x) != (free.y > start.y);
        // With a ratio of 1.5, a drag to the lower right gets a line that runs 100000 to the right
        // and about 66666 down. A drag to the upper left gets the same line, so the snapping must
        // treat it as extending beyond both points.
        const POINT diagonal[] = {start, {start.x + int(length), cut(start.y + length / (isRising ? -ratio : ratio))}};
        document->SnapPointOnLine({&dragMapper(), dragPage}, diagonal, &free, &current, nullptr);
    }
    ShowDrag(start, current);
}

void CPlaceTool::SetEndPoint(POINT& end) {
    // The final point takes the same path as the tracked ones, so the result matches the last
    // feedback.
    TrackPoint(end);
    ClearRulerEndMarker();
}

void CPlaceTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) {
    const RECT box = boxBetween(start, current);
    POINT corners[] = {{box.left, box.top},
                       {box.right, box.top},
                       {box.right, box.bottom},
                       {box.left, box.bottom},
                       {box.left, box.top}};
    mapper.TransformPoints(corners, corners, 5);
    Polyline(dc, corners);
}
