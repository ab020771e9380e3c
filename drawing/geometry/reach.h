// How far from the origin things in drawings may lie: half a kilometre. Sums and differences of their places fit into
// the numbers that hold them, so nobody who works with places has to look.
#pragma once

#include <algorithm>

#include "platform/base/types.h"

constexpr int32_t farthestPlace = 1 << 29;

constexpr int32_t withinReach(int32_t place) { return std::clamp(place, -farthestPlace, farthestPlace); }
constexpr POINT withinReach(POINT place) { return {withinReach(place.x), withinReach(place.y)}; }
constexpr RECT withinReach(const RECT& box) {
    return {withinReach(box.left), withinReach(box.top), withinReach(box.right), withinReach(box.bottom)};
}
