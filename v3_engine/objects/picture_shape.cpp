#include "v3_engine/objects/picture_shape.h"

#include "v3_engine/document/hit_test.h"

void CV3PictureShape::Mirror(POINT a, POINT b, const CV3Place* undo) {
    if (flipBetween(a, b) != Flip::none) CV3BoxShape::Mirror(a, b, undo);
}

Flip flipBetween(POINT a, POINT b) {
    if ((a.x == b.x) == (a.y == b.y)) return Flip::none;
    return a.x == b.x ? Flip::leftRight : Flip::upDown;
}

Flip flipBetween(const Frame& from, const Frame& to) {
    const auto turns = [&](size_t end) {
        const double x = double(from[end].x) - from[0].x, y = double(from[end].y) - from[0].y;
        return x * (double(to[end].x) - to[0].x) + y * (double(to[end].y) - to[0].y) < 0;
    };
    return Flip(int(turns(1)) + 2 * int(turns(3)));
}

Frame flipped(const Frame& frame, Flip flip) {
    switch (flip) {
    case Flip::leftRight: return {frame[1], frame[0], frame[3], frame[2]};
    case Flip::upDown: return {frame[3], frame[2], frame[1], frame[0]};
    case Flip::both: return {frame[2], frame[3], frame[0], frame[1]};
    case Flip::none: break;
    }
    return frame;
}

V3Hit CV3PictureShape::HitTest(const V3Pointer& pointer) const {
    const Frame& f = GetCorners();
    return IsInside4P(f[0], f[1], f[2], f[3], pointer.point) ? V3Hit::inside : V3Hit::nothing;
}
