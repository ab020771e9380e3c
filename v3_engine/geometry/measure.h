// The size of a document's world, as its file keeps it.
#pragma once

#include "platform/base/types.h"

struct CV3Measure {
    int32_t unitsPerInchX = 25400, unitsPerInchY = 25400; // never 0
    int32_t width = 4242640, height = 3000000;            // of the area around the page
    RECT page;                                            // within that area
};
static_assert(sizeof(CV3Measure) == 32);
