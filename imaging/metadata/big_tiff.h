// TIFF files with addresses of 64 bits. They are only read: whatever changes TIFF files in their place refuses them.
#pragma once

#include <memory>

#include "imaging/core/byte_stream.h"

class CImageExifData;

// The stream stands at the file's beginning, and does so again.
bool isBigTiff(ByteStream& tiff);
// How the camera was held, and nothing else. Pages are known as readTiffExif() knows them.
std::shared_ptr<CImageExifData> bigTiffOrientation(ByteStream& tiff, uint64_t& page);
