// The small signs that a polymarker sets at its points.
#pragma once

#include "platform/geometry/outline.h"

struct MarkerSign {
    Outline outline;
    bool isArea = false; // filled in the marker's colour; else thin lines
};
// The point is the sign's middle. Types as in MarkerType; 0 has none.
MarkerSign markerSign(int type, double size, const RealPoint& at);
