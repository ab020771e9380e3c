// Exif data of TIFF files, changed without touching the pages' pixels.
#pragma once

#include <string>

#include "imaging/core/byte_stream.h"

class CImageExifData;

// The streams stand at the file's beginning.
bool tiffHasExif(ByteStream& tiff);
void setTiffUpright(ByteStream& tiff); // in place; nothing when it has no orientation

// The directories of camera and place are overwritten with zeros, and so are the texts about the picture.
void removeTiffExif(const std::string& path);
void replaceTiffExif(const std::string& path, const CImageExifData& exif);
