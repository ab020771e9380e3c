/*
 * Shows a date as three numbers, in the order in which dateText() writes them, and lets the user
 * change it by keys, wheel, typing or a calendar. Each of these ways ends in change(), which
 * corrects the day, stores it and tells the parent, whereas a date set by message is stored
 * directly and without a notice. The places of the numbers are computed from the displayed text
 * whenever they are needed. While the user types, all keys are read again after each one, and the
 * part they have reached becomes the current one.
 */
#include "platform/windows/controls/date_picker.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string>

#include "look_tokens.h"
#include "platform/base/locale.h"
#include "platform/base/time.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/calendar.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/typed_date.h"

using namespace std::chrono;

namespace {
constexpr int besideText = 8, arrowArea = 26;

struct ShownPart {
    DatePart kind;
    size_t start, length; // position in the displayed text
};

class DatePicker : public Control {
    void created(const CREATESTRUCT&) override { time = GetLocalTime(); }
    bool drawsOwnFrame() const override { return true; }

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case DTM_GETSYSTEMTIME: *reinterpret_cast<SYSTEMTIME*>(lParam) = time; return GDT_VALID;
        // Returns false and leaves the date as it was for another flag, a null pointer or a day
        // that doesn't exist, such as 30 February. Otherwise the whole record is copied, including
        // the time of day.
        case DTM_SETSYSTEMTIME: {
            const auto* given = reinterpret_cast<const SYSTEMTIME*>(lParam);
            if (wParam != GDT_VALID || !given || !dayOf(*given).ok()) return false;
            time = *given;
            endTyping();
            repaint();
            return true;
        }
        case DTM_SHOWCALENDAR: openCalendar(); return 0;
        case WM_SYSKEYDOWN:
            if (wParam != VK_DOWN) break;
            openCalendar();
            return 0;
        case WM_MOUSEWHEEL:
            // The distance is signed, so the high word is cast before the comparison: 0xFF88 is
            // -120 and steps back. A message counts as one step, however far the wheel was turned.
            if (focused()) step(int16_t(HIWORD(wParam)) > 0 ? 1 : -1);
            return 0;
        }
        return Control::message(message, wParam, lParam);
    }

    // ---- the day ----

    static year_month_day dayOf(const SYSTEMTIME& fields) { return year(fields.wYear) / fields.wMonth / fields.wDay; }

    static bool isInRange(year year) { return year >= std::chrono::year(1601) && year <= std::chrono::year(9999); }

    // A month added to 31 January gives 31 February, which isn't ok() and becomes the last day of
    // February. A year out of range or the day already shown ends the call without a notice. The
    // notice comes last, since the parent may destroy the window in response.
    void change(year_month_day day) {
        if (!day.ok()) day = day.year() / day.month() / last;
        if (!isInRange(day.year()) || day == dayOf(time)) return;
        time.wYear = WORD(int(day.year()));
        time.wMonth = WORD(unsigned(day.month()));
        time.wDay = WORD(unsigned(day.day()));
        time.wDayOfWeek = WORD(weekday(sys_days(day)).c_encoding());
        repaint();
        NMDATETIMECHANGE notice;
        notice.st = time;
        notify(DTN_DATETIMECHANGE, notice.nmhdr);
    }

    // While open is set, the field looks focused and the current part isn't marked. The window may
    // be gone when chooseDay() returns, so alive() is asked before a member is touched.
    void openCalendar() {
        RECT field;
        GetWindowRect(window, &field);
        open = true;
        endTyping();
        repaint();
        auto day = chooseDay(window, field, dayOf(time));
        if (!alive()) return;
        open = false;
        repaint();
        if (day) change(*day);
    }

    // ---- parts ----

    // Finds the order by formatting a date whose numbers are all different.
    std::array<ShownPart, 3> parts() const {
        // If the probe is shown as 25.11.2034, the order is day, month, year. Searching for 34
        // finds the year whether it has two digits or four.
        SYSTEMTIME probe;
        probe.wYear = 2034;
        probe.wMonth = 11;
        probe.wDay = 25;
        std::string sample = dateText(probe), shown = dateText(time);
        std::array<ShownPart, 3> all{{{DatePart::Day, sample.find("25"), 2},
                                      {DatePart::Month, sample.find("11"), 2},
                                      {DatePart::Year, sample.find("34"), 2}}};
        std::ranges::sort(all, {}, &ShownPart::start);
        // The shown numbers may be shorter than those of the probe, so their places are searched
        // separately, one run of digits after the other: 5.3.2024 gives the starts 0, 2 and 4 and
        // the lengths 1, 1 and 4. If a run is missing, min() turns npos into an empty part at the
        // end.
        size_t at = 0;
        for (ShownPart& part : all) {
            at = std::min(shown.find_first_of("0123456789", at), shown.size());
            size_t end = std::min(shown.find_first_not_of("0123456789", at), shown.size());
            part.start = at;
            part.length = end - at;
            at = end;
        }
        return all;
    }

    // Days are counted in sys_days and so carry over into the next month. Months and years keep
    // the number of the day, even if there is no such date; change() then shortens it.
    void step(int by) {
        year_month_day day = dayOf(time);
        switch (parts()[size_t(current)].kind) {
        case DatePart::Day: day = sys_days(day) + days(by); break;
        case DatePart::Month: day += months(by); break;
        case DatePart::Year: day += years(by); break;
        }
        endTyping();
        change(day);
    }

    // Unlike endTyping(), this keeps typedDay, so a 31 typed for a short month still counts when
    // the next part is typed.
    void goTo(int part) {
        current = part;
        keys.clear();
        repaint();
    }

    // A date that is typed from its first part on is read as a whole, with Right as a separator until it is complete.
    // Elsewhere, the field may already have gone on to the next part by itself.
    void goRight() {
        // With the order day, month, year, Right after a 1 typed for the day acts as a separator.
        // After a month typed on its own, which has already moved current to the year, it only
        // ends the typing, as going on would skip the year.
        const auto all = parts();
        const bool isBehindDigit = !isWhole && !keys.empty() && dateSeparators.find(keys.back()) == dateSeparators.npos;
        if (isBehindDigit && before.current == all[0].kind)
            character(dateSeparators[0]);
        else
            goTo(isBehindDigit && before.current != all[size_t(current)].kind ? current : (current + 1) % 3);
    }

    bool keyDown(int key) override {
        switch (key) {
        case VK_LEFT: goTo((current + 2) % 3); return true;
        case VK_RIGHT: goRight(); return true;
        case VK_UP: step(1); return true;
        case VK_DOWN: step(-1); return true;
        case VK_F4: openCalendar(); return true;
        }
        return false;
    }

    // ---- typing ----

    void endTyping() {
        keys.clear();
        typedDay.reset();
    }

    void focusChanged(bool got) override {
        endTyping();
        if (got) current = 0; // typing begins with the first part of the date
    }

    // Reads all keys anew after each one, since later ones tell what the first numbers are.
    bool character(char32_t character) override {
        const auto all = parts();
        const DateOrder order{all[0].kind, all[1].kind, all[2].kind};
        const bool isDigit = character >= '0' && character <= '9';
        if (character == VK_BACK) {
            if (keys.empty()) return true;
            keys.pop_back();
        } else if (isDigit || (character < 128 && dateSeparators.find(char(character)) != dateSeparators.npos)) {
            if (keys.empty()) before = {typedDay.value_or(dayOf(time)), order[size_t(current)]};
            keys += char(character);
        } else {
            return false;
        }
        const DateField field = readTypedDate(keys, order, before);
        current = int(std::ranges::find(order, field.current) - order.begin());
        // Stored before change() can shorten it: in February, a typed 31 is shown as the last day
        // of the month but stays 31 here.
        typedDay = field.day;
        isWhole = field.isWhole;
        repaint();
        change(field.day);
        return true;
    }

    // ---- the pointer and painting ----

    void pressed(POINT point, unsigned, bool) override {
        // Getting the focus sets current to 0 in focusChanged(), so this has to happen before
        // goTo() picks the clicked part.
        SetFocus(window);
        if (!alive()) return;
        if (point.x >= client().right - px(arrowArea)) {
            openCalendar();
            return;
        }
        std::string shown = dateText(time);
        auto all = parts();
        // The last part that begins at or left of the point wins, so a separator belongs to the
        // number before it.
        int part = 0;
        for (int i = 0; i < 3; ++i)
            if (point.x >= px(besideText) + textSize(font(), shown.substr(0, all[size_t(i)].start)).cx) part = i;
        goTo(part);
    }

    UINT dialogCode(const MSG*) const override { return DLGC_WANTARROWS | DLGC_WANTCHARS; }

    void paint(HDC dc, const RECT& area) override {
        LookState state = look();
        state.focused |= open;
        FillSolidRect(dc, area, themeColor(Color::Face)); // outside of the rounded corners
        Style::field(dc, area, state);
        std::string shown = dateText(time);
        COLORREF color = Style::fieldText(state);
        RECT text{area.left + px(besideText), area.top, area.right - px(arrowArea), area.bottom};
        Style::text(dc, text, shown, color);
        if (focused() && !open) {
            ShownPart part = parts()[size_t(current)];
            int x = text.left + textSize(font(), shown.substr(0, part.start)).cx, height = textLineHeight(font());
            int width = textSize(font(), shown.substr(part.start, part.length)).cx, y = (area.height() - height) / 2;
            RECT mark{x, y, x + width, y + height};
            FillSolidRect(dc, mark, themeColor(Color::Highlight));
            mark.right += px(2); // wider, so that the last digit isn't replaced by an ellipsis
            Style::text(dc, mark, shown.substr(part.start, part.length), themeColor(Color::HighlightText));
        }
        Style::arrow(dc, {area.right - px(arrowArea), area.top, area.right, area.bottom}, Arrow::Down,
                     themeColor(state.disabled ? Color::IconDisabled : Color::IconQuiet));
    }

    SYSTEMTIME time;
    int current = 0;      // the part that the arrow keys change
    std::string keys;     // digits and separators, typed since the last click or arrow key
    DateField before;     // as it was then
    bool isWhole = false; // the keys are a complete date
    // Isn't the shown one while its month is too short: the 31st may be typed before the month or the year is clicked.
    std::optional<year_month_day> typedDay;
    bool open = false;
};
} // namespace

void registerDatePicker() { registerControl<DatePicker>("DatePicker"); }
