// A letter's outline, and flattened for shapes.
#pragma once

#include "platform/geometry/outline.h"
#include "platform/graphics/fixed.h"
#include "platform/graphics/font_face.h"

// Closed contours in pixels with y up.
Outline outlineOf(GlyphShape shape);

// Closed contours with y down, moved by an offset in pixels.
Contours flatContours(GlyphShape shape, double x, double y);
