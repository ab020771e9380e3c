// The rectangle around things, gathered one by one.
#pragma once

#include "drawing/geometry/reach.h"
#include "platform/base/numbers.h"
#include "platform/base/types.h"

struct CV3Bounds {
    LONG left = 0, top = 0, right = 0, bottom = 0; // document units, y pointing down
    bool valid = false;                            // without it the rectangle is empty, and takes what comes first

    bool operator==(const CV3Bounds&) const = default;
    LONG Width() const { return cut(double(right) - left); }
    LONG Height() const { return cut(double(bottom) - top); }

    void Normalize();
    void AddPoint(POINT point);
    void AddRect(const CV3Bounds& other); // an empty one adds nothing
    void Inflate(LONG margin);
    void GrowTowards(LONG x, LONG y);       // by these lengths, each to one side
    bool Intersects(CV3Bounds other) const; // touching counts
    void Intersect(const CV3Bounds& other);
};
