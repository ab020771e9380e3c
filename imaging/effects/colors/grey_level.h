// The brightness of a colour. The order of the channels is blue, green, red.
#pragma once

#include <cmath>
#include <cstdint>

inline uint8_t greyLevel(const uint8_t* pixel) {
    return uint8_t(std::ceil(pixel[2] * 0.222 + pixel[0] * 0.071 + pixel[1] * 0.707));
}
