// What scripts do to pictures, on any thread. A picture here has 24 bits and perhaps an alpha of 8 bits.
#pragma once

#include "imaging/core/owned_image.h"
#include "platform/graphics/text.h"

enum PictureFlags : int { // as scripts write them
    GFX_INTERPOLATE = 1,
    GFX_SMOOTH_EDGES = 2,
    GFX_KEEP_ASPECT = 16,
    GFX_OVER_ALPHA = 256, // planes are joined without the weight of the alpha
    GFX_KEEP_ALPHA = 512, // the target's plane stays as it is
    GFX_TEXT_TRANSPARENT = 768,
    GFX_TEXT_CENTER = 4096,
    GFX_TEXT_RIGHT = 8192,
    GFX_TEXT_MIDDLE = 16384,
    GFX_TEXT_BOTTOM = 32768
};

OwnedImage filledImage(int width, int height, COLORREF color);
OwnedImage filledPlane(int width, int height, int value);
OwnedImage copiedPicture(HIMAGE source); // with its transparency as an alpha
// What the picture was made of says what its colours mean.
OwnedImage withProfile(OwnedImage picture, HIMAGE source);

// The source's part with its top left corner at x, y of the target. A target without a plane gets one when the source
// has one. False when there is nothing to draw.
bool CompositeImage(HIMAGE source, HIMAGE target, RECT part, int x, int y, int alpha, int flags);

// In 256 colours, of which one is for what is mostly transparent.
OwnedImage paletteImage(HIMAGE source);

// These take a picture and give a new one; none when they fail.
OwnedImage resizedPicture(HIMAGE source, int width, int height, int flags);
OwnedImage borderedPicture(HIMAGE source, const RECT& borders, COLORREF color, int alpha);
OwnedImage rotatedPicture(HIMAGE source, double degrees, COLORREF background, int flags);
OwnedImage flattenedPicture(HIMAGE source, COLORREF color);

struct ShadowLook {
    COLORREF color = 0;
    int opacity = 255, dx = 0, dy = 0, blur = 0;
};
OwnedImage shadowedPicture(HIMAGE source, const ShadowLook& look);
RECT shadowBounds(SIZE size, const ShadowLook& look); // of picture and shadow, around the picture at 0, 0

void sharpenPicture(HIMAGE image, double amount); // negative amounts blur
struct SharpenKernel {
    int rows[3][3]; // their sum is 10,000
};
SharpenKernel sharpenKernel(double amount);
