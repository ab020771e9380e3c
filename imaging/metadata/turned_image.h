// Images in memory turned by quarters and mirrored, with all that belongs to them.
#pragma once

#include "platform/base/types.h"

enum class Turn { none, flipVertically, flipHorizontally, right, half, left, transpose, transverse };
constexpr bool isQuarter(Turn turn) { return turn == Turn::right || turn == Turn::left || turn >= Turn::transpose; }

// With its masks, pages and frames. Quarter turns give it other pixels, so nobody may have their address.
void turnImage(HIMAGE image, Turn turn);
void standUpright(HIMAGE image); // each page as its own camera was held

class CImageExifData;
Turn turnOfOrientation(const CImageExifData* exif); // what brings the picture upright; null for none
