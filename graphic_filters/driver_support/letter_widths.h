// Widths of letters, for texts that are written in another font than the one they were laid out with.
#pragma once

#include <string_view>
#include <vector>

#include "graphic_filters/driver_support/font_names.h"

using LetterWidths = std::vector<int>; // for each character of Windows-1252, in thousandths of the em
LetterWidths widthsOf(const FontClass& font);

struct FontStretch {
    LetterWidths used, wanted; // empty if both fonts are the same
    // The factor by which the letters must be stretched to get the width that they have in the wanted font.
    double of(std::string_view letters) const;
};
