// Small copies of a picture that stand in a JPEG file besides the camera's own. When the pixels change, these would go
// on showing what was there before, with all that was cropped away.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "imaging/codecs/announced_pictures.h"

struct JpegMarker {
    int code = 0;
    std::vector<uint8_t> data;
};
// Those in a packet of texts go with renewPacket() or dropAnnouncements(), but for long packets, whose rest stands in
// markers of its own.
void dropOldThumbnails(std::vector<JpegMarker>& markers, Originals originals = Originals::go);

// Some cameras keep a larger one in their maker's note. Zeros take the place of whole JPEG files in such data; false:
// there are none.
bool blankPictures(std::span<uint8_t> data);
