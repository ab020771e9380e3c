// The month that a date picker opens: it holds the pointer and the keys until a day is chosen or it is given up.
#pragma once

#include <chrono>
#include <optional>

#include "platform/base/types.h"

std::optional<std::chrono::year_month_day> chooseDay(HWND owner, const RECT& field, std::chrono::year_month_day start);
