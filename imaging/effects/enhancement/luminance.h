// How bright a colour is, and colours that keep it. Pixels are blue, green, red.
#pragma once

#include <algorithm>
#include <cstdint>

constexpr double redWeight = 0.299, greenWeight = 0.587, blueWeight = 0.114;

inline double luminanceOf(double blue, double green, double red) {
    return blue * blueWeight + green * greenWeight + red * redWeight;
}
inline double luminanceOf(const uint8_t* pixel) { return luminanceOf(pixel[0], pixel[1], pixel[2]); }

// The luminance as an index: adding up the weights may give a hair more than 255.
inline int wholeLuminance(const uint8_t* pixel) { return int(luminanceOf(pixel) + 0.5); }

constexpr int blockSize = 128; // pixels that are worked on at a time, so that they stay in the fastest cache

// Pixels to one array for each channel, and back: vector code works best on these.
void splitChannels(const uint8_t* pixels, uint8_t* blues, uint8_t* greens, uint8_t* reds, int count);
void joinChannels(const uint8_t* blues, const uint8_t* greens, const uint8_t* reds, uint8_t* pixels, int count);
void narrowLevels(const int* levels, uint8_t* bytes, int count); // all of them fit

void wholeLuminances(const uint8_t* pixels, uint8_t* levels, int count); // of a row, quickly

inline uint8_t toLevel(double value) { return value > 0 ? uint8_t(std::min(value + 0.5, 255.0)) : 0; }

// Stores a colour of which a channel overflows: the brightest becomes 255, and the others move towards white until the
// luminance is the wanted one.
void ClipToLuminance(double luminance, double blue, double green, double red, uint8_t* pixel);

// Stores any colour; the luminance matters when a channel overflows.
inline void storeColor(double luminance, double blue, double green, double red, uint8_t* pixel) {
    if (std::max({blue, green, red}) >= 255.5) return ClipToLuminance(luminance, blue, green, red, pixel);
    pixel[0] = uint8_t(std::max(blue, 0.0) + 0.5);
    pixel[1] = uint8_t(std::max(green, 0.0) + 0.5);
    pixel[2] = uint8_t(std::max(red, 0.0) + 0.5);
}
