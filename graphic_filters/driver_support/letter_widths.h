// How wide letters are, for texts that are written in another font than the one they were laid out with.
#pragma once

#include <string_view>
#include <vector>

#include "graphic_filters/driver_support/font_names.h"

using LetterWidths = std::vector<int>; // of Windows-1252, in thousandths of the em
LetterWidths widthsOf(const FontClass& font);

struct FontStretch {
    LetterWidths used, wanted; // empty: it is the same font
    // How much wider the letters must be, so that they take the room of the wanted font's.
    double of(std::string_view letters) const;
};
