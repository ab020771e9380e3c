// Previews as bytes: as they are, or as a JPEG file behind a short head.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/base/types.h"

std::vector<uint8_t> plainBlock(HIMAGE image); // empty when there is no such image
std::vector<uint8_t> jpegBlock(HIMAGE image, int quality);
HIMAGE imageOfBlock(std::span<const uint8_t> block); // of either form; 0 when it doesn't hold together
