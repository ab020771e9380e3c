// Lengths in the settings are stored for 96 dpi, so that they are valid on each screen. These functions convert them
// from and to pixels.
#pragma once

#include <string>

int SettingsReadLength(const std::string& section, const std::string& name, int missing, int least, int most);
void SettingsWriteLength(const std::string& section, const std::string& name, int pixels);
