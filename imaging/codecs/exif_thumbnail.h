// The thumbnail that cameras store in the Exif data.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/base/types.h"

// Returns the JPEG file inside an Exif block, which must begin with "Exif", 0, 0. Empty if there is none.
std::span<const uint8_t> exifThumbnail(std::span<const uint8_t> block);
// Returns a JPEG file of at most 160 x 120 pixels, or nothing if that fails.
std::vector<uint8_t> makeExifThumbnail(HIMAGE image);
