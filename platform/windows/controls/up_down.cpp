/*
 * Counts a number up and down in a neighbouring edit field. A pressed arrow, the timer that
 * repeats it, the mouse wheel and the arrow keys lead to step(), which reads the number from the
 * buddy, asks the parent, and has setPosition() limit and write the result. Somebody may type into
 * the buddy meanwhile, so `position` is only as fresh as the last successful readBuddy(). Messages
 * to the parent or the buddy run foreign code that may destroy this control, so alive() is asked
 * before work goes on.
 */
#include "platform/windows/controls/up_down.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <utility>

#include "look_tokens.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/edit.h"

namespace {
constexpr int width = 22, arrowsApart = 5;

class UpDown : public Control {
    void created(const CREATESTRUCT&) override {
        // The buddy is the sibling directly before this one in the z-order, so the edit field has
        // to exist already when this control is created.
        if (hasStyle(UDS_AUTOBUDDY)) setBuddy(GetWindow(window, GW_HWNDPREV));
    }

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The 16-bit messages carry signed numbers: 0xFFFF has to become -1, not 65535.
        int low = int16_t(LOWORD(uintptr_t(lParam))), high = int16_t(HIWORD(uintptr_t(lParam)));
        switch (message) {
        case UDM_SETRANGE: setRange(high, low); return 0;
        case UDM_GETRANGE: return MAKELPARAM(maximum, minimum);
        case UDM_SETRANGE32: setRange(int(wParam), int(lParam)); return 0;
        case UDM_GETRANGE32:
            if (wParam) *reinterpret_cast<int*>(wParam) = minimum;
            if (lParam) *reinterpret_cast<int*>(lParam) = maximum;
            return 0;
        case UDM_SETPOS: return setPosition(low);
        case UDM_SETPOS32: return setPosition(int(lParam));
        case UDM_GETPOS: {
            bool good = readBuddy();
            // Only the low 16 bits of the position fit: 70000 arrives as 4464. If the text is
            // invalid, this is the last valid position. UDM_GETPOS32 returns the whole number.
            return MAKELPARAM(position, !good);
        }
        case UDM_GETPOS32: {
            bool good = readBuddy();
            if (lParam) *reinterpret_cast<bool*>(lParam) = !good;
            return position;
        }
        case UDM_SETBUDDY: return LRESULT(setBuddy(HWND(wParam)));
        case UDM_GETBUDDY: return LRESULT(buddy);
        // One step for each message, however far the wheel was turned; only the sign counts.
        case WM_MOUSEWHEEL: step(int16_t(HIWORD(wParam)) > 0, 1); return 0;
        }
        return Control::message(message, wParam, lParam);
    }

    // ---- the buddy ----

    HWND setBuddy(HWND next) {
        HWND old = std::exchange(buddy, next);
        bool joined = style() & (UDS_ALIGNRIGHT | UDS_ALIGNLEFT);
        // The old buddy has to forget this window, but not if the same buddy is set again.
        if (old && old != next) SendMessage(old, EM_SETPARTNER, 0, 0);
        if (buddy && joined) standBeside();
        if (buddy) SendMessage(buddy, EM_SETPARTNER, WPARAM(window), joined);
        return old;
    }

    // Moves both next to each other, in the place of the buddy and with a common frame.
    void standBeside() {
        // For example, a buddy that is 100 wide at x = 10, with 22 for the arrows, keeps 78. With
        // UDS_ALIGNRIGHT it stays at 10 and the arrows go to 88; otherwise the arrows take 10 and
        // the buddy moves to 32. A buddy narrower than the arrows gets the width 0.
        RECT place;
        GetWindowRect(buddy, &place);
        POINT corner{place.left, place.top};
        ScreenToClient(parent(), &corner);
        int own = px(width), rest = std::max(0, int(place.width()) - own);
        bool atRight = hasStyle(UDS_ALIGNRIGHT);
        UINT flags = SWP_NOZORDER | SWP_NOACTIVATE;
        SetWindowPos(buddy, nullptr, corner.x + (atRight ? 0 : own), corner.y, rest, place.height(), flags);
        SetWindowPos(window, nullptr, corner.x + (atRight ? rest : 0), corner.y, own, place.height(), flags);
    }

    // Reads the buddy's text. False if it isn't a number within the range.
    bool readBuddy() {
        if (!buddy || !hasStyle(UDS_SETBUDDYINT)) return true;
        std::string text = GetWindowText(buddy), unit = this->text();
        // The unit is removed before the spaces are trimmed, since it may begin with one: "12 kB"
        // without " kB" is "12". A text without the unit is accepted too.
        if (!unit.empty() && text.ends_with(unit)) text.resize(text.size() - unit.size());
        std::string_view digits = trimText(text);
        int value = 0;
        auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
        // The whole text has to be a number: "12x" stops before the x, and an empty or too large
        // number gives an error. In these cases `position` keeps its value.
        if (error != std::errc() || end != digits.data() + digits.size()) return false;
        // The minimum may be greater than the maximum, so the limits are sorted first, here and
        // wherever a number is clamped.
        if (value < std::min(minimum, maximum) || value > std::max(minimum, maximum)) return false;
        position = value;
        return true;
    }

    void writeBuddy() const {
        if (buddy && hasStyle(UDS_SETBUDDYINT)) SetWindowText(buddy, std::to_string(position) + text());
    }

    // The control's text is the unit, so a new unit has to appear behind the number at once.
    void textChanged() override { writeBuddy(); }

    // ---- the number ----

    void setRange(int low, int high) {
        minimum = low;
        maximum = high;
    }

    int setPosition(int next) {
        int old = position;
        position = std::clamp(next, std::min(minimum, maximum), std::max(minimum, maximum));
        writeBuddy();
        return old;
    }

