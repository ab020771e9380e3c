#include "platform/windows/controls/track_bar.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "look_tokens.h"
#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"

namespace {
class TrackBar : public Control {
    bool vertical() const { return hasStyle(TBS_VERT); }

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case TBM_GETPOS: return position;
        case TBM_SETPOS: setPosition(int(lParam)); return 0;
        case TBM_GETRANGEMIN: return minimum;
        case TBM_GETRANGEMAX: return maximum;
        case TBM_SETRANGE: setRange(int16_t(LOWORD(uintptr_t(lParam))), int16_t(HIWORD(uintptr_t(lParam)))); return 0;
        case TBM_SETRANGEMIN: setRange(int(lParam), maximum); return 0;
        case TBM_SETRANGEMAX: setRange(minimum, int(lParam)); return 0;
        case TBM_SETPAGESIZE: return std::exchange(pageSize, int(lParam));
        case TBM_GETPAGESIZE: return page();
        case TBM_SETLINESIZE: return std::exchange(lineSize, int(lParam));
        case TBM_GETLINESIZE: return lineSize;
        case TBM_GETTHUMBRECT: *reinterpret_cast<RECT*>(lParam) = thumb(); return 0;
        case TBM_GETCHANNELRECT: *reinterpret_cast<RECT*>(lParam) = track(); return 0;
        case WM_MOUSEWHEEL: wheel(int16_t(HIWORD(wParam)) / 120); return 0;
        }
        return Control::message(message, wParam, lParam);
    }

    int page() const { return pageSize ? pageSize : std::max(1, (maximum - minimum) / 5); }

    void setRange(int low, int high) {
        minimum = low;
        maximum = std::max(low, high);
        setPosition(position);
        repaint();
    }

    bool setPosition(int next) {
        next = std::clamp(next, minimum, maximum);
        if (next == position) return false;
        position = next;
        repaint();
        return true;
    }

    // ---- places ----

    int thumbLength() const { return px(look::sliderThumbWidth); }
    int room() const { return std::max(0, int(vertical() ? client().height() : client().width()) - thumbLength()); }

    RECT track() const {
        RECT area = client();
        int thick = px(look::sliderTrack);
        (vertical() ? area.left : area.top) += int(vertical() ? area.width() - thick : area.height() - thick) / 2;
        (vertical() ? area.right : area.bottom) = (vertical() ? area.left : area.top) + thick;
        return area;
    }

    RECT thumb() const {
        RECT area = client();
        int across = px(look::sliderThumbHeight), steps = std::max(maximum - minimum, 1);
        int start = int(int64_t(room()) * (position - minimum) / steps);
        if (vertical()) {
            int x = area.left + (area.width() - across) / 2;
            return {x, area.top + start, x + across, area.top + start + thumbLength()};
        }
        int y = area.top + (area.height() - across) / 2;
        return {area.left + start, y, area.left + start + thumbLength(), y + across};
    }

    int positionAt(int start) const {
        return minimum + roundHalfAway(double(maximum - minimum) * start / std::max(room(), 1));
    }

    // ---- input ----

    void tell(int code) {
        bool withPosition = code == TB_THUMBPOSITION || code == TB_THUMBTRACK;
        SendMessage(parent(), vertical() ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, withPosition ? position : 0),
                    LPARAM(window));
    }

    void end() {
        if (!std::exchange(working, false)) return;
        tell(TB_ENDTRACK);
    }

    void step(int next, int code) {
        working = true;
        setPosition(next);
        tell(code);
    }

    void pressed(POINT point, unsigned, bool) override {
        SetFocus(window);
        SetCapture(window);
        RECT handle = thumb();
        int at = vertical() ? point.y : point.x, start = vertical() ? handle.top : handle.left;
        if (handle.contains(point) || (at >= start && at < start + thumbLength())) {
            grip = at - start;
            dragging = working = true;
            repaint();
        } else if (at < start) {
            step(position - page(), TB_PAGEUP);
        } else {
            step(position + page(), TB_PAGEDOWN);
        }
    }

    void moved(POINT point, unsigned) override {
        if (dragging && setPosition(positionAt((vertical() ? point.y : point.x) - grip))) tell(TB_THUMBTRACK);
    }

    void released(POINT, unsigned) override {
        if (GetCapture() == window) ReleaseCapture();
    }

    void captureLost() override {
        if (std::exchange(dragging, false)) tell(TB_THUMBPOSITION);
        if (alive()) end();
    }

    bool keyDown(int key) override {
        switch (key) {
        case VK_LEFT:
        case VK_UP: step(position - lineSize, TB_LINEUP); return true;
        case VK_RIGHT:
        case VK_DOWN: step(position + lineSize, TB_LINEDOWN); return true;
        case VK_PRIOR: step(position - page(), TB_PAGEUP); return true;
        case VK_NEXT: step(position + page(), TB_PAGEDOWN); return true;
        case VK_HOME: step(minimum, TB_TOP); return true;
        case VK_END: step(maximum, TB_BOTTOM); return true;
        }
        return false;
    }
    bool keyUp(int) override {
        if (!working || dragging) return false;
        end();
        return true;
    }
    void focusChanged(bool got) override {
        if (!got && !dragging) end();
    }

    void wheel(int notches) {
        if (!notches || dragging) return;
        step(position + notches * lineSize, notches > 0 ? TB_LINEDOWN : TB_LINEUP);
        if (alive()) end();
    }

    UINT dialogCode(const MSG*) const override { return DLGC_WANTARROWS; }

    void paint(HDC dc, const RECT& area) override {
        fillGround(dc, area, WM_CTLCOLORSTATIC, Color::Face, Color::ButtonText);
        LookState state = buttonLook();
        state.pressed = dragging;
        Style::slider(dc, track(), hasStyle(TBS_NOTHUMB) ? RECT{} : thumb(), state);
    }

    int minimum = 0, maximum = 100, position = 0, lineSize = 1, pageSize = 0, grip = 0;
    bool dragging = false, working = false; // working: TB_ENDTRACK still has to be sent
};
} // namespace

void registerTrackBar() { registerControl<TrackBar>("TrackBar"); }
