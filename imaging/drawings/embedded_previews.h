// Reads the previews that drawing files contain. All functions throw KxlError if the file can't be read, and return an
// empty image if it contains no preview.
#pragma once

#include <string>

#include "imaging/core/byte_stream.h"
#include "imaging/core/image_store.h"

struct Drawing;

OwnedImage ReadRiffDrawingPreview(const char* path);
// The size is used only if the preview is a metafile.
OwnedImage ReadEpsPreview(const char* path, int width, int height);
OwnedImage ReadKbrPreview(const char* path);
OwnedImage ReadKmfPreview(const char* path);

// Returns 24 bits of exactly this size: the drawing as large as possible in the centre of a white background.
OwnedImage renderDrawing(const Drawing& drawing, int width, int height);

// The kind of preview in a PostScript file.
enum class EpsPreview { none, tiff, metafile, hexBitmap, thumbnail };
// The header of PostScript files with a preview in binary form: the offsets of the three parts.
struct DosEpsHeader {
    uint32_t postScript = 0, metafile = 0, tiff = 0;
};
EpsPreview DetectEpsPreview(ByteStream& eps, DosEpsHeader& header);

// The streams may be at any position before the first line of the preview.
OwnedImage ReadEpsiPreview(ByteStream& eps);
OwnedImage ReadAiThumbnail(ByteStream& eps);

// Reads the next line without its end; false after the last one. Very long lines are truncated.
bool ReadTextLine(ByteStream& from, std::string& line);
