// A photograph turned with all that stands behind it in its file: further pictures, such as a map of its lights, and a
// film.
#pragma once

#include "imaging/metadata/jpeg_turn.h"

// Without loss, which may cut off its edges.
void turnJpeg(ByteStream& from, ByteStream& to, Turn turn, TurnedExif exif);
// The photograph was decoded and turned so already; it is written as finely as it was.
void writeTurnedJpeg(ByteStream& from, ByteStream& to, HIMAGE photograph, Turn turn);
