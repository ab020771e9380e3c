/*
 * Moves the corners of a frame with one of its handles: odd numbers from 1 to 7 are corners, even
 * ones from 2 to 8 are sides, and 9 is the centre. dragHandle() turns the number into indices of
 * corners, then shifts points or intersects the lines of the sides to keep their directions. The
 * centre and a free corner return early; the other results must pass the check at the end.
 */
#include "v3_engine/editing/drag_rule.h"

#include <algorithm>

#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
constexpr size_t corners = 4;

// The intersection of two infinite lines.
POINT crossing(POINT a, POINT b, POINT c, POINT d) {
    POINT out;
    IntersectLines(&a, &b, &c, &d, &out);
    return out;
}

// True if all corners are on one line. The user couldn't see such an object, or enlarge it again.
bool isFlat(const Frame& frame) {
    for (size_t i = 0; i < corners; ++i)
        if (DetectSide(frame[i], frame[(i + 1) % corners], frame[(i + 2) % corners]) != 0) return false;
    return true;
}

// Limits a corner to the line between its neighbours, so that the frame stays convex.
POINT beforeDiagonal(POINT to, POINT before, POINT after) {
    const double dx = double(after.x) - before.x, dy = double(after.y) - before.y, length = dx * dx + dy * dy;
    if (length == 0) return before;
    // The foot of the perpendicular on the line, 0 at before and 1 at after. From (0, 50) to (100,
    // 50), the point (60, 80) gives 0.6 and thus (60, 50).
    const double part = ((double(to.x) - before.x) * dx + (double(to.y) - before.y) * dy) / length;
    if (part >= 0 && part <= 1) return {cut(before.x + part * dx), cut(before.y + part * dy)};
    return part < 0 ? before : after;
}
} // namespace

std::optional<Frame> dragHandle(const Frame& frame, int handle, POINT to, FrameDrag drag) {
    // Handle 5 gives first 2, second 3, across 0 and last 1. Handle 8 is the side from corner 3 to
    // corner 0, hence the remainder.
    const size_t first = size_t(handle - 1) / 2 % corners, second = (first + 1) % corners;
    const size_t across = (first + 2) % corners, last = (first + 3) % corners;
    const bool isCorner = handle % 2 != 0;
    Frame result = frame;
    if (handle == 9) {
        const POINT center = handlePoint(frame, handle);
        for (POINT& corner : result)
            corner = moved(corner, center, to);
        return result;
    }
    if (isCorner && drag == FrameDrag::free) {
        result[first] = to;
        if (!isConvexQuad(result)) result[first] = beforeDiagonal(to, frame[last], frame[second]);
        return result;
    }
    if (isCorner) {
        result[first] = to;
        // Each neighbour slides along its side to the fixed corner across, up to the line that
        // passes through the new corner in the old direction.
        for (const size_t beside : {second, last})
            result[beside] = crossing(frame[across], frame[beside], to, moved(frame[beside], frame[first], to));
    } else {
        const POINT middle = handlePoint(frame, handle);
        const POINT a = moved(frame[first], middle, to), b = moved(frame[second], middle, to);
        const bool isFree = drag == FrameDrag::free;
        // In parallel mode, the ends of the shifted side slide along the lines of the adjoining
        // sides.
        result[first] = isFree ? a : crossing(a, b, frame[first], frame[last]);
        result[second] = isFree ? b : crossing(a, b, frame[second], frame[across]);
    }
    // The sides of flat frames don't intersect.
    const bool hasCorners = std::ranges::find(result, noPoint) == result.end();
    if (!hasCorners || !isConvexQuad(result) || isFlat(result)) return std::nullopt;
    return result;
}
