// Some programs write a clip as rectangles, one for each row of their own pixels. PostScript interpreters show every
// pixel that a rectangle touches; but as outlines, the rows are flat or have gaps, and would hide nearly everything. So
// rows that follow each other are joined.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

Outline joinSlices(Outline path); // returns any other path unchanged
