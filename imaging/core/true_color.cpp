/*
 * Converts rows of 1 to 32 bits per pixel to blue, green and red bytes. trueColor() allocates the
 * result and passes it row by row to trueColorRow(), which looks up indexes of up to 8 bits in the
 * colour table and computes deeper pixels directly.
 */
#include "imaging/core/true_color.h"

#include <cstring>

#include "imaging/core/errors.h"

namespace {
uint8_t* putColor(uint8_t* out, RGBQUAD color) {
    out[0] = color.rgbBlue;
    out[1] = color.rgbGreen;
    out[2] = color.rgbRed;
    return out + 3;
}

// Without fiveSixFive, each colour has 5 bits and the top bit is ignored.
RGBQUAD from16(unsigned value, bool fiveSixFive) {
    const unsigned red = fiveSixFive ? value >> 11 : value >> 10 & 31;
    const unsigned green = fiveSixFive ? value >> 5 & 63 : value >> 5 & 31;
    // Scales so that the highest value becomes exactly 255: a 5-bit 31 gives 255 and 16 gives 131,
    // rounded down.
    return {BYTE((value & 31) * 255 / 31), BYTE(green * 255 / (fiveSixFive ? 63 : 31)), BYTE(red * 255 / 31), 0};
}
} // namespace

void trueColorRow(const PixelMemory& source, const uint8_t* row, uint8_t* out) {
    const int width = source.width;
    const RGBQUAD* colors = source.colors.data();
    switch (source.bitsPerPixel) {
    case 1:
        // The leftmost pixel is in the highest bit: x = 0 shifts by 7, x = 7 by 0.
        for (int x = 0; x < width; ++x)
            out = putColor(out, colors[row[x / 8] >> (7 - x % 8) & 1]);
        break;
    case 4:
        // Even pixels are in the upper half of a byte, odd ones in the lower half.
        for (int x = 0; x < width; ++x)
            out = putColor(out, colors[x % 2 ? row[x / 2] & 15 : row[x / 2] >> 4]);
        break;
    case 8:
        for (int x = 0; x < width; ++x)
            out = putColor(out, colors[row[x]]);
        break;
    case 16:
        for (int x = 0; x < width; ++x)
            out = putColor(out, from16(unsigned(row[2 * x] | row[2 * x + 1] << 8), source.fiveSixFive));
        break;
    case 24: std::memcpy(out, row, size_t(width) * 3); break;
    default:
        // The remaining depth has 4 bytes per pixel, of which the last is dropped.
        for (int x = 0; x < width; ++x, row += 4, out += 3)
            std::memcpy(out, row, 3);
    }
}

Pixels trueColor(const PixelMemory& source) {
    Pixels result = createPixels({.width = source.width, .height = source.height, .bitsPerPixel = 24});
    if (!result) throw KxlError::outOfMemory;
    for (int y = 0; y < source.height; ++y)
        trueColorRow(source, source.row(y), result->row(y));
    return result;
}
