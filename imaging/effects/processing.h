// Operations on the pixels of whole images or rectangles. Functions return 1, or 0 after a failure, unless said
// otherwise; in that case nothing was changed.
//
// Images must have 1, 8, 24 or 32 bits; 8 bits are grey levels here, not palette indices. Source and target may be the
// same. Rectangles start at the top left pixel and include right and bottom. All other positions, angles and shifts
// start at the bottom left pixel and go upwards.
#pragma once

#include "imaging/core/image_types.h"

// Interpolation: 0 nearest, 1 linear, 2 cubic, 3 average of the area; + 16 smooths the edges of rotated pictures.

// Composite operators: 0 over, 1 in, 2 out, 3 atop, 4 exclusive, 5 plus.

enum KBLIplFilter : int { // callers may use the numbers
    KBLIplPrewittUpright, // detects vertical edges, from dark on the left to light on the right
    KBLIplPrewittLevel,   // detects horizontal edges, from light below to dark above
    KBLIplSobelUpright,
    KBLIplSobelLevel,
    KBLIplLaplace3, // the difference from the surroundings in 3 x 3 pixels; the next one uses 5 x 5
    KBLIplLaplace5,
    KBLIplGauss3,
    KBLIplGauss5,
    KBLIplHighPass3,
    KBLIplHighPass5,
    KBLIplSharpen
};

#pragma GCC visibility push(default)

// ---- size -------------------------------------------------------------------------------------------------------
// The factors are xTarget / xSource and yTarget / ySource. The short forms scale to width x height. If a side is
// enlarged, interpolation 3 is replaced by 2.
int IPLResize(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource, int interpolation);
int IPLResize(HIMAGE source, HIMAGE target, int width, int height, int interpolation);
// Computes a part of a resized picture: the given rectangle of the source fills the target. Adjacent parts fit together
// without a seam, even if their borders are between pixels.
int IPLResizePart(HIMAGE source, HIMAGE target, double left, double top, double right, double bottom,
                  int interpolation);
int IPLResizeAlpha(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource, int interpolation);
int IPLResizeAlpha(HIMAGE source, HIMAGE target, int width, int height, int interpolation); // 8 bits only

extern "C" {
int IPLZoom(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource, int interpolation);
int IPLDecimate(HIMAGE source, HIMAGE target, int width, int height, int interpolation);
// Softer than IPLDecimate().
int IPLDecimateBlur(HIMAGE source, HIMAGE target, int width, int height, int interpolation);
int IPLDecimate2(HIMAGE source, HIMAGE target, const RECT& targetRect, const RECT& sourceRect, int interpolation);

// ---- neighbourhoods; the anchor is the position of the pixel in the window
int IPLBlur(HIMAGE source, HIMAGE target, int columns, int rows, int anchorX, int anchorY);
int IPLBlurCenter(HIMAGE source, HIMAGE target, int size);
int IPLConvolve2D(HIMAGE source, HIMAGE target, const int kernel[9], int shift);
// These return a new image, for palette images in 24 bits.
HIMAGE IPLFixedFilter(HIMAGE source, KBLIplFilter filter);
HIMAGE IPLMedianFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY);
HIMAGE IPLMaxFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY);
HIMAGE IPLMinFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY);
HIMAGE IPLErode(HIMAGE source, int iterations);
HIMAGE IPLDilate(HIMAGE source, int iterations);

// ---- rotation: clockwise around the bottom left pixel, then shifted. Pixels of the target that the picture doesn't
// cover are kept.
int IPLRotate(HIMAGE source, HIMAGE target, double angle, double xShift, double yShift, int interpolation);
int IPLRotateAlpha(HIMAGE source, HIMAGE target, double angle, double xShift, double yShift, int interpolation);
int IPLRotateCenter(HIMAGE source, HIMAGE target, double angle, int xCenter, int yCenter, int interpolation);
// Adds the shift to *xShift and *yShift.
void IPLGetRotateShift(double xCenter, double yCenter, double angle, double* xShift, double* yShift);
int IPLMirror(HIMAGE source, HIMAGE target, int axis); // axis: 0 top to bottom, 1 left to right, -1 both

