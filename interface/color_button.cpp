/*
 * Shows a colour on an owner-drawn button and opens the colour dialog when the button is used. The
 * mouse comes in through OnLButtonDown() and the keyboard through OnClicked(); both lead to
 * chooseColor(), which takes over the choice and then sends a click command to the parent. That
 * command is reflected to the button as well, so isTelling must mark it, or OnClicked() would open
 * the dialog again.
 */
#include "interface/color_button.h"

#include <utility>

#include "Platform_controls_ids.h"
#include "interface/lines_and_frames.h"
#include "interface/modal_state.h"
#include "platform/classes/color_dialog.h"
#include "platform/classes/win_app.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

CColorButton::CColorButton()
    : color(GetSysColor(COLOR_BTNFACE)) {}

const MessageMap& CColorButton::GetMessageMap() const {
    static const MessageMap map{
        CButton::GetMessageMap(),
        reflected<WM_DRAWITEM>(&CColorButton::OnDrawItem),
        reflectedNotice(BN_CLICKED, &CColorButton::OnClicked),
        on<WM_LBUTTONDOWN>(&CColorButton::OnLButtonDown),
        on<WM_SETCURSOR>(&CColorButton::OnSetCursor),
    };
    return map;
}

namespace {
std::string describe(COLORREF color, int index) {
    const int red = GetRValue(color), green = GetGValue(color), blue = GetBValue(color);
    // Red is in the highest byte, unlike in a COLORREF: 255, 128, 0 gives 0xFF8000.
    const int web = red << 16 | green << 8 | blue;
    return index < 0 ? FormatString(platformResources(), Platform_ids::ColorTip, red, green, blue, web)
                     : FormatString(platformResources(), Platform_ids::PaletteColorTip, index, red, green, blue, web);
}
} // namespace

void CColorButton::OnAttach() {
    // Decided once, when the window is attached; a later ShowColorTip() creates no tooltip.
    if (!colorTip) return;
    toolTip.Create(*this, TTS_ALWAYSTIP);
    toolTip.AddTool(*this, describe(color, paletteIndex));
}

void CColorButton::SetColor(COLORREF newColor) {
    color = newColor;
    // -1 leaves out the palette index, which describes the entry shown at first and needn't fit
    // the new colour.
    if (toolTip) toolTip.AddTool(*this, describe(color, -1));
    if (*this) RedrawWindow(*this, nullptr, false, true);
}

void CColorButton::OnLButtonDown() {
    if (clickable) Default();
    chooseColor();
}

// Gets two notifications: a click by the keyboard, which opens the dialog, and the one that chooseColor() sends.
Answer CColorButton::OnClicked() {
    // Reads and clears the mark in one step, so the next click by the keyboard opens the dialog
    // again.
    if (std::exchange(isTelling, false)) return {};
    chooseColor();
    return 0;
}

void CColorButton::chooseColor() {
    {
        // The block ends the dialog and the modal scope before the parent hears of the choice, as
        // the parent may react with windows of its own.
        const ModalScope modal(GetParent(*this));
        CColorDialog dialog(color, GetTopLevel(*this));
        dialog.customColors[0] = color;
        if (dialog.DoModal() == IDOK) SetColor(dialog.color);
    }
    // The button may have been destroyed while the dialog was open. After a cancelled dialog the
    // command is sent too, with the colour unchanged.
    if (!*this) return;
    isTelling = true;
    SendMessage(GetParent(*this), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(*this), BN_CLICKED), LPARAM(HWND(*this)));
}

Answer CColorButton::OnSetCursor() {
    if (clickable) SetCursor(LoadCursor(StockCursor::Hand));
    // True tells Windows that the cursor has been dealt with, so the default handling doesn't
    // replace the hand.
    return true;
}

void CColorButton::OnDrawItem(const DRAWITEMSTRUCT& item) {
    const RECT& rect = item.rcItem;
    if (look == Look::Raised) {
        drawRaised(item);
        return;
    }
    FillSolidRect(item.hDC, rect, color);
    const bool black = look == Look::FlatWithBlackFrame;
    // A dark line above and on the left with a light one below and on the right makes the flat
    // button look sunken.
    const COLORREF above = black ? RGB(0, 0, 0) : GetSysColor(COLOR_BTNSHADOW);
    const COLORREF below = black ? RGB(0, 0, 0) : GetSysColor(COLOR_BTNHIGHLIGHT);
    DrawSolidLine(item.hDC, rect.left, rect.top, rect.right, rect.top, above);
    DrawSolidLine(item.hDC, rect.left, rect.top, rect.left, rect.bottom, above);
    // The right and bottom edges of a RECT lie outside of it, hence - 1 for the last column and
    // row.
    DrawSolidLine(item.hDC, rect.right - 1, rect.top, rect.right - 1, rect.bottom, below);
    DrawSolidLine(item.hDC, rect.left, rect.bottom - 1, rect.right, rect.bottom - 1, below);
}

// Draws a normal button with the colour inside; a disabled button shows no colour.
void CColorButton::drawRaised(const DRAWITEMSTRUCT& item) const {
    constexpr int around = 4;
    const LookState state = lookOf(item);
    FillSolidRect(item.hDC, item.rcItem, GetSysColor(COLOR_BTNFACE));
    Style::button(item.hDC, item.rcItem, state);
    const RECT& rect = item.rcItem;
    const int gap = px(around);
    // The negative amount shrinks the area, so that the button's edge stays visible around the
    // colour.
    if (!state.disabled) FillSolidRect(item.hDC, grown(rect, -gap), color);
}

void DDX_ColorButton(CDataExchange& data, CColorButton& button, COLORREF& color) {
    // Without a window neither side is changed: the variable keeps its value when saving.
    if (!button) return;
    if (data.saves())
        color = button.GetColor();
    else
        button.SetColor(color);
}
