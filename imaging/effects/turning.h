// Rotates pictures clockwise and keeps their depth and colours.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/pixels.h"

// Lossless. quarters may be negative.
Pixels turnedByQuarters(const PixelMemory& source, int quarters, KblYield progress = nullptr);

// For any angle except multiples of 90 degrees; the result is larger. background: a palette index, or the value of
// every byte.
Pixels turnedByDegrees(const PixelMemory& source, int degrees, int background, KblYield progress = nullptr);
