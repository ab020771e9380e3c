// Lines with letters that join, change places, carry marks or run from right to left. FriBidi finds their order,
// HarfBuzz their glyphs.
#pragma once

#include "platform/graphics/text_line.h"

bool isComplex(char32_t character);
inline bool needsShaping(char32_t character) { return character >= 0x300 && isComplex(character); }

struct TextSpacing {
    const int* advances = nullptr; // one for each character, in logical units; null: the font's own
    double scale = 1;              // pixels for a logical unit
    double extra = 0;              // pixels behind each cluster
};

// Fills an empty line, whose font is held.
void shapeLine(TextLine& line, std::string_view text, const TextSpacing& spacing);
