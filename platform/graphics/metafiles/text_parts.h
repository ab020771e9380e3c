// Divides a recorded line of text into parts whose letters have their natural distances, because files and drawings can
// only stretch a text as a whole. Justified lines are divided into words, spaced ones into letters.
#pragma once

#include <span>

#include "platform/graphics/metafiles/outline_recorder.h"

struct TextPart {
    std::string_view text;
    double start = 0, width = 0; // measured along the line
    double natural = 0;          // its width without stretching
};

#pragma GCC visibility push(default)

// `widths` are the natural widths of the text up to behind each character in the font that it will have, as parts of
// the em.
std::vector<TextPart> partsOf(const DrawnText& line, std::span<const double> widths);

#pragma GCC visibility pop
