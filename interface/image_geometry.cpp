/*
 * Maps positions between a picture and its scaled display with integer arithmetic, and does the
 * geometry for lines and rectangles on it. The conversions subtract the origin of `display`, scale
 * by the ratio of the two sizes and round down, also for negative positions. They divide by the
 * width and height, so IsEmpty must be false before they are called.
 */
#include "interface/image_geometry.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {
// Rounds towards negative infinity, for positive divisors only. Plain division would turn -10 / 60
// into 0 and so put a point left of the picture into its first pixel; this gives -1.
int64_t floorOf(int64_t number, int64_t divisor) { return number / divisor - (number % divisor < 0 ? 1 : 0); }

// Converts a position between two units, using the middle of the first unit.
int fromMiddle(int at, int from, int to) { return int(floorOf((2 * int64_t(at) + 1) * to, 2 * int64_t(from))); }
} // namespace

POINT CImageGeometry::ScreenToImage(POINT point) const {
    return {fromMiddle(point.x - display.left, display.width(), size.cx),
            fromMiddle(point.y - display.top, display.height(), size.cy)};
}

POINT CImageGeometry::ScreenToPixel(POINT point) const {
    const POINT pixel = ScreenToImage(point);
    // The upper limit is the last pixel, so the size must be at least 1; otherwise the limits of
    // clamp would be reversed.
    return {std::clamp(pixel.x, 0, size.cx - 1), std::clamp(pixel.y, 0, size.cy - 1)};
}

POINT CImageGeometry::ScreenToCorner(POINT point) const {
    const auto nearest = [](int at, int shown, int pixels) {
        // Adding half the divisor rounds to the nearest corner: with 10 pixels shown 30 wide,
        // position 4 gives 110 / 60 = 1 and position 5 gives 130 / 60 = 2.
        return int(std::clamp<int64_t>(floorOf(2 * int64_t(at) * pixels + shown, 2 * int64_t(shown)), 0, pixels));
    };
    return {nearest(point.x - display.left, display.width(), size.cx),
            nearest(point.y - display.top, display.height(), size.cy)};
}

POINT CImageGeometry::ImageToScreenPoint(POINT pixel) const {
    return {display.left + fromMiddle(pixel.x, size.cx, display.width()),
            display.top + fromMiddle(pixel.y, size.cy, display.height())};
}

RECT CImageGeometry::ImageToScreenRect(const RECT& pixels) const {
    // A screen pixel shows the picture's pixel that contains its centre.
    const auto border = [](int at, int pixelCount, int shown) {
        // Rounds the scaled border to the nearest integer: for 10 pixels shown 23 wide, pixel 1
        // reaches from 2 to 5. Neighbours use the same border, so they neither overlap nor leave a
        // gap; in a reduced picture, a pixel's rectangle can be empty.
        return int(floorOf(2 * int64_t(at) * shown + pixelCount, 2 * int64_t(pixelCount)));
    };
    const auto across = [&](int x) { return display.left + border(x, size.cx, display.width()); };
    const auto down = [&](int y) { return display.top + border(y, size.cy, display.height()); };
    return {across(pixels.left), down(pixels.top), across(pixels.right), down(pixels.bottom)};
}

RECT MovedInside(RECT rect, const RECT& bounds) {
    // Limiting the size first keeps the upper limits below from falling under the lower ones.
    // Within 0 to 100, a span from 90 to 120 becomes 70 to 100.
    const int width = std::min(rect.width(), bounds.width()), height = std::min(rect.height(), bounds.height());
    const int left = std::clamp(rect.left, bounds.left, bounds.right - width);
    const int top = std::clamp(rect.top, bounds.top, bounds.bottom - height);
    return {left, top, left + width, top + height};
}

int DistanceSquared(POINT a, POINT b) {
    const int64_t x = a.x - b.x, y = a.y - b.y;
    // The sum is built in 64 bits and limited to the largest int, so far distances still compare
    // as far.
    return int(std::min<int64_t>(x * x + y * y, std::numeric_limits<int>::max()));
}

POINT NearestOnLine(POINT point, POINT a, POINT b) {
    const double x = b.x - a.x, y = b.y - a.y, length = x * x + y * y;
    if (length == 0) return a;
    // The projection onto the line: 0 is at a, 1 at b, and other values lie beyond them. `length`
    // is the squared length.
    const double along = ((point.x - a.x) * x + (point.y - a.y) * y) / length;
    return {int(std::lround(a.x + along * x)), int(std::lround(a.y + along * y))};
}

std::optional<std::pair<POINT, POINT>> ExtendedLine(POINT a, POINT b, const RECT& bounds) {
    const double x = b.x - a.x, y = b.y - a.y;
    if (x == 0 && y == 0) return {};
    double from = -std::numeric_limits<double>::infinity(), to = -from; // parameters along the line from a to b
    // Narrows the range from..to to the part of the line between two parallel edges. For a.x = 2,
    // b.x = 4 and edges at 0 and 10, it becomes -1 to 4.
    const auto cut = [&](double start, double way, double low, double high) {
        if (way == 0) {
            // The line is parallel to these edges and outside of them. The reversed range stays
            // empty, since later cuts can only raise `from` and lower `to`.
            if (start < low || start > high) from = 1, to = 0;
            return;
        }
        const double first = (low - start) / way, last = (high - start) / way;
        from = std::max(from, std::min(first, last));
        to = std::min(to, std::max(first, last));
    };
    cut(a.x, x, bounds.left, bounds.right);
    cut(a.y, y, bounds.top, bounds.bottom);
    // A line that merely touches a corner has from == to and counts as a miss.
    if (from >= to) return {};
    const auto at = [&](double along) {
        return POINT{int(std::lround(a.x + along * x)), int(std::lround(a.y + along * y))};
    };
    return std::pair(at(from), at(to));
}
