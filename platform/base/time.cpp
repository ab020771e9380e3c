/*
 * Converts between ticks of 100 ns since 1601, Unix times and calendar fields, and reads the
 * system's clocks. Calendar fields are computed here with integer arithmetic on day numbers
 * counted from 1970, without regard to time zones. Only the two conversions between local time and
 * UTC ask the C library for the zone's rules. Both directions between ticks and Unix time go
 * through timespec, where the shift between 1601 and 1970 is applied.
 */
#include "platform/base/time.h"

#include <time.h>

namespace {
constexpr int64_t ticksPerSecond = 10'000'000;
constexpr int64_t secondsTo1970 = 11'644'473'600;
constexpr int64_t secondsPerDay = 86'400;

// The number of days since 1970 for a date of the Gregorian calendar, and the reverse. Years begin in March here, so
// that the leap day comes last.
int64_t dayNumber(int64_t year, int month, int day) {
    // January and February count as the last months of the year before.
    year -= month <= 2;
    int64_t era = year / 400, yearOfEra = year - era * 400;
    // The fraction gives the days before a month counted from March: 0 for March, 31 for April, 61
    // for May.
    int64_t dayOfYear = (153 * (month + (month > 2 ? -3 : 9)) + 2) / 5 + day - 1;
    // 400 years have 146,097 days. For 1 January 1970 the terms before the last add up to 719,468,
    // so the result is 0.
    return era * 146'097 + yearOfEra * 365 + yearOfEra / 4 - yearOfEra / 100 + dayOfYear - 719'468;
}

void setDate(SYSTEMTIME& fields, int64_t days) {
    days += 719'468;
    int64_t era = days / 146'097, dayOfEra = days - era * 146'097;
    // Takes out the leap days passed so far, so that dividing by 365 gives the year even on the
    // last day of a leap year.
    int64_t yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36'524 - dayOfEra / 146'096) / 365;
    int64_t dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    // The reverse of the month formula in dayNumber(): day 31 gives (155 + 2) / 153 = 1, which is
    // April, and 31 - 31 + 1 = 1 as the day.
    int64_t shifted = (5 * dayOfYear + 2) / 153;
    fields.wDay = WORD(dayOfYear - (153 * shifted + 2) / 5 + 1);
    fields.wMonth = WORD(shifted < 10 ? shifted + 3 : shifted - 9);
    fields.wYear = WORD(yearOfEra + era * 400 + (fields.wMonth <= 2));
}

int daysInMonth(int year, int month) {
    static constexpr int days[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    bool leap = year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
    return days[month - 1] + (month == 2 && leap);
}

uint64_t milliseconds(clockid_t clock) {
    timespec now;
    clock_gettime(clock, &now);
    return uint64_t(now.tv_sec) * 1000 + uint64_t(now.tv_nsec) / 1'000'000;
}
} // namespace

uint64_t GetTickCount64() { return milliseconds(CLOCK_MONOTONIC); }
// Keeps the lower 32 bits, which start again from 0 after about 49.7 days.
uint32_t GetTickCount() { return uint32_t(GetTickCount64()); }

FILETIME currentFileTime() {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return fromTimespec(now);
}

SYSTEMTIME GetLocalTime() { return FileTimeToSystemTime(FileTimeToLocalFileTime(currentFileTime())); }

FILETIME fromTimespec(const timespec& time) {
    int64_t seconds = int64_t(time.tv_sec) + secondsTo1970;
    // Times before 1601 become 0, since ticks have no sign.
    return {seconds < 0 ? 0 : uint64_t(seconds * ticksPerSecond + time.tv_nsec / 100)};
}

timespec toTimespec(FILETIME time) {
    // The rest is never negative: half a second before 1970 gives -1 seconds and 500,000,000 ns.
    return {time_t(int64_t(time.ticks / ticksPerSecond) - secondsTo1970), long(time.ticks % ticksPerSecond * 100)};
}

FILETIME fromUnixTime(int64_t seconds) { return fromTimespec({time_t(seconds), 0}); }
int64_t toUnixTime(FILETIME time) { return toTimespec(time).tv_sec; }

std::optional<FILETIME> SystemTimeToFileTime(const SYSTEMTIME& t) {
    // The month is checked before daysInMonth() uses it as an index. The weekday is ignored.
    bool valid = t.wYear >= 1601 && t.wYear <= 30827 && t.wMonth >= 1 && t.wMonth <= 12 && t.wDay >= 1 &&
                 t.wDay <= daysInMonth(t.wYear, t.wMonth) && t.wHour < 24 && t.wMinute < 60 && t.wSecond < 60 &&
                 t.wMilliseconds < 1000;
    if (!valid) return std::nullopt;
    int64_t seconds = dayNumber(t.wYear, t.wMonth, t.wDay) * secondsPerDay + secondsTo1970 + t.wHour * 3600 +
                      t.wMinute * 60 + t.wSecond;
    return FILETIME{uint64_t(seconds) * ticksPerSecond + t.wMilliseconds * 10'000u};
}

SYSTEMTIME FileTimeToSystemTime(FILETIME time) {
    uint64_t seconds = time.ticks / ticksPerSecond;
    int64_t days = int64_t(seconds / secondsPerDay), rest = int64_t(seconds % secondsPerDay);
    SYSTEMTIME fields;
    setDate(fields, days - secondsTo1970 / secondsPerDay);
    fields.wDayOfWeek = WORD((days + 1) % 7); // 1 January 1601 was a Monday
    fields.wHour = WORD(rest / 3600);
    fields.wMinute = WORD(rest / 60 % 60);
    fields.wSecond = WORD(rest % 60);
    fields.wMilliseconds = WORD(time.ticks % ticksPerSecond / 10'000);
    return fields;
}

FILETIME FileTimeToLocalFileTime(FILETIME utc) {
    time_t seconds = toUnixTime(utc);
    tm local = {};
    if (!localtime_r(&seconds, &local)) return utc;
    // The offset is the one in force at that moment. A negative one wraps around in the unsigned
    // sum and so is subtracted.
    return {utc.ticks + uint64_t(int64_t(local.tm_gmtoff) * ticksPerSecond)};
}

FILETIME LocalFileTimeToFileTime(FILETIME time) {
    SYSTEMTIME fields = FileTimeToSystemTime(time);
    tm local = {};
    local.tm_year = fields.wYear - 1900;
    local.tm_mon = fields.wMonth - 1;
    local.tm_mday = fields.wDay;
    local.tm_hour = fields.wHour;
    local.tm_min = fields.wMinute;
    local.tm_sec = fields.wSecond;
    // Lets mktime() find out whether summer time applies on that day.
    local.tm_isdst = -1;
    time_t seconds = mktime(&local);
    // mktime() counts whole seconds, so the fraction is taken from the original ticks.
    return {fromUnixTime(seconds).ticks + time.ticks % ticksPerSecond};
}
