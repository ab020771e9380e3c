// The part of a picture that a window shows, reduced or enlarged. It is computed once and kept until something changes.
#pragma once

#include <functional>

#include "imaging/core/owned_image.h"
#include "platform/graphics/gdi.h"

// What stands on the screen.
struct ZoomedPart {
    OwnedImage image;  // 24 bits, as large as the place
    RECT place;        // in the window
    bool stale = true; // scrolled, zoomed or changed since
};

struct ZoomedView {
    RECT display; // where the whole picture would stand; it may be much larger than the window
    RECT clip;    // what is to be painted
    COLORREF ground = 0;
    int mode = 3; // how it is reduced: 0 to 3 as for IPLResize, 4 to 6 the softer ways of IPLDecimateBlur
};

// Gets what is about to be shown, and how many of its pixels stand for one of the picture. It may give another image in
// its place, which takes the old one's ownership along.
using ZoomedStep = std::function<OwnedImage(OwnedImage part, float scale)>;

void PaintZoomedBitmap(HDC dc, HIMAGE image, const ZoomedView& view, ZoomedPart& kept, const ZoomedStep& step = {});
