// The colour profile that came in a file and belongs into it again: without it the same numbers mean other colours.
#pragma once

#include <span>
#include <string_view>

#include "imaging/core/image_store.h"

constexpr uint32_t profileTag = 34675; // as TIFF files number it

void keepProfile(KblImageRecord& image, int format, std::span<const uint8_t> profile);
// Empty when the image has none from a file of this format, or one for other colours than "RGB ", "GRAY" or "CMYK".
std::span<const uint8_t> keptProfile(const KblImageRecord& image, int format, std::string_view colors);
