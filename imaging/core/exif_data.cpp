/*
 * Keeps Exif data as the raw block, copied whole when parsed or cloned. Only buildExifBlock()
 * looks inside: it finds the orientation through findEntry() and resets it in its own copy, so the
 * source stays unchanged.
 */
#include "imaging/core/exif_data.h"

#include <algorithm>
#include <cstring>

#include "platform/base/reader.h"

namespace {
constexpr size_t head = 6; // "Exif", 0, 0: offsets count from behind it

// The place of an entry's value in the primary directory; 0 = none.
size_t findEntry(std::span<const uint8_t> block, int tag, bool& bigEndian) {
    if (block.size() < head + 8 || std::memcmp(block.data(), "Exif\0", 5) != 0) return 0;
    bigEndian = block[head] == 'M';
    ByteReader reader(block.subspan(head), bigEndian);
    reader.skip(2);
    if (reader.u16() != 42 || !reader.seek(reader.u32())) return 0;
    for (int count = reader.u16(); count > 0 && !reader.failed(); --count) {
        // The value follows the type (2 bytes) and the count (4). With the directory at offset 8,
        // the first entry's value is at 6 + 18 = 24 in the block.
        if (reader.u16() == tag && reader.skip(6)) return reader.left() >= 4 ? head + reader.position() : 0;
        reader.skip(10);
    }
    return 0;
}
} // namespace

std::shared_ptr<CImageExifData> parseExifBlock(std::span<const uint8_t> block) {
    if (block.size() < head + 8 || std::memcmp(block.data(), "Exif\0", 5) != 0) return nullptr;
    return std::make_shared<CImageExifData>(std::vector<uint8_t>(block.begin(), block.end()));
}

std::shared_ptr<CImageExifData> cloneExif(const CImageExifData& exif) {
    return std::make_shared<CImageExifData>(exif.bytes());
}

std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int, int, HIMAGE) {
    std::vector<uint8_t> block = exif.bytes();
    bool bigEndian = false;
    if (const size_t value = findEntry(block, 274, bigEndian)) {
        // Stores the 16-bit number 1, upright, in the block's byte order: 1, 0 for little endian
        // and 0, 1 for big endian.
        block[value] = !bigEndian;
        block[value + 1] = bigEndian;
    }
    return block.size() <= 65533 ? block : std::vector<uint8_t>();
}
