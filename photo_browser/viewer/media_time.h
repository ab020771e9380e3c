// Formats positions and lengths of sounds and films.
#pragma once

#include <string>

// For example "01:25"; includes hours if `length` is that long.
std::string FormatMediaTime(double seconds, double length);
