// The colour profile of the file that an image was loaded from. It has to be saved with the image, since the same
// numbers mean other colours without it.
#pragma once

#include <span>
#include <string_view>

#include "imaging/core/image_store.h"

constexpr uint32_t profileTag = 34675; // the number of the tag in TIFF files

void keepProfile(KblImageRecord& image, int format, std::span<const uint8_t> profile);
// The profile of the image, whatever format its file had. Empty if it has none, or one for another colour space than
// `colors`: "RGB ", "GRAY" or "CMYK".
std::vector<uint8_t> keptProfile(const KblImageRecord& image, std::string_view colors);

// JPEG files store the profile in parts. Each begins with this mark, its number and the number of parts.
constexpr std::string_view profilePartMark("ICC_PROFILE\0", 12);
constexpr size_t profilePartHead = profilePartMark.size() + 2;
constexpr int profileMarker = 0xE2;

class SpecialDataSection;
struct tagSpecialDataBlock;
// True also for a part of a profile.
bool isProfile(const SpecialDataSection& section, const tagSpecialDataBlock& block);

#pragma GCC visibility push(default)
extern "C" {
// For pictures that keep nothing else of their file.
int KblTransferColorProfile(HIMAGE from, HIMAGE to); // returns 0 if `from` has no RGB profile
// Removes the camera data, texts and all other data of the file. What tells that the colours are Adobe RGB stays, too.
int KblDropAllButProfile(HIMAGE image);
}
#pragma GCC visibility pop
