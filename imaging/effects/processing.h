// Operations on the pixels of whole images or rectangles. Results are 1, or 0 when refused or failed, unless said
// otherwise; then nothing was changed.
//
// Images have 1, 8, 24 or 32 bits; 8 bits are levels here, not palette indices. Source and target may be the same.
// Rectangles are those of the picture, their right and bottom included. All other places, angles and shifts count from
// the bottom left pixel upwards.
#pragma once

#include "imaging/core/image_types.h"

// Interpolation: 0 nearest, 1 linear, 2 cubic, 3 mean of the area; + 16 smooths the rim of turned pictures.

// Composite operators: 0 over, 1 in, 2 out, 3 atop, 4 exclusive, 5 plus.

enum KBLIplFilter : int { // callers may know them as numbers
    KBLIplPrewittUpright, // finds upright edges: dark to light from left to right
    KBLIplPrewittLevel,   // finds level ones: light to dark upwards
    KBLIplSobelUpright,
    KBLIplSobelLevel,
    KBLIplLaplace3, // what differs from its surroundings, of 3 x 3 pixels and so on
    KBLIplLaplace5,
    KBLIplGauss3,
    KBLIplGauss5,
    KBLIplHighPass3,
    KBLIplHighPass5,
    KBLIplSharpen
};

#pragma GCC visibility push(default)

// ---- size -------------------------------------------------------------------------------------------------------
// By xTarget / xSource and yTarget / ySource; the short forms fill width x height. Where a side grows, 3 becomes 2.
int IPLResize(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource, int interpolation);
int IPLResize(HIMAGE source, HIMAGE target, int width, int height, int interpolation);
// A part of the resized picture: what lies within these sides of the source fills the target. Parts whose sides meet
// have no seam, also where the sides fall between pixels.
int IPLResizePart(HIMAGE source, HIMAGE target, double left, double top, double right, double bottom,
                  int interpolation);
int IPLResizeAlpha(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource, int interpolation);
int IPLResizeAlpha(HIMAGE source, HIMAGE target, int width, int height, int interpolation); // 8 bits only

extern "C" {
int IPLZoom(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource, int interpolation);
int IPLDecimate(HIMAGE source, HIMAGE target, int width, int height, int interpolation);
int IPLDecimateBlur(HIMAGE source, HIMAGE target, int width, int height, int interpolation); // softer
int IPLDecimate2(HIMAGE source, HIMAGE target, const RECT& targetRect, const RECT& sourceRect, int interpolation);

// ---- neighbourhoods: the window's anchor is the pixel's own place in it
int IPLBlur(HIMAGE source, HIMAGE target, int columns, int rows, int anchorX, int anchorY);
int IPLBlurCenter(HIMAGE source, HIMAGE target, int size);
int IPLConvolve2D(HIMAGE source, HIMAGE target, const int kernel[9], int shift);
// These give a new image, of 24 bits for palette images.
HIMAGE IPLFixedFilter(HIMAGE source, KBLIplFilter filter);
HIMAGE IPLMedianFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY);
HIMAGE IPLMaxFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY);
HIMAGE IPLMinFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY);
HIMAGE IPLErode(HIMAGE source, int iterations);
HIMAGE IPLDilate(HIMAGE source, int iterations);

// ---- turns: clockwise about the bottom left pixel, then shifted; the target keeps what the picture doesn't cover
int IPLRotate(HIMAGE source, HIMAGE target, double angle, double xShift, double yShift, int interpolation);
int IPLRotateAlpha(HIMAGE source, HIMAGE target, double angle, double xShift, double yShift, int interpolation);
int IPLRotateCenter(HIMAGE source, HIMAGE target, double angle, int xCenter, int yCenter, int interpolation);
void IPLGetRotateShift(double xCenter, double yCenter, double angle, double* xShift, double* yShift); // adds to them
int IPLMirror(HIMAGE source, HIMAGE target, int axis); // 0 top to bottom, 1 left to right, -1 both