// ---- arithmetic; results are limited to 0 to 255
int IPLAddS(HIMAGE source, HIMAGE target, int value);
int IPLSubtractS(HIMAGE source, HIMAGE target, int value, int fromValue); // fromValue: computes value - pixel
int IPLMultiplyS(HIMAGE source, HIMAGE target, int value);
int IPLThreshold(HIMAGE source, HIMAGE target, int threshold); // 255 for values from the threshold on, otherwise 0
int IPLNot(HIMAGE source, HIMAGE target);
int IPLNot2(HIMAGE source, HIMAGE target, const RECT& targetRect, const RECT& sourceRect);
int IPLAdd(HIMAGE a, HIMAGE b, HIMAGE target);
int IPLSubtract(HIMAGE a, HIMAGE b, HIMAGE target);
int IPLMultiply(HIMAGE a, HIMAGE b, HIMAGE target); // a * b / 255
int IPLAnd(HIMAGE a, HIMAGE b, HIMAGE target);
int IPLXor(HIMAGE a, HIMAGE b, HIMAGE target);

// ---- compositing; in alphas 255 is opaque, and only pixels that are set in the mask are changed
int IPLTransparentBlt(HIMAGE source, HIMAGE target, HIMAGE sourceAlpha, HIMAGE targetAlpha, HIMAGE mask,
                      const RECT& targetRect, int operation);
int IPLTransparentBlt2(HIMAGE source, HIMAGE target, HIMAGE sourceAlpha, HIMAGE targetAlpha, HIMAGE mask,
                       const RECT& targetRect, const RECT& sourceRect, int operation);
// Draws a colour with the given alpha.
int IPLSoftShadow(COLORREF color, HIMAGE target, HIMAGE alpha, HIMAGE targetAlpha, HIMAGE mask, const RECT& targetRect);
int IPLSoftShadow2(COLORREF color, HIMAGE target, HIMAGE alpha, HIMAGE targetAlpha, HIMAGE mask, const RECT& targetRect,
                   const RECT& sourceRect);
// The sum of both images, weighted by alphaA and alphaB; mode must be 0.
HIMAGE IPLAlphaCompositeC(HIMAGE a, HIMAGE b, int alphaA, int alphaB, int mode);
// Distorts the whole source so that its top left, top right, bottom right and bottom left corners are at the given
// points of the target.
int IPLWarpPerspectiveQ(HIMAGE source, HIMAGE target, HIMAGE mask, const POINT quad[4], int interpolation);

// ---- colours
// Hue is in degrees, the others in percent of the possible change; 0 = unchanged.
int IPLHLSColorBalance(HIMAGE source, HIMAGE target, RECT rect, int hue, int lightness, int saturation);
int IPLHSVColorBalance(HIMAGE source, HIMAGE target, RECT rect, int hue, int saturation, int value);
// amount: -1 black to 1 white. plate: 2 cyan, 3 magenta, 4 yellow, 5 black as greys, 1 all colours. For 24 and 32 bits.
int IPLTransformColor(HIMAGE image, float amount, int invert, int plate);
int IPLGamma(HIMAGE image, double gamma); // -1 for image 0
int IPLColorsGammaContrast(HIMAGE image, double red, double green, double blue, double gamma, int black, double scale,
                           int highlights, int shadows);
// Each array has 256 elements, for blue, green and red. The last two may be null; their channels are then counted in
// the first one. Returns -1 if the image or the first array is missing.
int IPLComputeHistogramRGB(HIMAGE image, int* first, int* second, int* third);
int IPLTempFunction(HIMAGE source, HIMAGE target); // converts to grey in all three channels

// ---- fills and greys
// With a mask works like KBLImageFillByColor(), otherwise fills the whole image; for 1 and 8 bits with the low byte of
// the colour. Always returns 1.
int IPLImageFillByColor(HIMAGE image, HIMAGE mask, COLORREF color);
// Converts to a target of fewer bits. dither: 0 none, 4 ordered, others error diffusion. paletteConversion: 0 keeps the
// target's palette.
int IPLConvertToDIB(HIMAGE source, HIMAGE target, int dither, int paletteConversion);
int IPLFilterGrey3x3(HIMAGE image, const int kernel[9], int shift); // -1 for image 0
HIMAGE IPLFilterGreyFP3x3(HIMAGE image, const float kernel[9]);     // returns the image itself, or 0 after a failure
}

// Return width x height floats, beginning with the bottom row, which the caller has to release with free(). Null after
// a failure.
float* IPLFilterGreyFP3x3f(HIMAGE image, const float kernel[9]);
float* IPLFilterGreyFP3x3f(const float* source, int width, int height, const float kernel[9]);

#pragma GCC visibility pop
