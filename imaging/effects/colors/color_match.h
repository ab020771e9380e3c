// Finds equal or similar colours by ignoring more and more low bits. This is fast, since no distances are computed.
#pragma once

#include <cstdint>

#include "platform/graphics/pixels.h"

constexpr uint32_t packed(const RGBQUAD& color) {
    return uint32_t(color.rgbRed << 16 | color.rgbGreen << 8 | color.rgbBlue);
}

// Calls test(mask) with fewer and fewer bits of red, green and blue in turn, until it returns true or no bit is left.
template <typename Test>
void matchCoarser(Test test) {
    uint32_t mask = 0xFFFFFF;
    for (int bit = 0; bit < 8; ++bit)
        for (const int shift : {16, 8, 0}) {
            if (test(mask)) return;
            mask &= ~(1u << (shift + bit));
        }
    test(mask);
}
