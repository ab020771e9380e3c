// Pictures from files and streams. All give an image that the caller deletes, or 0.
#pragma once

#include <stop_token>

#include "imaging/core/image_types.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

extern "C" {
// The first picture of a file, laid over white where it is transparent. The window is the parent of questions.
HIMAGE KBLLoadImage(HWND parent, const char* path, KblYield yield);
HIMAGE KBLLoadImageOffset(HWND parent, const char* path, int64_t offset, KblYield yield);
// The first picture, of JPEG files at a half, a quarter or an eighth where that still is larger than the given size.
HIMAGE KblLoadImageAtLeast(const char* path, int width, int height, std::stop_token stop = {});
// Streams hold BMP pictures or the suite's own format.
HIMAGE KBLLoadImageOleStream(HWND parent, IStream* stream, KblYield yield);
HIMAGE KBLLoadImageStreamCB(tagSTREAMCB* stream, KblYield yield);

// With alpha, masks and what the file says of itself. The flags are RequestBits of codec.h; format 0: found out.
HIMAGE KblLoadImageFromFile(const char* path, int64_t offset, int format, uint32_t flags, HWND parent,
                            KblProgress progress, void* user);
HIMAGE KblLoadImageFromStream(tagSTREAMCB* stream, int format, uint32_t flags, HWND parent, KblProgress progress,
                              void* user);
int KblGetFileFormat(const char* path, int64_t offset); // by the content; the extension's when that says nothing

int KBLBreakLoad();               // ends all loads that run; 0 while that is locked out
int KBLLockBreakLoad(int locked); // around a load inside a load
}

#pragma GCC visibility pop

class ByteStream;
class OwnedImage;
class Transfer;
// All throw KxlError.
OwnedImage readImage(ByteStream& from, int format); // with all that belongs to it
struct NamedFile {                                  // an open one
    int format = 0;                                 // that its name promises
    bool isInside = false;                          // a picture inside another file
    HWND parent = nullptr;                          // of questions
};
// The first picture alone, laid over white where it is transparent; of JPEG files in the smallest stored size that
// isn't below the given one. For a preview a thumbnail in the file may be enough.
OwnedImage readForPreview(ByteStream& from, const NamedFile& file, SIZE atLeast, const Transfer& transfer);
OwnedImage readAtLeast(ByteStream& from, const NamedFile& file, SIZE atLeast, const Transfer& transfer);
// Also with what else is asked for by RequestBits. Format 0: found out.
OwnedImage readWithTransparency(ByteStream& from, const NamedFile& file, int format, uint32_t bits,
                                const Transfer& transfer);
// From JPEG files alone: for a preview, which a thumbnail in the file may be enough for, or with all that belongs to
// it.
OwnedImage readJpegPreview(ByteStream& from, SIZE atLeast, const Transfer& transfer);
OwnedImage readJpegAtLeast(ByteStream& from, SIZE atLeast, const Transfer& transfer);
// The first picture of any file, with its transparency; of JPEG files as above unless the size is 0 x 0.
OwnedImage readFirstPicture(ByteStream& from, SIZE atLeast);
