// The base class of objects that show a picture in their frame. They can't be slanted, and are only mirrored about
// vertical and horizontal lines.
#pragma once

#include "imaging/core/owned_image.h"
#include "platform/graphics/pixels.h"
#include "v3_engine/objects/box_shape.h"

class CV3PictureShape : public CV3BoxShape {
public:
    void Mirror(POINT a, POINT b, const CV3Place* undo) override;
    void Rotate(POINT, float, const CV3Place*) override {}
    void Skew(SkewSide, const RECT&, const Frame&, const CV3Place*) override {}
    void Distort(const Frame&, const Frame&, const CV3Place*) override {}
    V3Hit HitTest(const V3Pointer& pointer) const override; // found anywhere in its frame
    void AddLinesTo(Lines&) const override {}

protected:
    // For pictures that draw themselves, see CV3Painter::DrawPlayed(). A translucent one is sent as a bitmap, since the
    // shapes of a converted metafile would shine through each other. False: it is opaque, or can't be drawn.
    bool SendTranslucent(V3Conversion& to, const std::function<void(HDC dc, const RECT& pixels)>& play) const;
};

OwnedImage imageOf(const Pixels& pixels, bool hasAlpha); // of 32 bits; null if there is no memory

// leftRight: about a vertical line, upDown: about a horizontal one.
enum class Flip { none, leftRight, upDown, both };
Flip flipBetween(POINT a, POINT b);                   // by the line through a and b; none for a diagonal line
Flip flipBetween(const Frame& from, const Frame& to); // by the sides whose directions are reversed
// Reorders the frame's corners for a picture that was mirrored itself.
Frame flipped(const Frame& frame, Flip flip);
