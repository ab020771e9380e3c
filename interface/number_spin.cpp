/*
 * Keeps the number of a field and changes it by arrow clicks or by vertical dragging on the strip
 * between the arrows. Both ways first take over what was typed with ReadText(), then move the
 * value within its limits by SetValue() and write it back with ShowValue(). The reason passed
 * along is set in the field while its text changes and returns to typing afterwards.
 */
#include "interface/number_spin.h"

#include <algorithm>
#include <utility>

#include "interface/number_text.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int halfBand = 2;
}

const MessageMap& CNumberSpin::GetMessageMap() const {
    // Windows can report the second of two quick presses as a double click, so both messages need
    // the same handler.
    static const MessageMap map{
        CSpinButtonCtrl::GetMessageMap(),
        reflectedNotify(UDN_DELTAPOS, &CNumberSpin::OnDeltaPos),
        on<WM_TIMER>(&CNumberSpin::OnTimer),
        on<WM_SETCURSOR>(&CNumberSpin::OnSetCursor),
        on<WM_LBUTTONDOWN>(&CNumberSpin::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CNumberSpin::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CNumberSpin::OnMouseMove),
        on<WM_LBUTTONUP>(&CNumberSpin::OnLButtonUp),
        on<WM_CAPTURECHANGED>(&CNumberSpin::OnCaptureChanged),
    };
    return map;
}

// ---- the value ------------------------------------------------------------------------------------------------------

void CNumberSpin::SetRange(float from, float to, float newStep, float newDragStep) {
    std::tie(minimum, maximum) = std::minmax(from, to);
    if (newStep != 0) step = newStep;
    if (newDragStep != 0) dragStep = newDragStep;
    // Brings the present value into the new range, so 50 becomes 10 for limits of 0 and 10. The
    // field's text stays as it is until ShowValue().
    SetValue(value);
}

void CNumberSpin::SetValue(float wanted) { value = std::clamp(wanted, minimum, maximum); }

void CNumberSpin::ReadText() {
    const std::string text = GetWindowText(buddy);
    // A reader without a result falls back to the number shown last, while parseTypedNumber()
    // gives 0 for unreadable text.
    const float typed = reader ? reader(text).value_or(shown) : parseTypedNumber(text);
    SetValue(typed == 0 && minimum > 0 ? shown : typed);
}

// The field notifies its parent while the reason is set.
void CNumberSpin::ShowValue(int reason) {
    shown = value;
    buddy.SetReason(reason);
    SetWindowText(buddy, formatNumber(format, value));
    if (!buddy) return;
    buddy.SetReason(TypingReason);
    if (reason == ArrowReason || reason == DragReason) buddy.SelectAll(); // typing replaces the number
}

// ---- arrows ---------------------------------------------------------------------------------------------------------

void CNumberSpin::doStep(bool up) {
    float size = step;
    // The factors multiply: with a step of 1, repeat 11 moves by 2, repeat 21 by 10 and repeat 31
    // by 100.
    if (accelerates) size *= float((repeats > 10 ? 2 : 1) * (repeats > 20 ? 5 : 1) * (repeats > 30 ? 10 : 1));
    SetValue(value + (up ? size : -size));
}

LRESULT CNumberSpin::OnDeltaPos(NMUPDOWN& change) {
    repeats = repeating ? repeats + 1 : 0;
    ReadText();
    doStep(change.iDelta < 0);
    ShowValue(ArrowReason);
    return true; // the number belongs to this object, not to the control
}

void CNumberSpin::OnTimer() {
    // The control sends its repeated UDN_DELTAPOS from within Default(). OnDeltaPos() counts only
    // those, and a fresh press starts again at 0.
    repeating = true;
    Default();
    repeating = false;
}

// ---- dragging -------------------------------------------------------------------------------------------------------

bool CNumberSpin::isInBand(POINT point) const {
    RECT area;
    GetClientRect(*this, &area);
    return area.contains(point) && std::abs(point.y - area.bottom / 2) <= px(halfBand);
}

Answer CNumberSpin::OnSetCursor() {
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(*this, &point);
    if (!dragging && !isInBand(point)) return {};
    SetCursor(LoadCursor(StockCursor::SizeNS));
    return true;
}

void CNumberSpin::OnLButtonDown(UINT, POINT point) {
    if (!isInBand(point)) {
        Default();
        return;
    }
    if (IsWindowEnabled(buddy)) SetFocus(buddy);
    if (!*this) return;
    dragging = true;
    lastY = point.y;
    SetCapture(*this);
    // Windows sends no WM_SETCURSOR while the mouse is captured.
    SetCursor(LoadCursor(StockCursor::SizeNS));
    ReadText();
}

void CNumberSpin::OnMouseMove(UINT, POINT point) {
    if (!dragging) {
        Default();
        return;
    }
    // Moving up lowers y, so 4 pixels up with a drag step of 0.5 add 2. As lastY advances even
    // when the value is at a limit, turning back takes effect at once.
    const int moved = point.y - std::exchange(lastY, point.y);
    if (moved == 0) return;
    SetValue(value - float(moved) * dragStep);
    POINT pointer;
    GetCursorPos(&pointer);
    const int height = GetSystemMetrics(SM_CYFULLSCREEN), nearEdge = px(20);
    if (wrapCursor && (pointer.y < nearEdge || pointer.y > height - nearEdge)) {
        // The jump mustn't count as movement. With a height of 1080 and an edge of 20, a pointer
        // at 19 goes to 1060, and lastY moves by the same 1041.
        const int shift = (pointer.y < nearEdge ? 1 : -1) * (height - 2 * nearEdge + 1);
        SetCursorPos(pointer.x, pointer.y < nearEdge ? height - nearEdge : nearEdge);
        lastY += shift;
    }
    ShowValue(DragReason);
}

void CNumberSpin::OnLButtonUp() {
    if (dragging) {
        endDrag();
        ShowValue(DragReason);
    }
    Default();
    if (!*this) return;
    ShowValue(LeftReason);
    if (!*this) return;
    const HWND target = buddy.GetFocusTarget();
    if (!target) return;
    buddy.SetReason(LeftReason); // the parent was notified already
    SetFocus(target);
    if (buddy) buddy.SetReason(TypingReason);
}

void CNumberSpin::endDrag() {
    // Cleared first, because ReleaseCapture() sends WM_CAPTURECHANGED at once and
    // OnCaptureChanged() would end the drag again.
    dragging = false;
    if (GetCapture() == *this) ReleaseCapture();
    InvalidateRect(*this);
}

void CNumberSpin::OnCaptureChanged() {
    if (dragging) endDrag();
    Default();
}
