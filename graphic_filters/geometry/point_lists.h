// What drivers ask of rows of points, and the angles that they write.
#pragma once

#include <vector>

#include "graphic_filters/driver_support/outline.h"

struct Box {
    RealPoint lower{2147483647.0, 2147483647.0}, upper{-2147483648.0, -2147483648.0};

    void add(const RealPoint& point);
    double width() const { return upper.x - lower.x; }
    double height() const { return upper.y - lower.y; }
};
Box boxOf(const Points& points);
Box boxOf(const Outline& outline);
// Of the ellipse with this centre through the ends of two conjugate diameters.
Box boxOfEllipse(const RealPoint& center, const RealPoint& first, const RealPoint& second);

Points withoutRepeats(const Points& points);
Points lineWithoutRepeats(const Points& points); // the same, but a dot stays a line
RealPoint rotated(const RealPoint& point, const RealPoint& center, double angle);

// The lines of a polygon set that can be seen; neighbours are joined.
std::vector<Points> visibleEdges(const Points& polygonSet);

// Files of this system have always been written with this one.
constexpr double shortPi = 3.141;
double vectorAngle(double y, double x); // 0 to two pi
