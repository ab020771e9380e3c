/*
 * Converts between the text of a field and the parts of a time. StepTimeOfDay() first reads the
 * field with ReadTimeOfDay(), so a text that isn't a time stays as it is. Both use the same
 * tables, indexed by the part.
 */
#include "imaging_dialogs/details/time_field.h"

#include <algorithm>
#include <charconv>

#include <fmt/format.h>

#include "platform/base/text.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/window.h"

namespace {
constexpr WORD SYSTEMTIME::*parts[] = {&SYSTEMTIME::wHour, &SYSTEMTIME::wMinute, &SYSTEMTIME::wSecond};
constexpr int sizes[] = {24, 60, 60};
} // namespace

// Seconds are optional.
bool ReadTimeOfDay(HWND field, SYSTEMTIME& time) {
    const std::string text(trimText(GetWindowText(field)));
    SYSTEMTIME read = time;
    read.wHour = read.wMinute = read.wSecond = 0;
    const char *at = text.data(), *end = at + text.size();
    // Minutes are required after an hour: with i == 1 the loop continues at the end of the text,
    // so "21" fails for lack of a colon, while "21:04" leaves the seconds at 0.
    for (int i = 0; i < 3 && (i == 1 || at != end); ++i) {
        if (i > 0 && (at == end || *at++ != ':')) return false;
        const auto [next, problem] = std::from_chars(at, end, read.*parts[i]);
        if (problem != std::errc() || read.*parts[i] >= sizes[i]) return false;
        at = next;
    }
    if (at != end) return false;
    time = read;
    return true;
}

void StepTimeOfDay(HWND field, const NMUPDOWN& change) {
    SYSTEMTIME time;
    if (!ReadTimeOfDay(field, time)) return;
    const std::string text = GetWindowText(field);
    int caret = 0;
    SendMessage(field, EM_GETSEL, WPARAM(&caret));
    const auto before = text.begin() + std::min<ptrdiff_t>(caret, ptrdiff_t(text.size()));
    const size_t part = std::min<size_t>(size_t(std::count(text.begin(), before, ':')), 2);
    WORD& value = time.*parts[part];
    // Adding the size less 1 steps down without a negative value: 0 minutes become (0 + 59) % 60 =
    // 59. Other parts don't change.
    value = WORD((value + (change.iDelta < 0 ? 1 : sizes[part] - 1)) % sizes[part]);
    SetWindowText(field, fmt::format("{:02}:{:02}:{:02}", time.wHour, time.wMinute, time.wSecond));
    // Each part takes two digits and a colon, so the minutes start at 3. Selecting them keeps the
    // caret there for the next step.
    const int start = int(part) * 3;
    SendMessage(field, EM_SETSEL, WPARAM(start), start + 2);
}
