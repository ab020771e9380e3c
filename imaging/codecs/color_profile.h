// The colour profile that came in a file and belongs into the next one: without it the same numbers mean other colours.
#pragma once

#include <span>
#include <string_view>

#include "imaging/core/image_store.h"

constexpr uint32_t profileTag = 34675; // as TIFF files number it

void keepProfile(KblImageRecord& image, int format, std::span<const uint8_t> profile);
// From a file of whatever format. Empty when the image has none, or one for other colours than "RGB ", "GRAY" or
// "CMYK".
std::vector<uint8_t> keptProfile(const KblImageRecord& image, std::string_view colors);

// JPEG files hold it in parts, each of which begins with this, its number and their count.
constexpr std::string_view profilePartMark("ICC_PROFILE\0", 12);
constexpr size_t profilePartHead = profilePartMark.size() + 2;
constexpr int profileMarker = 0xE2;

class SpecialDataSection;
struct tagSpecialDataBlock;
bool isProfile(const SpecialDataSection& section, const tagSpecialDataBlock& block); // or a part of it

#pragma GCC visibility push(default)
extern "C" {
// For pictures that leave everything else of their file behind.
int KblTransferColorProfile(HIMAGE from, HIMAGE to); // 0: there is none that fits colours in RGB
int KblDropAllButProfile(HIMAGE image);              // camera data, texts and what else the file told of itself
}
#pragma GCC visibility pop
