// TIFF files with 64-bit addresses. They are only read: functions that change TIFF files in place reject them.
#pragma once

#include <memory>

#include "imaging/core/byte_stream.h"

class CImageExifData;

// The stream must be at the beginning of the file, and is returned there.
bool isBigTiff(ByteStream& tiff);
// Returns only the orientation. `page` is used like in readTiffExif().
std::shared_ptr<CImageExifData> bigTiffOrientation(ByteStream& tiff, uint64_t& page);
