#include "platform/windows/item_drag.h"

#include <algorithm>
#include <cstdlib>

#include "platform/graphics/scale.h"
#include "platform/windows/input_queue.h"

// Compares the times of the events, not of their handling: the program may have been busy in between. There is no timer
// for the same reason.
bool isItemDrag(POINT pressed, POINT now) {
    constexpr uint32_t longestClick = 300; // milliseconds
    return GetMessageTime() - InputQueue::instance().pressTime() > longestClick &&
           std::max(std::abs(now.x - pressed.x), std::abs(now.y - pressed.y)) > px(10);
}
