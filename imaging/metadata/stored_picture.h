// Pictures that a document keeps inside of itself, each as the bytes of a picture file.
#pragma once

#include <optional>

#include "platform/graphics/pixels.h"

struct KblStoredPicture {
    Pixels colors;  // 24 bits; null: it can't be read
    Pixels opacity; // 8 bits, 255 = opaque; null: all of it is
};

#pragma GCC visibility push(default)

// Turned as the camera was held, unless the file's own order is wanted. Of JPEG files the smallest stored size that
// isn't below the given one; 0 x 0 stands for the whole picture.
enum class KblTurning { upright, asStored };
KblStoredPicture KblReadStoredPicture(std::span<const uint8_t> file, SIZE atLeast,
                                      KblTurning turning = KblTurning::upright);
HIMAGE KblLoadStoredPicture(std::span<const uint8_t> file); // the caller's; 0: it can't be read
std::vector<uint8_t> KblStorePicture(HIMAGE image);         // without loss; empty: it can't be done

// A JPEG file that others can show as it is, but for the way the camera was held. Corners count 0 or 1 across the
// upright picture; size is that of the file.
struct KblStoredPhotograph {
    SIZE size;
    POINT upperLeft, upperRight = {1, 0}, lowerLeft = {0, 1}; // where the file's corners belong
};
std::optional<KblStoredPhotograph> KblFindPhotograph(std::span<const uint8_t> file);

#pragma GCC visibility pop
