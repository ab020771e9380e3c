// Saves modified pictures to the files that they were loaded from.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

enum class Film { stays, goes };
// Like KblSaveImageWithExif(), but keeps the quantisation of a JPEG file, so that unmodified parts lose almost nothing,
// and a film that is appended to the picture, if KblFilmFits().
extern "C" int KblSaveImageAgain(const char* path, HIMAGE image, const tagKxlFormatInfo* info, Film film = Film::stays);
extern "C" int KblHasFilm(const char* path); // whether a film is appended to a JPEG file
// Whether the image has the size of the picture in the file, apart from quarter turns. Otherwise the film could still
// show what was cut away.
extern "C" int KblFilmFits(const char* path, HIMAGE image);
// Updates the texts, notes and camera data of an image from its file, which may have changed since the image was
// loaded. Orientation, size, resolution, thumbnail and colour profile of the image don't change.
extern "C" int KblTakeFileData(const char* path, HIMAGE image);

#pragma GCC visibility pop
