// Makes the contexts that drawing objects paint with.
#pragma once

#include "drawing/painting/draw_context.h"
#include "drawing/painting/styled_outline.h"

// The device comes without colours, since the context has its own. The clip is in pixels and may be null. No line is
// thinner than so many pixels.
Holder<IVnxDrawContext> makeDrawContext(const PaintDevice& device, const RECT* clip, int thinnest);
