// Flattened outlines: polygons without node flags, for devices and fills.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/outline.h"

struct POLYGON {
    std::vector<POINT> points;
};

// Several polygons in one array of points.
struct MSPPOLY {
    std::vector<POINT> points;   // the points of all polygons, one polygon after another
    std::vector<int32_t> counts; // number of points of each polygon

    // Calls `visit` with the points of each polygon until it returns true. Returns whether it did.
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
