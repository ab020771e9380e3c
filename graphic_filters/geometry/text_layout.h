// How much room a text takes, measured with the fonts of this machine.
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
    RealPoint end;                    // where more text would go on
    std::array<RealPoint, 4> corners; // of the upright text: lower left, lower right, upper right, upper left
    double width = 0, height = 0;
    double stretch = 1; // of the letters, so that the text takes its width
    std::vector<RunMetrics> runs;
};

// The first run has the place and the size that the text may take; path, alignment and orientation are those of the
// frame. Nothing when a font is missing.
std::optional<TextBox> layOutText(std::span<const TextRun> runs, const TextAttributes& frame, const FontTable& fonts);
