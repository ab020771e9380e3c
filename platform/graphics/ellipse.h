// Rectangles, rounded rectangles and ellipses.
#pragma once

#include "platform/graphics/sink.h"

// The outline through the centres of the outermost pixels.
Contour contourOf(const RoundBox& box);
