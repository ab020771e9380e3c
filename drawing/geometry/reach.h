// Limits coordinates in drawings to half a kilometre from the origin. Coordinates of damaged files or callers that
// exceed the limit are set to it. So sums of a few coordinates can't overflow, and other code needs no checks.
#pragma once

#include <algorithm>

#include "platform/base/types.h"

constexpr int32_t farthestPlace = 500'000'000;

constexpr int32_t withinReach(int32_t place) { return std::clamp(place, -farthestPlace, farthestPlace); }
constexpr POINT withinReach(POINT place) { return {withinReach(place.x), withinReach(place.y)}; }
constexpr RECT withinReach(const RECT& box) {
    return {withinReach(box.left), withinReach(box.top), withinReach(box.right), withinReach(box.bottom)};
}
