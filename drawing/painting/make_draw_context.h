// Creates the contexts in which drawing objects paint.
#pragma once

#include "drawing/painting/draw_context.h"
#include "drawing/painting/styled_outline.h"

// `device` must have no colour transform, as the context has its own. The clip is in pixels and may be null. Lines are
// at least `thinnest` pixels wide.
Holder<IVnxDrawContext> makeDrawContext(const PaintDevice& device, const RECT* clip, int thinnest);
