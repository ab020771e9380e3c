#include "platform/windows/item_drag.h"

#include <algorithm>
#include <cstdlib>

#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/input_queue.h"

namespace {
// Compares the times of the events, not of their handling: the program may have been busy in between. There is no timer
// for the same reason.
bool isHeld() {
    constexpr uint32_t longestClick = 300; // milliseconds
    return GetMessageTime() - InputQueue::instance().pressTime() > longestClick;
}
} // namespace

bool isItemDrag(POINT pressed, POINT now) {
    return isHeld() && std::max(std::abs(now.x - pressed.x), std::abs(now.y - pressed.y)) > px(10);
}

bool isNearPress(POINT now) { return distance(InputQueue::instance().pressedAt(), now) <= px(24); }

bool isOpeningClick(POINT released) { return !isHeld() && isNearPress(released); }
