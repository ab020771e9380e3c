// Pictures as PNG, the form in which desktops exchange them.
#pragma once

#include <span>
#include <vector>

#include "platform/graphics/pixels.h"

#pragma GCC visibility push(default)

// Reads all colour types and depths, into 32 bits with the alpha in the fourth byte. Null when it is damaged.
Pixels readPng(std::span<const uint8_t> file);
std::vector<uint8_t> writePng(const PixelMemory& pixels, bool withAlpha = false); // 24 or 32 bits, alpha: 32

#pragma GCC visibility pop
