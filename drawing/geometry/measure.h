// Lengths and places along outlines, longer and shorter ends, reversed direction.
#pragma once

#include "drawing/geometry/outline.h"

#pragma GCC visibility push(default)
extern "C" {

// These two look at the first polyline only.
int mpplLength(const tagMEGAPPLINE* outline);
// Places and directions (radians, from +x towards -y) at the given distances; outside the line they go straight on.
// Angles come only together with points.
void mpplGeneratePointsOnMPPL(const tagMEGAPPLINE* outline, const int* distances, POINT* points, float* angles,
                              int count);

// 1 when the point lies on a segment. Each result may be null: the polyline, where in it the segment starts, and the
// segment's point next to the given one. They are -1 without a hit.
int mpplIsPointOnMPPL(const tagMEGAPPLINE* outline, const POINT* point, int tolerance, int* line, int* start,
                      POINT* foot);

// A copy whose open polylines (all for index -1) are longer or, where their ends are straight, shorter.
tagMEGAPPLINE* mpplExtend(const tagMEGAPPLINE* outline, int index, int atStart, int atEnd);

} // extern "C"

// Evenly spread over the first polyline, from its start to its end.
void GeneratePointsOnFMPPL(const tagFMEGAPPLINE* outline, uint32_t count, POINT* points, float* angles);

void ReverseMegaPPLine(tagMEGAPPLINE* outline);

// Drops straight vertices that repeat the point before them; 1 when there were any.
int RemoveRepeatedLinePoints(tagMEGAPLINE* line);

#pragma GCC visibility pop
