// Gathers a shape of lines and curves from several operations, in the picture's units.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

class OutlineGatherer {
public:
    Outline outline;

    void startContour() { goesOn = false; }
    void closeContour(); // the next line begins a new one
    // Go on from where the last line ended, unless a new contour was started.
    void addLines(std::span<const RealPoint> points);
    void addCurves(std::span<const RealPoint> points); // the first one, then three for each curve
    void addClosed(std::span<const RealPoint> points);
    void add(const Operation& operation); // any line, area or arc; others change nothing
    void clear() { *this = {}; }

private:
    void goOnFrom(const RealPoint& start);
    bool goesOn = false;
};

Outline outlineOf(const Operation& operation);
