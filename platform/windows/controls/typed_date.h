// Reads the keys that somebody types into a date field, whether in the order of the field or in that of another
// country.
#pragma once

#include <array>
#include <chrono>
#include <string>
#include <string_view>

enum class DatePart { Day, Month, Year };
using DateOrder = std::array<DatePart, 3>;

struct DateField {
    std::chrono::year_month_day day; // isn't valid if its month is too short
    DatePart current;                // what digits change next
    bool isWhole = false;            // all three parts were typed
};

constexpr std::string_view dateSeparators = "/.-,"; // number pads have a comma in many countries

// keys: digits and separators, typed since the field was as in `before`.
DateField readTypedDate(const std::string& keys, const DateOrder& order, const DateField& before);
