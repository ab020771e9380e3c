#include "platform/windows/controls/date_picker.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "look_tokens.h"
#include "platform/base/locale.h"
#include "platform/base/time.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/calendar.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"

using namespace std::chrono;

namespace {
constexpr int besideText = 8, arrowArea = 26;

// Day, month or year. Their order depends on the user's date format.
struct DatePart {
    enum Kind { Day, Month, Year } kind;
    size_t start, length; // position in the displayed text
};
using Typed = std::array<std::string, 3>; // the digits of each part, by DatePart::Kind

class DatePicker : public Control {
    void created(const CREATESTRUCT&) override {
        time = GetLocalTime();
        beginAnew();
    }
    bool drawsOwnFrame() const override { return true; }

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case DTM_GETSYSTEMTIME: *reinterpret_cast<SYSTEMTIME*>(lParam) = time; return GDT_VALID;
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
            if (focused()) step(int16_t(HIWORD(wParam)) > 0 ? 1 : -1);
            return 0;
        }
        return Control::message(message, wParam, lParam);
    }

    // ---- the day ----

    static year_month_day dayOf(const SYSTEMTIME& fields) { return year(fields.wYear) / fields.wMonth / fields.wDay; }

    static bool isInRange(year year) { return year >= std::chrono::year(1601) && year <= std::chrono::year(9999); }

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
    std::array<DatePart, 3> parts() const {
        SYSTEMTIME probe;
        probe.wYear = 2034;
        probe.wMonth = 11;
        probe.wDay = 25;
        std::string sample = dateText(probe), shown = dateText(time);
        std::array<DatePart, 3> all{{{DatePart::Day, sample.find("25"), 2},
                                     {DatePart::Month, sample.find("11"), 2},
                                     {DatePart::Year, sample.find("34"), 2}}};
        std::sort(all.begin(), all.end(), [](const DatePart& a, const DatePart& b) { return a.start < b.start; });
        size_t at = 0;
        for (DatePart& part : all) {
            at = std::min(shown.find_first_of("0123456789", at), shown.size());
            size_t end = std::min(shown.find_first_not_of("0123456789", at), shown.size());
            part.start = at;
            part.length = end - at;
            at = end;
        }
        return all;
    }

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

    void goTo(int part) {
        current = part;
        isFilling = hasJustEnded = false;
        repaint();
    }

    bool keyDown(int key) override {
        switch (key) {
        case VK_LEFT:
        case VK_RIGHT:
            goTo((current + (key == VK_LEFT ? 2 : 1)) % 3);
            beginAnew();
            return true;
        case VK_UP: step(1); return true;
        case VK_DOWN: step(-1); return true;
        case VK_F4: openCalendar(); return true;
        }
        return false;
    }

    // ---- typing ----

    void beginNumbers() {
        numbers.assign(1, {});
        isPartLeftOut = false;
        typedBefore = typed;
    }
    void beginAnew() {
        beginNumbers();
        steps.clear();
    }

    // Typed parts are stored until typing ends, because a part may be invalid only together with the old ones: the 31st
    // while June is shown, or 29 February before the year is typed.
    void endTyping() {
        typed = {};
        beginAnew();
        isFilling = hasJustEnded = false;
    }
    void focusChanged(bool got) override {
        endTyping();
        if (got) current = 0; // typing begins with the first part of the date
    }

    // All that a typed character may change, besides the date.
    auto state() {
        return std::tie(current, typed, typedBefore, numbers, isPartLeftOut, before, isFilling, hasJustEnded);
    }

    void takeBackCharacter() {
        if (steps.empty()) return;
        const Step last = std::move(steps.back());
        steps.pop_back();
        state() = last.state;
        repaint();
        change(last.day);
    }

    bool character(char32_t character) override {
        if (character == VK_BACK) {
            takeBackCharacter();
            return true;
        }
        constexpr std::u32string_view separators = U"/.-,"; // number pads have a comma in many countries
        const bool isSeparator = separators.find(character) != separators.npos;
        if (!isSeparator && (character < '0' || character > '9')) return false;
        steps.push_back({dayOf(time), state()});
        if (isSeparator) {
            if (!std::exchange(hasJustEnded, false)) goTo((current + 1) % 3);
            if (numbers.size() == 3)
                beginNumbers();
            else if (!numbers.back().empty())
                numbers.emplace_back();
            else if (numbers.size() == 2)
                isPartLeftOut = true;
            return true;
        }
        hasJustEnded = false;
        if (typed == Typed()) before = dayOf(time);
        const auto order = parts();
        DatePart::Kind kind = order[size_t(current)].kind;
        if (!std::exchange(isFilling, true)) typed[kind].clear();
        typed[kind] += char(character);
        numbers.back() += char(character);
        const auto whole = wholeDate(order);
        if (whole) {
            typed = *whole;
            current = numbers.size() == 2 ? 1 : 2; // the year may follow
            kind = order[size_t(current)].kind;
        }
        const bool isFull = endsWith(typed[kind], kind);
        if (whole && isFull && current == 2) beginNumbers();
        change(typedDay());
        if (!isFull || !alive()) return true;
        goTo((current + 1) % 3);
        hasJustEnded = true;
        return true;
    }

    // Three numbers with separators or eight digits are a whole date in the order of the format, whatever part typing
    // began in. So are a day and a month, if the first number can't be a month and no part was left out after it.
    std::optional<Typed> wholeDate(const std::array<DatePart, 3>& order) const {
        const auto mostDigits = [](const DatePart& part) -> size_t { return part.kind == DatePart::Year ? 4 : 2; };
        Typed whole;
        if (numbers.size() == 3) {
            for (size_t i = 0; i < 3; ++i) {
                if (numbers[i].size() > mostDigits(order[i])) return std::nullopt;
                whole[order[i].kind] = numbers[i];
            }
            return whole;
        }
        if (numbers.size() == 2 && !isPartLeftOut && order[0].kind == DatePart::Day) {
            if (numbers[0].size() != 2 || numbers[1].size() > 2) return std::nullopt;
            const int first = std::atoi(numbers[0].c_str()), second = std::atoi(numbers[1].c_str());
            if (first <= 12 || first > 31 || second > 12) return std::nullopt;
            whole = typedBefore; // keeps the year
            whole[DatePart::Day] = numbers[0];
            whole[DatePart::Month] = numbers[1];
            return whole;
        }
        if (numbers.size() != 1 || numbers[0].size() != 8) return std::nullopt;
        size_t at = 0;
        for (const DatePart& part : order)
            whole[part.kind] = numbers[0].substr(std::exchange(at, at + mostDigits(part)), mostDigits(part));
        const auto number = [&](DatePart::Kind kind) { return std::atoi(whole[kind].c_str()); };
        const year_month_day day = year(number(DatePart::Year)) / number(DatePart::Month) / number(DatePart::Day);
        // In other centuries, the last digits are rather a day and a month that were typed behind the year.
        return day.ok() && day.year() >= year(1800) && day.year() < year(2100) ? std::optional(whole) : std::nullopt;
    }

    // True if the day or month can't have another digit.
    static bool endsWith(const std::string& figures, DatePart::Kind kind) {
        if (kind == DatePart::Year) return figures.size() == 4;
        return figures.size() == 2 || figures[0] > (kind == DatePart::Day ? '3' : '1');
    }

    // Parts that weren't typed are those of the date before typing.
    year_month_day typedDay() const {
        int typedMonth = std::atoi(typed[DatePart::Month].c_str()), number = std::atoi(typed[DatePart::Day].c_str());
        // A month above 12 is a day that was typed in the order of another country.
        if (typedMonth > 12 && number && number <= 12) std::swap(typedMonth, number);
        const year inYear = typedYear().value_or(before.year());
        const month inMonth = typedMonth ? month(unsigned(std::min(typedMonth, 12))) : before.month();
        return inYear / inMonth / (number ? day(unsigned(number)) : before.day());
    }

    // The first two digits are a year by themselves until all four are typed.
    std::optional<year> typedYear() const {
        const std::string& figures = typed[DatePart::Year];
        if (figures.size() < 2) return std::nullopt;
        const int number = std::atoi(figures.size() == 4 ? figures.c_str() : figures.substr(0, 2).c_str());
        if (figures.size() == 4) return isInRange(year(number)) ? std::optional(year(number)) : std::nullopt;
        const int thisCentury = 2000 + number; // files and photographs aren't from the future
        return year(thisCentury <= GetLocalTime().wYear ? thisCentury : 1900 + number);
    }

    // ---- the pointer and painting ----

    void pressed(POINT point, unsigned, bool) override {
        SetFocus(window);
        if (!alive()) return;
        if (point.x >= client().right - px(arrowArea)) {
            openCalendar();
            return;
        }
        std::string shown = dateText(time);
        auto all = parts();
        int part = 0;
        for (int i = 0; i < 3; ++i)
            if (point.x >= px(besideText) + textSize(font(), shown.substr(0, all[size_t(i)].start)).cx) part = i;
        goTo(part);
        beginAnew();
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
            DatePart part = parts()[size_t(current)];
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
    int current = 0; // the part that the arrow keys change
    Typed typed;
    std::vector<std::string> numbers; // typed since the last click or arrow key, with separators between them
    bool isPartLeftOut = false;       // two separators follow each other, as in "24..2025"
    Typed typedBefore;                // the parts that were typed before these numbers
    year_month_day before;            // the date before typing began
    bool isFilling = false;           // further digits are added to the current part
    bool hasJustEnded = false; // a digit has just completed the previous part, so a separator that follows is ignored
    struct Step {
        year_month_day day;
        std::tuple<int, Typed, Typed, std::vector<std::string>, bool, year_month_day, bool, bool> state;
    };
    std::vector<Step> steps; // what Backspace returns to: one for each character since the last click or arrow key
    bool open = false;
};
} // namespace

void registerDatePicker() { registerControl<DatePicker>("DatePicker"); }
