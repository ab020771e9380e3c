/*
 * Paints the whole status bar itself, in the colours of the current skin. Panes are laid out from
 * the right edge to the left; one without a width takes what remains.
 */
#include "interface/status_bar_ex.h"

#include "interface/lines_and_frames.h"
#include "interface/own_messages.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

const MessageMap& CStatusBarEx::GetMessageMap() const {
    static const MessageMap map{
        CStatusBar::GetMessageMap(),
        on<WM_PAINT>(&CStatusBarEx::OnPaint),
        on<MSG_SKIN_CHANGED>(&CStatusBarEx::OnSkinChanged),
    };
    return map;
}

// The two extra letters leave room for the inset and the frame of the pane, in proportion to the
// font.
int CStatusBarEx::WidthFor(const std::string& text) {
    const CClientDC dc(nullptr);
    const Selected font(dc, GetInterfaceFont());
    SIZE size;
    GetTextExtentPoint(dc, text + "MM", &size);
    return size.cx;
}

void CStatusBarEx::OnPaint() {
    constexpr int textInset = 5;
    const CPaintDC dc(*this);
    RECT client;
    GetClientRect(*this, &client);
    FillSolidRect(dc, client, GetSysColor(COLOR_BTNFACE));
    FillSolidRect(dc, {client.left, client.top, client.right, client.top + px(1)}, GetSysColor(COLOR_BTNSHADOW));

    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    int right = client.right;
    // Example: in a bar 500 wide with panes of 0, 100 and 80, the last covers 420 to 499, the
    // middle one 320 to 419, and the first goes from the inset to 319. The loop ends early once
    // the panes have used up more than the width.
    for (size_t i = GetPanes().size(); i-- > 0 && right >= 0;) {
        const Pane& pane = GetPanes()[i];
        const RECT rect{pane.width ? right - pane.width : px(textInset), client.top + px(2), right - 1,
                        client.bottom - 1};
        if (pane.width) Style::edge(dc, rect, false);
        // A disabled pane keeps its place and its frame but shows no text.
        std::string text = pane.disabled ? std::string() : pane.text;
        DrawTextEllipsis(dc, text, rect.width() - (pane.width ? px(textInset) : 0));
        SIZE size;
        GetTextExtentPoint(dc, text, &size);
        // Centres the text in the pane and moves it down by 1.5 scaled pixels, because the pane
        // begins below the top line. At normal scale, a pane 20 high and text 14 high give 3 +
        // 1.5, cut to 4.
        TextOut(dc, rect.left + (pane.width ? px(textInset) : 0),
                client.top + int(float(rect.height() - size.cy) * 0.5F + 1.5F * float(px(1))), text);
        right -= pane.width;
    }
}

void CStatusBarEx::OnSkinChanged() {
    // Nothing needs to be erased, as OnPaint() fills the whole client area. UpdateWindow() shows
    // the new colours at once.
    InvalidateRect(*this, nullptr, false);
    UpdateWindow(*this);
}
