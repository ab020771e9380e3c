// Lists of rectangles that don't overlap.
#pragma once

#include <vector>

#include "platform/geometry/plane.h"

// Adds a rectangle. Those that it overlaps are merged with it into one.
inline void addArea(std::vector<RECT>& areas, RECT added) {
    for (size_t i = 0; i < areas.size();) {
        if (!meet(areas[i], added)) {
            ++i;
            continue;
        }
        added = boxAround(areas[i], added);
        areas.erase(areas.begin() + ptrdiff_t(i));
        i = 0;
    }
    areas.push_back(added);
}
