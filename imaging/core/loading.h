// Loads pictures from files and streams. All exported functions return an image that the caller has to delete, or 0.
#pragma once

#include <stop_token>

#include "imaging/core/image_types.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

extern "C" {
// Loads the first picture of a file, and lays transparent ones over white. `parent` is the parent of dialogs.
HIMAGE KBLLoadImage(HWND parent, const char* path, KblYield yield);
HIMAGE KBLLoadImageOffset(HWND parent, const char* path, int64_t offset, KblYield yield);
// Loads the first picture. JPEG files are reduced to a half, a quarter or an eighth if they are then still at least as
// large as the given size.
HIMAGE KblLoadImageAtLeast(const char* path, int width, int height, std::stop_token stop = {});
// Streams can contain BMP pictures or the suite's own format.
HIMAGE KBLLoadImageOleStream(HWND parent, IStream* stream, KblYield yield);
HIMAGE KBLLoadImageStreamCB(tagSTREAMCB* stream, KblYield yield);

// Keeps alpha, masks and file data in the image. flags: the RequestBits of codec.h. format: 0 = to be detected.
HIMAGE KblLoadImageFromFile(const char* path, int64_t offset, int format, uint32_t flags, HWND parent,
                            KblProgress progress, void* user, std::stop_token stop = {});
HIMAGE KblLoadImageFromStream(tagSTREAMCB* stream, int format, uint32_t flags, HWND parent, KblProgress progress,
                              void* user);
// Detects the format by the content, or if that isn't conclusive by the extension.
int KblGetFileFormat(const char* path, int64_t offset);

int KBLBreakLoad();               // cancels all running loads; 0 if KBLLockBreakLoad() prevents that
int KBLLockBreakLoad(int locked); // to be called before (1) and after (0) a nested load that must not be cancelled
}

#pragma GCC visibility pop

class ByteStream;
class OwnedImage;
class Transfer;
// These functions throw KxlError.
OwnedImage readImage(ByteStream& from, int format); // with pages, Exif data and all other file data
struct NamedFile {                                  // an open file
    int format = 0;                                 // the format of its extension
    bool isInside = false;                          // the picture is embedded in another file
    HWND parent = nullptr;                          // the parent of dialogs
};
// Load the first picture and lay it over white if it is transparent. JPEG files are loaded in the smallest size that
// isn't below atLeast. readForPreview() may use a thumbnail from the file.
OwnedImage readForPreview(ByteStream& from, const NamedFile& file, SIZE atLeast, const Transfer& transfer);
OwnedImage readAtLeast(ByteStream& from, const NamedFile& file, SIZE atLeast, const Transfer& transfer);
// Also loads the data that are selected by RequestBits. format: 0 = to be detected.
OwnedImage readWithTransparency(ByteStream& from, const NamedFile& file, int format, uint32_t bits,
                                const Transfer& transfer);
// For JPEG files only. readJpegPreview() may use a thumbnail from the file and loads only the pixels; readJpegAtLeast()
// also loads Exif and other file data.
OwnedImage readJpegPreview(ByteStream& from, SIZE atLeast, const Transfer& transfer);
OwnedImage readJpegAtLeast(ByteStream& from, SIZE atLeast, const Transfer& transfer);
// Loads the first picture of a file in any format, with its transparency. JPEG files are reduced like in
// readJpegAtLeast(), unless atLeast is 0 x 0.
OwnedImage readFirstPicture(ByteStream& from, SIZE atLeast);
