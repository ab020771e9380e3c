// Images into files and streams. A file is replaced only when the new one is complete: every failure leaves the old one
// as it was. All give 1, or 0 for a failure.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/base/file.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

extern "C" {
// JPEG: options 1 = grey, quality 0 = the default. PNG and GIF: options 0x80 = interlaced. TIFF: the compression of
// tagKxlFormatInfo, LZW for others, and 0x40 = CMYK.
int KBLSaveImage(HIMAGE image, const char* path, int format, int options, int quality, KblYield yield);
// The same in a depth that the format can hold. For TIFF the options are 8 group 4, 16 JPEG, 64 CMYK.
int KBLSaveImageEx(HIMAGE image, const char* path, int format, int options, int quality, KblYield yield);
int KBLSaveImageOleStream(HIMAGE image, IStream* stream, int format); // BMP and BMI only, as below
int KBLSaveImageStreamCB(HIMAGE image, tagSTREAMCB* stream, int format);

// Without info as the image's file was. The image remembers what it was saved as.
int KblSaveImageToFile(const char* path, HIMAGE image, const tagKxlFormatInfo* info, HWND parent, KblProgress progress,
                       void* user);
int KblSaveImageToStream(tagSTREAMCB* stream, HIMAGE image, const tagKxlFormatInfo* info, HWND parent,
                         KblProgress progress, void* user);
}

// Under a name that isn't the image's own. Existing::keep: it is free, and if another program takes it meanwhile, the
// reason is EEXIST. Existing::replace: what stands there is given up; a link goes itself, and not what it leads to.
int KxlSaveImageAs(const std::string& path, HIMAGE image, const tagKxlFormatInfo& info, Existing existing);

#pragma GCC visibility pop

class ByteStream;
void noteSaved(HIMAGE image, tagKxlFormatInfo settings);                         // that it has a file like this now
void writeImage(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings); // in any format; throws KxlError
