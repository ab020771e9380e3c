/*
 * Turns a static control into a link that opens an address or, with LinkTellsParent, sends a
 * command to its parent. OnAttach completes the text and address, then sets up the font, size and
 * tooltip; later changes of style or address repeat only the parts they affect. Mouse and focus
 * handlers keep the flags hover, pressed and focused, from which OnCtlColor chooses the colour at
 * the next repaint. Mouse and keyboard both end in FollowLink.
 */
#include "interface/hyper_link.h"

#include "Platform_controls_ids.h"
#include "interface/modal_state.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/text.h"
#include "platform/shell/associations.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

const MessageMap& CHyperLink::GetMessageMap() const {
    static const MessageMap map{
        CStatic::GetMessageMap(),
        reflected<WM_CTLCOLOR>(&CHyperLink::OnCtlColor),
        on<WM_NCHITTEST>(&CHyperLink::OnNcHitTest),
        on<WM_MOUSEMOVE>(&CHyperLink::OnMouseMove),
        on<WM_MOUSELEAVE>(&CHyperLink::OnMouseLeave),
        on<WM_LBUTTONDOWN>(&CHyperLink::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CHyperLink::OnLButtonDown),
        on<WM_LBUTTONUP>(&CHyperLink::OnLButtonUp),
        on<WM_KEYDOWN>(&CHyperLink::OnKeyDown),
        on<WM_SETCURSOR>(&CHyperLink::OnSetCursor),
        on<WM_SETFOCUS>(&CHyperLink::OnSetFocus),
        on<WM_KILLFOCUS>(&CHyperLink::OnKillFocus),
    };
    return map;
}

void CHyperLink::OnAttach() {
    // Text and address stand in for each other if one is empty. This has to come before makeFont,
    // which fits the window to the text.
    if (url.empty()) url = GetWindowText(*this);
    if (GetWindowText(*this).empty()) SetWindowText(*this, url);
    LOGFONT description;
    const auto font = HFONT(SendMessage(*this, WM_GETFONT));
    GetFontInfo(font ? font : GetInterfaceFont(), &description);
    makeFont(description);
    toolTip.Create(*this);
    toolTip.AddTool(*this, url);
}

// ---- how it looks ---------------------------------------------------------------------------------------------------

void CHyperLink::SetURL(const std::string& address) {
    url = address;
    // Without a window, only the address is kept; OnAttach does the rest later.
    if (!*this) return;
    fitToText();
    toolTip.AddTool(*this, url);
}

bool CHyperLink::ModifyLinkStyle(unsigned remove, unsigned add, bool redraw) {
    // A style can't be removed and added in one call; nothing is changed then.
    if (remove & add) return false;
    linkStyle = (linkStyle & ~remove) | add;
    if (!redraw || !*this) return true;
    LOGFONT description;
    // Only the underline is part of the font, so other styles don't need a new one.
    if ((remove | add) & LinkUnderlined && GetFontInfo(linkFont, &description)) makeFont(description);
    if (add & LinkFitsText) fitToText();
    InvalidateRect(*this);
    return true;
}

void CHyperLink::SetLinkFont(const LOGFONT& description) { makeFont(description); }

void CHyperLink::makeFont(LOGFONT description) {
    // The link style decides about the underline, whatever the description says.
    description.lfUnderline = linkStyle & LinkUnderlined;
    linkFont = CreateFontIndirect(description);
    // The control goes on using this handle without a copy of its own, so linkFont has to live as
    // long as the control shows text.
    SendMessage(*this, WM_SETFONT, WPARAM(HFONT(linkFont)), true);
    fitToText();
}

void CHyperLink::fitToText() {
    if (!(linkStyle & LinkFitsText)) return;
    const CClientDC dc(*this);
    const Selected font(dc, linkFont);
    SIZE size;
    GetTextExtentPoint(dc, GetWindowText(*this), &size);
    RECT place;
    GetWindowRect(*this, &place);
    // SetWindowPos expects the place of a child window in its parent's coordinates.
    MapWindowPoints(nullptr, GetParent(*this), reinterpret_cast<POINT*>(&place), 2);
    const auto style = DWORD(GetWindowLong(*this, GWL_STYLE));
    if (style & SS_CENTERIMAGE) place.top += (place.height() - size.cy) / 2;
    // Shrinks the window around the text without moving the text. A control 100 wide at 10 with a
    // text of 40 starts at 40 if centred, and at 70 if aligned to the right.
    if ((style & SS_TYPEMASK) == SS_CENTER) place.left += (place.width() - size.cx) / 2;
    if ((style & SS_TYPEMASK) == SS_RIGHT) place.left = place.right - size.cx;
    SetWindowPos(*this, nullptr, place.left, place.top, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
}

HBRUSH CHyperLink::OnCtlColor(HDC dc) {
    const bool marked = (hover && linkStyle & LinkHot) || (focused && !(linkStyle & LinkPlainFocus));
    SetTextColor(dc, themeColor(marked ? Color::ButtonText : Color::AccentHot));
    SetBkMode(dc, TRANSPARENT);
    return GetSysColorBrush(COLOR_BTNFACE);
}

// ---- following it ---------------------------------------------------------------------------------------------------

void CHyperLink::FollowLink(bool redraw) {
    if (linkStyle & LinkTellsParent) {
        // The high word of the first parameter is 0, which is STN_CLICKED, so the parent sees an
        // ordinary click on a static control.
        SendMessage(GetParent(*this), WM_COMMAND, WPARAM(GetDlgCtrlID(*this)), LPARAM(HWND(*this)));
        return;
    }
    if (!openLink(url)) {
        MessageBeep();
        const HWND owner = GetTopLevel(*this);
        const ModalScope modal(owner);
        MessageBox(owner, LoadString(platformResources(), Platform_ids::LinkFailed), GetWindowText(owner),
                   MB_OK | MB_ICONWARNING);
        return;
    }
    // Reached only if the link was opened; telling the parent doesn't count as a visit.
    visited = true;
    if (redraw) InvalidateRect(*this);
}

void CHyperLink::OnMouseMove() {
    // Repaints only when the pointer enters, not on each move.
    if (!std::exchange(hover, true)) InvalidateRect(*this);
}
void CHyperLink::OnMouseLeave() {
    // Clearing pressed, too, means that a press followed by leaving the link and coming back
    // doesn't follow it on release.
    hover = pressed = false;
    InvalidateRect(*this);
}

void CHyperLink::OnLButtonDown() {
    if (linkStyle & LinkTakesFocus) SetFocus(*this);
    pressed = true;
    if (linkStyle & LinkOnPress) FollowLink();
}

void CHyperLink::OnLButtonUp() {
    // A release counts only after a press on this link. With LinkOnPress, the link was already
    // followed on the press and mustn't open twice.
    if (std::exchange(pressed, false) && !(linkStyle & LinkOnPress)) FollowLink();
}

Answer CHyperLink::OnKeyDown(int key) {
    if (key != VK_SPACE) return {};
    FollowLink();
    return 0;
}

bool CHyperLink::OnSetCursor() {
    SetCursor(LoadCursor(linkStyle & LinkPlainCursor ? StockCursor::Arrow : StockCursor::Hand));
    // True ends the handling of WM_SETCURSOR; otherwise the default handling could set another
    // cursor.
    return true;
}

void CHyperLink::OnSetFocus() {
    focused = true;
    InvalidateRect(*this);
}
void CHyperLink::OnKillFocus() {
    focused = hover = false;
    InvalidateRect(*this);
}
