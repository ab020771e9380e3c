// Saves modified pictures to the files that they were loaded from.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

// Like KblSaveImageWithExif(), but keeps the quantisation of a JPEG file, so that unmodified parts lose almost nothing,
// and a film that is appended to the picture.
extern "C" int KblSaveImageAgain(const char* path, HIMAGE image, const tagKxlFormatInfo* info);
// Updates the texts, notes and camera data of an image from its file, which may have changed since the image was
// loaded. Orientation, size, resolution, thumbnail and colour profile of the image don't change.
extern "C" int KblTakeFileData(const char* path, HIMAGE image);

#pragma GCC visibility pop
