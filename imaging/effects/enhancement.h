// Photographs made better in place. All take an image of 24 bits and give 1, or 0 when refused or when there is nothing
// to do; then nothing was changed.
//
// Strengths are in percent. highlights and shadows choose the half of the levels that a change reaches, fading towards
// the middle; with both it reaches all alike. Pixels whose luminance isn't above threshold * 256 are left alone by what
// works on luminances; a threshold outside 0 to 1 means the usual 0.06.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// ---- levels and colours
int KblAIPFixColors(HIMAGE image, double red, double green, double blue, double threshold); // gains of 0.5 to 1.5
int KblAIPFixLuminosityAndContrast(HIMAGE image, double gamma, int autoLevels);             // gamma 0.5 to 2
int KblAIPFixLuminosityAndContrastEx(HIMAGE image, double gamma, int autoLevels, int highlights, int shadows,
                                     double threshold);
// gamma 0.25 to 4, here above 1 brighter. Without ownPass by tables for each channel, which is quicker and changes the
// luminance too.
int KblAIPBalanceImage(HIMAGE image, double red, double green, double blue, double gamma, int autoLevels,
                       int highlights, int shadows, double threshold, int ownPass);
int KblAIPIncreaseContrast(HIMAGE image, int highlights, int shadows, int strength);
int KblAIPDecreaseContrast(HIMAGE image, int highlights, int shadows, int strength);

// ---- exposure
// method: 1 equalised, 2 softly, 3 square root, 4 square, 5 stretched, 6 automatic, 7 logarithm. 1 also when the levels
// are too few for it and nothing was changed.
int KblAIPEnhanceExposure(HIMAGE image, int highlights, int shadows, int strength, double threshold, int method);
int KblAIPEnhanceExposureRGB(HIMAGE image, int highlights, int shadows, int strength, double threshold, int method);
int KblAIPEqualizeHistogram(HIMAGE image, int highlights, int shadows, int strength);
int KblAIPEqualizeHistogramRGB(HIMAGE image, int strength);

// ---- automatic: pictures of at least 24 x 24
int KblAIPAutoEnhance(HIMAGE image, int correctColors);
int KblAIPEnhanceColors(HIMAGE image, int unused1, int unused2, int strength); // takes away a colour cast
// toneType says how the picture is: 0 flat, 1 harsh, 2 dark, 3 bright; others let it be found out
int KblAIPEnhanceExposureEx(HIMAGE image, int highlights, int shadows, int correctColors, int strength, int toneType);

// ---- light
int KblAIPConvertTemperature(HIMAGE image, int fromKelvin, int toKelvin, int strength); // 2500 to 9300; from 0: white
int KblAIPAntiVignetting(HIMAGE image, int strength);                                   // at least 24 x 24

// ---- sharpness: perChannel 0 changes the luminance only
int KblAIPSharpen(HIMAGE image, double amount, int perChannel, double threshold);
int KblAIPBlur(HIMAGE image, double amount, int perChannel, double threshold);
int KblAIPExtrapolateSharpen(HIMAGE image, int amount); // in percent, and the size of the surroundings in pixels
}

#pragma GCC visibility pop
