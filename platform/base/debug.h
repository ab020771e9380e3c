// Notes for developers, and texts with places for values.
#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

#pragma GCC visibility push(default)

// To the standard error when SUITE_DEBUG is set, else nowhere. Never pass passwords.
void OutputDebugString(std::string_view text);

// "%1 of %2": the places may stand in any order; "%%" is a percent sign, a place without a value stays as it is.
std::string formatMessage(std::string_view text, const std::vector<std::string>& values);

// printf-like texts from resources, which translators edit: kinds and count are checked against the values, and a text
// that doesn't fit gives itself back unchanged. Knows %d %i %u %x %X %c %s %f %g %e, flags, widths, %I64i and %lld.
using FormatValue = std::variant<int64_t, double, std::string>;
std::string formatText(std::string_view format, const std::vector<FormatValue>& values);
bool formatFits(std::string_view format, const std::vector<FormatValue>& values);

#pragma GCC visibility pop
