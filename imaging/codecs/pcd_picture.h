// The pictures of Photo CD files: brightness and two colours of half the size, up to 768 x 512 as they are. Larger ones
// are stored as differences from their smaller neighbour.
#pragma once

#include <array>

#include "imaging/core/byte_stream.h"
#include "imaging/core/transfer.h"
#include "platform/graphics/pixels.h"

struct PcdFile {
    explicit PcdFile(ByteStream& from); // throws KxlError::wrongFormat

    // From 1 = 192 x 128 on each is twice as large as the one before.
    static constexpr int smallest = 1, base = 3, largest = 5;
    int highest = base;
    int quarters = 0;                                                    // to turn the picture upright, to the left
    SIZE sizeOf(int resolution) const;                                   // upright
    int resolutions() const { return (2 << highest) - (1 << smallest); } // a bit for each
};

// 24 bits, upright.
Pixels readPcdPicture(ByteStream& from, const PcdFile& file, int resolution, const Transfer& transfer);
