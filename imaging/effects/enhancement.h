// Enhances photographs in place. All functions take an image of 24 bits and return 1, or 0 if it isn't suitable or
// needs no change; it then stays unchanged.
//
// Strengths are in percent. highlights and shadows select the half of the levels to be changed, with a decreasing
// effect towards the middle; if both are set, all levels change equally. Functions that work on luminances don't change
// pixels whose luminance is at most threshold * 256. A threshold outside 0 to 1 stands for the default 0.06.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// ---- levels and colours
int KblAIPFixColors(HIMAGE image, double red, double green, double blue, double threshold); // gains of 0.5 to 1.5
int KblAIPFixLuminosityAndContrast(HIMAGE image, double gamma, int autoLevels);             // gamma 0.5 to 2
int KblAIPFixLuminosityAndContrastEx(HIMAGE image, double gamma, int autoLevels, int highlights, int shadows,
                                     double threshold);
// gamma: 0.25 to 4; values above 1 brighten. Without ownPass, all corrections are applied in one table for each
// channel, which is faster but also changes the luminance.
int KblAIPBalanceImage(HIMAGE image, double red, double green, double blue, double gamma, int autoLevels,
                       int highlights, int shadows, double threshold, int ownPass);
int KblAIPIncreaseContrast(HIMAGE image, int highlights, int shadows, int strength);
int KblAIPDecreaseContrast(HIMAGE image, int highlights, int shadows, int strength);

// ---- exposure
// method: 1 equalised, 2 equalised softly, 3 square root, 4 square, 5 stretched, 6 automatic, 7 logarithm. Also returns
// 1 if there are too few levels for the method and nothing was changed.
int KblAIPEnhanceExposure(HIMAGE image, int highlights, int shadows, int strength, double threshold, int method);
int KblAIPEnhanceExposureRGB(HIMAGE image, int highlights, int shadows, int strength, double threshold, int method);
int KblAIPEqualizeHistogram(HIMAGE image, int highlights, int shadows, int strength);
int KblAIPEqualizeHistogramRGB(HIMAGE image, int strength);

// ---- automatic; pictures must have at least 24 x 24 pixels
int KblAIPAutoEnhance(HIMAGE image, int correctColors);
int KblAIPEnhanceColors(HIMAGE image, int unused1, int unused2, int strength); // removes a colour cast
// toneType describes the picture: 0 flat, 1 harsh, 2 dark, 3 bright; other values: detected automatically.
int KblAIPEnhanceExposureEx(HIMAGE image, int highlights, int shadows, int correctColors, int strength, int toneType);

// ---- light
// 2500 to 9300 kelvin; fromKelvin 0: white.
int KblAIPConvertTemperature(HIMAGE image, int fromKelvin, int toKelvin, int strength);
int KblAIPAntiVignetting(HIMAGE image, int strength); // for pictures of at least 24 x 24 pixels

// ---- sharpness; if perChannel is 0, only the luminance changes
int KblAIPSharpen(HIMAGE image, double amount, int perChannel, double threshold);
int KblAIPBlur(HIMAGE image, double amount, int perChannel, double threshold);
// `amount` is in percent, and also determines the size of the neighbourhood.
int KblAIPExtrapolateSharpen(HIMAGE image, int amount);
}

#pragma GCC visibility pop
