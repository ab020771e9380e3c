// Pictures whose corners lie anywhere: turned and slanted ones.
#pragma once

#include "platform/geometry/matrix.h"
#include "platform/graphics/copy.h"
#include "platform/graphics/metafiles/recorder.h"

// The source has 32 bits, and its colours are multiplied by their alpha when it blends.
bool drawTurned(HDC dc, const RecordedCopy& copy);
bool isOpaque(const PixelMemory& pixels); // of 32 bits

// As it lies on whole pixels within the box. Large ones are made of coarser pixels, so that memory stays small.
struct TurnedLayer {
    Pixels pixels; // colours multiplied by their alpha
    RECT place;
};
// The matrix leads from a square of 1 by 1, which the picture fills, onto the device.
std::optional<TurnedLayer> layTurned(const BlockCopy& source, const Matrix& to, const RECT& visible, size_t mostPixels);
