/*
 * Recognises TIFF files with 64-bit addresses and walks their directories one page per call,
 * taking only the orientation from each. Addresses in the file count from where the stream stood
 * at the call, and the stream is put back there.
 */
#include "imaging/metadata/big_tiff.h"

#include "imaging/core/exif_data.h"
#include "imaging/metadata/exif_tags.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

bool isBigTiff(ByteStream& tiff) {
    const uint64_t start = tiff.position();
    const std::vector<uint8_t> head = tiff.readBlock(4);
    tiff.seek(start);
    return asText(head) == std::string_view("II\x2B\0", 4) || asText(head) == std::string_view("MM\0\x2B", 4);
}

std::shared_ptr<CImageExifData> bigTiffOrientation(ByteStream& tiff, uint64_t& page) {
    const uint64_t start = tiff.position();
    const bool bigEndian = tiff.getByte() == 'M';
    const auto numberAt = [&](uint64_t place) {
        tiff.seek(start + place);
        const std::vector<uint8_t> bytes = tiff.readBlock(8);
        return ByteReader(bytes, bigEndian).u64();
    };
    constexpr uint64_t firstPage = 8, rowSize = 20, mostRows = 0xFFFF;
    const uint64_t at = numberAt(page == firstTiffPage ? firstPage : page), rows = std::min(numberAt(at), mostRows);
    tiff.seek(start + at + 8);
    const std::vector<uint8_t> directory = tiff.readBlock(size_t(rows * rowSize));
    // The link to the next directory follows the last row. Its place, not its value, is handed
    // back, so the next call reads the link itself; a link of 0 makes `page` 0.
    page = at + 8 + rows * rowSize;
    if (numberAt(page) == 0) page = 0;
    tiff.seek(start);

    ByteReader reader(directory, bigEndian);
    while (reader.left() >= rowSize) {
        const int tag = reader.u16();
        // Skips the type and the 64-bit count.
        reader.skip(10);
        const uint16_t value = reader.u16();
        reader.skip(6);
        if (tag != orientationTag) continue;
        auto exif = std::make_shared<CImageExifData>();
        exif->SetImageTag(ExifTagEntry::number(orientationTag, ExifType::shortNumber, value));
        return exif;
    }
    return nullptr;
}
