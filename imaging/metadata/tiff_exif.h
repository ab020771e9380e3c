// Exif data of TIFF files, changed without touching the pages' pixels.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "imaging/core/byte_stream.h"
#include "imaging/core/exif_data.h"

// Streams stand at the file's beginning.
bool tiffHasExif(ByteStream& tiff);

// The directories of camera and place are overwritten with zeros, and so are the texts about the picture, also those of
// other programs: XMP packets, IPTC records, Photoshop's resources.
void removeTiffExif(ByteStream& tiff); // in place
void removeTiffExif(const std::string& path);
bool hasRemovableTiffData(ByteStream& tiff); // would that take anything out?

// What is said about one page.
struct TiffPageData {
    std::shared_ptr<CImageExifData> exif; // null: nothing
    dsDoubleList<ExifTagEntry> texts;     // of other programs
};
std::vector<TiffPageData> readTiffData(ByteStream& tiff);
// Each page gets its own. Pages and kinds of data without a new value keep what they have.
void replaceTiffData(const std::string& path, const std::vector<TiffPageData>& pages);
