// The pictures of Photo CD files: luminance, and two colour channels of half the size. Sizes up to 768 x 512 are stored
// directly, larger ones as differences from the next smaller size.
#pragma once

#include <array>

#include "imaging/core/byte_stream.h"
#include "imaging/core/transfer.h"
#include "platform/graphics/pixels.h"

struct PcdFile {
    explicit PcdFile(ByteStream& from); // throws KxlError::wrongFormat

    // Size 1 is 192 x 128; each further one has twice the width and height.
    static constexpr int smallest = 1, base = 3, largest = 5;
    int highest = base;
    int quarters = 0;                  // quarter turns to the left that turn the picture upright
    SIZE sizeOf(int resolution) const; // of the upright picture
    int resolutions() const { return (2 << highest) - (1 << smallest); } // a bit for each available size
};

// Returns the upright picture in 24 bits.
Pixels readPcdPicture(ByteStream& from, const PcdFile& file, int resolution, const Transfer& transfer);
