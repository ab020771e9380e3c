// Ends of lines that PostScript has no caps for: they are drawn as shapes of their own.
#pragma once

#include <vector>

#include "graphic_filters/driver_support/attributes.h"

struct EndShape {
    Points points;
    enum Kind { Area, Line, Hairline } kind = Area;
};

// Caps whose two ends differ, or that are pointed or wider than the line.
bool hasOwnCaps(const LineAttributes& line);
std::vector<EndShape> capShapes(const Points& points, double width, const LineAttributes& line);
// The line is shortened, so that it doesn't show beside the tips.
std::vector<EndShape> arrowheads(Points& points, double width, const LineAttributes& line);
