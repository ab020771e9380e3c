// A field with a time such as "21:04:37", whose arrows change the part at the caret.
#pragma once

#include <optional>

#include "platform/windows/controls/up_down.h"

// Returns false if the text isn't a time; only changes the time of day. An empty field means 0:00:00.
bool ReadTimeOfDay(HWND field, SYSTEMTIME& time);
void StepTimeOfDay(HWND field, const NMUPDOWN& change);
