// Counts the colours of a picture, to choose the colours of a palette.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "platform/base/types.h"

// Colours reduced to the upper five bits of red, green and blue.
constexpr size_t coarseColors = 1 << 15;
constexpr size_t coarse(COLORREF color) {
    return (color >> 3 & 0x1F) << 10 | (color >> 11 & 0x1F) << 5 | (color >> 19 & 0x1F);
}
constexpr COLORREF fromCoarse(size_t index) {
    return COLORREF((index >> 10) << 3 | (index >> 5 & 0x1F) << 11 | (index & 0x1F) << 19);
}

class ColorCount {
public:
    ColorCount()
        : counts(coarseColors) {}
    void add(const uint8_t* pixels, int count); // pixels: red, green, blue

    // Returns the picture's own colours if there are few enough, otherwise the best approximation.
    std::vector<COLORREF> choose(size_t wanted) const;
    bool hasAtMost(size_t count) const { return exact.size() <= count; }

private:
    static constexpr size_t mostExact = 256;
    std::vector<uint32_t> counts;
    std::vector<COLORREF> exact; // sorted; more than mostExact: the picture has too many colours
    COLORREF last = 0;
};
