// Images turned, clockwise for positive degrees. New images are the caller's.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// In its own depth and colours. Corners that become free are white; with the flag also in palette images, whose nearest
// colour to white is looked up. Multiples of 90 keep every pixel.
HIMAGE KBLRotateImage(HIMAGE image, int degrees, int whiteBackground, KblYield progress);
HIMAGE KBLRotateImageEx(HIMAGE image, double degrees); // smooth, in 24 bits, unless it is a quarter turn
// Quarter turns leave the points alone and give their number.
int KBLRotateRect(int centreX, int centreY, int degrees, POINT* a, POINT* b, POINT* c, POINT* d);

// An image may be kept upright and shown turned: both pictures and masks are made when somebody asks, and stay its own.
int KBLGetImageRotateAngle(HIMAGE image);
int KBLSetImageRotateAngle(HIMAGE image, int degrees);
HIMAGE KBLGetImageRotateImage(HIMAGE image); // 0 without an angle
HIMAGE KBLGetImageRotateImageMask(HIMAGE mask, int degrees);
}

#pragma GCC visibility pop
