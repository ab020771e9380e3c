// The palette entry that looks most like a colour.
#pragma once

#include <array>
#include <span>

#include "platform/graphics/pixels.h"

class NearestEntry {
public:
    // The transparent entry is no one's nearest.
    NearestEntry(std::span<const RGBQUAD> palette, int transparent);
    int operator()(const uint8_t* pixel) const; // blue, green, red; the first of equals

private:
    std::array<int, 256> blue, green, red; // beyond the palette colours that nothing is near to
    int count;
};
