// A field with a time of day, "21:04:37", whose arrows change the part where the caret stands.
#pragma once

#include <optional>

#include "platform/windows/controls/up_down.h"

void ShowTimeOfDay(HWND field, const SYSTEMTIME& time);
bool ReadTimeOfDay(HWND field, SYSTEMTIME& time); // false: it is none; the rest of the time stays
void StepTimeOfDay(HWND field, const NMUPDOWN& change);
