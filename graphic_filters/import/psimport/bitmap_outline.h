// Converts bitmap glyphs to outlines, which remain sharp at any size.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

// The outline of the ones in a mask. The mask is scaled to the unit square, with its first row at 0. Holes have the
// opposite direction.
Outline outlineOfBits(const Cells& mask);
