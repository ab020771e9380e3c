// Lengths in the settings mean 96 dpi, like those in the code: they hold on each screen. Here they come and go in
// pixels.
#pragma once

#include <string>

int SettingsReadLength(const std::string& section, const std::string& name, int missing, int least, int most);
void SettingsWriteLength(const std::string& section, const std::string& name, int pixels);
