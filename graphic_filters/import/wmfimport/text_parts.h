// Targets stretch a text, but can't move its letters one by one. So a line is cut into parts whose letters stand as
// they do by themselves: justified lines into words, spaced ones into letters.
#pragma once

#include <functional>

#include "platform/graphics/metafiles/outline_recorder.h"

struct TextPart {
    std::string_view text;
    double start = 0, width = 0; // along the line
    double natural = 0;          // its width when nothing is stretched
};

// The widths are those that targets take texts for, in parts of the em.
std::vector<TextPart> partsOf(const DrawnText& line, const std::function<double(std::string_view)>& widthOf);
