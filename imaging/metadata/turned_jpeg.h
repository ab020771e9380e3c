// Rotates a JPEG photograph together with the data behind it: further pictures, for example a gain map, and a film.
#pragma once

#include "imaging/metadata/jpeg_turn.h"

// Lossless, but may cut off edges.
void turnJpeg(ByteStream& from, ByteStream& to, Turn turn, TurnedExif exif);
// For a photograph that was decoded and rotated already. It is saved with the quantisation of the original file.
void writeTurnedJpeg(ByteStream& from, ByteStream& to, HIMAGE photograph, Turn turn);
