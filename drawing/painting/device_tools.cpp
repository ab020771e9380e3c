/*
 * Draws sets of polygons or lines without those that have fewer than two points: both public
 * functions pass their GDI call to withDrawable, which runs it on the filtered set.
 */
#include "drawing/painting/device_tools.h"

#include <algorithm>

static MSPPOLY drawable(const MSPPOLY& set) {
    MSPPOLY kept;
    set.any([&](std::span<const POINT> points) {
        if (points.size() < 2) return false;
        kept.points.insert(kept.points.end(), points.begin(), points.end());
        kept.counts.push_back(int32_t(points.size()));
        return false;
    });
    return kept;
}

template <typename Draw>
static void withDrawable(const MSPPOLY& set, Draw draw) {
    const bool complete = std::ranges::all_of(set.counts, [](int32_t count) { return count >= 2; });
    // The set is copied only if some part of it is too short. If nothing remains, the device isn't
    // called.
    const MSPPOLY kept = complete ? MSPPOLY() : drawable(set);
    const MSPPOLY& shown = complete ? set : kept;
    if (!shown.counts.empty()) draw(shown);
}

void fillPolygons(HDC dc, const MSPPOLY& polygons) {
    withDrawable(polygons, [dc](const MSPPOLY& shown) { PolyPolygon(dc, shown.points, shown.counts); });
}
void drawLines(HDC dc, const MSPPOLY& lines) {
    withDrawable(lines, [dc](const MSPPOLY& shown) {
        PolyPolyline(dc, shown.points, std::vector<DWORD>(shown.counts.begin(), shown.counts.end()));
    });
}
