/*
 * Does the arithmetic of rectangles that grow, move their edges or are compared. Moved edges and
 * added points are kept within the valid range of coordinates.
 */
#include "v3_engine/base/bounds.h"

#include <algorithm>

#include "platform/base/numbers.h"

// Adds as double, so that the sum can't overflow before it is limited.
static LONG moved(LONG at, double by) { return withinReach(cut(at + by)); }

void CV3Bounds::Normalize() {
    if (right < left) std::swap(left, right);
    if (bottom < top) std::swap(top, bottom);
}

void CV3Bounds::AddPoint(POINT point) {
    const auto [x, y] = withinReach(point);
    AddRect({x, y, x, y, true});
}

void CV3Bounds::AddRect(const CV3Bounds& other) {
    if (!other.valid) return;
    if (!valid) {
        *this = other;
        return;
    }
    left = std::min(left, other.left);
    top = std::min(top, other.top);
    right = std::max(right, other.right);
    bottom = std::max(bottom, other.bottom);
}

// A negative margin shrinks the rectangle. The result counts as valid even if it was empty before.
void CV3Bounds::Inflate(LONG margin) {
    const double by = margin;
    *this = {moved(left, -by), moved(top, -by), moved(right, by), moved(bottom, by), true};
}

void CV3Bounds::GrowTowards(LONG x, LONG y) {
    LONG& side = x > 0 ? right : left;
    LONG& end = y > 0 ? bottom : top;
    side = moved(side, x);
    end = moved(end, y);
}

bool CV3Bounds::Intersects(CV3Bounds other) const {
    CV3Bounds own = *this;
    own.Normalize();
    other.Normalize();
    return valid && own.left <= other.right && other.left <= own.right && own.top <= other.bottom &&
           other.top <= own.bottom;
}

// Without an overlap the edges end up crossed: 0 to 10 and 20 to 30 give left 20 and right 10.
// Normalize() would turn that into a real area.
void CV3Bounds::Intersect(const CV3Bounds& other) {
    left = std::max(left, other.left);
    top = std::max(top, other.top);
    right = std::min(right, other.right);
    bottom = std::min(bottom, other.bottom);
}
