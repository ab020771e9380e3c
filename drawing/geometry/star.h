// Stars. A star is defined by one period of its rim, relative to the ellipse in its frame, which is repeated n times.
//
// Coordinates of a segment's nodes: x is the position along the ellipse in periods, y the distance from the centre,
// where 1 is the ellipse. The last node repeats the first one at x = 1.
#pragma once

#include "drawing/geometry/outline.h"

#pragma GCC visibility push(default)
extern "C" {

// The sharpness is the smallest distance of a node from the centre. SetStarSharpness() doesn't change the largest.
float GetStarSharpness(const tagFMEGAPLINE* segment);
void SetStarSharpness(tagFMEGAPLINE* segment, float sharpness);

// Resizes the frame so that the outermost nodes are on its ellipse. The star looks the same afterwards.
void NormalizeStar(POINT& p1, POINT& p2, POINT& p3, POINT& p4, tagFMEGAPLINE* segment);

// Returns null if the frame has no centre.
tagMEGAPPLINE* CreateMegaPPLineAsStar(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4,
                                      const tagFMEGAPLINE* segment, uint32_t n);

// Returns the first period in document coordinates, for editing. Also normalizes the frame and the segment.
tagMEGAPPLINE* Get1SegmentFromStar(POINT* p1, POINT* p2, POINT* p3, POINT* p4, tagFMEGAPLINE* segment, uint32_t n);
// Converts an edited period back into a relative segment. If its first or last node was moved around the centre, the
// frame is rotated accordingly and `turned` becomes 1.
tagFMEGAPLINE* CreateRelativeSegmentUsingModifiedAbsoluteOne(POINT* p1, POINT* p2, POINT* p3, POINT* p4,
                                                             const tagMEGAPLINE* edited, uint32_t n,
                                                             tagFMEGAPLINE* current, int& turned);

} // extern "C"
#pragma GCC visibility pop
