/*
 * Keeps a range, page and position and reports user input to the parent as WM_VSCROLL or
 * WM_HSCROLL. Neither mouse nor keys change the stored position; that takes an SBM_SETSCROLLINFO,
 * typically sent by the parent in response. Drawing and mouse tracking go through a ScrollBarPart
 * built from the current state.
 */
#include "platform/windows/controls/scroll_bar.h"

#include <algorithm>

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/scroll_bar_part.h"

namespace {
class ScrollBar : public Control {
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == SBM_SETSCROLLINFO) return setInfo(*reinterpret_cast<const SCROLLINFO*>(lParam), wParam);
        if (message == SBM_GETSCROLLINFO) return getInfo(*reinterpret_cast<SCROLLINFO*>(lParam));
        return Control::message(message, wParam, lParam);
    }

    LRESULT setInfo(const SCROLLINFO& info, bool redraw) {
        if (info.fMask & SIF_RANGE) {
            range.minimum = info.nMin;
            range.maximum = std::max(info.nMin, info.nMax);
        }
        // Comes after the range, which limits it: 0 to 100 includes both ends, so a page can be at
        // most 101.
        if (info.fMask & SIF_PAGE) range.page = std::clamp(info.nPage, 0, range.maximum - range.minimum + 1);
        if (info.fMask & SIF_POS) range.position = info.nPos;
        // Done even if no position was given, since a new range or page can make the old one
        // invalid.
        range.position = range.clamp(range.position);
        if (redraw) repaint();
        return range.position;
    }

    bool getInfo(SCROLLINFO& info) const {
        if (info.fMask & SIF_RANGE) {
            info.nMin = range.minimum;
            info.nMax = range.maximum;
        }
        if (info.fMask & SIF_PAGE) info.nPage = range.page;
        if (info.fMask & SIF_POS) info.nPos = range.position;
        if (info.fMask & SIF_TRACKPOS) info.nTrackPos = trackPosition;
        return true;
    }

    ScrollBarPart part() const {
        // A copy, so that disabling the bar doesn't lose the real range.
        ScrollRange shown = range;
        if (!enabled()) shown.maximum = shown.minimum; // draws no thumb
        return {client(), hasStyle(SBS_VERT), shown};
    }

    void tell(ScrollCode code, int position) {
        // Stored before sending, so that the parent can ask for it with SIF_TRACKPOS while
        // handling the message. The message holds only 16 bits: 70000 would arrive as 4464.
        trackPosition = position;
        SendMessage(parent(), hasStyle(SBS_VERT) ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, position), LPARAM(window));
    }

    void pressed(POINT point, unsigned, bool) override {
        if (hasStyle(WS_TABSTOP)) SetFocus(window);
        POINT screen = point, corner;
        ClientToScreen(window, &screen);
        ClientToScreen(window, &corner);
        ScrollBarPart bar = part();
        bar.track(window, screen, corner, [&](ScrollCode code, int position) {
            if (!alive()) return;
            tell(code, position);
            // The parent may have set a new range or position meanwhile, so tracking continues
            // with the current values.
            bar.range = range;
        });
    }

    bool keyDown(int key) override {
        // Only arrows along the bar's direction are handled; the others return false.
        bool vertical = hasStyle(SBS_VERT);
        const std::pair<int, ScrollCode> keys[] = {{vertical ? VK_UP : VK_LEFT, SB_LINEUP},
                                                   {vertical ? VK_DOWN : VK_RIGHT, SB_LINEDOWN},
                                                   {VK_PRIOR, SB_PAGEUP},
                                                   {VK_NEXT, SB_PAGEDOWN},
                                                   {VK_HOME, SB_TOP},
                                                   {VK_END, SB_BOTTOM}};
        for (auto [known, code] : keys) {
            if (known != key) continue;
            tell(code, 0);
            // The parent may have destroyed the bar while handling the first message.
            if (alive()) tell(SB_ENDSCROLL, 0);
            return true;
        }
        return false;
    }

    // Keeps a dialog from using the arrow keys to change the focus.
    UINT dialogCode(const MSG*) const override { return DLGC_WANTARROWS; }
    void paint(HDC dc, const RECT&) override { part().draw(dc, hot); }

    ScrollRange range{0, 100, 0, 0};
    int trackPosition = 0;
};
} // namespace

void registerScrollBar() { registerControl<ScrollBar>("ScrollBar"); }
