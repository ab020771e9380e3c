// Colours that are defined by how they are seen, CIEBasedA and CIEBasedABC, towards red, green and blue of a display.
#pragma once

#include <array>

#include "graphic_filters/import/psimport/function.h"

class CalibratedColor {
public:
    CalibratedColor(const Value& dictionary, bool isGray);
    std::array<double, 3> rgb(std::span<const double> parts) const; // 0 to 1, or somewhat beyond

private:
    using Three = std::array<double, 3>;
    using Matrix = std::array<double, 9>; // by columns, as PostScript writes them

    Function decodeParts, decodeLmn;
    Matrix fromParts, fromLmn;
    Three white;
};
