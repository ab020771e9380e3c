// Converts the device-independent colours CIEBasedA and CIEBasedABC to red, green and blue.
#pragma once

#include <array>

#include "graphic_filters/import/psimport/function.h"

class CalibratedColor {
public:
    CalibratedColor(const Value& dictionary, bool isGray);
    std::array<double, 3> rgb(std::span<const double> parts) const; // from 0 to 1, or slightly outside

private:
    using Three = std::array<double, 3>;
    using Matrix = std::array<double, 9>; // column by column, like in PostScript

    Function decodeParts, decodeLmn;
    Matrix fromParts, fromLmn;
    Three white;
};
