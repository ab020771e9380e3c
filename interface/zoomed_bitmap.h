// Draws the visible part of a picture, reduced or enlarged, and caches it.
//
//     PaintZoomedBitmap(dc, image, {.display = placeOfWholePicture, .area = client, .ground = white}, kept);
#pragma once

#include "imaging/core/owned_image.h"
#include "platform/graphics/gdi.h"

struct ZoomedView {
    RECT display;        // the place of the whole picture, which may be much larger than the window
    RECT area;           // the part to be drawn: the whole window, or what needs painting
    COLORREF ground = 0; // the colour around the picture
    int mode = 3; // the method of reduction: 0 to 3 as in IPLResize, 4 to 6 the softer methods of IPLDecimateBlur
};

struct ZoomedPart {
    OwnedImage image;  // the reduced part; enlarging is done while drawing. Null: no part of the picture is visible
    RECT place;        // its place in the window; for enlarged pictures extended to whole pixels of the picture
    float scale = 1;   // size of the image in relation to the picture, at most 1
    bool stale = true; // the picture or the view has changed since the part was made
};

// May be called from any thread.
ZoomedPart MakeZoomedPart(HIMAGE image, const ZoomedView& view);

void DrawZoomedPart(HDC dc, const ZoomedPart& part, const ZoomedView& view); // also fills the area around the picture

// Makes the cached part again if it is stale.
void PaintZoomedBitmap(HDC dc, HIMAGE image, const ZoomedView& view, ZoomedPart& kept);

// To be called when the picture was scrolled: reuses the cached part and adds only what has become visible.
void ScrollZoomedPart(HIMAGE image, const ZoomedView& before, const ZoomedView& view, ZoomedPart& kept);
// To be called when the pixels in this part of the window have changed.
void RenewZoomedPart(HIMAGE image, const ZoomedView& view, ZoomedPart& kept, const RECT& changed);
