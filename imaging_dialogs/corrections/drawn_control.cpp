/*
 * Turns mouse messages into drags for the derived controls and notifies the parent at their end. A
 * press that StartDrag accepts captures the mouse, and Drag then gets each position until the
 * capture is lost.
 */
#include "imaging_dialogs/corrections/drawn_control.h"

#include "platform/classes/device_contexts.h"
#include "platform/windows/theme.h"

const MessageMap& DrawnControl::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&DrawnControl::OnPaint),
        on<WM_ERASEBKGND>(&DrawnControl::OnEraseBkgnd),
        on<WM_NCHITTEST>(&DrawnControl::OnNcHitTest),
        on<WM_LBUTTONDOWN>(&DrawnControl::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&DrawnControl::OnLButtonDown),
        on<WM_MOUSEMOVE>(&DrawnControl::OnMouseMove),
        on<WM_LBUTTONUP>(&DrawnControl::OnLButtonUp),
        on<WM_CAPTURECHANGED>(&DrawnControl::OnCaptureChanged),
    };
    return map;
}

void DrawnControl::OnPaint() {
    const CPaintDC dc(*this);
    const RECT area = GetClientRect(*this);
    // Painting covers the whole area, since OnEraseBkgnd leaves the old pixels in place.
    FillSolidRect(dc, area, GetSysColor(COLOR_BTNFACE));
    Draw(dc, area);
}

void DrawnControl::OnLButtonDown(UINT, POINT point) {
    if (!StartDrag(point)) return;
    SetCapture(*this);
    isDragging = true;
    Drag(point);
}

void DrawnControl::OnMouseMove(UINT, POINT point) {
    if (isDragging) Drag(point);
}

void DrawnControl::OnLButtonUp() {
    // Releasing the capture leads to OnCaptureChanged, which notifies the parent. Calling TellEnd
    // here too would do so twice.
    if (isDragging)
        ReleaseCapture();
    else
        TellEnd();
}

void DrawnControl::OnCaptureChanged() {
    if (std::exchange(isDragging, false)) TellEnd();
}

void DrawnControl::TellEnd() const { SendMessage(GetParent(*this), WM_COMMAND, dragEnded, LPARAM(HWND(*this))); }
