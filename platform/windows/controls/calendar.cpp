/*
 * Shows one month as a grid in a popup window and waits in a modal loop until the user picks a day
 * or gives up. chooseDay() creates the window, captures the pointer for it and hands it the keys
 * from the loop. Keys and clicks both end in moveTo(), which changes the selected day and with it
 * the month shown. Two flags carry the outcome: one ends the loop, the other tells whether the day
 * counts as chosen. The result is read from the control before its window is destroyed.
 */
#include "platform/windows/controls/calendar.h"

#include <algorithm>
#include <string>

#include "look_tokens.h"
#include "platform/base/locale.h"
#include "platform/base/message_queue.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/host.h"
#include "platform/windows/modal_loop.h"

using namespace std::chrono;

namespace {
// Sizes before scaling with px(). Six weeks are needed because a month of 31 days that begins on a
// Sunday takes 6 + 31 = 37 cells, and five rows have 35.
constexpr int cellWidth = 30, cellHeight = 24, captionHeight = 30, margin = 8, weeks = 6;

SYSTEMTIME fieldsOf(year_month_day day) {
    SYSTEMTIME time;
    time.wYear = WORD(int(day.year()));
    time.wMonth = WORD(unsigned(day.month()));
    time.wDay = WORD(unsigned(day.day()));
    // Both sides count from Sunday as 0, so the number needs no conversion.
    time.wDayOfWeek = WORD(weekday(sys_days(day)).c_encoding());
    return time;
}

year_month_day today() {
    SYSTEMTIME now = GetLocalTime();
    return year(now.wYear) / now.wMonth / now.wDay;
}

// Adding months can give a day that doesn't exist: January 31 plus one month is February 31, which
// becomes the last day of February.
year_month_day clampDay(year_month_day day) { return day.ok() ? day : year_month_day(day.year() / day.month() / last); }

class Calendar : public Control {
public:
    // The extra row holds the names of the weekdays. Before scaling this makes 7 * 30 + 16 = 226
    // by 30 + 7 * 24 + 8 = 206.
    static constexpr SIZE size{7 * cellWidth + 2 * margin, captionHeight + (weeks + 1) * cellHeight + margin};

    bool key(int code) {
        switch (code) {
        // Steps by days go through sys_days, so they run on into the next month or year. Steps by
        // months need clampDay() instead.
        case VK_LEFT: moveTo(sys_days(day) - days(1)); break;
        case VK_RIGHT: moveTo(sys_days(day) + days(1)); break;
        case VK_UP: moveTo(sys_days(day) - days(7)); break;
        case VK_DOWN: moveTo(sys_days(day) + days(7)); break;
        case VK_PRIOR: moveTo(clampDay(day - months(1))); break;
        case VK_NEXT: moveTo(clampDay(day + months(1))); break;
        // Enter sets both flags, while Escape ends the loop without a choice.
        case VK_RETURN: chosen = true; [[fallthrough]];
        case VK_ESCAPE: finished = true; break;
        }
        return true;
    }

    void moveTo(year_month_day other) {
        constexpr year first{1601}, final{9999};
        // A day outside these years is ignored and the selection stays where it was.
        if (other.year() < first || other.year() > final) return;
        day = other;
        repaint();
    }

    year_month_day day{};
    bool chosen = false, finished = false;

private:
    // Weeks begin on Monday.
    sys_days firstShown() const {
        sys_days first = day.year() / day.month() / 1;
        // Goes back from the first of the month to its Monday. If the first is a Thursday, number
        // 4, the grid begins 3 days earlier; if it is a Monday, with the first itself.
        return first - days(weekday(first).iso_encoding() - 1);
    }

    RECT cellAt(int row, int column) const {
        int x = px(margin) + column * px(cellWidth), y = px(captionHeight) + row * px(cellHeight);
        return {x, y, x + px(cellWidth), y + px(cellHeight)};
    }
    RECT arrowAt(bool back) const {
        int width = px(captionHeight), right = client().right - px(margin);
        return back ? RECT{px(margin), 0, px(margin) + width, width} : RECT{right - width, 0, right, width};
    }

    void pressed(POINT point, unsigned, bool) override {
        // The window has the capture, so it also gets presses outside its area. These close it
        // without a choice.
        if (!client().contains(point)) finished = true;
        if (arrowAt(true).contains(point)) key(VK_PRIOR);
        if (arrowAt(false).contains(point)) key(VK_NEXT);
    }

    void released(POINT point, unsigned) override {
        for (int i = 0; i < 7 * weeks; ++i) {
            // Row 0 holds the names, so the days start at row 1: i = 9 is row 2, column 2. The day
            // is taken on release, and a release elsewhere does nothing.
            if (!cellAt(1 + i / 7, i % 7).contains(point)) continue;
            moveTo(firstShown() + days(i));
            chosen = finished = true;
        }
    }

