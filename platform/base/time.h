// Times as steps of 100 ns since 1601 (UTC) and as calendar fields, and a clock that never goes back.
#pragma once

#include <optional>

#include "platform/base/types.h"

struct timespec;

#pragma GCC visibility push(default)

uint32_t GetTickCount(); // milliseconds; wraps around, so compare differences only
uint64_t GetTickCount64();

FILETIME currentFileTime();
SYSTEMTIME GetLocalTime();

FILETIME fromTimespec(const timespec& time);
timespec toTimespec(FILETIME time);
FILETIME fromUnixTime(int64_t seconds);
int64_t toUnixTime(FILETIME time); // fractions of a second are cut off toward the past

// Neither function changes the time zone. Empty if the fields don't form a valid date and time, or the year lies
// outside 1601 to 30827.
std::optional<FILETIME> SystemTimeToFileTime(const SYSTEMTIME& fields);
SYSTEMTIME FileTimeToSystemTime(FILETIME time);
// Uses the time zone's rules for that day, summer time included.
FILETIME LocalFileTimeToFileTime(FILETIME local);
FILETIME FileTimeToLocalFileTime(FILETIME utc);

#pragma GCC visibility pop
