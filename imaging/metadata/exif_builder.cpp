#include <algorithm>

#include <fmt/format.h>

#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/metadata/tiff_file.h"
#include "platform/base/time.h"

namespace {
constexpr size_t longestBlock = 65533;
constexpr int exifPointer = 34665, gpsPointer = 34853;
constexpr ExifType shortNumber = ExifType::shortNumber, longNumber = ExifType::longNumber;

std::string now() {
    const SYSTEMTIME time = GetLocalTime();
    return fmt::format("{:4}:{:02}:{:02} {:02}:{:02}:{:02}", time.wYear, time.wMonth, time.wDay, time.wHour,
                       time.wMinute, time.wSecond);
}

// The tags of the picture with those that readers expect of a photograph.
CImageExifData primaryTags(const CImageExifData& exif, int width, int height) {
    CImageExifData primary;
    for (const ExifTagEntry& entry : exif.GetImageList()) {
        const bool impossible = entry.type == ExifType::rational && entry.word(1) == 0;
        if (!impossible && !entry.data.empty()) primary.SetImageTag(entry);
    }
    if (width > 0 && height > 0) {
        primary.SetImageTag(ExifTagEntry::number(256, longNumber, uint32_t(width)));
        primary.SetImageTag(ExifTagEntry::number(257, longNumber, uint32_t(height)));
    }
    primary.SetImageTag(ExifTagEntry::number(262, shortNumber, 6));
    primary.SetImageTag(ExifTagEntry::number(284, shortNumber, 1));
    primary.SetImageTag(ExifTagEntry::text(306, now()));
    primary.SetImageTag(ExifTagEntry::number(531, shortNumber, 1));
    return primary;
}

dsDoubleList<ExifTagEntry> thumbnailTags(uint32_t offset, size_t size) {
    dsDoubleList<ExifTagEntry> tags = {
        ExifTagEntry::number(259, shortNumber, 6), ExifTagEntry::number(274, shortNumber, 1),
        ExifTagEntry::fraction(282, 72, 1),        ExifTagEntry::fraction(283, 72, 1),
        ExifTagEntry::number(296, shortNumber, 2), ExifTagEntry::text(306, now()),
        ExifTagEntry::number(513, longNumber, 0),  ExifTagEntry::number(514, longNumber, uint32_t(size)),
    };
    tags[6] = ExifTagEntry::number(513, longNumber, offset + uint32_t(directorySize(tags)));
    return tags;
}

std::vector<uint8_t> blockOf(const CImageExifData& exif, CImageExifData primary, std::span<const uint8_t> thumbnail) {
    const auto &camera = exif.GetExifList(), &place = exif.GetGpsList();
    if (!camera.empty()) primary.SetImageTag(ExifTagEntry::number(exifPointer, longNumber, 0));
    if (!place.empty()) primary.SetImageTag(ExifTagEntry::number(gpsPointer, longNumber, 0));
    const auto cameraAt = uint32_t(8 + directorySize(primary.GetImageList()));
    const auto placeAt = uint32_t(cameraAt + (camera.empty() ? 0 : directorySize(camera)));
    const auto thumbnailAt = uint32_t(placeAt + (place.empty() ? 0 : directorySize(place)));
    if (!camera.empty()) primary.SetImageTag(ExifTagEntry::number(exifPointer, longNumber, cameraAt));
    if (!place.empty()) primary.SetImageTag(ExifTagEntry::number(gpsPointer, longNumber, placeAt));

    std::vector<uint8_t> block = {'E', 'x', 'i', 'f', 0, 0, 'I', 'I', 42, 0, 8, 0, 0, 0};
    const auto append = [&](std::span<const uint8_t> bytes) { block.insert(block.end(), bytes.begin(), bytes.end()); };
    append(directoryBytes(primary.GetImageList(), 8, thumbnail.empty() ? 0 : thumbnailAt));
    if (!camera.empty()) append(directoryBytes(camera, cameraAt, 0));
    if (!place.empty()) append(directoryBytes(place, placeAt, 0));
    if (!thumbnail.empty()) {
        append(directoryBytes(thumbnailTags(thumbnailAt, thumbnail.size()), thumbnailAt, 0));
        append(thumbnail);
    }
    return block;
}
} // namespace

std::shared_ptr<CImageExifData> exifOfPicture(const CImageExifData& exif, int width, int height) {
    auto own = std::make_shared<CImageExifData>(exif);
    own->SetExifTag(ExifTagEntry::number(40962, longNumber, uint32_t(width)));
    own->SetExifTag(ExifTagEntry::number(40963, longNumber, uint32_t(height)));
    if (!own->FindExifTag(40961)) own->SetExifTag(ExifTagEntry::number(40961, shortNumber, 0xFFFF));
    own->SetExifTag(ExifTagEntry::bytes(37121, std::string_view("\1\2\3\0", 4)));
    return own;
}

void standUpright(CImageExifData& exif) {
    if (exif.FindImageTag(274)) exif.SetImageTag(ExifTagEntry::number(274, shortNumber, 1));
}

std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int width, int height, HIMAGE thumbnail) {
    const CImageExifData primary = primaryTags(exif, width, height);
    std::vector<uint8_t> block =
        blockOf(exif, primary, thumbnail ? makeExifThumbnail(thumbnail) : std::vector<uint8_t>());
    if (block.size() > longestBlock) block = blockOf(exif, primary, {});
    if (block.size() > longestBlock) block.clear();
    return block;
}
