// A lookup table for the nearest palette entry of each colour, with reduced precision.
#pragma once

#include <array>
#include <span>

#include "platform/graphics/pixels.h"

class NearestTable {
public:
    NearestTable() = default;
    // Up to 256 entries; if several are equally near, the first one is used.
    explicit NearestTable(std::span<const RGBQUAD> palette);

    uint8_t operator()(const uint8_t* pixel) const {
        return entries[size_t(pixel[0] >> 4 << 10 | pixel[1] >> 3 << 5 | pixel[2] >> 3)];
    }

private:
    std::array<uint8_t, 16384> entries{}; // 4 bits of blue, 5 of green, 5 of red
};
