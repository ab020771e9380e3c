// A picture in the forms in which it is exchanged.
#pragma once

#include <span>
#include <vector>

#include "platform/graphics/pixels.h"

// A packed bitmap as it lies on the clipboard: header, colours or masks, rows. Outside input: null when it doesn't hold
// together. Gives 24 bits.
Pixels pixelsFromDib(std::span<const uint8_t> block);
Pixels pixelsFromBmp(std::span<const uint8_t> file);
std::vector<uint8_t> dibFromPixels(const PixelMemory& pixels); // 24 bits
std::vector<uint8_t> bmpFromPixels(const PixelMemory& pixels);

Pixels trueColor(const PixelMemory& pixels);    // 24 bits from any depth
Pixels overWhite(const PixelMemory& withAlpha); // 24 bits from 32
