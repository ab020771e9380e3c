// The small pictures that drawing files bring along, as they are stored there. All throw KxlError for a file that can't
// be read, and give an empty image when there is no picture in it.
#pragma once

#include <string>

#include "imaging/core/byte_stream.h"
#include "imaging/core/image_store.h"

struct Drawing;

OwnedImage ReadRiffDrawingPreview(const char* path);
OwnedImage ReadEpsPreview(const char* path, int width, int height); // the size only matters to drawings in it
OwnedImage ReadKbrPreview(const char* path);
OwnedImage ReadKmfPreview(const char* path);

// In 24 bits and of exactly this size: white, with the drawing in the middle as large as it fits.
OwnedImage renderDrawing(const Drawing& drawing, int width, int height);

// What a PostScript file has for showing it.
enum class EpsPreview { none, tiff, metafile, hexBitmap, thumbnail };
// In front of PostScript that is stored together with a preview: where the three parts begin.
struct DosEpsHeader {
    uint32_t postScript = 0, metafile = 0, tiff = 0;
};
EpsPreview DetectEpsPreview(ByteStream& eps, DosEpsHeader& header);

// Both begin anywhere before the preview's first line.
OwnedImage ReadEpsiPreview(ByteStream& eps);
OwnedImage ReadAiThumbnail(ByteStream& eps);

// The next line without its end; false behind the last. Of very long lines only the beginning is kept.
bool ReadTextLine(ByteStream& from, std::string& line);
