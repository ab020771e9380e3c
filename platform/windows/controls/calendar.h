// The calendar that a date picker opens. It captures the pointer and the keyboard until a day is chosen or it is
// closed.
#pragma once

#include <chrono>
#include <optional>

#include "platform/base/types.h"

std::optional<std::chrono::year_month_day> chooseDay(HWND owner, const RECT& field, std::chrono::year_month_day start);
