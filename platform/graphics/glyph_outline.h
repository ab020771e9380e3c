// A letter's outline as straight lines and curves, and flattened for shapes.
#pragma once

#include <vector>

#include "platform/graphics/fixed.h"
#include "platform/graphics/font_face.h"
#include "platform/graphics/text.h"

// Pixels with y up; each contour starts with a Move and ends where it started.
std::vector<GlyphSegment> segmentsOf(GlyphShape shape);

// Closed contours with y down, moved by an offset in pixels.
Contours flatContours(GlyphShape shape, double x, double y);
