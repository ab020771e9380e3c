// The ten shapes that can be drawn by dragging, in the order of the palette.
#pragma once

#include <span>

#include "drawing/geometry/outline.h"

struct RimNode { // a node of a star's rim, see drawing/geometry/star.h
    tagFPOINT at;
    int32_t flag; // a NodeFlag
};

struct StandardShape {
    enum Family { rectangle, ellipse, star };
    Family family;
    bool isRegular; // draws a square or a circle, unless the user switches that off
    UINT cursor;
    uint32_t step;                     // the text ID of the undo step
    std::span<const RimNode> rim = {}; // one period of a star's rim
};
std::span<const StandardShape> standardShapes();
