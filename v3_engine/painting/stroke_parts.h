// Dashes and line ends of old drawings, which follow the pen's width in their own ways.
#pragma once

#include <span>
#include <vector>

#include "platform/geometry/real_box.h"
#include "v3_engine/document/attributes.h"

struct V3StrokeParts {
    std::vector<std::vector<POINT>> lines; // drawn solidly, as wide as the pen
    std::vector<std::vector<POINT>> areas; // filled with the pen's colour
};

// Line ends stand on open paths only. The pixel is in document units: no dash is shorter than some of them. Outside of
// the visible box, which is to be larger by the pen's reach, dashes may be missing.
V3StrokeParts strokeParts(std::span<const POINT> path, const CV3Pen& pen, double pixel,
                          const RealBox& visible = RealBox::everything());
