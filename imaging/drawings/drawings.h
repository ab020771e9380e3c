// Loads drawings. Metafiles are played by this library; other formats need the drawing library. The handles of drawings
// are 1 to 32767 and independent of image handles; 0 = none. All functions may be called on any thread.
#pragma once

#include "imaging/core/formats.h"
#include "platform/graphics/metafiles/metafile.h"

struct KvlFileInfo {
    int32_t format;
    char description[64];
    int32_t width, height; // in logical units for metafiles; 299 if unknown
    int32_t fileSize;
    int32_t headerValue; // a value from the header of the suite's own drawings
};

#pragma GCC visibility push(default)

extern "C" {
int KVLCountImportFormats();
int KVLCountExportFormats();
int KVLEnumerateImportFormats(int index, KblFormatRecord* out); // returns 0 after the last one
int KVLEnumerateExportFormats(int index, KblFormatRecord* out);
int KVLGetFormatName(int id, KblFormatRecord* out);

// These return 0 for files that aren't drawings. The first two examine the content of the file. The offset is ignored.
int KVLGetFormatFile(const char* path);
int KVLGetFormatFileOffset(const char* path, int64_t offset);
int KVLGetFormatFileNDA(const char* path);
int KVLGetFormatFileExt(const char* path);
int KVLGetInfoFile(const char* path, KvlFileInfo* info);
int KVLGetInfoFileOffset(const char* path, int64_t offset, KvlFileInfo* info);

int KVLLoadImage(const char* path, KblYield unused);
int KVLLoadImageOffset(const char* path, int64_t offset, KblYield unused);
// Draws a preview that fits into the box. The caller has to delete it with KBLDeleteImage().
HIMAGE KVLLoadImagePreviewOffset(const char* path, int64_t offset, int width, int height, KblYield unused);
int KVLDeleteImage(int drawing);
int KVLBreakLoad(intptr_t, intptr_t, intptr_t); // always returns 0, since loads are short

int KVLWidth(int drawing);
int KVLHeight(int drawing);
void KVLStretchDraw(HDC dc, int left, int top, int right, int bottom, int drawing);
int KVLGetMetafile(METAFILEPICT* out, int drawing); // the caller takes the ownership of the metafile
int KVLSaveImage(int drawing, const char* path, int format, int unused); // only for metafiles, as format 1010

int KVLCopyImageToClipboard(HWND owner, int drawing, int clipboardFormat, int empty); // CF_METAFILEPICT only
int KVLCreateImageFromClipboard(HWND owner);

// Open and close the drawing library. Calls are counted, and the number of remaining uses is returned.
int KVLInitLibraries();
void KVLFreeLibraries();

// Whether the %%Creator comment of an EPS file that has a preview contains `text`.
int KvlEpsTestCreator(const char* path, const char* text);
}

#pragma GCC visibility pop
