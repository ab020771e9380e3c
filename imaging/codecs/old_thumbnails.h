// Thumbnails that JPEG files contain besides the one in the Exif data. When the pixels change, these must be removed,
// or they would still show the old picture, including parts that were cropped away.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "imaging/codecs/announced_pictures.h"

struct JpegMarker {
    int code = 0;
    std::vector<uint8_t> data;
};
// Doesn't change XMP packets in a single marker: for these, use renewPacket() or dropAnnouncements().
void dropOldThumbnails(std::vector<JpegMarker>& markers, Originals originals = Originals::go);

// Some cameras store a larger thumbnail in their maker's note. Overwrites whole JPEG files in such data with zeros;
// returns false if there are none.
bool blankPictures(std::span<uint8_t> data);
