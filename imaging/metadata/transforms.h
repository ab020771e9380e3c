// Rotates and mirrors pictures in files and in memory. code: 0 nothing, 1 top to bottom, 2 left to right, 3 right by 90
// degrees, 4 by 180, 5 left by 90, 6 and 7 mirrored at a diagonal.
#pragma once

#include <stop_token>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

extern "C" {
// Target and source may be the same file, which is replaced only when the new one is complete. JPEG files are rotated
// without loss. If that would cut off pixels at an edge, requireExact decodes and saves them instead. Returns 0 without
// a change for files that would lose pages, layers, alpha or colour depth.
int KblTransformBitmap(const char* source, const char* target, int code, int requireExact);
// Turns JPEG and TIFF files upright, according to their orientation.
int KblTransformByFlag(const char* source, const char* target);
// Rotates a file relative to how it is displayed: combines its orientation and `code` in one step. Of TIFF files that
// hold more than images, such as scans in 16 bits, only the orientation changes.
int KblTransformShown(const char* path, int code, int requireExact);
// Mirrors the image itself, or with `copy` returns a new one. Rotations always return a new one.
HIMAGE KblTransformHIMAGE(HIMAGE image, int code, int copy);
// Returns the code that turns a picture with this Exif orientation upright; 0 for none.
int KblTransformOfOrientation(int orientation);
// Like KblLoadImageWithExif(), but returns an upright picture, whose orientation is reset for saving.
HIMAGE KblLoadUprightImage(HWND parent, const char* path, std::stop_token stop = {});
int KxlJpegLossless(const char* source, const char* target, int code);
}

#pragma GCC visibility pop
