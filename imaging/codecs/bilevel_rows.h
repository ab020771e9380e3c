// Rows of 1 bit for formats that only support black (0) and white (1).
#pragma once

#include <algorithm>

#include "imaging/core/codec.h"

constexpr RGBQUAD blackAndWhite[] = {{0, 0, 0, 0}, {255, 255, 255, 0}};

class BilevelRows {
public:
    // Inverts the bits if colour 0 of the palette is the lighter one. With white as colour 0 and
    // black as colour 1, flip is 255 and a byte 0x0F becomes 0xF0.
    BilevelRows(const KblCodecHeader& header, const RowSource& rows)
        : rows(rows)
        , flip(light(header.palette[0]) > light(header.palette[1]) ? 255 : 0)
        , copy(rows.rowBytes()) {}

    // The result points to a buffer that the next call overwrites.
    const uint8_t* row(int index) {
        const uint8_t* row = rows.row(index);
        std::transform(row, row + copy.size(), copy.begin(), [this](uint8_t bits) { return uint8_t(bits ^ flip); });
        return copy.data();
    }

private:
    // Weighted sum from 0 to 2550, only good for comparing.
    static int light(const RGBQUAD& color) { return color.rgbRed * 3 + color.rgbGreen * 6 + color.rgbBlue; }
    const RowSource& rows;
    const uint8_t flip;
    std::vector<uint8_t> copy;
};
