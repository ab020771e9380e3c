// Converts pictures between the formats of the clipboard.
#pragma once

#include <span>
#include <vector>

#include "platform/graphics/pixels.h"

// Reads a packed bitmap from the clipboard: header, colours or masks, and rows. Null if the block is invalid. The
// result has 24 bits.
Pixels pixelsFromDib(std::span<const uint8_t> block);
Pixels pixelsFromBmp(std::span<const uint8_t> file);
std::vector<uint8_t> dibFromPixels(const PixelMemory& pixels); // 24 bits
std::vector<uint8_t> bmpFromPixels(const PixelMemory& pixels);

Pixels trueColor(const PixelMemory& pixels);    // converts any depth to 24 bits
Pixels overWhite(const PixelMemory& withAlpha); // converts 32 bits to 24, on a white background
