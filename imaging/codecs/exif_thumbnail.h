// The small picture that cameras put into the Exif data.
#pragma once

#include <cstdint>
#include <span>

// The JPEG file inside an Exif block, which begins with "Exif", 0, 0. Empty when there is none.
std::span<const uint8_t> exifThumbnail(std::span<const uint8_t> block);
