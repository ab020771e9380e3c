#include "drawing_tools/base/track_tool.h"

#include <utility>

#include "drawing/plugins/tool_input.h"
#include "drawing/services/ui_manager.h"
#include "platform/windows/window.h"

HRESULT CTrackTool::OnAttach(HWND) { return document->GetUIManager(commands.out()); }

HRESULT CTrackTool::OnSetCursor(IVnxView&) {
    if (cursor) SetCursor(cursor);
    return S_OK;
}

POINT CTrackTool::snapped(IVnxMapper& mapper, int page, POINT point) const {
    POINT result = point;
    return document->SnapPoint({&mapper, page}, &point, &result, nullptr) == S_OK ? result : point;
}

HRESULT CTrackTool::OnMouseMove(IVnxView& over, POINT at) {
    CPointerTool::OnMouseMove(over, at);
    if (wasRefused) return S_FALSE;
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

// The visible part of the page in pixels of the view. The whole client area if the page isn't visible.
RECT CTrackTool::seenPage() const {
    RECT client, page;
    Holder<IVnxMapper> mapper;
    view->GetClient(&client);
    if (FAILED(view->GetDefaultMapper(mapper.out())) || FAILED(document->GetPageRect(&page))) return client;
    mapper->TransformRects(&page, &page, 1);
    const RECT seen = {std::max(client.left, page.left), std::max(client.top, page.top),
                       std::min(client.right, page.right), std::min(client.bottom, page.bottom)};
    return seen.empty() ? client : seen;
}

HRESULT CTrackTool::OnKey(uint32_t key) {
    if (key != returnKey || isDragging() || !view) return CPointerTool::OnKey(key);
    const RECT seen = seenPage();
    const SIZE size = sizeByKey({seen.width(), seen.height()});
    if (size.cx <= 0) return CPointerTool::OnKey(key);
    const POINT middle = {(seen.left + seen.right) / 2, (seen.top + seen.bottom) / 2},
                corner = {middle.x - size.cx / 2, middle.y - size.cy / 2};
    const Holder<IVnxView> shown = view;
    const Holder<IVnxTool> kept(this); // the tool may end after the drag
    // A key has no position on which another tool could refuse the drag.
    const bool asked = std::exchange(asksOthers, false);
    OnLButtonDown(*shown, isDrawnFromCenter() ? middle : corner);
    if (isDragging()) OnLButtonUp(*shown, {corner.x + size.cx, corner.y + size.cy});
    asksOthers = asked;
    return S_OK;
}

void CTrackTool::TrackPoint(POINT& current) {
    current = snapped(dragMapper(), dragPage, current);
    ShowDrag(dragStart(), current);
}

void CTrackTool::SetEndPoint(POINT& end) {
    end = snapped(dragMapper(), dragPage, end);
    ClearRulerEndMarker();
}
