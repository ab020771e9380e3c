// Caps and arrowheads that PostScript doesn't know. They are drawn as shapes.
#pragma once

#include <vector>

#include "graphic_filters/driver_support/attributes.h"

struct EndShape {
    Points points;
    enum Kind { Area, Line, Hairline } kind = Area;
};

// True if the caps of both ends differ, are pointed, or are wider than the line.
bool hasOwnCaps(const LineAttributes& line);
std::vector<EndShape> capShapes(const Points& points, double width, const LineAttributes& line);
// Shortens the line where it would be visible beside the tip of an arrowhead.
std::vector<EndShape> arrowheads(Points& points, double width, const LineAttributes& line);
