// Draws outlines with the pen and the brush that are selected in a device context.
#pragma once

#include "drawing/geometry/outline.h"

#pragma GCC visibility push(default)

// Closed polylines are filled, open ones are drawn as lines. The outline is reordered: closed polylines come first.
void MegaPPLineToHDC(HDC dc, tagMEGAPPLINE* outline);
void FMegaPPLineToHDC(HDC dc, tagFMEGAPPLINE* outline);

enum class Lines { together, oneByOne }; // whether consecutive straight segments are sent in one call or one by one
// Creates a path in which curves aren't flattened. The outline mustn't contain quadratic curves.
void MegaPPLineToPath(HDC dc, const tagMEGAPPLINE* outline, Lines lines = Lines::together);
void FMegaPPLineToPath(HDC dc, const tagFMEGAPPLINE* outline, Lines lines = Lines::together);

// Moves the closed polylines to the front and returns both parts.
template <typename Set>
struct ClosedAndOpen {
    Set closed, open;
    explicit ClosedAndOpen(Set* outline);
};

#pragma GCC visibility pop
