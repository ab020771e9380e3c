// Polygons that may lie over each other, for devices that would leave holes there.
#pragma once

#include "drawing/geometry/polygons.h"

#pragma GCC visibility push(default)

// The area that they cover by the winding rule, as polygons for which the rule makes no difference. Wild scribbles that
// would take long stay as they are.
MSPPOLY UniteByWinding(MSPPOLY polygons);

#pragma GCC visibility pop
