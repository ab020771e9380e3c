// Simple readers of INI texts with case-sensitive names and CR LF line ends, such as the version files on the web.
#pragma once

#include <string>
#include <string_view>

// Returns the unparsed text up to the next "[".
std::string IniFileReadSection(std::string_view section, const std::string& file);
// If the section doesn't have the key, the sections after it are searched, too.
std::string IniFileReadString(std::string_view section, std::string_view key, std::string_view missing,
                              const std::string& file);
int IniFileReadInt(std::string_view section, std::string_view key, int missing, const std::string& file);
