// Colours as hue, saturation and lightness or value. The full circle of hues is 256, the others go from 0 to 255; all
// are held as real numbers, so that a colour survives the way there and back.
#pragma once

#include <cstdint>

struct Hls {
    float hue = 0, lightness = 0, saturation = 0;
};
struct Hsv {
    float hue = 0, saturation = 0, value = 0;
};

// Pixels are blue, green, red.
Hls toHls(const uint8_t* pixel);
Hsv toHsv(const uint8_t* pixel);
void fromHls(const Hls& color, uint8_t* pixel);
void fromHsv(const Hsv& color, uint8_t* pixel);
