/*
 * Keeps at most 16 rectangles, which may overlap, and hands them out in strips of limited height.
 */
#include "drawing/painting/dirty_areas.h"

#include "platform/geometry/plane.h"

#include <algorithm>

static int64_t sizeOf(const RECT& rect) { return int64_t(rect.width()) * rect.height(); }

void DirtyAreas::add(const RECT& area) {
    constexpr size_t most = 16;
    if (area.empty()) return;
    for (RECT& old : areas) {
        const RECT both = boxAround(old, area);
        // Two adjoining 10 x 10 squares are joined (200 pixels), but not across a gap of 10 (300
        // against 200).
        if (sizeOf(both) > sizeOf(old) + sizeOf(area) && areas.size() < most) continue;
        old = both;
        return;
    }
    areas.push_back(area);
}

RECT DirtyAreas::take(int mostRows) {
    // The list must not be empty here.
    RECT next = areas.front();
    areas.erase(areas.begin());
    if (next.height() <= mostRows) return next;
    RECT rest = next;
    rest.top = next.bottom = next.top + mostRows;
    areas.push_back(rest);
    return next;
}
