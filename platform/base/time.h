// Times as 100 ns steps since 1601 (UTC) and as calendar fields, and the clock that only runs forward.
#pragma once

#include <optional>

#include "platform/base/types.h"

struct timespec;

#pragma GCC visibility push(default)

uint32_t GetTickCount(); // milliseconds; wraps: compare differences
uint64_t GetTickCount64();

FILETIME currentFileTime();
SYSTEMTIME GetLocalTime();

FILETIME fromTimespec(const timespec& time);
timespec toTimespec(FILETIME time);
FILETIME fromUnixTime(int64_t seconds);
int64_t toUnixTime(FILETIME time); // cut toward the past

// The fields say nothing about a time zone. Nothing when they name no day or time, or a year outside 1601 to 30827.
std::optional<FILETIME> SystemTimeToFileTime(const SYSTEMTIME& fields);
SYSTEMTIME FileTimeToSystemTime(FILETIME time);
// With the rules of the day in question, summer time included.
FILETIME LocalFileTimeToFileTime(FILETIME local);
FILETIME FileTimeToLocalFileTime(FILETIME utc);

#pragma GCC visibility pop
