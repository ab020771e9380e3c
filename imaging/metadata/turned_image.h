// Rotates and mirrors images in memory, including all data that belong to them.
#pragma once

#include "platform/base/types.h"

enum class Turn { none, flipVertically, flipHorizontally, right, half, left, transpose, transverse };
constexpr bool isQuarter(Turn turn) { return turn == Turn::right || turn == Turn::left || turn >= Turn::transpose; }

// Also turns masks, pages and frames. Quarter turns replace the pixels, so callers must not keep addresses of them.
void turnImage(HIMAGE image, Turn turn);
void standUpright(HIMAGE image); // turns each page according to its own orientation

class CImageExifData;
// Returns the turn that makes the picture upright; none if exif is null.
Turn turnOfOrientation(const CImageExifData* exif);
