// Where rectangles go when they are aligned, made the same size or spread evenly. Flags are IVnxSelection's.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/base/types.h"

using Places = std::vector<RECT>; // each keeps its size unless told otherwise, and an axis without a flag its place

void alignPlaces(Places& places, uint32_t flags, const RECT& within);
void resizePlaces(Places& places, uint32_t flags); // around their centres
// From the first, which goes to the low edge, to the last, which goes to the high one. Two at least.
void distributePlaces(Places& places, uint32_t flags, const RECT& within);
// Their order along the edge or centre that the flags name, when they name just one; else as they are.
std::vector<size_t> orderOfPlaces(const Places& places, uint32_t flags);
