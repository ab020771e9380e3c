/*
 * Forwards painting and the mouse to two callbacks: a press captures the mouse and picks at once,
 * and moves go on picking until the button is released.
 */
#include "platform/classes/pick_area.h"

#include <algorithm>

#include "platform/classes/device_contexts.h"

const MessageMap& PickArea::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&PickArea::OnPaint),
        on<WM_ERASEBKGND>(&PickArea::OnEraseBkgnd),
        on<WM_NCHITTEST>(&PickArea::OnNcHitTest),
        on<WM_LBUTTONDOWN>(&PickArea::OnLButtonDown),
        on<WM_MOUSEMOVE>(&PickArea::OnMouseMove),
        on<WM_LBUTTONUP>(&PickArea::OnLButtonUp),
    };
    return map;
}

void PickArea::OnPaint() {
    CPaintDC dc(*this);
    RECT area = GetClientRect(*this);
    if (draw) draw(dc, area);
}

void PickArea::OnLButtonDown(UINT keys, POINT point) {
    SetCapture(*this);
    OnMouseMove(keys, point);
}

void PickArea::OnMouseMove(UINT, POINT point) {
    // Plain hovering has no capture, so it picks nothing.
    if (GetCapture() != *this || !pick) return;
    RECT area = GetClientRect(*this);
    // In an area 100 wide, a drag to x = 130 picks 99 and one to -5 picks 0.
    pick({std::clamp<LONG>(point.x, 0, area.right - 1), std::clamp<LONG>(point.y, 0, area.bottom - 1)});
}
