// Reads Exif data, converts them to text, changes them in place, and writes them again.
#include <cstring>

#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/core/exif_data.h"
#include "imaging/metadata/tag_changes.h"
#include "imaging/metadata/turned_exif.h"

// Damaged input may be refused with a KxlError, which errorOf() catches. Only a crash or one of
// the two traps counts as a finding.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::span<const uint8_t> block(data, size);
    exifThumbnail(block);
    turnedExif(block, {.width = 640, .height = 480, .upright = true, .newThumbnail = std::vector<uint8_t>(100)});
    // Skips the 6 bytes in front of the TIFF header; shorter input gives an empty vector.
    std::vector<uint8_t> tiff(block.begin() + std::min<ptrdiff_t>(6, ptrdiff_t(block.size())), block.end());
    dropPreview(tiff);
    errorOf([&] {
        const auto changed = parseExifBlock(changedBlock(block, {{TagChange::Image, ExifTagEntry::text(270, "A lake")},
                                                                 {TagChange::Camera, {37510}},
                                                                 {TagChange::Image, {271}}}));
        // Comparing 5 bytes includes the zero after "Exif". Only with this beginning must the new
        // tag be found again.
        const bool isBlock = size >= 5 && std::memcmp(data, "Exif", 5) == 0;
        if (isBlock && (!changed || !changed->FindImageTag(270))) __builtin_trap();
    });
    const auto exif = parseExifBlock(block);
    if (!exif) return 0;
    exif->GetAllTagTextList();
    exif->GetShortInfoTags();
    exif->GetGpsTextList();
    for (const ExifTagEntry& entry : exif->GetImageList())
        CImageExifData::FormatTagDisplayValue(&entry);
    const auto again = buildExifBlock(*exif, 640, 480, 0);
    // An empty result is allowed, but whatever was written must be readable again.
    if (!again.empty() && !parseExifBlock(again)) __builtin_trap();
    return 0;
}
