// A rectangle that grows to include others.
#pragma once

#include "drawing/geometry/reach.h"
#include "platform/base/numbers.h"
#include "platform/base/types.h"

struct CV3Bounds {
    LONG left = 0, top = 0, right = 0, bottom = 0; // document units, y pointing down
    bool valid = false;                            // false: empty; the first rectangle that is added replaces it

    bool operator==(const CV3Bounds&) const = default;
    LONG Width() const { return cut(double(right) - left); }
    LONG Height() const { return cut(double(bottom) - top); }

    void Normalize();
    void AddPoint(POINT point);
    void AddRect(const CV3Bounds& other); // an empty one changes nothing
    void Inflate(LONG margin);
    void GrowTowards(LONG x, LONG y);       // moves one edge by each length: the one in its direction
    bool Intersects(CV3Bounds other) const; // also true if they only touch
    void Intersect(const CV3Bounds& other);
};
