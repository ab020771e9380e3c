// Phones append further pictures to a photograph, for example a gain map for HDR screens. An index before the
// photograph contains its length and the positions of the others, which are relative to the index.
#pragma once

#include <vector>

#include "imaging/core/byte_stream.h"
#include "imaging/metadata/jpeg_segments.h"

struct IndexedPicture {
    uint32_t kind = 0;     // a preview, another view, or unspecified
    uint64_t position = 0; // in the file
    uint32_t size = 0;
};
std::vector<IndexedPicture> picturesBehind(ByteStream& jpeg); // omits those that don't exist
// All that the index lists, also for a stream that contains nothing but segments.
std::vector<IndexedPicture> listedPictures(ByteStream& stream, const JpegSegments& segments);

struct PictureBehind {
    uint32_t kind = 0;
    std::vector<uint8_t> file;
};
// Writes the photograph, which must not have an index, followed by the others. Adds an index if there are any.
void writeWithPicturesBehind(ByteStream& photograph, const std::vector<PictureBehind>& others, ByteStream& to);

// Updates the index in a new file that differs from the old one only in the segments before the photograph.
void correctPictureIndex(ByteStream& from, ByteStream& to);
