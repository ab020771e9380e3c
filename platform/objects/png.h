// Reads and writes PNG, the format in which desktops exchange pictures.
#pragma once

#include <span>
#include <vector>

#include "platform/graphics/pixels.h"

#pragma GCC visibility push(default)

// Reads all colour types and depths. The result has 32 bits with alpha in the fourth byte; null if the file is damaged.
Pixels readPng(std::span<const uint8_t> file);
// From 24 or 32 bits; alpha requires 32.
std::vector<uint8_t> writePng(const PixelMemory& pixels, bool withAlpha = false);

#pragma GCC visibility pop
