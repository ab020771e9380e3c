// Pictures that are embedded in a document in the form of picture files.
#pragma once

#include <optional>

#include "platform/graphics/pixels.h"

struct KblStoredPicture {
    Pixels colors;  // 24 bits; null if it can't be read
    Pixels opacity; // 8 bits, 255 = opaque; null if the picture is opaque
};

#pragma GCC visibility push(default)

// upright: applies the orientation of the file. atLeast: JPEG files are decoded in the smallest size that isn't below
// it; 0 x 0: the full size.
enum class KblTurning { upright, asStored };
KblStoredPicture KblReadStoredPicture(std::span<const uint8_t> file, SIZE atLeast,
                                      KblTurning turning = KblTurning::upright);
HIMAGE KblLoadStoredPicture(std::span<const uint8_t> file); // the caller owns the image; 0 if it can't be read
std::vector<uint8_t> KblStorePicture(HIMAGE image);         // without loss; empty after a failure

// A JPEG file that other programs can embed unchanged if they apply its orientation. The points are corners of the
// upright picture, with coordinates 0 or 1. size is that of the unrotated picture.
struct KblStoredPhotograph {
    SIZE size;
    POINT upperLeft, upperRight = {1, 0}, lowerLeft = {0, 1}; // where these corners of the file are displayed
};
std::optional<KblStoredPhotograph> KblFindPhotograph(std::span<const uint8_t> file);

#pragma GCC visibility pop
