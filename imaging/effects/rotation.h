// Rotates images, clockwise for positive degrees. The caller owns new images.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// Keeps depth and colours. The new corners are white; in palette images only with whiteBackground, which uses the
// palette's nearest colour to white, otherwise index 255. Multiples of 90 degrees keep every pixel.
HIMAGE KBLRotateImage(HIMAGE image, int degrees, int whiteBackground, KblYield progress);
HIMAGE KBLRotateImageEx(HIMAGE image, double degrees); // smooth, in 24 bits, except for quarter turns
// Rotates the points of a rectangle, except for quarter turns, whose number it returns.
int KBLRotateRect(int centreX, int centreY, int degrees, POINT* a, POINT* b, POINT* c, POINT* d);

// An image can be stored upright and displayed with a rotation angle. The rotated picture and masks are created when
// needed, and belong to the image.
int KBLGetImageRotateAngle(HIMAGE image);
int KBLSetImageRotateAngle(HIMAGE image, int degrees);
HIMAGE KBLGetImageRotateImage(HIMAGE image); // 0 if the angle is 0
HIMAGE KBLGetImageRotateImageMask(HIMAGE mask, int degrees);
}

#pragma GCC visibility pop
