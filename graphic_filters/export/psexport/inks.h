// Colours of the document: cyan, magenta, yellow and black, from 0 to 1.
#pragma once

#include <array>
#include <string>

#include "graphic_filters/driver_support/operation.h"

using Inks = std::array<double, 4>;
Inks inksOf(COLORREF color);

enum class ColorUse { Area, Line };
std::string inkLine(const Inks& inks, ColorUse use); // "  0.000 1.000 1.000 0.000 k"
