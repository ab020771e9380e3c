// The rows of a strip or tile, out of its compressed bytes.
#pragma once

#include <span>

#include "graphic_filters/import/tiffimport/tiff_directory.h"

struct StripShape {
    int width = 0, rows = 0;
    size_t rowBytes = 0;
};

struct DecodedStrip {
    std::vector<uint8_t> rows;
    int error = 0; // rows that are whole stay
};

// The bytes reach to the end of the file: what is behind the last row isn't looked at.
DecodedStrip decodeStrip(const TiffPicture& picture, std::span<const uint8_t> bytes, const StripShape& shape);

// One for each compression. They fill the output from its start, and give how many bytes of it they filled.
struct Decoded {
    size_t filled = 0;
    int error = 0;
};
Decoded decodeLzw(std::span<const uint8_t> bytes, std::span<uint8_t> out);
Decoded decodePackBits(std::span<const uint8_t> bytes, std::span<uint8_t> out, size_t rowBytes);
Decoded decodeFax(const TiffPicture& picture, std::span<const uint8_t> bytes, std::span<uint8_t> out, int width);
