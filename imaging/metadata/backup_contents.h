// The contents of a metadata backup: the segments of a JPEG file, or the data of each page of a TIFF file in the same
// form. Each page begins with an Exif segment, followed by the texts of other programs.
#pragma once

#include <vector>

#include "imaging/core/byte_stream.h"

struct TiffPageData;
void writeTiffSegments(const std::vector<TiffPageData>& pages, ByteStream& to);
std::vector<TiffPageData> tiffDataIn(ByteStream& backup); // empty if it is damaged
