// Finds what is under a pointer: CV3Object::HitTest() for one object, findObject() for a page.
#pragma once

#include <span>

#include "v3_engine/base/bounds.h"
#include "v3_engine/document/place.h"

class CV3Pen;

struct V3Pointer {
    POINT point;             // document units
    double pixel = 0;        // size of a pixel in document units, for the tolerance. 0: exact
    bool findsEmpty = false; // also finds shapes without a fill when the pointer is inside them
    bool findsShadows = false;

    double Reach() const { return 3 * pixel; }
};

// The values are part of the interface for other programs.
enum class V3Hit : int32_t {
    nothing = 0,
    inside = 1, // in a fill, a picture, a frame with text, or a letter
    shadow = 2,
    letterOutline = 8,
    outline = 72,
    emptyInside = 129,
    textPath = 256,
};

// The topmost object under the pointer, on layers that are visible and not locked. It finds members of groups, not the
// groups.
struct V3Found {
    CV3Place place; // empty if nothing was found
    V3Hit hit = V3Hit::nothing;
};
V3Found findObject(const std::shared_ptr<CV3PageNode>& page, const V3Pointer& pointer);

// Helpers for implementations of CV3Object::HitTest().
bool isAround(const CV3Bounds& box, const V3Pointer& pointer);
bool isOnLine(std::span<const POINT> path, const CV3Pen& pen, const V3Pointer& pointer);
V3Hit hitShape(std::span<const POINT> path, bool isFilled, const CV3Pen& pen, const V3Pointer& pointer);
