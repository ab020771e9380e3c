// Phones put further pictures behind a photograph, such as a map of its lights for bright screens. An index in front of
// it says where they lie, counted from itself, and how long the photograph is.
#pragma once

#include <vector>

#include "imaging/core/byte_stream.h"

struct IndexedPicture {
    uint32_t kind = 0;     // a preview, another view, or nothing special
    uint64_t position = 0; // in the file
    uint32_t size = 0;
};
std::vector<IndexedPicture> picturesBehind(ByteStream& jpeg); // that are really there

struct PictureBehind {
    uint32_t kind = 0;
    std::vector<uint8_t> file;
};
// A photograph that has no index with these behind it, and with their index when there are any.
void writeWithPicturesBehind(ByteStream& photograph, const std::vector<PictureBehind>& others, ByteStream& to);

// Brings the index up to date in a whole new file, of which only the segments in front of the photograph differ from
// the old one.
void correctPictureIndex(ByteStream& from, ByteStream& to);
