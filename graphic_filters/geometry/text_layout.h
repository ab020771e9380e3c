// Measures texts with the installed fonts.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "graphic_filters/driver_support/font_table.h"

// In the units of the character height.
struct RunMetrics {
    double ascent = 0, capitals = 0, halfAscent = 0, leading = 0, descent = 0;
    double widest = 0, average = 0, height = 0;
};

struct TextBox {
    RealPoint end;                    // where the next text would begin
    std::array<RealPoint, 4> corners; // after the rotation: lower left, lower right, upper right, upper left
    double width = 0, height = 0;
    double stretch = 1; // the horizontal scale of the letters with which the text has the required width
    std::vector<RunMetrics> runs;
};

// The first run has the position of the text, and the size that it may have. Path, alignment and orientation are those
// of `frame`. Returns nothing if a font is missing.
std::optional<TextBox> layOutText(std::span<const TextRun> runs, const TextAttributes& frame, const FontTable& fonts);
