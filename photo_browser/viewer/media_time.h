// Times of sound and film as texts.
#pragma once

#include <string>

std::string FormatMediaTime(double seconds, double length); // "01:25"; with hours when the whole is that long
