// The data that an image keeps from its file, and functions to copy them to other images. All return 1, or 0 if a
// handle is invalid.
#pragma once

#include <functional>

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
int KxlSetFormatInfo(HIMAGE image, tagKxlFormatInfo& info);
int KxlGetFormatInfo(HIMAGE image, tagKxlFormatInfo& info); // doesn't change info.subsampling
int KblTransferFormatData(HIMAGE from, HIMAGE to);
// Copies Exif data, resolution and special data. If `from` has no Exif data, those of `to` are removed.
int KblTransferExifData(HIMAGE from, HIMAGE to);
int KblSetResolution(HIMAGE image, double dotsPerInch);

int KblGetDefaultJpegQuality();
int KblSetDefaultJpegQuality(int quality); // 1 to 100
int KblExifGetKeepMakerNote();
int KblExifSetKeepMakerNote(int keep);
}

// Runs an action that copies the data of another picture to the image, but keeps the image's own resolution if it has
// one. To be used if the image may be turned by 90 degrees, which exchanges both values of the resolution.
void KxlKeepResolution(HIMAGE image, const std::function<void()>& action);

#pragma GCC visibility pop

int TransferImageInfoBlock(HIMAGE from, HIMAGE to); // copies the resolution
