// The user's date formats and language, and the locale-independent form of numbers in files and settings.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// For example "cs_CZ"; always "en_US" in tests. It determines date formats, sorting and the code page of old texts.
std::string userLocale();
void setUserLocale(std::string_view name); // "" = as the environment says

enum class DateStyle { shortDate, longDate };
std::string dateText(const SYSTEMTIME& time, DateStyle style = DateStyle::shortDate);
enum class TimeStyle { withSeconds, withoutSeconds };
std::string timeText(const SYSTEMTIME& time, TimeStyle style = TimeStyle::withSeconds);
// The pattern is like "dd.MM.yyyy" or "d MMMM yyyy HH:mm:ss"; texts in single quotes are copied.
std::string formatDate(const SYSTEMTIME& time, std::string_view picture);

// Like printf with one number of type double, but always with a decimal point: formatNumber("%16.6f", 1.5).
std::string formatNumber(const char* format, double value);
// Like atof() and atoi(): skip leading spaces and read as much as is a number, 0 if there is none. Numbers that are too
// large give the type's limit.
double parseNumber(std::string_view text);
int32_t parseInteger(std::string_view text);

#pragma GCC visibility pop
