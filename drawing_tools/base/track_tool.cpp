/*
 * Turns the pointer's position into snapped document points and shows them in the status bar and
 * on the rulers. Between drags, OnMouseMove() does this itself; during a drag, TrackPoint() does.
 * TrackPoint() and SetEndPoint() replace their argument, so callers go on with the snapped point.
 */
#include "drawing_tools/base/track_tool.h"

#include "drawing/services/ui_manager.h"
#include "platform/windows/window.h"

HRESULT CTrackTool::OnAttach(HWND) { return document->GetUIManager(commands.out()); }

HRESULT CTrackTool::OnSetCursor(IVnxView&) {
    if (cursor) SetCursor(cursor);
    return S_OK;
}

POINT CTrackTool::snapped(IVnxMapper& mapper, int page, POINT point) const {
    POINT result = point;
    // Only S_OK counts. After other results, even successful ones such as S_FALSE, the point stays
    // where it was.
    return document->SnapPoint({&mapper, page}, &point, &result, nullptr) == S_OK ? result : point;
}

HRESULT CTrackTool::OnMouseMove(IVnxView& over, POINT at) {
    CPointerTool::OnMouseMove(over, at);
    if (wasRefused) return S_FALSE;
    // TrackPoint() shows the readouts of a drag.
    if (isDragging()) return S_OK;
    int page = 1;
    Holder<IVnxMapper> mapper;
    over.GetCurrentPage(&page);
    if (const HRESULT result = over.GetDefaultMapper(mapper.out()); FAILED(result)) return result;
    const POINT point = snapped(*mapper, page, toDocument(*mapper, at));
    ShowPositionReadout(point);
    SetRulerStartMarker(point);
    ClearRulerEndMarker();
    return S_OK;
}

HRESULT CTrackTool::OnPress(POINT, IVnxMapper&) { return IsLayerEditable() ? S_OK : S_FALSE; }

void CTrackTool::TrackPoint(POINT& current) {
    current = snapped(dragMapper(), dragPage, current);
    ShowDrag(dragStart(), current);
}

void CTrackTool::SetEndPoint(POINT& end) {
    end = snapped(dragMapper(), dragPage, end);
    ClearRulerEndMarker();
}
