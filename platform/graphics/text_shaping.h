// Lays out lines with letters that join, change their order, carry marks or run from right to left. FriBidi determines
// the order, HarfBuzz the glyphs.
#pragma once

#include "platform/graphics/text.h"
#include "platform/graphics/text_line.h"

struct TextSpacing {
    const int* advances = nullptr; // one for each character, in logical units; null: the font's own
    double scale = 1;              // pixels per logical unit
    double extra = 0;              // in pixels, added behind each cluster
};

// The line must be empty and its font locked.
void shapeLine(TextLine& line, std::string_view text, const TextSpacing& spacing);
