// Pictures that a document keeps inside of itself, each as the bytes of a picture file.
#pragma once

#include "platform/graphics/pixels.h"

struct KblStoredPicture {
    Pixels colors;  // 24 bits; null: it can't be read
    Pixels opacity; // 8 bits, 255 = opaque; null: all of it is
};

#pragma GCC visibility push(default)

// Turned as the camera was held. Of JPEG files the smallest stored size that isn't below the given one; 0 x 0 stands
// for the whole picture.
KblStoredPicture KblReadStoredPicture(std::span<const uint8_t> file, SIZE atLeast);
HIMAGE KblLoadStoredPicture(std::span<const uint8_t> file); // the caller's; 0: it can't be read
std::vector<uint8_t> KblStorePicture(HIMAGE image);         // without loss; empty: it can't be done

#pragma GCC visibility pop
