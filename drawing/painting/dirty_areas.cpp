#include "drawing/painting/dirty_areas.h"

#include <algorithm>

RECT commonPart(const RECT& a, const RECT& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}
RECT boxAroundBoth(const RECT& a, const RECT& b) {
    if (a.empty()) return b;
    if (b.empty()) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

static int64_t sizeOf(const RECT& rect) { return int64_t(rect.width()) * rect.height(); }

void DirtyAreas::add(const RECT& area) {
    constexpr size_t most = 16;
    if (area.empty()) return;
    for (RECT& old : areas) {
        const RECT both = boxAroundBoth(old, area);
        if (sizeOf(both) > sizeOf(old) + sizeOf(area) && areas.size() < most) continue;
        old = both;
        return;
    }
    areas.push_back(area);
}

RECT DirtyAreas::take(int mostRows) {
    RECT next = areas.front();
    areas.erase(areas.begin());
    if (next.height() <= mostRows) return next;
    RECT rest = next;
    rest.top = next.bottom = next.top + mostRows;
    areas.push_back(rest);
    return next;
}
