// Pictures on devices: turned, mirrored, leaning, as their corners say.
#pragma once

#include "drawing/painting/draw_context.h"
#include "drawing/painting/styled_outline.h"

// The corners in pixels; nothing needs to appear outside of what is visible.
void PaintPicture(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4],
                  const RECT& visible);