    void moved(POINT point, unsigned) override {
        // Avoids a repaint when the pointer is reported again at the same place.
        if (point.x == pointer.x && point.y == pointer.y) return;
        pointer = point;
        repaint();
    }

    void paint(HDC dc, const RECT& area) override {
        FillSolidRect(dc, area, themeColor(Color::Menu));
        HFONT font = SelectObject(dc, GetStrongInterfaceFont());
        Style::text(dc, {0, 0, area.right, px(captionHeight)}, formatDate(fieldsOf(day), "MMMM yyyy"),
                    themeColor(Color::MenuText), DT_CENTER);
        SelectObject(dc, font);
        for (bool back : {true, false})
            Style::arrow(dc, arrowAt(back), back ? Arrow::Left : Arrow::Right,
                         themeColor(arrowAt(back).contains(pointer) ? Color::Icon : Color::IconQuiet));
        for (int column = 0; column < 7; ++column) {
            std::string name = formatDate(fieldsOf(firstShown() + days(column)), "ddd");
            // Cuts at the borders of characters, not after two bytes, since a letter may take more
            // than one byte.
            name.resize(nextBorder(name, nextBorder(name, 0))); // two letters of each weekday
            Style::text(dc, cellAt(0, column), name, themeColor(Color::TextQuiet), DT_CENTER);
        }
        for (int i = 0; i < 7 * weeks; ++i)
            paintDay(dc, cellAt(1 + i / 7, i % 7), firstShown() + days(i));
    }

    void paintDay(HDC dc, const RECT& cell, year_month_day shown) const {
        bool isChosen = shown == day;
        // The selection takes precedence over the pointer, and today gets its frame only if it
        // isn't selected.
        if (isChosen)
            Style::fillRounded(dc, cell, px(look::lineRadius), themeColor(Color::Highlight));
        else if (cell.contains(pointer))
            Style::fillRounded(dc, cell, px(look::lineRadius), themeColor(Color::ButtonHot));
        if (shown == today() && !isChosen)
            Style::frameRounded(dc, cell, px(look::lineRadius), themeColor(Color::Highlight), themeColor(Color::Menu));
        // Comparing the month without the year is enough, because the grid covers just 42 days.
        Color text = isChosen                       ? Color::HighlightText
                     : shown.month() == day.month() ? Color::MenuText
                                                    : Color::TextDisabled;
        Style::text(dc, cell, std::to_string(unsigned(shown.day())), themeColor(text), DT_CENTER);
    }

    // Starts outside all cells and arrows, so nothing is highlighted before the first move.
    POINT pointer{-1, -1};
};

RECT placeBelow(const RECT& field) {
    int width = px(Calendar::size.cx) + 2, height = px(Calendar::size.cy) + 2;
    RECT screen = host().screen({field.left, field.top}).workArea;
    // The inner maximum keeps the upper limit from falling below the lower one on a narrow screen,
    // which std::clamp doesn't allow.
    int x = std::clamp<int>(field.left, screen.left, std::max<int>(screen.left, screen.right - width));
    // Goes above the field if there is no room below: a field ending at 1000 and a height of 208
    // pass a work area that ends at 1040.
    int y = field.bottom + height > screen.bottom ? field.top - height : field.bottom;
    return {x, y, x + width, y + height};
}
} // namespace

std::optional<year_month_day> chooseDay(HWND owner, const RECT& field, year_month_day start) {
    RECT place = placeBelow(field);
    HWND window =
        CreateWindowEx(WS_EX_NOACTIVATE | WS_EX_TOPMOST | WS_EX_TOOLWINDOW, "Calendar", "", WS_POPUP | WS_BORDER,
                       place.left, place.top, place.width(), place.height(), GetTopLevel(owner), 0, nullptr);
    auto* calendar = controlAs<Calendar>(window);
    if (!calendar) return std::nullopt;
    calendar->moveTo(start);
    ShowWindow(window, SW_SHOWNOACTIVATE);
    SetCapture(window);
    host().grab(uint64_t(window), true);
    ModalLoop loop;
    // The loop also ends when another window takes the capture. As no day has been chosen then,
    // the result is empty.
    loop.done = [&] { return calendar->finished || GetCapture() != window; };
    loop.translate = [&](MSG& message) {
        if (message.message == WM_KEYDOWN) calendar->key(int(message.wParam));
        // Key messages count as handled here, whether or not the calendar has a use for them, so
        // they don't act on the control that keeps the focus.
        return message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    };
    loop.run();
    std::optional<year_month_day> result;
    // The control is asked only if its window still exists, and before DestroyWindow() below.
    if (IsWindow(window) && calendar->chosen) result = calendar->day;
    host().grab(uint64_t(window), false);
    // If another window has the capture by now, it must keep it.
    if (GetCapture() == window) ReleaseCapture();
    DestroyWindow(window);
    return result;
}

void registerCalendar() { registerControl<Calendar>("Calendar"); }
