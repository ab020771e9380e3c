// The signs that a polymarker draws at its points.
#pragma once

#include "platform/geometry/outline.h"

struct MarkerSign {
    Outline outline;
    bool isArea = false; // filled in the marker's colour; otherwise drawn as thin lines
};
// `at` is the centre of the sign. For the types see MarkerType; type 0 has no sign.
MarkerSign markerSign(int type, double size, const RealPoint& at);
