// Drawings: metafiles are played here, all others open through the drawing library while it is there. A drawing has a
// handle from 1 to 32767, which is no image's; 0 is none. Any thread may call.
#pragma once

#include "imaging/core/formats.h"
#include "platform/graphics/metafiles/metafile.h"

struct KvlFileInfo {
    int32_t format;
    char description[64];
    int32_t width, height; // logical units of a metafile, 299 when unknown
    int32_t fileSize;
    int32_t headerValue; // that a drawing of the suite keeps in its header
};

#pragma GCC visibility push(default)

extern "C" {
int KVLCountImportFormats();
int KVLCountExportFormats();
int KVLEnumerateImportFormats(int index, KblFormatRecord* out); // 1, or 0 behind the last
int KVLEnumerateExportFormats(int index, KblFormatRecord* out);
int KVLGetFormatName(int id, KblFormatRecord* out);

// 0 for files that are no drawings. The first two look into the file; offsets are not looked at.
int KVLGetFormatFile(const char* path);
int KVLGetFormatFileOffset(const char* path, int64_t offset);
int KVLGetFormatFileNDA(const char* path);
int KVLGetFormatFileExt(const char* path);
int KVLGetInfoFile(const char* path, KvlFileInfo* info);
int KVLGetInfoFileOffset(const char* path, int64_t offset, KvlFileInfo* info);

int KVLLoadImage(const char* path, KblYield unused);
int KVLLoadImageOffset(const char* path, int64_t offset, KblYield unused);
// A picture of the drawing that fits the box, an image for KBLDeleteImage.
HIMAGE KVLLoadImagePreviewOffset(const char* path, int64_t offset, int width, int height, KblYield unused);
int KVLDeleteImage(int drawing);
int KVLBreakLoad(intptr_t, intptr_t, intptr_t); // always 0: loads are short

int KVLWidth(int drawing);
int KVLHeight(int drawing);
void KVLStretchDraw(HDC dc, int left, int top, int right, int bottom, int drawing);
int KVLGetMetafile(METAFILEPICT* out, int drawing);                      // the metafile is the caller's
int KVLSaveImage(int drawing, const char* path, int format, int unused); // metafiles as format 1010 only

int KVLCopyImageToClipboard(HWND owner, int drawing, int clipboardFormat, int empty); // CF_METAFILEPICT only
int KVLCreateImageFromClipboard(HWND owner);

// The drawing library stays open until it was freed as often as it was asked for. They give the number of uses.
int KVLInitLibraries();
void KVLFreeLibraries();

int KvlEpsTestCreator(const char* path, const char* text); // does the program that wrote an EPS file name itself so?
}

#pragma GCC visibility pop
