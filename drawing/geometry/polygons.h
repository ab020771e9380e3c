// Flattened outlines: plain polygons without node flags, as devices and fills take them.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/outline.h"

struct POLYGON {
    std::vector<POINT> points;
};

// Many polygons in one array of points.
struct MSPPOLY {
    std::vector<POINT> points;   // all polygons, one after another
    std::vector<int32_t> counts; // points of each

    // Calls with the points of each polygon until one call gives true; gives whether one did.
    template <typename Visit>
    bool any(Visit visit) const {
        std::span<const POINT> rest = points;
        for (int32_t count : counts) {
            if (visit(rest.first(size_t(count)))) return true;
            rest = rest.subspan(size_t(count));
        }
        return false;
    }
};

struct FPPOLY {
    std::vector<std::vector<tagFPOINT>> polygons;
};
