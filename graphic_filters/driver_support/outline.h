// A shape of lines and curves, gathered from several operations, in the picture's units.
#pragma once

#include <algorithm>

#include "graphic_filters/driver_support/operation.h"

class Outline {
public:
    struct Contour {
        Points points;             // with curves, two control points stand between ends
        std::vector<bool> isCurve; // one for each line or curve; empty: lines only
        bool isClosed = false;
        bool hasCurves() const { return std::ranges::find(isCurve, true) != isCurve.end(); }
    };

    void startContour() { goesOn = false; }
    void closeContour(); // the next line begins a new one
    // Go on from where the last line ended, unless a new contour was started.
    void addLines(const Points& points);
    void addCurves(const Points& points); // the first one, then three for each curve
    void addClosed(const Points& points);
    void add(const Operation& operation); // any line, area or arc; others change nothing
    void clear() { *this = {}; }

    bool isEmpty() const { return contours.empty(); }
    bool hasCurves() const;
    std::vector<Contour> contours;

private:
    Contour& continued(const RealPoint& start);
    bool goesOn = false;
};
