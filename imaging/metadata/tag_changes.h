// Changes single tags of a TIFF file or an Exif block in place. All other data keep their position, so that addresses
// stay valid in makers' notes, previews, further pages, and in data that this library doesn't know.
#pragma once

#include <vector>

#include "imaging/core/byte_stream.h"
#include "imaging/core/exif_data.h"

struct TagChange {
    enum Place { Image, Camera }; // the first page, or its directory of camera data
    Place place;
    ExifTagEntry entry; // an entry without data removes the tag
};

// The stream must be at its beginning. Creates missing directories. Throws KxlError::damaged if a directory is
// truncated, even if there are no changes.
void changeTags(ByteStream& tiff, const std::vector<TagChange>& changes);

// The same for a block that begins with "Exif", 0, 0. An empty block is replaced by a new one with these tags.
std::vector<uint8_t> changedBlock(std::span<const uint8_t> block, const std::vector<TagChange>& changes);
