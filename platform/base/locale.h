// The user's way to write dates, and the one way to write numbers in files and settings.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// "cs_CZ"; tests run with "en_US". It decides date texts, sorting and the code page of old texts.
std::string userLocale();
void setUserLocale(std::string_view name); // "" = as the environment says

enum class DateStyle { shortDate, longDate };
std::string dateText(const SYSTEMTIME& time, DateStyle style = DateStyle::shortDate);
enum class TimeStyle { withSeconds, withoutSeconds };
std::string timeText(const SYSTEMTIME& time, TimeStyle style = TimeStyle::withSeconds);
// A picture such as "dd.MM.yyyy" or "d MMMM yyyy HH:mm:ss"; texts in single quotes stand as they are.
std::string formatDate(const SYSTEMTIME& time, std::string_view picture);

// printf for one number, always with a decimal point: formatNumber("%16.6f", 1.5). Only one conversion of a double.
std::string formatNumber(const char* format, double value);
// Like atof and atoi: blanks, then as much as is a number; nothing gives 0. Too large gives the limit.
double parseNumber(std::string_view text);
int32_t parseInteger(std::string_view text);

#pragma GCC visibility pop
