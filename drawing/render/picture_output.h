// Pictures on devices: turned, mirrored, leaning, as their corners say.
#pragma once

#include "drawing/document/draw_context.h"
#include "drawing/render/styled_outline.h"

// The corners in pixels; nothing needs to appear outside of what is visible.
void PaintPicture(const PaintDevice& device, const DrawnPicture& picture, const tagFPOINT (&corners)[4],
                  const RECT& visible);
