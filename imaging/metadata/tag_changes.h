// Single tags of a TIFF file, or of a block of Exif data, changed where they stand. All else keeps its place, so that
// whatever holds addresses stays right: makers' notes, previews, further pages, and what this library doesn't know.
#pragma once

#include <vector>

#include "imaging/core/byte_stream.h"
#include "imaging/core/exif_data.h"

struct TagChange {
    enum Place { Image, Camera }; // the first page, or the directory of camera data that it names
    Place place;
    ExifTagEntry entry; // without data: the tag goes
};

// The stream stands at its beginning. A directory that there wasn't is made. Throws KxlError::damaged when one is cut
// off, also without changes.
void changeTags(ByteStream& tiff, const std::vector<TagChange>& changes);

// The same in a block that begins with "Exif", 0, 0. An empty one becomes a block with these tags alone.
std::vector<uint8_t> changedBlock(std::span<const uint8_t> block, const std::vector<TagChange>& changes);
