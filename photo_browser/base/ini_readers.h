// Simple readers of INI texts with exact names, as the version files on the web are written: lines end with CR LF.
#pragma once

#include <string>
#include <string_view>

std::string IniFileReadSection(std::string_view section, const std::string& file); // as it stands, up to the next "["
// A key is also found in a later section when its own has none.
std::string IniFileReadString(std::string_view section, std::string_view key, std::string_view missing,
                              const std::string& file);
int IniFileReadInt(std::string_view section, std::string_view key, int missing, const std::string& file);
