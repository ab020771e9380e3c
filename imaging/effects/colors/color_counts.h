// How often each colour of a picture occurs.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "platform/base/types.h"

struct ColorEntry {
    BYTE level[3]; // blue, green, red
    uint32_t count;
};

// Counts every colour exactly, but allocates memory only for the regions of the colour space that occur.
class ColorCounts {
public:
    ColorCounts()
        : blocks(32 * 32 * 32) {}

    void add(const uint8_t* pixel, uint32_t count = 1) {
        std::unique_ptr<Block>& block = blocks[blockOf(pixel)];
        if (!block) block = std::make_unique<Block>();
        (*block)[placeIn(pixel)] += count;
    }
    // Returns the colours in a fixed order. If there are more than `most`, colours in the same cube of 4 levels are
    // replaced by their mean.
    std::vector<ColorEntry> all(size_t most) const;

private:
    static size_t blockOf(const uint8_t* pixel) {
        return size_t(pixel[2] >> 3 << 10 | pixel[1] >> 3 << 5 | pixel[0] >> 3);
    }
    static size_t placeIn(const uint8_t* pixel) {
        return size_t((pixel[2] & 7) << 6 | (pixel[1] & 7) << 3 | (pixel[0] & 7));
    }

    using Block = std::array<uint32_t, 512>; // 8 x 8 x 8 colours
    std::vector<std::unique_ptr<Block>> blocks;
};
