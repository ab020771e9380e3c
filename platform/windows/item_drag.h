// When a pressed item of a list, a tree or a grid of thumbnails is dragged. The pointer has to go farther than for
// moving a window (SM_CXDRAG), and the button has to be held for a moment, since a click that slips mustn't move files.
#pragma once

#include "platform/windows/window.h"

#pragma GCC visibility push(default)

// To be called while a mouse move is handled. `pressed` and `now` are in the same coordinates.
bool isItemDrag(POINT pressed, POINT now);

#pragma GCC visibility pop
