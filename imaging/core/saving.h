// Saves images to files and streams. An existing file is replaced only when the new one is complete, so it stays
// unchanged after any failure. All functions return 1, or 0 after a failure.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/base/file.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

extern "C" {
// JPEG: options 1 = grey, quality 0 = the default. PNG and GIF: options 0x80 = interlaced. TIFF: a compression of
// tagKxlFormatInfo, LZW for unknown ones; + 0x40 = CMYK.
int KBLSaveImage(HIMAGE image, const char* path, int format, int options, int quality, KblYield yield);
// Like KBLSaveImage(), but first converts the image to a depth that the format supports. For TIFF, the options are 8 =
// group 4, 16 = JPEG, 64 = CMYK.
int KBLSaveImageEx(HIMAGE image, const char* path, int format, int options, int quality, KblYield yield);
int KBLSaveImageOleStream(HIMAGE image, IStream* stream, int format); // BMP and BMI only, like the next function
int KBLSaveImageStreamCB(HIMAGE image, tagSTREAMCB* stream, int format);

// If info is null, uses the format of the image's file. The new format is stored in the image.
int KblSaveImageToFile(const char* path, HIMAGE image, const tagKxlFormatInfo* info, HWND parent, KblProgress progress,
                       void* user);
int KblSaveImageToStream(tagSTREAMCB* stream, HIMAGE image, const tagKxlFormatInfo* info, HWND parent,
                         KblProgress progress, void* user);
}

// Saves to a path other than the image's own. Existing::keep: the file must not exist; if another program has created
// it meanwhile, KxlTakeRefusal() returns EEXIST. Existing::replace: replaces an existing file; if it is a symbolic
// link, the link is replaced, not its target.
int KxlSaveImageAs(const std::string& path, HIMAGE image, const tagKxlFormatInfo& info, Existing existing);

#pragma GCC visibility pop

class ByteStream;
void noteSaved(HIMAGE image, tagKxlFormatInfo settings); // stores in the image that its file has this format
void writeImage(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings); // in any format; throws KxlError
