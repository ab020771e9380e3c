/*
 * Grows a rectangle point by point until it covers an outline, a set of polygons or a stroke. The
 * functions share one small accumulator that writes straight into its target rectangle, so they
 * must settle whether that rectangle counts as empty before the first point arrives. Stroke bounds
 * build on outline bounds: the corners of the arrows are added first, then the result is padded
 * according to the pen. Exact bounds come from measureStroke if a pen is given and the function is
 * set, and from flattened curves if there is no pen.
 */
#include "drawing/geometry/bounds.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/flatten.h"
#include "drawing/geometry/hit_testing.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"

namespace {
// Enlarges a rectangle to contain points. If it is empty, it is replaced by the first point.
template <typename Rect>
class Bounds {
public:
    explicit Bounds(Rect& rect, bool empty)
        : rect(rect)
        , empty(empty) {}

    template <typename Point>
    void add(Point p) {
        // The flag is cleared in the same step, so only the first point can replace the rectangle.
        if (std::exchange(empty, false)) rect = {p.x, p.y, p.x, p.y};
        rect.left = std::min(rect.left, p.x);
        rect.top = std::min(rect.top, p.y);
        rect.right = std::max(rect.right, p.x);
        rect.bottom = std::max(rect.bottom, p.y);
    }

private:
    // Refers to the caller's rectangle, which is up to date after each add and must outlive this
    // object.
    Rect& rect;
    bool empty;
};

template <typename Set, typename Rect, typename Convert>
void boundsOf(const Set* outline, Rect* bounds, int extend, Convert convert) {
    // Cleared before the null test, so an outline that is null or has no points yields four zeros
    // instead of stale values.
    if (!extend) *bounds = {};
    if (!outline) return;
    // When extending, four zeros count as a real box at the origin: adding (5, 5) gives {0, 0, 5,
    // 5}, whereas GetPolyBounds would give {5, 5, 5, 5}.
    Bounds grown(*bounds, !extend);
    for (const auto& line : *outline)
        for (int i = 0; i < line.count; ++i)
            grown.add(convert(line.points[i]));
}

POINT roundAway(tagFPOINT point) { return {roundHalfAway(point.x), roundHalfAway(point.y)}; }

// Adds the corners of an arrow's bounds, positioned at the tip and rotated along the line. The arrow at the end is
// mirrored.
void addArrow(Bounds<RECT>& bounds, const tagFMEGAPPLINE* arrow, int width, POINT tip, POINT towards, bool atEnd) {
    tagFRECT box;
    GetFMPPLineBoundRect(arrow, &box, 0);
    const float angle = mrGetAngleRad(tip, towards), c = std::cos(angle), s = std::sin(angle);
    // The arrow's box is in multiples of the line width. After the rotation any of its four
    // corners can be the outermost, so all are added.
    for (float u : {box.left * width, box.right * width})
        for (float v : {box.top * width, box.bottom * width}) {
            const double side = atEnd ? -v : v;
            // u runs along (c, -s) and side along (s, c). With angle 0, tip (100, 100), u = 20 and
            // v = 5, the corner lands at (120, 105), or at (120, 95) for the arrow at the end.
            bounds.add(toPoint<POINT>(tip.x + double(u) * c + side * s, tip.y + side * c - double(u) * s));
        }
}
} // namespace

void GetMPPLineBoundRect(const tagMEGAPPLINE* outline, RECT* bounds, int extend) {
    boundsOf(outline, bounds, extend, [](POINT point) { return point; });
}
void GetFMPPLineBoundRect(const tagFMEGAPPLINE* outline, RECT* bounds, int extend) {
    boundsOf(outline, bounds, extend, roundAway);
}
void GetFMPPLineBoundRect(const tagFMEGAPPLINE* outline, tagFRECT* bounds, int extend) {
    boundsOf(outline, bounds, extend, [](tagFPOINT point) { return point; });
}

RECT* GetPolyBounds(const MSPPOLY* set, RECT* bounds, int extend) {
    if (!extend) *bounds = {};
    Bounds grown(*bounds, *bounds == RECT{});
    for (POINT point : set->points)
        grown.add(point);
    return bounds;
}

void GetPointsBounds(const POINT* points, int count, POINT* out) {
    RECT box;
    Bounds grown(box, true);
    for (int i = 0; i < count; ++i)
        grown.add(points[i]);
    out[0] = {box.left, box.top};
    out[1] = {box.right, box.bottom};
}

// The midpoint is computed in 64 bits because the sum of two edges could overflow a 32-bit LONG.
// An outline without points gives (0, 0).
void GetCentroid(const tagMEGAPPLINE* outlines, POINT* center, int index) {
    *center = noPoint;
    if (!outlines || index < 0) return;
    RECT box;
    GetMPPLineBoundRect(outlines + index, &box, 0);
    *center = {LONG((int64_t(box.left) + box.right) / 2), LONG((int64_t(box.top) + box.bottom) / 2)};
}

void GetMPPLineBounds(const tagMEGAPPLINE* outline, const tagPenStylePack* pen, RECT* bounds, RECT* strokeBounds) {
    RECT box;
    GetMPPLineBoundRect(outline, &box, 0);
    // Must be stored before the arrows and the padding enlarge box.
    if (bounds) *bounds = box;
    if (!strokeBounds) return;
    if (outline && pen) {
        const int width = pen->pen->width == 0 ? 100 : pen->pen->width;
        Bounds grown(box, false);
        for (const tagMEGAPLINE& line : *outline) {
            // Closed lines have no ends for arrows, and a single point gives no direction.
            if (line.closed || line.count < 2) continue;
            const POINT* last = line.points + line.count - 1;
            if (pen->startArrow) addArrow(grown, pen->startArrow, width, line.points[0], line.points[1], false);
            if (pen->endArrow) addArrow(grown, pen->endArrow, width, last[0], last[-1], true);
        }
        const bool pointed = pen->pen->join == tagVNXPENSTYLEDATA::miter && pen->pen->miterLimit != 0;
        // The padding is one full width on each side, or more for mitred corners: width 10 with a
        // miter limit of 3 gives 30, other joins give 10.
        const double reach = double(width) * (pointed ? pen->pen->miterLimit : 1);
        box = {cut(box.left - reach), cut(box.top - reach), cut(box.right + reach), cut(box.bottom + reach)};
    }
    *strokeBounds = box;
}

void GetMPPLineBoundsPerfect(const tagMEGAPPLINE* outline, const tagPenStylePack* pen, RECT* bounds) {
    exported([&] {
        *bounds = {};
        if (!outline) return;
        if (pen) {
            if (measureStroke)
                measureStroke(*outline, *pen, bounds);
            else
                GetMPPLineBounds(outline, pen, nullptr, bounds);
            return;
        }
        Bounds grown(*bounds, true);
        // The conversion drops lines with less than two points, so `closed` is read from exact and
        // not from outline. FMegaPPLineToFPPOLY keeps an entry for each line, even an empty one,
        // so i is valid for both.
        const FOutlineHolder exact(MegaPPLineToFMegaPPLine(outline));
        const FPPOLY polygons = FMegaPPLineToFPPOLY(exact.get());
        for (size_t i = 0; i < polygons.polygons.size(); ++i)
            if (exact->lines[i].closed)
                for (tagFPOINT point : polygons.polygons[i])
                    grown.add(roundAway(point));
    });
}
