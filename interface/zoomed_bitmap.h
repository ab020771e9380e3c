// The part of a picture that a window shows, reduced or enlarged.
//
//     PaintZoomedBitmap(dc, image, {.display = placeOfWholePicture, .area = client, .ground = white}, kept);
#pragma once

#include "imaging/core/owned_image.h"
#include "platform/graphics/gdi.h"

struct ZoomedView {
    RECT display;        // where the whole picture would stand; it may be much larger than the window
    RECT area;           // what is shown: the window, or what of it is to be painted
    COLORREF ground = 0; // around the picture
    int mode = 3;        // how it is reduced: 0 to 3 as for IPLResize, 4 to 6 the softer ways of IPLDecimateBlur
};

struct ZoomedPart {
    OwnedImage image;  // as large as it is shown, but not enlarged; none: no part of the picture is shown
    RECT place;        // in the window; enlarged ones reach to whole pixels of the picture
    float scale = 1;   // pixels of the image for one of the picture, at most 1
    bool stale = true; // what it was made from has changed
};

// Any thread may call.
ZoomedPart MakeZoomedPart(HIMAGE image, const ZoomedView& view);

void DrawZoomedPart(HDC dc, const ZoomedPart& part, const ZoomedView& view); // with the ground around the picture

// Makes the kept part anew when it is stale.
void PaintZoomedBitmap(HDC dc, HIMAGE image, const ZoomedView& view, ZoomedPart& kept);

// What is kept of a view serves the next one, which shows the same picture moved: only what comes into sight is made.
void ScrollZoomedPart(HIMAGE image, const ZoomedView& before, const ZoomedView& view, ZoomedPart& kept);
// The pixels in that part of the window have changed.
void RenewZoomedPart(HIMAGE image, const ZoomedView& view, ZoomedPart& kept, const RECT& changed);
