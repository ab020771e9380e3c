// Changed pictures back into the files that they came from.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

// As KblSaveImageWithExif(). A JPEG file is written as finely as it was, so that what hasn't changed loses almost
// nothing, and a film behind its picture stays.
extern "C" int KblSaveImageAgain(const char* path, HIMAGE image, const tagKxlFormatInfo* info);
// Texts, notes and camera data as they stand in the file by now, for a picture that was read from it earlier and is to
// take its place. Orientation, size, resolution, thumbnail and colour profile stay the picture's own.
extern "C" int KblTakeFileData(const char* path, HIMAGE image);

#pragma GCC visibility pop
