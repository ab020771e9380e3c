// Moves, rotates, mirrors and distorts objects by the points that define them.
#include "v3_engine/document/object.h"

#include "platform/base/numbers.h"

namespace {
// Both angles are reduced before they are added, so the sum can't overflow. The remainder keeps
// its sign: 30 turned by -50 gives -20, which becomes 340. The result is from 0 to 359.
int32_t turned(int32_t angle, float degrees) {
    const int32_t sum = (angle % 360 + cut(degrees) % 360) % 360;
    return sum < 0 ? sum + 360 : sum;
}
} // namespace

CV3Object::Geometry CV3Object::GetGeometry() const {
    Geometry geometry;
    geometry.angle = angle;
    geometry.degrees = {fill.angle, transparency ? transparency->angle : 0};
    ReadGeometry(geometry);
    return geometry;
}

void CV3Object::SetGeometry(Geometry geometry, const CV3Place* undo) {
    // Must come before the first assignment: it stores the old geometry, with which undo calls
    // this same function.
    FileUndo(undo, &CV3Object::SetGeometry, GetGeometry());
    // All transformations below end here, so limiting the points once covers them all.
    for (POINT& point : geometry.points)
        point = withinReach(point);
    angle = geometry.angle;
    fill.angle = geometry.degrees[0];
    if (transparency) transparency->angle = geometry.degrees[1];
    WriteGeometry(geometry);
    // Comes last, because the cached bounds and path depend on the values set above.
    Invalidate();
}

template <typename Map>
void CV3Object::mapPoints(const Map& map, const CV3Place* undo) {
    Geometry geometry = GetGeometry();
    for (POINT& point : geometry.points)
        point = map(point);
    SetGeometry(std::move(geometry), undo);
}

void CV3Object::Move(POINT by, const CV3Place* undo) {
    // Added as double, since the sum of two 32-bit coordinates could overflow.
    mapPoints([&](POINT point) { return POINT{cut(double(point.x) + by.x), cut(double(point.y) + by.y)}; }, undo);
}
void CV3Object::MapRect(const RECT& from, const RECT& to, const CV3Place* undo) {
    mapPoints([&](POINT point) { return mapPointBetweenRects(from, to, point); }, undo);
}
void CV3Object::Mirror(POINT a, POINT b, const CV3Place* undo) {
    mapPoints([&](POINT point) { return reflectAcrossLine(a, b, point); }, undo);
}
void CV3Object::Skew(SkewSide side, const RECT& box, const Frame& to, const CV3Place* undo) {
    mapPoints([&](POINT point) { return skewPoint(side, box, to, point); }, undo);
}
void CV3Object::Distort(const Frame& from, const Frame& to, const CV3Place* undo) {
    mapPoints([&](POINT point) { return distortPoint(from, to, point); }, undo);
}

void CV3Object::Rotate(POINT center, float degrees, const CV3Place* undo) {
    Geometry geometry = GetGeometry();
    for (POINT& point : geometry.points)
        point = rotatePointAround(center, degrees, point);
    // One correction is enough while `degrees` is at most a full turn either way: 350 + 30 gives
    // 380, then 20.
    geometry.angle += degrees;
    if (geometry.angle > 360) geometry.angle -= 360;
    if (geometry.angle < 0) geometry.angle += 360;
    for (int32_t& own : geometry.degrees)
        own = turned(own, degrees);
    SetGeometry(std::move(geometry), undo);
}

void CV3Object::ClearRotation() {
    const CV3Bounds& shape = GetShapeBounds();
    // The centre is computed before the call, so it doesn't matter that Rotate() invalidates the
    // bounds to which `shape` refers.
    Rotate({(shape.left + shape.right) / 2, (shape.top + shape.bottom) / 2}, -angle, nullptr);
}
