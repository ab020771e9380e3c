/*
 * Fits a content into a rectangle, tests whether a point lies in a polygon and counts bits, all
 * without any shared state.
 */
#include "interface/geometry.h"

#include <algorithm>
#include <bit>
#include <cmath>

bool FitSizeInRect(RECT& rect, int width, int height, bool alwaysFit) {
    const int roomX = rect.width(), roomY = rect.height();
    if (width <= 0 || height <= 0) return false;
    const bool scaled = width > roomX || height > roomY || alwaysFit;
    if (scaled) {
        // The tighter direction decides: 200 x 100 in a room of 100 x 100 gives 0.5, so 100 x 50
        // is shown, 25 pixels below the top.
        const double ratio = std::min(double(roomX) / width, double(roomY) / height);
        const auto shown = [ratio](int length, int room) { // at least one pixel, so that thin pictures stay visible
            return std::clamp(int(std::lround(length * ratio)), std::min(1, room), room);
        };
        width = shown(width, std::max(roomX, 0));
        height = shown(height, std::max(roomY, 0));
    }
    rect.left += (roomX - width) / 2;
    rect.top += (roomY - height) / 2;
    rect.right = rect.left + width;
    rect.bottom = rect.top + height;
    return scaled;
}

bool PtInPolygon(std::span<const POINT> points, POINT point) {
    bool inside = false;
    for (size_t i = 0, before = points.size() - 1; i < points.size(); before = i++) {
        const POINT a = points[i], b = points[before];
        // An edge counts only if its ends lie on different sides of the point's row. This skips
        // horizontal edges, which would divide by zero below, and counts a corner shared by two
        // edges correctly.
        if ((a.y > point.y) == (b.y > point.y)) continue;
        const double crossing = a.x + double(int64_t(b.x) - a.x) * (int64_t(point.y) - a.y) / (int64_t(b.y) - a.y);
        if (point.x < crossing) inside = !inside;
    }
    return inside;
}

int CountBits16(uint32_t value) { return std::popcount(value & 0xFFFF); }
