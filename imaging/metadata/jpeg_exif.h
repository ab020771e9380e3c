// Exif data of JPEG files changed in place. The picture isn't decoded; a failure leaves the file as it was.
#pragma once

#include "imaging/metadata/jpeg_segments.h"

enum class ExifPlace { behindHeader, first }; // where a file without Exif data gets them
void replaceJpegExif(const std::string& path, std::span<const uint8_t> block, ExifPlace place); // an empty block: none
void removeJpegExif(const std::string& path); // with all else that isn't the picture
void renewJpegThumbnail(const std::string& path);
void putExifFirst(const std::string& path);
