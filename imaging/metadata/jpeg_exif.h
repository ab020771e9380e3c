// Changes the Exif data of JPEG files without decoding the picture. If that fails, the file stays unchanged.
#pragma once

#include "imaging/metadata/jpeg_segments.h"
#include "platform/base/file_stamp.h"

class CImageExifData;

enum class ExifPlace { behindHeader, first }; // where to insert Exif data in a file that has none
// An empty block removes the data. `whenRead` is the file's stamp from before the block was made.
void updateJpegExif(const std::string& path, const std::optional<FileStamp>& whenRead, std::span<const uint8_t> block,
                    ExifPlace place);
// Removes everything except the picture, its colour profile or space, its orientation and further pictures such as gain
// maps. A film goes as well: it has sound, and often the place.
void removeJpegExif(const std::string& path);
bool hasRemovableData(ByteStream& jpeg); // whether removeJpegExif() would remove anything that a backup can contain
void copyBarePictures(ByteStream& from, ByteStream& to); // like removeJpegExif(), for streams
// Prepares the data for the picture in the file, with its size and a new thumbnail. If exif is null, uses the data of
// the file.
std::vector<uint8_t> exifWithThumbnailOf(const std::string& path, const CImageExifData* exif);
void renewJpegThumbnail(const std::string& path);
void putExifFirst(const std::string& path);