    // Invalid text in the buddy is ignored: the step then starts from the last valid position.
    void step(bool up, int size) {
        readBuddy();
        NMUPDOWN change;
        change.iPos = position;
        // In a reversed range, up means towards the smaller number: from 0 to 100 the upper arrow
        // adds `size`, from 100 to 0 it subtracts it.
        change.iDelta = up == (maximum >= minimum) ? size : -size;
        if (notify(UDN_DELTAPOS, change.hdr) || !alive()) return;
        int next = position + change.iDelta, low = std::min(minimum, maximum), high = std::max(minimum, maximum);
        // Wrapping goes to the opposite limit and drops the rest of the step: in 0 to 100, 98 + 5
        // gives 0, not 2.
        if (hasStyle(UDS_WRAP) && (next < low || next > high)) next = next < low ? high : low;
        next = std::clamp(next, low, high);
        const bool isOther = next != position;
        if (isOther) setPosition(next);
        if (!alive()) return;
        if (buddy) SendMessage(buddy, EM_SETSEL, 0, -1); // typing replaces the number
        // At a limit without wrapping nothing has changed, so the parent gets no scroll message.
        if (!isOther) return;
        SendMessage(parent(), hasStyle(UDS_HORZ) ? WM_HSCROLL : WM_VSCROLL, MAKEWPARAM(SB_THUMBPOSITION, position),
                    LPARAM(window));
    }

    // ---- input ----

    enum class Part { None, Up, Down };
    Part partAt(POINT point) const {
        RECT area = client();
        if (!area.contains(point)) return Part::None;
        if (hasStyle(UDS_HORZ)) return point.x >= area.width() / 2 ? Part::Up : Part::Down;
        return point.y < area.height() / 2 ? Part::Up : Part::Down;
    }

    void pressed(POINT point, unsigned, bool) override {
        constexpr UINT firstWait = 400;
        // Leaving the previous field may run the program's code, so the focus moves before the
        // capture and the timer are set up.
        if (buddy && IsWindowEnabled(buddy)) SetFocus(buddy);
        if (!alive()) return;
        SetCapture(window);
        held = partAt(point);
        steps = 0;
        repaint();
        SetTimer(window, upDownTimer, firstWait);
        // Comes last, since the parent may take the capture or destroy the control during the
        // step. With the timer already running, captureLost() can then stop it.
        step(held == Part::Up, 1);
    }

    void timer(uintptr_t id) override {
        constexpr UINT laterWait = 50;
        constexpr int fastAfter = 40, fastStep = 5;
        if (id != upDownTimer || held == Part::None) return;
        SetTimer(window, upDownTimer, laterWait);
        // The first 40 repeats go by 1, later ones by 5. With 400 ms before the first repeat and
        // 50 ms between the others, that is after about 2.4 seconds. The direction stays that of
        // the press, even if the pointer moves to the other arrow.
        step(held == Part::Up, ++steps > fastAfter ? fastStep : 1);
    }

    void moved(POINT point, unsigned) override {
        Part now = partAt(point);
        if (now != under) repaint();
        under = now;
    }
    void released(POINT, unsigned) override {
        // The rest happens in captureLost(), so that the repetition also ends if the capture is
        // lost without a release.
        if (GetCapture() == window) ReleaseCapture();
    }
    void captureLost() override {
        KillTimer(window, upDownTimer);
        held = Part::None;
        repaint();
    }

    bool keyDown(int key) override { // passed on by the buddy
        if (!hasStyle(UDS_ARROWKEYS) || (key != VK_UP && key != VK_DOWN)) return false;
        step(key == VK_UP, 1);
        return true;
    }

    // ---- painting ----

    bool drawsOwnFrame() const override { return true; }

    Color arrowColor(Part part) const {
        if (!enabled()) return Color::IconDisabled;
        if (held == part) return Color::Highlight;
        return hot && under == part ? Color::WindowText : Color::IconQuiet;
    }

    void paint(HDC dc, const RECT& area) override {
        LookState state;
        // The buddy has the focus, never the arrows, but the common frame has to look focused as a
        // whole.
        state.focused = buddy && GetFocus() == buddy;
        state.disabled = !enabled();
        RECT frame = area;
        if (buddy && hasStyle(UDS_ALIGNRIGHT)) frame.left -= px(8); // the buddy draws the left end of the frame
        if (buddy && hasStyle(UDS_ALIGNLEFT)) frame.right += px(8);
        FillSolidRect(dc, area, themeColor(Color::Face));
        Style::field(dc, frame, state);
        int apart = px(arrowsApart);
        RECT up = area, down = area;
        if (hasStyle(UDS_HORZ)) {
            up.left += area.width() / 2;
            down.right -= area.width() / 2;
        } else {
            // The two areas overlap, which keeps their middles 2 * `apart` from each other at any
            // height. With a height of 30 and `apart` 5, they are 0 to 20 and 10 to 30, with
            // middles at 10 and 20.
            up.bottom -= 2 * apart;
            down.top += 2 * apart;
        }
        Style::arrow(dc, up, hasStyle(UDS_HORZ) ? Arrow::Right : Arrow::Up, themeColor(arrowColor(Part::Up)));
        Style::arrow(dc, down, hasStyle(UDS_HORZ) ? Arrow::Left : Arrow::Down, themeColor(arrowColor(Part::Down)));
    }

    HWND buddy = nullptr;
    // With this initial range, the upper arrow counts down until a range is set.
    int minimum = 100, maximum = 0, position = 0;
    int steps = 0;
    Part held = Part::None, under = Part::None;
};
} // namespace

void registerUpDown() { registerControl<UpDown>("UpDown"); }
