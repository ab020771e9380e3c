/*
 * Compares the stored day of the last update with today in whole days and reports a reminder as
 * due once the interval is reached. Address, day and interval are read from the settings at each
 * call, so a change takes effect at once. An empty address switches the reminders off.
 */
#include "photo_browser/shell/update_reminder.h"

#include "photo_browser/base/settings.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace {
int stored(const char* name, int missing = -1) { return SettingsReadInt(updateSection, name, missing); }

// Returns days since 1601, so that time of day and daylight saving time don't matter.
int64_t dayNumber(int day, int month, int year) {
    // File times count units of 100 nanoseconds: 24 * 3600 * 10,000,000 of them make a day.
    constexpr int64_t ticksOfDay = 864'000'000'000;
    const auto time = SystemTimeToFileTime({.wYear = WORD(year), .wMonth = WORD(month), .wDay = WORD(day)});
    return time ? int64_t(time->ticks) / ticksOfDay : 0;
}
} // namespace

std::string GetUpdateAddress() { return SettingsReadString(updateSection, "Address"); }

void SetUpdateAddress(std::string address) {
    // Trimming comes first, so that text of spaces only is stored as empty and gets neither scheme
    // nor slash.
    address = trimText(address);
    if (!address.empty() && address.find("://") == std::string::npos) address.insert(0, "http://");
    if (!address.empty() && !address.ends_with('/')) address += '/';
    SettingsWriteString(updateSection, "Address", address);
}

SYSTEMTIME GetLastUpdateDay() {
    const int day = stored("LastDay"), month = stored("LastMonth"), year = stored("LastYear");
    if (day == -1 || month == -1 || year == -1) return GetLocalTime();
    return {.wYear = WORD(year), .wMonth = WORD(month), .wDay = WORD(day)};
}

void NoteUpdateDay() {
    // The clock is read once, so that the three numbers belong to the same day even around
    // midnight.
    const SYSTEMTIME today = GetLocalTime();
    SettingsWriteInt(updateSection, "LastDay", today.wDay);
    SettingsWriteInt(updateSection, "LastMonth", today.wMonth);
    SettingsWriteInt(updateSection, "LastYear", today.wYear);
}

// From 30 January to 1 March 2023 the difference is 30, so an interval of 30 is reached on that
// day. A last day in the future gives a negative difference, which is below any positive interval.
bool CheckUpdateInterval(const SYSTEMTIME& today, int day, int month, int year, int interval) {
    return interval != 0 && dayNumber(today.wDay, today.wMonth, today.wYear) - dayNumber(day, month, year) >= interval;
}

bool IsUpdateReminderDue() {
    const SYSTEMTIME last = GetLastUpdateDay();
    return !GetUpdateAddress().empty() &&
           CheckUpdateInterval(GetLocalTime(), last.wDay, last.wMonth, last.wYear, stored("ReminderInterval", 30));
}
