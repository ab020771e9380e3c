/*
 * Splits and joins pixels by shifting, with the leftmost pixel in the highest bits. Whole bytes
 * come first, then the rest of the row; depths other than 8 and 4 count as 1 bit.
 */
#include "imaging/core/index_rows.h"

#include <algorithm>

void unpackIndices(const uint8_t* row, int bitsPerPixel, int width, uint8_t* out) {
    if (bitsPerPixel == 8) {
        std::copy_n(row, width, out);
    } else if (bitsPerPixel == 4) {
        for (int x = 0; x + 1 < width; x += 2, ++row) {
            *out++ = *row >> 4;
            *out++ = *row & 15;
        }
        if (width % 2) *out = *row >> 4;
    } else {
        for (; width >= 8; width -= 8, ++row)
            for (int bit = 7; bit >= 0; --bit)
                *out++ = *row >> bit & 1;
        // At most 7 pixels are left, so no byte is read when the width is a multiple of 8.
        for (int x = 0; x < width; ++x)
            *out++ = *row >> (7 - x) & 1;
    }
}

void packIndices(const uint8_t* indices, int bitsPerPixel, int width, uint8_t* row) {
    if (bitsPerPixel == 8) {
        std::copy_n(indices, width, row);
    } else if (bitsPerPixel == 4) {
        for (int x = 0; x + 1 < width; x += 2, indices += 2)
            *row++ = uint8_t(indices[0] << 4 | (indices[1] & 15));
        // Keeps the unused low half: index 10 over an old byte 0x37 gives 0xA7.
        if (width % 2) *row = uint8_t(*indices << 4 | (*row & 15));
    } else {
        for (; width >= 8; width -= 8) {
            int byte = 0;
            for (int x = 0; x < 8; ++x)
                byte = byte << 1 | (*indices++ & 1);
            *row++ = uint8_t(byte);
        }
        for (int x = 0; x < width; ++x)
            *row = uint8_t((*row & ~(0x80 >> x)) | (*indices++ & 1) << (7 - x));
    }
}
