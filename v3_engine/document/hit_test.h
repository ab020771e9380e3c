// What lies under a pointer: CV3Object::HitTest() tells it of one object, and findObject() of a page.
#pragma once

#include <span>

#include "v3_engine/base/bounds.h"
#include "v3_engine/document/place.h"

class CV3Pen;

struct V3Pointer {
    POINT point;             // document units
    double pixel = 0;        // how large one is there: nobody points more exactly. 0: to the unit
    bool findsEmpty = false; // also finds shapes without a fill from their inside
    bool findsShadows = false;

    double Reach() const { return 3 * pixel; }
};

// The numbers are those that callers know.
enum class V3Hit : int32_t {
    nothing = 0,
    inside = 1, // of a fill, a picture, a frame with text, or a letter
    shadow = 2,
    letterOutline = 8,
    outline = 72,
    emptyInside = 129,
    textPath = 256,
};

// The topmost object of the page under the pointer, on layers that can be seen and aren't locked. Members are found,
// not their groups.
struct V3Found {
    CV3Place place; // empty: nothing
    V3Hit hit = V3Hit::nothing;
};
V3Found findObject(const std::shared_ptr<CV3PageNode>& page, const V3Pointer& pointer);

// For objects' own tests.
bool isAround(const CV3Bounds& box, const V3Pointer& pointer);
bool isOnLine(std::span<const POINT> path, const CV3Pen& pen, const V3Pointer& pointer);
V3Hit hitShape(std::span<const POINT> path, bool isFilled, const CV3Pen& pen, const V3Pointer& pointer);
