/*
 * Keeps a position within a range and paints the matching share of the bar as filled. Messages set
 * the range, position and step, and every change of position goes through setPosition, so paint
 * can rely on the position lying between minimum and maximum.
 */
#include "platform/windows/controls/progress_bar.h"

#include <algorithm>
#include <utility>

#include "look_tokens.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"

namespace {
class Progress : public Control {
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case PBM_SETRANGE: return setRange(LOWORD(uintptr_t(lParam)), HIWORD(uintptr_t(lParam)));
        case PBM_SETRANGE32: return setRange(int(wParam), int(lParam));
        case PBM_GETRANGE: return wParam ? minimum : maximum;
        case PBM_SETPOS: return setPosition(int(wParam));
        case PBM_DELTAPOS: return setPosition(position + int(wParam));
        case PBM_SETSTEP: return std::exchange(stepSize, int(wParam));
        case PBM_STEPIT: return setPosition(position + stepSize);
        case PBM_GETPOS: return position;
        }
        return Control::message(message, wParam, lParam);
    }

    LRESULT setRange(int low, int high) {
        LRESULT old = MAKELPARAM(minimum, maximum);
        minimum = low;
        // A maximum below the minimum is raised to it, because std::clamp needs ordered bounds.
        maximum = std::max(low, high);
        // Pulls the position into the new range: 80 becomes 50 when 0 to 100 shrinks to 0 to 50.
        setPosition(position);
        repaint();
        return old;
    }

    int setPosition(int next) {
        int old = std::exchange(position, std::clamp(next, minimum, maximum));
        // Painted immediately, since long tasks rarely handle messages.
        if (position != old) {
            repaint();
            UpdateWindow(window);
        }
        return old;
    }

    void paint(HDC dc, const RECT& area) override {
        fillGround(dc, area, WM_CTLCOLORSTATIC, Color::Face, Color::ButtonText);
        int height = std::min(px(look::progress), int(area.height())), top = area.top + (area.height() - height) / 2;
        // At least 1, so that an empty range doesn't divide by zero; 64 bits keep the difference
        // from overflowing.
        int64_t all = std::max(int64_t(maximum) - minimum, int64_t(1));
        // A width of 200 at position 25 of 0 to 100 gives 200 * 25 / 100 = 50.
        int filled = int(area.width() * (int64_t(position) - minimum) / all);
        Style::progress(dc, {area.left, top, area.right, top + height}, filled);
    }

    int minimum = 0, maximum = 100, position = 0, stepSize = 10;
};
} // namespace

void registerProgress() { registerControl<Progress>("Progress"); }
