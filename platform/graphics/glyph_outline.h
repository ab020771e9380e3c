// Converts glyphs to outlines.
#pragma once

#include "platform/geometry/outline.h"
#include "platform/graphics/fixed.h"
#include "platform/graphics/font_face.h"

// Closed contours, in pixels with y upwards.
Outline outlineOf(GlyphShape shape);

// Flattened, closed contours with y downwards, moved by an offset in pixels.
Contours flatContours(GlyphShape shape, double x, double y);
