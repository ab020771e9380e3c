// Which colours a picture has, to choose the few that stand for all.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "platform/base/types.h"

// The upper five bits of each part.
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
    void add(const uint8_t* pixels, int count); // red, green, blue

    // Exactly the picture's colours when they are few enough, else those that suit it best.
    std::vector<COLORREF> choose(size_t wanted) const;
    bool hasAtMost(size_t count) const { return exact.size() <= count; }

private:
    static constexpr size_t mostExact = 256;
    std::vector<uint32_t> counts;
    std::vector<COLORREF> exact; // in order; one more than the most: there are others
    COLORREF last = 0;
};
