// Decides when to ask the user whether to look for a newer version. There are no reminders and no connections until the
// user has entered the address where new versions are announced.
#pragma once

#include <string>

#include "platform/base/types.h"

inline constexpr const char* updateSection = "UpdateInfo"; // section of the settings

std::string GetUpdateAddress(); // URL of a folder, ending with "/"; "" if none is set
void SetUpdateAddress(std::string address);

SYSTEMTIME GetLastUpdateDay(); // today if none is stored
void NoteUpdateDay();          // stores today
// Interval: in days; 0: never due.
bool CheckUpdateInterval(const SYSTEMTIME& today, int day, int month, int year, int interval);
bool IsUpdateReminderDue();
