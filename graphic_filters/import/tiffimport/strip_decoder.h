// Decompresses the rows of a strip or tile.
#pragma once

#include <span>

#include "graphic_filters/import/tiffimport/tiff_directory.h"

struct StripShape {
    int width = 0, rows = 0;
    size_t rowBytes = 0;
};

struct DecodedStrip {
    std::vector<uint8_t> rows;
    int error = 0; // complete rows are kept
};

// `bytes` may continue behind the strip, up to the end of the file; the rest is ignored.
DecodedStrip decodeStrip(const TiffPicture& picture, std::span<const uint8_t> bytes, const StripShape& shape);

// One function for each compression. They fill `out` from its beginning and return the number of bytes.
struct Decoded {
    size_t filled = 0;
    int error = 0;
};
Decoded decodeLzw(std::span<const uint8_t> bytes, std::span<uint8_t> out);
Decoded decodePackBits(std::span<const uint8_t> bytes, std::span<uint8_t> out, size_t rowBytes);
Decoded decodeFax(const TiffPicture& picture, std::span<const uint8_t> bytes, std::span<uint8_t> out, int width);
