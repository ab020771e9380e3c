// When a pressed item of a list, a tree or a grid of thumbnails is dragged. The pointer has to go farther than for
// moving a window (SM_CXDRAG), since a click that slips mustn't move files.
#pragma once

#include <algorithm>
#include <cstdlib>

#include "platform/graphics/scale.h"
#include "platform/windows/window.h"

inline bool isItemDrag(POINT pressed, POINT now) {
    return std::max(std::abs(now.x - pressed.x), std::abs(now.y - pressed.y)) > px(10);
}
