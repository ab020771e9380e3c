// Maps points of a picture to the target.
#pragma once

#include "graphic_filters/driver_support/operation.h"

// Applied in the order of the members.
struct TransformParts {
    RealPoint before; // translation
    double scaleX = 1, scaleY = 1;
    double slantX = 0, slantY = 0;
    RealPoint direction{1, 0}; // the direction of the x axis; its length is ignored
    double outerX = 1, outerY = 1;
    RealPoint behind; // translation
};

// Translates before it scales. A single matrix would round differently, which would change about one number in a
// thousand in written files.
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
    double xx = 1, xy = 0, yx = 0, yy = 1; // xy: the factor of x in the result's y
};

// Opposite corners of a box. ontoPage() maps one box to another, and mirrors if their corners are in different order.
struct Corners {
    RealPoint first, last;
};
enum class PageTurn { Upright, OnItsSide };
Transform ontoPage(const Corners& picture, const Corners& page, PageTurn turn = PageTurn::Upright);
