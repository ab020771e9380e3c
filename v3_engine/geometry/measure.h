// The resolution of a document's coordinates, and the area that they cover, as its file stores them.
#pragma once

#include "platform/base/types.h"

struct CV3Measure {
    int32_t unitsPerInchX = 25400, unitsPerInchY = 25400; // never 0
    int32_t width = 4242640, height = 3000000;            // of the area around the page
    RECT page;                                            // its position in that area
};
static_assert(sizeof(CV3Measure) == 32);
