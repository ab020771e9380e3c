// New positions for rectangles that are aligned, resized or distributed. The flags are those of IVnxSelection.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/base/types.h"

// Only resizePlaces() changes sizes; the position on an axis without a flag doesn't change.
using Places = std::vector<RECT>;

void alignPlaces(Places& places, uint32_t flags, const RECT& within);
void resizePlaces(Places& places, uint32_t flags); // keeps the centres
// Distributes at least two rectangles from the low edge of `within` (the first one) to its high edge (the last one).
void distributePlaces(Places& places, uint32_t flags, const RECT& within);
// Returns the indices sorted along the edge or centre that the flags select. The order is unchanged if they select none
// or several.
std::vector<size_t> orderOfPlaces(const Places& places, uint32_t flags);
