#include "interface/focus_controls.h"

#include "platform/graphics/text.h"

// ---- a name in its place --------------------------------------------------------------------------------------------

const MessageMap& CInPlaceEdit::GetMessageMap() const {
    static const MessageMap map{
        CEdit::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&CInPlaceEdit::OnLButtonDown),
        on<WM_LBUTTONUP>(&CInPlaceEdit::OnLButtonUp),
    };
    return map;
}

void CInPlaceEdit::end(bool cancel) {
    cancelled = cancel;
    if (GetCapture() == *this) ReleaseCapture();
    SetFocus(GetParent(*this));
}

bool CInPlaceEdit::PreTranslateMessage(MSG& message) {
    const bool ends = message.message == WM_KEYDOWN && (message.wParam == VK_RETURN || message.wParam == VK_ESCAPE);
    if (ends) end(message.wParam == VK_ESCAPE);
    return ends;
}

// A click elsewhere takes over the text and still does what it was meant for.
void CInPlaceEdit::OnLButtonDown(UINT keys, POINT point) {
    ClientToScreen(*this, &point);
    RECT place;
    GetWindowRect(*this, &place);
    if (place.contains(point)) {
        Default();
        return;
    }
    end(false);
    const HWND under = WindowFromPoint(point);
    ScreenToClient(under, &point);
    PostMessage(under, WM_LBUTTONDOWN, keys, MAKELPARAM(point.x, point.y));
}

void CInPlaceEdit::OnLButtonUp() {
    Default();
    if (GetFocus() == *this) StartCapture();
}

// ---- Enter hands the focus on ---------------------------------------------------------------------------------------

bool CComboEx::PreTranslateMessage(MSG& message) {
    if (message.message != WM_KEYDOWN || message.wParam != VK_RETURN) return false;
    if (focusAfterEnter) SetFocus(focusAfterEnter);
    return true;
}

// ---- a slider without the focus -------------------------------------------------------------------------------------

const MessageMap& CFlatSlider::GetMessageMap() const {
    static const MessageMap map{CSliderCtrl::GetMessageMap(), on<WM_SETFOCUS>(&CFlatSlider::OnSetFocus)};
    return map;
}

void CFlatSlider::OnSetFocus(HWND before) {
    if (before) SetFocus(before);
}

// ---- a heading ------------------------------------------------------------------------------------------------------

const MessageMap& CBannerStatic::GetMessageMap() const {
    static const MessageMap map{CStatic::GetMessageMap(), reflected<WM_CTLCOLOR>(&CBannerStatic::OnCtlColor)};
    return map;
}

void CBannerStatic::SetBoldFont() { SendMessage(*this, WM_SETFONT, WPARAM(GetStrongInterfaceFont()), true); }

HBRUSH CBannerStatic::OnCtlColor(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    return GetStockBrush(StockBrush::Null);
}
