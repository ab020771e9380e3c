// Pictures turned and mirrored, in files and in memory. The codes: 0 nothing, 1 top to bottom, 2 left to right, 3 right
// by 90 degrees, 4 by 180, 5 left by 90, 6 and 7 mirrored across a diagonal.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

extern "C" {
// Target and source may be the same file. It changes only when the new one is complete. JPEG files are turned without
// loss; where this would cut off a few pixels at an edge, requireExact has them decoded and written again.
// A file that would lose pages, layers, alpha or depth of colour isn't turned: 0.
int KblTransformBitmap(const char* source, const char* target, int code, int requireExact);
int KblTransformByFlag(const char* source, const char* target); // upright, as the camera was held; JPEG and TIFF
// Turns the file as a user sees it who is shown pictures upright: from how the camera was held, in one step.
int KblTransformShown(const char* path, int code, int requireExact);
// The image itself mirrored, or with copy a new one. Other turns always give a new one.
HIMAGE KblTransformHIMAGE(HIMAGE image, int code, int copy);
int KblTransformOfOrientation(int orientation); // what brings a picture upright that has this tag; 0 for none
// As KblLoadImageWithExif(), turned as the camera was held. What is saved then is upright, and says so.
HIMAGE KblLoadUprightImage(HWND parent, const char* path);
int KxlJpegLossless(const char* source, const char* target, int code);
}

#pragma GCC visibility pop
