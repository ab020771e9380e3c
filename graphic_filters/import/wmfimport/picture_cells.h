// Converts pictures of a metafile to cells: black and white ones with one bit, others with their colours.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/graphics/metafiles/outline_recorder.h"

bool isSeeThrough(const DrawnPicture& picture);
// Sets no corners. With one bit, 0 is white.
Cells cellsOf(const PixelMemory& pixels, bool withAlpha);
