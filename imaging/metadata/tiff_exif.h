// Exif data of TIFF files, changed without touching the pages' pixels.
#pragma once

#include <string>

#include "imaging/core/byte_stream.h"

class CImageExifData;

// Streams stand at the file's beginning.
bool tiffHasExif(ByteStream& tiff);

// What other programs wrote about the picture: XMP packets, IPTC records, Photoshop's resources.
enum class ForeignTags { stay, go };

// The directories of camera and place are overwritten with zeros, and so are the texts about the picture.
void removeTiffExif(ByteStream& tiff, ForeignTags foreign); // in place
void removeTiffExif(const std::string& path);
void replaceTiffExif(const std::string& path, const CImageExifData& exif);
