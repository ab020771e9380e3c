// Helpers for lists of points and for angles.
#pragma once

#include <vector>

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/real_box.h"

RealBox boxOf(const Points& points);
// The bounding box of the ellipse that has this centre and these ends of two conjugate diameters.
RealBox boxOfEllipse(const RealPoint& center, const RealPoint& first, const RealPoint& second);

Points withoutRepeats(const Points& points);
Points lineWithoutRepeats(const Points& points); // keeps two points if all are equal
RealPoint rotated(const RealPoint& point, const RealPoint& center, double angle);

// The visible edges; successive ones are joined to one line.
std::vector<Points> visibleEdges(const EdgedPolygons& polygons);

// The value of pi that drivers have always used. It is kept so that their files stay the same.
constexpr double shortPi = 3.141;
double vectorAngle(double y, double x); // from 0 to 2 pi
