// Stars: one period of the rim, given relative to the ellipse in the star's frame, laid n times around it.
//
// A segment's node has x = how far along the ellipse it lies, in periods, and y = how far from the centre, 1 being the
// ellipse. The last node repeats the first at x = 1.
#pragma once

#include "drawing/geometry/outline.h"

#pragma GCC visibility push(default)
extern "C" {

// The star's sharpness is its smallest distance from the centre. Setting it keeps the largest.
float GetStarSharpness(const tagFMEGAPLINE* segment);
void SetStarSharpness(tagFMEGAPLINE* segment, float sharpness);

// Sizes the frame so that the outermost nodes lie on its ellipse; the star stays as it looks.
void NormalizeStar(POINT& p1, POINT& p2, POINT& p3, POINT& p4, tagFMEGAPLINE* segment);

// Null for a frame without a centre.
tagMEGAPPLINE* CreateMegaPPLineAsStar(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4,
                                      const tagFMEGAPLINE* segment, uint32_t n);

// The first period in place, for editing. Normalizes frame and segment.
tagMEGAPPLINE* Get1SegmentFromStar(POINT* p1, POINT* p2, POINT* p3, POINT* p4, tagFMEGAPLINE* segment, uint32_t n);
// The relative segment for an edited period. When its first or last node went round the centre, the frame turns with
// it and turned becomes 1.
tagFMEGAPLINE* CreateRelativeSegmentUsingModifiedAbsoluteOne(POINT* p1, POINT* p2, POINT* p3, POINT* p4,
                                                             const tagMEGAPLINE* edited, uint32_t n,
                                                             tagFMEGAPLINE* current, int& turned);

} // extern "C"
#pragma GCC visibility pop
