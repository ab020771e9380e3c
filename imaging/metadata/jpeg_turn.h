// Photographs turned and mirrored without loss: their coefficients change places, no pixel is decoded.
#pragma once

#include "imaging/codecs/announced_pictures.h"
#include "imaging/core/byte_stream.h"
#include "imaging/metadata/turned_image.h"

// What the Exif data say of the new picture: only its size, without the thumbnail, which is wrong now; or that it
// stands upright, with a new thumbnail in place of the old one.
enum class TurnedExif { sizeOnly, upright };

// Blocks at the border that the picture fills only in part can't move to the other side.
enum class TurnLoss { nothing, edges, all }; // all: the picture is smaller than a block, so it would stay as it is
TurnLoss turnLoss(ByteStream& jpeg, Turn turn);

// Edges that can't move are cut off. All that came in front of the picture is kept; turned_jpeg.h keeps the rest.
void jpegLosslessTransformStream(ByteStream& from, ByteStream& to, Turn turn, TurnedExif exif, Behind behind);
// The same coefficients with nothing else that came in the file.
void jpegLosslessCopyStream(ByteStream& from, ByteStream& to);
