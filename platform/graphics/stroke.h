// Converts lines of wide pens to areas.
#pragma once

#include <span>

#include "platform/graphics/fixed.h"

struct RECT;

enum class LineCap { Round, Square, Flat };
enum class LineJoin { Round, Bevel, Miter };

struct StrokeStyle {
    double width = 1; // in pixels
    LineCap cap = LineCap::Round;
    LineJoin join = LineJoin::Round;
    double miterLimit = 10; // the maximum length of a miter, in pen widths
};

#pragma GCC visibility push(default)

// All contours turn the same way: filled with the winding rule, they give the area that the pen covers.
Contours strokeContours(const Contours& lines, const StrokeStyle& style);
// The same area with only one or two contours for each line. They overlap only where the line comes close to itself or
// turns more sharply than the pen is wide.
Contours strokeOutlines(const Contours& lines, const StrokeStyle& style);

// Cuts lines into dashes. `lengths` contains those of dashes and gaps in turn (an even number, in pixels), beginning
// anew for each line. Dashes outside of the visible box may be left out, so it must include the width of the pen.
Contours cutDashes(const Contours& lines, std::span<const double> lengths, const RECT& visible);

#pragma GCC visibility pop
