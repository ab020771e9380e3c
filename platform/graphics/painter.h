// Draws runs and rectangles into a bitmap, within a clip region.
#pragma once

#include "platform/graphics/bitmap.h"
#include "platform/graphics/ink.h"
#include "platform/graphics/region.h"

class Painter {
public:
    // The clip must lie within the bitmap's bounds.
    Painter(const Bitmap& target, const Region& clip)
        : target(target)
        , clip(clip) {}

    void paint(const Runs& runs, const Ink& ink) const;
    void paint(const RECT& rect, const Ink& ink) const;
    void paint(const Region& region, const Ink& ink) const;

private:
    const Bitmap& target;
    const Region& clip;
};
