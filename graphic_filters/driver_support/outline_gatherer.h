// Joins the lines and curves of several operations to one outline, in the picture's units.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

class OutlineGatherer {
public:
    Outline outline;

    void startContour() { goesOn = false; }
    void closeContour(); // the next line begins a new contour
    // These continue the current contour with a line to the first point, if startContour() wasn't called.
    void addLines(std::span<const RealPoint> points);
    void addCurves(std::span<const RealPoint> points); // a start, then three points for each curve
    void addClosed(std::span<const RealPoint> points);
    void add(const Operation& operation); // adds the outline of any line, area or arc; ignores other operations
    void clear() { *this = {}; }

private:
    void goOnFrom(const RealPoint& start);
    bool goesOn = false;
};

Outline outlineOf(const Operation& operation);
