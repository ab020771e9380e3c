// What stands in a backup of camera data: the segments of a JPEG file, or the data of each page of a TIFF file in the
// same form. An Exif segment begins each page, and what other programs wrote about it follows.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "imaging/core/byte_stream.h"

struct TiffPageData;
void writeTiffSegments(const std::vector<TiffPageData>& pages, ByteStream& to);
std::vector<TiffPageData> tiffDataIn(ByteStream& backup); // empty when it is damaged

// Each tag and each text as a line, to find what one backup has and another lacks. What every program writes anew with
// each change isn't among them, such as dates of changes.
std::set<std::string> statementsIn(ByteStream& backup);
