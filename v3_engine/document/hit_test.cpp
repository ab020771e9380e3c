/*
 * Searches a page from the last layer and object to the first and stops at the first hit. An
 * object that is missed can be tested a second time with the pointer shifted back by the offset of
 * its shadow. The default test for one object compares the bounds first, then the outline, and
 * last the inside, so that most of the work is spared for distant objects.
 */
#include "v3_engine/document/hit_test.h"

#include <ranges>

#include "drawing/geometry/hit_testing.h"
#include "v3_engine/document/page.h"
#include "v3_engine/geometry/polylines.h"

bool isOnLine(std::span<const POINT> path, const CV3Pen& pen, const V3Pointer& pointer) {
    if (pen.style == CV3Pen::noOutline) return false;
    // Half the width, since the pen extends to both sides of the path. With a pixel of 10 and a
    // width of 40, the reach is 30 + 20 = 50.
    const double reach = pointer.Reach() + pen.width / 2.0;
    const RealPoint at = {double(pointer.point.x), double(pointer.point.y)};
    // Written as i + 1, because size() - 1 would wrap around for an empty path. A single point has
    // no segment and is never hit.
    for (size_t i = 0; i + 1 < path.size(); ++i)
        if (isNearSegment({double(path[i].x), double(path[i].y)}, {double(path[i + 1].x), double(path[i + 1].y)}, at,
                          reach))
            return true;
    return false;
}

bool isAround(const CV3Bounds& box, const V3Pointer& pointer) {
    const double reach = pointer.Reach();
    const POINT p = pointer.point;
    // No pen width is added, so a box that leaves it out would lose hits on the outer half of a
    // thick outline.
    return box.valid && p.x >= box.left - reach && p.x <= box.right + reach && p.y >= box.top - reach &&
           p.y <= box.bottom + reach;
}

namespace {
V3Hit hitWithShadow(const CV3Object& object, V3Pointer pointer) {
    const V3Hit hit = object.HitTest(pointer);
    if (hit != V3Hit::nothing || !pointer.findsShadows) return hit;
    const CV3LetterLook* letters = object.GetLetterLook();
    // If there is a look for letters, its shadow counts instead of the object's own.
    const CV3Shadow& shadow = letters ? letters->shadow : object.GetShadow();
    if (shadow.GetType() == CV3Shadow::off) return hit;
    const POINT offset = shadow.GetOffset(object.GetShapeBounds());
    // The pointer moves instead of the object: with a shadow 200 to the right, a pointer at x =
    // 1200 is tested at 1000. It is a copy, so the caller's stays as it was.
    pointer.point = {cut(double(pointer.point.x) - offset.x), cut(double(pointer.point.y) - offset.y)};
    // An empty shape must not be found by the inside of its shadow.
    pointer.findsEmpty = false;
    return object.HitTest(pointer) != V3Hit::nothing ? V3Hit::shadow : hit;
}
} // namespace

V3Found findObject(const std::shared_ptr<CV3PageNode>& page, const V3Pointer& pointer) {
    for (const auto& layer : (*page)->layers | std::views::reverse) {
        if (!(*layer)->settings.IsOpen()) continue;
        for (const auto& object : (*layer)->objects | std::views::reverse)
            if (const V3Hit hit = hitWithShadow(*object->object, pointer); hit != V3Hit::nothing)
                return {{page, layer, object}, hit};
    }
    return {};
}

V3Hit hitShape(std::span<const POINT> path, bool isFilled, const CV3Pen& pen, const V3Pointer& pointer) {
    // Goes first, so that the edge of a filled shape counts as outline, not as inside.
    if (isOnLine(path, pen, pointer)) return V3Hit::outline;
    // Closed means that the last point repeats the first. An open path has no inside, even with a
    // fill.
    const bool isClosed = path.size() > 2 && path.front() == path.back();
    if (!isClosed || !(isFilled || pointer.findsEmpty) || !isPointInPath(path, pointer.point)) return V3Hit::nothing;
    return isFilled ? V3Hit::inside : V3Hit::emptyInside;
}

V3Hit CV3Object::HitTest(const V3Pointer& pointer) const {
    // GetBounds() would give the box of the whole blend for a blended member.
    if (!isAround(GetOwnBounds(), pointer)) return V3Hit::nothing;
    // Members of a combined group count as filled, since they are parts of its shape.
    return hitShape(GetPath(), fill.kind != CV3Fill::none || membership == Membership::combined, pen, pointer);
}
