// Small JPEG files with given segments and Exif data.
#pragma once

#include <string>
#include <vector>

#include "imaging/core/byte_stream.h"

using Bytes = std::vector<uint8_t>;

// The length has its high byte first and includes its own two bytes: 14 bytes of data give 00 10.
inline Bytes segment(int code, std::string_view data) {
    MemoryStream bytes;
    for (size_t byte : {size_t(0xFF), size_t(code), (data.size() + 2) >> 8, data.size() + 2})
        bytes.putByte(uint8_t(byte));
    bytes.write(data.data(), data.size());
    return bytes.take();
}

inline Bytes withSegments(Bytes file, std::initializer_list<Bytes> segments) {
    size_t at = 2;
    for (const Bytes& added : segments) {
        // The first segment goes behind the two bytes of the start marker, each further one behind
        // its predecessor, so they keep their order.
        file.insert(file.begin() + ptrdiff_t(at), added.begin(), added.end());
        at += added.size();
    }
    return file;
}

// An Exif block whose first directory contains an orientation, and the second one the thumbnail.
inline Bytes exifWith(const Bytes& thumbnail) {
    MemoryStream block;
    const auto put = [&](auto value) { block.write(&value, sizeof value); };
    const auto entry = [&](uint16_t tag, uint16_t type, uint32_t value) {
        put(tag);
        put(type);
        put(uint32_t(1));
        put(value);
    };
    block.write("Exif\0\0II\x2A\0\x08\0\0\0", 14);
    put(uint16_t(1));
    entry(274, 3, 6);
    // Offsets count from the "II" after the first 6 bytes: 8 + 2 + 12 + 4 = 26.
    put(uint32_t(26));
    put(uint16_t(2));
    // The thumbnail follows the second directory: 26 + 2 + 2 * 12 + 4 = 56.
    entry(513, 4, 56);
    entry(514, 4, uint32_t(thumbnail.size()));
    put(uint32_t(0));
    block.write(thumbnail.data(), thumbnail.size());
    return block.take();
}
