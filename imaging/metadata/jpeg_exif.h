// Exif data of JPEG files changed in place. The picture isn't decoded; a failure leaves the file as it was.
#pragma once

#include "imaging/metadata/jpeg_segments.h"

class CImageExifData;

enum class ExifPlace { behindHeader, first }; // where a file without Exif data gets them
void updateJpegExif(const std::string& path, std::span<const uint8_t> block, ExifPlace place); // an empty block: none
// With all else but the picture and what says how it is to be seen: its colour profile, and how the camera was held.
void removeJpegExif(const std::string& path);
bool hasRemovableData(ByteStream& jpeg);                 // would it take anything that a backup can hold?
void copyBarePictures(ByteStream& from, ByteStream& to); // the same with streams
// For the picture in the file, with its size and a new thumbnail; null: from the file's own data.
std::vector<uint8_t> exifWithThumbnailOf(const std::string& path, const CImageExifData* exif);
void renewJpegThumbnail(const std::string& path);
void putExifFirst(const std::string& path);
