#include "interface/focus_controls.h"

#include "interface/lines_and_frames.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

// ---- editing a name -------------------------------------------------------------------------------------------------

const MessageMap& CInPlaceEdit::GetMessageMap() const {
    static const MessageMap map{
        CEdit::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&CInPlaceEdit::OnLButtonDown),
        on<WM_LBUTTONUP>(&CInPlaceEdit::keepCapture),
        on<WM_RBUTTONDOWN>(&CInPlaceEdit::OnRButtonDown),
        on<WM_CONTEXTMENU>(&CInPlaceEdit::keepCapture),
        on<WM_MOUSEWHEEL>(&CInPlaceEdit::OnMouseWheel),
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

// A click outside of the field accepts the text, and is passed on to the window below. Dispatched at once instead of
// posted, so that it precedes what the end of the editing has posted: a refused name is asked for again after the
// click.
void CInPlaceEdit::pressed(UINT message, UINT keys, POINT point) {
    const HWND field = *this;
    ClientToScreen(field, &point);
    RECT place;
    GetWindowRect(field, &place);
    if (place.contains(point)) {
        Default();
        return;
    }
    end(false); // may delete this object
    HWND under = WindowFromPoint(point);
    const auto partOf = [&](HWND window) { return SendMessage(window, WM_NCHITTEST, 0, MAKELPARAM(point.x, point.y)); };
    while (partOf(under) == HTTRANSPARENT) // the picture tip of a list
        under = GetParent(under);
    const LRESULT part = partOf(under);
    MSG press{under, message, keys};
    if (part == HTVSCROLL || part == HTHSCROLL) {
        press.message = message == WM_LBUTTONDOWN ? WM_NCLBUTTONDOWN : WM_NCRBUTTONDOWN;
        press.wParam = WPARAM(part);
    } else {
        ScreenToClient(under, &point);
    }
    press.lParam = MAKELPARAM(point.x, point.y);
    DispatchMessage(press);
}

// The control releases the mouse at the end of a click and for its menu.
void CInPlaceEdit::keepCapture() {
    const HWND field = *this; // the object may be deleted while the menu is open
    Default();
    if (GetFocus() == field) SetCapture(field);
}

void CInPlaceEdit::OnMouseWheel(UINT keys, int delta, POINT screen) {
    const HWND under = WindowFromPoint(screen);
    if (under == *this)
        Default();
    else
        SendMessage(under, WM_MOUSEWHEEL, MAKEWPARAM(int(keys), delta), MAKELPARAM(screen.x, screen.y));
}

// ---- a number with a list of common values --------------------------------------------------------------------------

bool CComboEx::PreTranslateMessage(MSG& message) {
    const bool isListOpen = GetDroppedState(); // it handles keys itself
    if (message.message != WM_KEYDOWN || message.wParam != VK_RETURN || isListOpen) return false;
    if (focusAfterEnter) SetFocus(focusAfterEnter);
    return true;
}

// ---- slider ---------------------------------------------------------------------------------------------------------

const MessageMap& CFlatSlider::GetMessageMap() const {
    static const MessageMap map{CSliderCtrl::GetMessageMap(), on<WM_SETFOCUS>(&CFlatSlider::OnSetFocus),
                                on<WM_PAINT>(&CFlatSlider::OnPaint)};
    return map;
}

void CFlatSlider::OnSetFocus(HWND before) {
    if (before) SetFocus(before);
}

void CFlatSlider::OnPaint() {
    if (!flat) {
        Default();
        return;
    }
    RECT groove, thumb;
    SendMessage(*this, TBM_GETCHANNELRECT, 0, LPARAM(&groove));
    SendMessage(*this, TBM_GETTHUMBRECT, 0, LPARAM(&thumb));
    const CPaintDC dc(*this);
    FillSolidRect(dc, GetClientRect(*this), GetSysColor(COLOR_BTNFACE));
    const int middle = groove.top + px(1);
    FillSolidRect(dc, groove.left, groove.top, groove.right, middle, GetSysColor(COLOR_3DDKSHADOW));
    FillSolidRect(dc, groove.left, middle, groove.right, middle + px(1), GetSysColor(COLOR_BTNHIGHLIGHT));
    FillSolidRect(dc, thumb, GetSysColor(COLOR_BTNFACE));
    Style::edge(dc, thumb, true);
}

// ---- bold text ------------------------------------------------------------------------------------------------------

const MessageMap& CBannerStatic::GetMessageMap() const {
    static const MessageMap map{CStatic::GetMessageMap(), reflected<WM_CTLCOLOR>(&CBannerStatic::OnCtlColor)};
    return map;
}

void CBannerStatic::SetBoldFont() { SendMessage(*this, WM_SETFONT, WPARAM(GetStrongInterfaceFont()), true); }

HBRUSH CBannerStatic::OnCtlColor(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    return GetStockBrush(StockBrush::Null);
}
