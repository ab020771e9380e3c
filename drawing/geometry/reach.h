// How far from the origin things in drawings may lie: half a kilometre. What damaged files and careless callers put
// further away comes to lie there. So sums of a few places fit into their type, and nobody who works with them has to
// look.
#pragma once

#include <algorithm>

#include "platform/base/types.h"

constexpr int32_t farthestPlace = 500'000'000;

constexpr int32_t withinReach(int32_t place) { return std::clamp(place, -farthestPlace, farthestPlace); }
constexpr POINT withinReach(POINT place) { return {withinReach(place.x), withinReach(place.y)}; }
constexpr RECT withinReach(const RECT& box) {
    return {withinReach(box.left), withinReach(box.top), withinReach(box.right), withinReach(box.bottom)};
}
