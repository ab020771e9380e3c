// Locks the two images of a pixel effect and determines the area to be changed.
#pragma once

#include "imaging/core/errors.h"
#include "imaging/effects/image_access.h"

struct EffectArea {
    ImageView in, out; // the area in both images, starting at the top
    RECT rect;         // the position of the area in the images
    int width, height; // the size of the whole images
    int left() const { return rect.left; }
    int top() const { return rect.top; }
};

enum class Levels { colors, any }; // colors: 24 and 32 bits; any: also 8 bits

// Calls operation(area), unless the images don't match or the rectangle is completely outside.
template <typename Operation>
void changeArea(HIMAGE source, HIMAGE target, const RECT& rect, Levels levels, Operation operation) {
    kxlExported([&] {
        TargetImage to(target, Rows::fromTop);
        const SourceImage from(source, Rows::fromTop);
        const ImageView &in = from.view(), out = to.view();
        if (from.depth() != to.depth() || in.w != out.w || in.h != out.h) throw KxlError::badArgument;
        if (from.depth() < (levels == Levels::any ? 8 : 24)) throw KxlError::unsupported;
        const RECT inside = {std::max(rect.left, 0), std::max(rect.top, 0), std::min(rect.right, in.w - 1),
                             std::min(rect.bottom, in.h - 1)};
        if (inside.left > inside.right || inside.top > inside.bottom) return;
        operation(EffectArea{partOf(in, inside), partOf(out, inside), inside, in.w, in.h});
    });
}

constexpr RECT everywhere = {0, 0, maxSide, maxSide};

// Like KBLColorConvert(), which only supports 32-bit sources for 24 bits.
OwnedImage inDepth(HIMAGE image, int bits, int dither, bool grey, KblYield progress);
