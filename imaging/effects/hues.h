// Colours as hue, saturation and lightness or value. Hues range from 0 to 256 (full circle), the others from 0 to 255.
// All are floating-point numbers, so that colours don't change when they are converted and back.
#pragma once

#include <cstdint>

struct Hls {
    float hue = 0, lightness = 0, saturation = 0;
};
struct Hsv {
    float hue = 0, saturation = 0, value = 0;
};

// The order of the channels is blue, green, red.
Hls toHls(const uint8_t* pixel);
Hsv toHsv(const uint8_t* pixel);
void fromHls(const Hls& color, uint8_t* pixel);
void fromHsv(const Hsv& color, uint8_t* pixel);
