// The luminance of colours, and how to preserve it. The order of the channels is blue, green, red.
#pragma once

#include <algorithm>
#include <cstdint>

constexpr double redWeight = 0.299, greenWeight = 0.587, blueWeight = 0.114;

inline double luminanceOf(double blue, double green, double red) {
    return blue * blueWeight + green * greenWeight + red * redWeight;
}
inline double luminanceOf(const uint8_t* pixel) { return luminanceOf(pixel[0], pixel[1], pixel[2]); }

// The rounded luminance, for use as an index: the sum of the weights can slightly exceed 255.
inline int wholeLuminance(const uint8_t* pixel) { return int(luminanceOf(pixel) + 0.5); }

constexpr int blockSize = 128; // the number of pixels processed at a time, so that they stay in the first-level cache

// Copy pixels to one array per channel and back, since vectorised code is fastest on such arrays.
void splitChannels(const uint8_t* pixels, uint8_t* blues, uint8_t* greens, uint8_t* reds, int count);
void joinChannels(const uint8_t* blues, const uint8_t* greens, const uint8_t* reds, uint8_t* pixels, int count);
void narrowLevels(const int* levels, uint8_t* bytes, int count); // the values must be 0 to 255

void wholeLuminances(const uint8_t* pixels, uint8_t* levels, int count); // for a whole row, faster than one by one

inline uint8_t toLevel(double value) { return value > 0 ? uint8_t(std::min(value + 0.5, 255.0)) : 0; }

// Stores a colour in which a channel overflows: the largest channel becomes 255, and the others are moved towards white
// until the colour has the given luminance.
void ClipToLuminance(double luminance, double blue, double green, double red, uint8_t* pixel);

// Stores a colour. The luminance is only used if a channel overflows.
inline void storeColor(double luminance, double blue, double green, double red, uint8_t* pixel) {
    if (std::max({blue, green, red}) >= 255.5) return ClipToLuminance(luminance, blue, green, red, pixel);
    pixel[0] = uint8_t(std::max(blue, 0.0) + 0.5);
    pixel[1] = uint8_t(std::max(green, 0.0) + 0.5);
    pixel[2] = uint8_t(std::max(red, 0.0) + 0.5);
}
