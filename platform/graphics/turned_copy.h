// Draws turned and slanted pictures.
#pragma once

#include "platform/geometry/matrix.h"
#include "platform/graphics/copy.h"
#include "platform/graphics/metafiles/recorder.h"

// The source must have 32 bits per pixel, premultiplied if the copy blends.
bool drawTurned(HDC dc, const RecordedCopy& copy);
bool isOpaque(const PixelMemory& pixels); // of 32 bits

// A transformed picture in whole device pixels within a box. Large ones have coarser pixels to limit the memory.
struct TurnedLayer {
    Pixels pixels; // premultiplied
    RECT place;
};
// The matrix maps the unit square, which the picture fills, to the device.
std::optional<TurnedLayer> layTurned(const BlockCopy& source, const Matrix& to, const RECT& visible, size_t mostPixels);
