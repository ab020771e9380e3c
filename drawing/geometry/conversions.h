// From one form of an outline to another: copies, whole units and floats, plain points, flattened polygons.
#pragma once

#include <functional>

#include "drawing/geometry/path.h"
#include "drawing/geometry/polygons.h"
#include "platform/geometry/outline.h"

#pragma GCC visibility push(default)

// Copies leave out polylines of fewer than 2 points. Null gives null.
tagMEGAPPLINE* CopyMegaPPLine(const tagMEGAPPLINE* outline);
tagFMEGAPPLINE* DuplicateFMEGAPPLINE(const tagFMEGAPPLINE* outline);
tagFMEGAPPLINE* MegaPPLineToFMegaPPLine(const tagMEGAPPLINE* outline);
tagMEGAPPLINE* FMegaPPLineToMegaPPLine(const tagFMEGAPPLINE* outline);

// Straight segments through the points; closed where the first and the last point are equal.
tagFMEGAPPLINE* CreateFMegaPPLineFromPoints(const POINT* points, int count);
tagFMEGAPPLINE* CreateFMegaPPLineFromFPoints(const tagFPOINT* points, int count);
tagFMEGAPPLINE* CreateFMegaPPLineFromPolyPoints(const POINT* points, const int* counts, int lines);
tagFMEGAPPLINE* CreateFMegaPPLineFromPolyFPoints(const tagFPOINT* points, const int* counts, int lines);

// Outlines of real numbers as those of drawings: the place of each point is the caller's. Contours without any line or
// curve are left out.
enum class EmptyLines { Kept, Dropped }; // lines that would end where they start
std::vector<Path> pathsOf(const Outline& outline, const std::function<POINT(const RealPoint&)>& place,
                          EmptyLines emptyLines);

int CountMegaPPLinePoints(const tagMEGAPPLINE* outline);

// One polygon for each polyline. Null gives an empty set.
POLYGON MEGAPLINEToPOLYGON(const tagMEGAPLINE* line);
MSPPOLY MegaPPLineToMSPPOLY(const tagMEGAPPLINE* outline);
MSPPOLY FMegaPPLineToMSPPOLY(const tagFMEGAPPLINE* outline);
FPPOLY FMegaPPLineToFPPOLY(const tagFMEGAPPLINE* outline);
// The same for devices that keep whole units, with fewer points where these don't show more. Quadratic curves end it.
FPPOLY FlattenForMetafile(const tagFMEGAPPLINE& outline);
// Rounded; a point that emptyLines the one before it is left out, and so are polygons without points.
MSPPOLY FloatPolysToMSPPOLY(const FPPOLY& polygons);

// 1 when both have the same polylines and flags, and coordinates that are equal or differ by less than the tolerance.
int ComparePPLines(const tagMEGAPPLINE* a, const tagMEGAPPLINE* b, int tolerance);
int ComparePPLines(const tagFMEGAPPLINE* a, const tagFMEGAPPLINE* b, float tolerance);

#pragma GCC visibility pop
