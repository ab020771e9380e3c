// Rotates and mirrors JPEG pictures without loss, by rearranging their DCT coefficients.
#pragma once

#include "imaging/codecs/announced_pictures.h"
#include "imaging/core/byte_stream.h"
#include "imaging/metadata/turned_image.h"

// How to update the Exif data. sizeOnly: sets the new size and removes the thumbnail; upright: resets the orientation
// and creates a new thumbnail.
enum class TurnedExif { sizeOnly, upright };

// Blocks at the right and bottom edge that the picture doesn't fill can't be moved to the opposite edge.
enum class TurnLoss { nothing, edges, all }; // all: the picture is smaller than a block and wouldn't change
TurnLoss turnLoss(ByteStream& jpeg, Turn turn);

// Cuts off edges that can't be moved. Keeps all segments before the picture. To keep data behind it as well, use
// turned_jpeg.h.
void jpegLosslessTransformStream(ByteStream& from, ByteStream& to, Turn turn, TurnedExif exif, Behind behind);
// Copies the coefficients without any other data of the file.
void jpegLosslessCopyStream(ByteStream& from, ByteStream& to);
