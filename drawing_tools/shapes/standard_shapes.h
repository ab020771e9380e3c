// The ten shapes that users draw by dragging, in the order of the palette.
#pragma once

#include <span>

#include "drawing/geometry/outline.h"

struct RimNode { // of a star, as in drawing/geometry/star.h
    tagFPOINT at;
    int32_t flag; // NodeFlag
};

struct StandardShape {
    enum Family { rectangle, ellipse, star };
    Family family;
    bool isRegular; // a square or a circle, until the user wants it otherwise
    UINT cursor;
    uint32_t step;                     // the text for undoing it
    std::span<const RimNode> rim = {}; // one period of a star's
};
std::span<const StandardShape> standardShapes();
