// How points of a picture come onto its target.
#pragma once

#include "graphic_filters/driver_support/operation.h"

// Applied in the order in which they stand here.
struct TransformParts {
    RealPoint before; // a shift
    double scaleX = 1, scaleY = 1;
    double slantX = 0, slantY = 0;
    RealPoint direction{1, 0}; // where the x axis turns to; its length doesn't count
    double outerX = 1, outerY = 1;
    RealPoint behind; // another shift
};

// It shifts before it stretches, and files show the last digits that this gives: a matrix would change one number in a
// thousand.
class Transform {
public:
    Transform() = default;
    explicit Transform(const TransformParts& parts);

    RealPoint point(const RealPoint& point) const;
    RealPoint inverse(const RealPoint& point) const;
    RealPoint vector(const RealPoint& vector) const;
    double length(double length) const; // along the x axis

private:
    RealPoint before, behind;
    double xx = 1, xy = 0, yx = 0, yy = 1; // xy: what x adds to y
};

// From the box with these corners onto another one; mirrored where their corners lie the other way round.
struct Corners {
    RealPoint first, last;
};
enum class PageTurn { Upright, OnItsSide };
Transform ontoPage(const Corners& picture, const Corners& page, PageTurn turn = PageTurn::Upright);
