// Effects on the pixels of a rectangle, from one image into another of the same size and depth; both may be the same.
// A rectangle includes its right and bottom and is cut to the image. Images of 24 and 32 bits, of which the fourth byte
// is left alone; where it says so also 8 bits, taken as levels. Nothing happens when an argument makes no sense.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
// ---- tones
void BrightnessContrast(HIMAGE source, HIMAGE target, RECT rect, int brightness, int contrast); // +-127; 8 bits too
void Brightness(HIMAGE source, HIMAGE target, RECT rect, int amount);
void Desaturate(HIMAGE source, HIMAGE target, RECT rect);
void ColorBalance(HIMAGE source, HIMAGE target, RECT rect, int red, int green, int blue); // +-100
void Sepia(HIMAGE source, HIMAGE target, RECT rect, int amount);
void GammaCorrection(HIMAGE source, HIMAGE target, RECT rect, double gamma);

// ---- paint; 8 bits too
void Explosion(HIMAGE source, HIMAGE target, RECT rect, int amount); // pixels scattered, always the same way
void OilifyRGB(HIMAGE source, HIMAGE target, RECT rect, int size);
void OilifyIntensity(HIMAGE source, HIMAGE target, RECT rect, int size); // whole pixels, so no new colours
void KblPixelize(HIMAGE source, HIMAGE target, RECT rect, int cellWidth, int cellHeight);
// The whole image, in ripples; the phase in degrees.
void Wave(HIMAGE source, HIMAGE target, RECT rect, double amplitude, double length, double phase, int clampToEdge,
          int radial);

// ---- borders, around the whole image
// The image shows through the dark parts of a shape that is stretched over the rectangle, which may reach outside.
void Envelope(HIMAGE source, HIMAGE target, HIMAGE shape, RECT rect, COLORREF color, int blur, int invert);
// A bevel; the strength in percent. light: 0 top left, 1 top right, 2 bottom right, 3 or 4 bottom left.
void Border3DButton(HIMAGE source, HIMAGE target, int bandWidth, int bandHeight, int strength, int flat, COLORREF color,
                    int light);

// ---- neighbours; 8 bits too. Kernels stand in rows, the one above the pixel first. edgeMode tells what lies beyond
// the image: 0 its other side, 1 its nearest pixel, 2 black.
void Edge(HIMAGE source, HIMAGE target, RECT rect, float divisor, int edgeMode);
void KblConvolve3x3(HIMAGE source, HIMAGE target, RECT rect, const int kernel[3][3], int offsetRed, int offsetGreen,
                    int offsetBlue, float divisor, int edgeMode);
void KblConvolve7x7(HIMAGE source, HIMAGE target, RECT rect, const int kernel[7][7], int offsetRed, int offsetGreen,
                    int offsetBlue, float divisor, int edgeMode);
void KblFilterEngine(HIMAGE source, HIMAGE target, RECT rect, double unused); // changes nothing

// Takes the red out of a disc of the target; the source only tells the size.
void RedEyeRemoval(HIMAGE source, HIMAGE target, POINT centre, int radius);

// A new image, with every channel or colour of the palette raised.
HIMAGE KBLBitmapEffect_Bright(HIMAGE image, int value);
}

// The whole image, beyond which its nearest pixels go on.
void KblConvolve3x3Ver2(HIMAGE source, HIMAGE target, const int kernel[3][3], int offset, int divisor);
void KblConvolve3x3Ver2(HIMAGE source, HIMAGE target, const int kernel[3][3], int offsetRed, int offsetGreen,
                        int offsetBlue, int divisor);

#pragma GCC visibility pop
