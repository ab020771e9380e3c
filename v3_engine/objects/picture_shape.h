// Objects that show a picture in their frame. It can't slant, and is mirrored about upright and level lines alone.
#pragma once

#include "v3_engine/objects/box_shape.h"

class CV3PictureShape : public CV3BoxShape {
public:
    void Mirror(POINT a, POINT b, const CV3Place* undo) override;
    void Rotate(POINT, float, const CV3Place*) override {}
    void Skew(SkewSide, const RECT&, const Frame&, const CV3Place*) override {}
    void Distort(const Frame&, const Frame&, const CV3Place*) override {}
    V3Hit HitTest(const V3Pointer& pointer) const override; // anywhere in its frame
    void AddLinesTo(Lines&) const override {}
};

// As mirroring does it: about an upright line, a level one, or both.
enum class Flip { none, leftRight, upDown, both };
Flip flipBetween(POINT a, POINT b);                   // by the line through them; none for a slanting one
Flip flipBetween(const Frame& from, const Frame& to); // by the sides that point the other way
// The same frame with its corners in the order of a picture that is flipped itself.
Frame flipped(const Frame& frame, Flip flip);
