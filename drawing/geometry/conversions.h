// Converts outlines between their representations: integers and floats, plain points, and flattened polygons.
#pragma once

#include <functional>

#include "drawing/geometry/path.h"
#include "drawing/geometry/polygons.h"
#include "platform/geometry/outline.h"

#pragma GCC visibility push(default)

// Copies omit polylines with less than 2 points. Null returns null.
tagMEGAPPLINE* CopyMegaPPLine(const tagMEGAPPLINE* outline);
tagFMEGAPPLINE* DuplicateFMEGAPPLINE(const tagFMEGAPPLINE* outline);
tagFMEGAPPLINE* MegaPPLineToFMegaPPLine(const tagMEGAPPLINE* outline);
tagMEGAPPLINE* FMegaPPLineToMegaPPLine(const tagFMEGAPPLINE* outline);

// Connects the points by straight segments. A polyline is closed if its first and last point are equal.
tagFMEGAPPLINE* CreateFMegaPPLineFromPoints(const POINT* points, int count);
tagFMEGAPPLINE* CreateFMegaPPLineFromFPoints(const tagFPOINT* points, int count);
tagFMEGAPPLINE* CreateFMegaPPLineFromPolyPoints(const POINT* points, const int* counts, int lines);
tagFMEGAPPLINE* CreateFMegaPPLineFromPolyFPoints(const tagFPOINT* points, const int* counts, int lines);

// Converts an Outline into paths; `place` converts each point. Contours without lines and curves are omitted.
enum class EmptyLines { Kept, Dropped }; // handling of lines whose end is their start
std::vector<Path> pathsOf(const Outline& outline, const std::function<POINT(const RealPoint&)>& place,
                          EmptyLines emptyLines);

int CountMegaPPLinePoints(const tagMEGAPPLINE* outline);

// One polygon for each polyline. Null returns an empty set.
POLYGON MEGAPLINEToPOLYGON(const tagMEGAPLINE* line);
MSPPOLY MegaPPLineToMSPPOLY(const tagMEGAPPLINE* outline);
MSPPOLY FMegaPPLineToMSPPOLY(const tagFMEGAPPLINE* outline);
FPPOLY FMegaPPLineToFPPOLY(const tagFMEGAPPLINE* outline);
// The same for devices with integer coordinates: uses only as many points as are visible. A quadratic curve ends its
// polyline.
FPPOLY FlattenForMetafile(const tagFMEGAPPLINE& outline, float error = 0.5f);
// Rounds the coordinates. Omits points equal to their predecessor, and polygons without points.
MSPPOLY FloatPolysToMSPPOLY(const FPPOLY& polygons);

// Returns 1 if both have the same polylines and flags, and all coordinates differ by less than the tolerance.
int ComparePPLines(const tagMEGAPPLINE* a, const tagMEGAPPLINE* b, int tolerance);
int ComparePPLines(const tagFMEGAPPLINE* a, const tagFMEGAPPLINE* b, float tolerance);

#pragma GCC visibility pop
