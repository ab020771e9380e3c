// Moving and sizing a top-level by its frame, where no window manager does it.
#pragma once

#include "platform/windows/window_object.h"

MINMAXINFO sizeLimits(Window& window);
// The rectangle of a frame whose edge or corner was dragged, within the limits. The opposite side stays.
RECT draggedFrame(const RECT& start, int hitTest, int dx, int dy, const MINMAXINFO& limits);