// ---- arithmetic, all within 0 to 255
int IPLAddS(HIMAGE source, HIMAGE target, int value);
int IPLSubtractS(HIMAGE source, HIMAGE target, int value, int fromValue); // fromValue: value - pixel
int IPLMultiplyS(HIMAGE source, HIMAGE target, int value);
int IPLThreshold(HIMAGE source, HIMAGE target, int threshold); // from it on 255, else 0
int IPLNot(HIMAGE source, HIMAGE target);
int IPLNot2(HIMAGE source, HIMAGE target, const RECT& targetRect, const RECT& sourceRect);
int IPLAdd(HIMAGE a, HIMAGE b, HIMAGE target);
int IPLSubtract(HIMAGE a, HIMAGE b, HIMAGE target);
int IPLMultiply(HIMAGE a, HIMAGE b, HIMAGE target); // a * b / 255
int IPLAnd(HIMAGE a, HIMAGE b, HIMAGE target);
int IPLXor(HIMAGE a, HIMAGE b, HIMAGE target);

// ---- pictures over others: in alphas 255 is opaque, and a set bit of the mask lets paint through
int IPLTransparentBlt(HIMAGE source, HIMAGE target, HIMAGE sourceAlpha, HIMAGE targetAlpha, HIMAGE mask,
                      const RECT& targetRect, int operation);
int IPLTransparentBlt2(HIMAGE source, HIMAGE target, HIMAGE sourceAlpha, HIMAGE targetAlpha, HIMAGE mask,
                       const RECT& targetRect, const RECT& sourceRect, int operation);
// A colour in the shape of an alpha.
int IPLSoftShadow(COLORREF color, HIMAGE target, HIMAGE alpha, HIMAGE targetAlpha, HIMAGE mask, const RECT& targetRect);
int IPLSoftShadow2(COLORREF color, HIMAGE target, HIMAGE alpha, HIMAGE targetAlpha, HIMAGE mask, const RECT& targetRect,
                   const RECT& sourceRect);
HIMAGE IPLAlphaCompositeC(HIMAGE a, HIMAGE b, int alphaA, int alphaB, int mode); // mode 0; the sum of both parts
// The whole source onto four points of the target's picture: for its top left, top right, bottom right, bottom left.
int IPLWarpPerspectiveQ(HIMAGE source, HIMAGE target, HIMAGE mask, const POINT quad[4], int interpolation);

// ---- colours
// Hue in degrees, the others in percent of what is possible; 0 leaves them alone.
int IPLHLSColorBalance(HIMAGE source, HIMAGE target, RECT rect, int hue, int lightness, int saturation);
int IPLHSVColorBalance(HIMAGE source, HIMAGE target, RECT rect, int hue, int saturation, int value);
// amount -1 black to 1 white; plate 2 cyan, 3 magenta, 4 yellow, 5 black as greys, 1 all colours. 24 and 32 bits.
int IPLTransformColor(HIMAGE image, float amount, int invert, int plate);
int IPLGamma(HIMAGE image, double gamma); // -1 for image 0
int IPLColorsGammaContrast(HIMAGE image, double red, double green, double blue, double gamma, int black, double scale,
                           int highlights, int shadows);
// Arrays of 256 for blue, green, red; the last two may be null and count into the first. -1 without image or array.
int IPLComputeHistogramRGB(HIMAGE image, int* first, int* second, int* third);
int IPLTempFunction(HIMAGE source, HIMAGE target); // grey in all three channels

// ---- fills and greys
// With a mask as KBLImageFillByColor; else the colour, or in 1 and 8 bits its low byte as it is. Always 1.
int IPLImageFillByColor(HIMAGE image, HIMAGE mask, COLORREF color);
// Into a target of fewer bits. dither 0 none, 4 ordered, else diffusion; palette 0 keeps the target's colours.
int IPLConvertToDIB(HIMAGE source, HIMAGE target, int dither, int paletteConversion);
int IPLFilterGrey3x3(HIMAGE image, const int kernel[9], int shift); // -1 for image 0
HIMAGE IPLFilterGreyFP3x3(HIMAGE image, const float kernel[9]);     // the image itself when done
}

// width x height numbers, the bottom row first, to be released with free(); null when refused.
float* IPLFilterGreyFP3x3f(HIMAGE image, const float kernel[9]);
float* IPLFilterGreyFP3x3f(const float* source, int width, int height, const float kernel[9]);

#pragma GCC visibility pop
