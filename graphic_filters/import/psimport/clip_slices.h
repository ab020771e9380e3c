// Some programs write a clip as rectangles, one for each row of their own units. Interpreters show every pixel that one
// touches; as outlines the rows are flat or stand apart, and hardly anything would be seen.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

Outline joinSlices(Outline path); // any other path stays as it is
