// Draws pictures that are rotated, mirrored or skewed, as given by their corners.
#pragma once

#include "drawing/painting/draw_context.h"
#include "drawing/painting/styled_outline.h"

// The corners are in pixels. Areas outside of `visible` may be omitted.
void PaintPicture(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4],
                  const RECT& visible);
