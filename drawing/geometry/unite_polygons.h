// Unites overlapping polygons, for devices that would show holes where these overlap.
#pragma once

#include "drawing/geometry/polygons.h"

#pragma GCC visibility push(default)

// Returns the area that the polygons cover by the winding rule, as polygons that look the same by either rule. Polygons
// with so many crossings that it would take too long are returned unchanged.
MSPPOLY UniteByWinding(MSPPOLY polygons);

#pragma GCC visibility pop
