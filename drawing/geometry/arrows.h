// Arrowheads: small outlines in units of the pen width. The tip is at the origin, the line continues towards +x.
#pragma once

#include "drawing/geometry/outline.h"

constexpr int defaultArrowCount = 14;

#pragma GCC visibility push(default)

// Returns a new outline, and how much the line is shortened below it. For index -1 it stores the number of arrows in
// `index` and returns null.
tagFMEGAPPLINE* CreateDefaultArrows(int& index, float* inset);
// Makes an arrow from any outline: centred on the origin, the larger side 10 units long.
tagFMEGAPPLINE* CreateArrowFromMEGAPPLINE(const tagMEGAPPLINE* outline);

void ModifyArrow(tagFMEGAPPLINE* arrow, tagFRECT bounds); // scales it to fit into the rectangle
enum ArrowOperation : int { mirrorVertically, mirrorHorizontally, centerOnLine, centerOnTip };
void ModifyArrow(tagFMEGAPPLINE* arrow, ArrowOperation operation);

#pragma GCC visibility pop
