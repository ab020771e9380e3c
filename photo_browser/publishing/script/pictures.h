// Operations on pictures for scripts. Can be called on any thread. Pictures have 24 bits, maybe with an alpha channel
// of 8 bits.
#pragma once

#include "imaging/core/owned_image.h"
#include "platform/graphics/text.h"

enum PictureFlags : int { // the constants in scripts have the same names
    GFX_INTERPOLATE = 1,
    GFX_SMOOTH_EDGES = 2,
    GFX_KEEP_ASPECT = 16,
    GFX_OVER_ALPHA = 256, // `alpha` doesn't weaken the source's alpha channel
    GFX_KEEP_ALPHA = 512, // the target's alpha channel isn't changed
    GFX_TEXT_TRANSPARENT = 768,
    GFX_TEXT_CENTER = 4096,
    GFX_TEXT_RIGHT = 8192,
    GFX_TEXT_MIDDLE = 16384,
    GFX_TEXT_BOTTOM = 32768
};

OwnedImage filledImage(int width, int height, COLORREF color);
OwnedImage filledPlane(int width, int height, int value);
OwnedImage copiedPicture(HIMAGE source); // converts any transparency to an alpha channel
// Copies the colour profile of `source` to the picture.
OwnedImage withProfile(OwnedImage picture, HIMAGE source);

// Draws a part of the source, with its top left corner at x, y of the target. If only the source has an alpha channel,
// the target gets one. Returns false if nothing was drawn.
bool CompositeImage(HIMAGE source, HIMAGE target, RECT part, int x, int y, int alpha, int flags);

// Reduces the picture to 256 colours. One of them stands for pixels that are mostly transparent.
OwnedImage paletteImage(HIMAGE source);

// These return a new picture, or an empty one if they fail.
OwnedImage resizedPicture(HIMAGE source, int width, int height, int flags);
OwnedImage borderedPicture(HIMAGE source, const RECT& borders, COLORREF color, int alpha);
OwnedImage rotatedPicture(HIMAGE source, double degrees, COLORREF background, int flags);
OwnedImage flattenedPicture(HIMAGE source, COLORREF color);

struct ShadowLook {
    COLORREF color = 0;
    int opacity = 255, dx = 0, dy = 0, blur = 0;
};
OwnedImage shadowedPicture(HIMAGE source, const ShadowLook& look);
RECT shadowBounds(SIZE size, const ShadowLook& look); // bounds of picture and shadow; the picture is at 0, 0

void sharpenPicture(HIMAGE image, double amount); // negative amounts blur
struct SharpenKernel {
    int rows[3][3]; // the sum is 10,000
};
SharpenKernel sharpenKernel(double amount);
