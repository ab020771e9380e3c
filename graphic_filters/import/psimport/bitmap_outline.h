// The edges of a picture of one bit: glyphs that were given as dots stay sharp at any size.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

// The ones of a mask; the whole mask fills 0 to 1 in both directions, its first row at 0. Holes run the other way.
Outline outlineOfBits(const Cells& mask);
