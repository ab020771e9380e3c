// Moves and resizes a top-level window by its frame if there is no window manager to do it.
#pragma once

#include "platform/windows/window_object.h"

MINMAXINFO sizeLimits(Window& window);
// The new rectangle after an edge or corner was dragged, within the given limits. The opposite side stays in place.
RECT draggedFrame(const RECT& start, int hitTest, int dx, int dy, const MINMAXINFO& limits);
