// When a pressed item of a list, a tree or a grid of thumbnails is dragged. The pointer has to go farther than for
// moving a window (SM_CXDRAG), and the button has to be held for a moment, since a click that slips mustn't move files.
#pragma once

#include "platform/windows/window.h"

#pragma GCC visibility push(default)

// To be called while a mouse move is handled. `pressed` and `now` are in the same coordinates.
bool isItemDrag(POINT pressed, POINT now);

// Whether the pointer has only slipped since a button was pressed. `now` is on the screen.
bool isNearPress(POINT now);

// For menus and lists that open when the button is pressed: whether it is released so soon and so near that the user
// has only clicked, though the pointer may have slipped onto an item. `released` is on the screen.
bool isOpeningClick(POINT released);

#pragma GCC visibility pop
