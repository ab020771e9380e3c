// Arrowheads: small outlines in units of the pen width, with the tip at the origin and the line towards +x.
#pragma once

#include "drawing/geometry/outline.h"

constexpr int defaultArrowCount = 14;

#pragma GCC visibility push(default)

// A new outline, and how far the line is cut back under it. For index -1 the index becomes their number, and null.
tagFMEGAPPLINE* CreateDefaultArrows(int& index, float* inset);
// Any outline as an arrow: around the origin, its larger side 10 long.
tagFMEGAPPLINE* CreateArrowFromMEGAPPLINE(const tagMEGAPPLINE* outline);

void ModifyArrow(tagFMEGAPPLINE* arrow, tagFRECT bounds); // fits it into the rectangle
enum ArrowOperation : int { mirrorVertically, mirrorHorizontally, centerOnLine, centerOnTip };
void ModifyArrow(tagFMEGAPPLINE* arrow, ArrowOperation operation);

#pragma GCC visibility pop
