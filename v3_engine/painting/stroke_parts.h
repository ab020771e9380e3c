// Computes dashes and line ends of old drawings, whose sizes depend on the width of the pen.
#pragma once

#include <span>
#include <vector>

#include "platform/geometry/real_box.h"
#include "v3_engine/document/attributes.h"

struct V3StrokeParts {
    std::vector<std::vector<POINT>> lines; // to be drawn with a solid pen
    std::vector<std::vector<POINT>> areas; // to be filled with the colour of the pen
};

// Only open paths have line ends. `pixel` is the size of a pixel in document units, for the shortest dashes. Outside of
// `visible` dashes may be left out; so it must include the width of the pen.
V3StrokeParts strokeParts(std::span<const POINT> path, const CV3Pen& pen, double pixel,
                          const RealBox& visible = RealBox::everything());
