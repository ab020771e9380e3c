// What an image remembers of its file, carried from image to image. All give 1, or 0 when a handle is bad.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
int KxlSetFormatInfo(HIMAGE image, tagKxlFormatInfo& info);
int KxlGetFormatInfo(HIMAGE image, tagKxlFormatInfo& info); // leaves subsampling as it was
int KblTransferFormatData(HIMAGE from, HIMAGE to);
// Exif data, resolution and special data. An image without Exif data clears the other's.
int KblTransferExifData(HIMAGE from, HIMAGE to);
int KblSetResolution(HIMAGE image, double dotsPerInch);

int KblGetDefaultJpegQuality();
int KblSetDefaultJpegQuality(int quality); // 1 to 100
int KblExifGetKeepMakerNote();
int KblExifSetKeepMakerNote(int keep);
}

#pragma GCC visibility pop

int TransferImageInfoBlock(HIMAGE from, HIMAGE to); // the resolution
