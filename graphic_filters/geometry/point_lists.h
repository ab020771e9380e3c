// What drivers ask of rows of points, and the angles that they write.
#pragma once

#include <vector>

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/real_box.h"

RealBox boxOf(const Points& points);
// Of the ellipse with this centre through the ends of two conjugate diameters.
RealBox boxOfEllipse(const RealPoint& center, const RealPoint& first, const RealPoint& second);

Points withoutRepeats(const Points& points);
Points lineWithoutRepeats(const Points& points); // the same, but a dot stays a line
RealPoint rotated(const RealPoint& point, const RealPoint& center, double angle);

// The lines that can be seen; neighbours are joined.
std::vector<Points> visibleEdges(const EdgedPolygons& polygons);

// Files of this system have always been written with this one.
constexpr double shortPi = 3.141;
double vectorAngle(double y, double x); // 0 to two pi
