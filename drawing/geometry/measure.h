// Lengths of outlines, positions on them, extended ends and reversed direction.
#pragma once

#include "drawing/geometry/outline.h"

#pragma GCC visibility push(default)
extern "C" {

// This function and the next one use only the first polyline.
int mpplLength(const tagMEGAPPLINE* outline);
// Returns points and directions (radians, from +x towards -y) at the given distances. Beyond its ends the line is
// continued straight. `angles` are only written if `points` isn't null.
void mpplGeneratePointsOnMPPL(const tagMEGAPPLINE* outline, const int* distances, POINT* points, float* angles,
                              int count);

// Returns 1 if the point is on a segment. The results may be null: index of the polyline, index of the segment's first
// point, and the nearest point on the segment. Without a hit they are -1.
int mpplIsPointOnMPPL(const tagMEGAPPLINE* outline, const POINT* point, int tolerance, int* line, int* start,
                      POINT* foot);

// Returns a copy with longer or, at straight ends only, shorter open polylines. Index -1 changes all of them.
tagMEGAPPLINE* mpplExtend(const tagMEGAPPLINE* outline, int index, int atStart, int atEnd);

} // extern "C"

// Returns points at equal distances along the first polyline, from its start to its end.
void GeneratePointsOnFMPPL(const tagFMEGAPPLINE* outline, uint32_t count, POINT* points, float* angles);

void ReverseMegaPPLine(tagMEGAPPLINE* outline);

// Removes straight vertices that are equal to their predecessor. Returns 1 if there were any.
int RemoveRepeatedLinePoints(tagMEGAPLINE* line);

#pragma GCC visibility pop
