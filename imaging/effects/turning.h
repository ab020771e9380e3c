// Pictures turned clockwise in their own depth and colours.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/pixels.h"

// Each pixel finds its place; quarters may be negative.
Pixels turnedByQuarters(const PixelMemory& source, int quarters, KblYield progress = nullptr);

// By any whole number of degrees but multiples of 90, on a larger canvas. The background is a palette index, or the
// value of every byte.
Pixels turnedByDegrees(const PixelMemory& source, int degrees, int background, KblYield progress = nullptr);
