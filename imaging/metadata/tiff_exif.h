// Changes the Exif data of TIFF files without changing the pixels of their pages.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "imaging/core/byte_stream.h"
#include "imaging/core/exif_data.h"

// Streams must be at the beginning of the file.
bool tiffHasExif(ByteStream& tiff);

// Overwrites the directories of camera and GPS data with zeros, and all texts about the picture, including XMP packets,
// IPTC records and Photoshop resources. Only the sign of Adobe RGB stays, since the colours depend on it.
void removeTiffExif(ByteStream& tiff); // changes the file in place
void removeTiffExif(const std::string& path);
bool hasRemovableTiffData(ByteStream& tiff); // whether removeTiffExif() would remove anything

// The metadata of one page.
struct TiffPageData {
    std::shared_ptr<CImageExifData> exif; // null if there are none
    dsDoubleList<ExifTagEntry> texts;     // texts of other programs
};
std::vector<TiffPageData> readTiffData(ByteStream& tiff);
// Replaces the data of each page by the element with its index. Pages and kinds of data without a new value don't
// change.
void replaceTiffData(const std::string& path, const std::vector<TiffPageData>& pages);
