// Converts previews to bytes and back: either uncompressed, or as a JPEG file behind a short header.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/base/types.h"

std::vector<uint8_t> plainBlock(HIMAGE image); // empty if the image is invalid
std::vector<uint8_t> jpegBlock(HIMAGE image, int quality);
HIMAGE imageOfBlock(std::span<const uint8_t> block); // reads both formats; 0 if the data are invalid
