// Wide pens: lines become areas.
#pragma once

#include <span>

#include "platform/graphics/fixed.h"

struct RECT;

enum class LineCap { Round, Square, Flat };
enum class LineJoin { Round, Bevel, Miter };

struct StrokeStyle {
    double width = 1; // pixels
    LineCap cap = LineCap::Round;
    LineJoin join = LineJoin::Round;
    double miterLimit = 10; // length of a miter in widths
};

#pragma GCC visibility push(default)

// Contours that all turn the same way: filled by the winding rule they are the area that the pen covers.
Contours strokeContours(const Contours& lines, const StrokeStyle& style);
// The same area with one or two contours for each line. They meet only where the line comes near itself or turns more
// sharply than the pen is wide.
Contours strokeOutlines(const Contours& lines, const StrokeStyle& style);

// Cuts lines into dashes; lengths of dashes and gaps in turn, an even number, in pixels, from the start of each line.
// Outside of the visible box, which is to be larger by the pen's reach, dashes may be missing.
Contours cutDashes(const Contours& lines, std::span<const double> lengths, const RECT& visible);

#pragma GCC visibility pop
