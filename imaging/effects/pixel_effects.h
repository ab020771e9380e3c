// Effects on the pixels of a rectangle. Source and target must have the same size and depth, and may be the same image.
// The rectangle includes right and bottom and is limited to the image. Supports images of 24 and 32 bits, whose fourth
// byte doesn't change, and where noted also 8 bits, which are treated as grey levels. Functions do nothing if an
// argument is invalid.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
// ---- tones
// -127 to 127; also for 8 bits.
void BrightnessContrast(HIMAGE source, HIMAGE target, RECT rect, int brightness, int contrast);
void Brightness(HIMAGE source, HIMAGE target, RECT rect, int amount);
void Desaturate(HIMAGE source, HIMAGE target, RECT rect);
void ColorBalance(HIMAGE source, HIMAGE target, RECT rect, int red, int green, int blue); // -100 to 100
void Sepia(HIMAGE source, HIMAGE target, RECT rect, int amount);
void GammaCorrection(HIMAGE source, HIMAGE target, RECT rect, double gamma);

// ---- painting effects; also for 8 bits
// Moves pixels randomly, but always in the same way.
void Explosion(HIMAGE source, HIMAGE target, RECT rect, int amount);
void OilifyRGB(HIMAGE source, HIMAGE target, RECT rect, int size);
// Copies whole pixels, so it creates no new colours.
void OilifyIntensity(HIMAGE source, HIMAGE target, RECT rect, int size);
void KblPixelize(HIMAGE source, HIMAGE target, RECT rect, int cellWidth, int cellHeight);
// Distorts the whole image with waves; phase is in degrees.
void Wave(HIMAGE source, HIMAGE target, RECT rect, double amplitude, double length, double phase, int clampToEdge,
          int radial);

// ---- borders, for the whole image
// `shape` is stretched over the rectangle, which may exceed the image. The image is visible where the shape is dark.
void Envelope(HIMAGE source, HIMAGE target, HIMAGE shape, RECT rect, COLORREF color, int blur, int invert);
// Draws a bevel; strength is in percent. light: 0 top left, 1 top right, 2 bottom right, 3 or 4 bottom left.
void Border3DButton(HIMAGE source, HIMAGE target, int bandWidth, int bandHeight, int strength, int flat, COLORREF color,
                    int light);

// ---- neighbourhoods; also for 8 bits. The first row of a kernel is for the pixels above. edgeMode selects the pixels
// beyond the border: 0 the opposite side, 1 the nearest pixel, 2 black.
void Edge(HIMAGE source, HIMAGE target, RECT rect, float divisor, int edgeMode);
void KblConvolve3x3(HIMAGE source, HIMAGE target, RECT rect, const int kernel[3][3], int offsetRed, int offsetGreen,
                    int offsetBlue, float divisor, int edgeMode);
void KblConvolve7x7(HIMAGE source, HIMAGE target, RECT rect, const int kernel[7][7], int offsetRed, int offsetGreen,
                    int offsetBlue, float divisor, int edgeMode);
void KblFilterEngine(HIMAGE source, HIMAGE target, RECT rect, double unused); // does nothing

// Removes red from a circle of the target. Only the size of the source is used.
void RedEyeRemoval(HIMAGE source, HIMAGE target, POINT centre, int radius);

// Returns a new image in which `value` is added to all channels, or to the colours of the palette.
HIMAGE KBLBitmapEffect_Bright(HIMAGE image, int value);
}

// For the whole image. Pixels beyond the border have the colour of the nearest one.
void KblConvolve3x3Ver2(HIMAGE source, HIMAGE target, const int kernel[3][3], int offset, int divisor);
void KblConvolve3x3Ver2(HIMAGE source, HIMAGE target, const int kernel[3][3], int offsetRed, int offsetGreen,
                        int offsetBlue, int divisor);

#pragma GCC visibility pop
