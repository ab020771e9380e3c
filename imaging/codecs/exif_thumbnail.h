// The small picture that cameras put into the Exif data.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/base/types.h"

// The JPEG file inside an Exif block, which begins with "Exif", 0, 0. Empty when there is none.
std::span<const uint8_t> exifThumbnail(std::span<const uint8_t> block);
// A JPEG file of at most 160 x 120 pixels; empty when it can't be made.
std::vector<uint8_t> makeExifThumbnail(HIMAGE image);
