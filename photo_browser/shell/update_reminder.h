// When the user is asked whether he wants to look for a newer version. Nothing is asked, and nobody is called, until he
// has named the place where versions are announced.
#pragma once

#include <string>

#include "platform/base/types.h"

inline constexpr const char* updateSection = "UpdateInfo"; // of the settings

std::string GetUpdateAddress(); // of a folder on the web, with "/" at its end; "": none
void SetUpdateAddress(std::string address);

SYSTEMTIME GetLastUpdateDay(); // today when there was none
void NoteUpdateDay();          // today
bool CheckUpdateInterval(const SYSTEMTIME& today, int day, int month, int year, int interval); // in days; 0: never due
bool IsUpdateReminderDue();
