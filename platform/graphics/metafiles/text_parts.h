// Texts in files and drawings are stretched as a whole, while letters of a heard one stand where they like. So a line
// is cut into parts whose letters stand as they do by themselves: justified lines into words, spaced ones into letters.
#pragma once

#include <span>

#include "platform/graphics/metafiles/outline_recorder.h"

struct TextPart {
    std::string_view text;
    double start = 0, width = 0; // along the line
    double natural = 0;          // its width when nothing is stretched
};

#pragma GCC visibility push(default)

// The widths are what the line takes up to behind each character in the font that it will have, in parts of the em.
std::vector<TextPart> partsOf(const DrawnText& line, std::span<const double> widths);

#pragma GCC visibility pop
