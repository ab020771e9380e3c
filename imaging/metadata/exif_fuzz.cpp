// Exif data: read, put into words, turned where they stand, and written again.
#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/core/exif_data.h"
#include "imaging/metadata/turned_exif.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::span<const uint8_t> block(data, size);
    exifThumbnail(block);
    turnedExif(block, {640, 480, true, std::vector<uint8_t>(100)});
    const auto exif = parseExifBlock(block);
    if (!exif) return 0;
    exif->GetAllTagTextList();
    exif->GetShortInfoTags();
    exif->GetGpsTextList();
    for (const ExifTagEntry& entry : exif->GetImageList())
        CImageExifData::FormatTagDisplayValue(&entry);
    const auto again = buildExifBlock(*exif, 640, 480, 0);
    if (!again.empty() && !parseExifBlock(again)) __builtin_trap();
    return 0;
}
