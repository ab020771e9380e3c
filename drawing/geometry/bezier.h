// Functions for single cubic curves, given by four points, and for straight segments.
#pragma once

#include <array>
#include <vector>

#include "drawing/geometry/flatten.h"
#include "drawing/geometry/outline.h"

#pragma GCC visibility push(default)

// Returns the point at f times the distance from a to b or, with an integer, the point at that distance from a towards
// b.
POINT DilateLine(const POINT& a, const POINT& b, double f);
POINT DilateLine(const POINT& a, const POINT& b, int distance);

extern "C" {

// Returns the curve's point at t, and the control points of the two curves that it splits the curve into: (p0, a, b,
// point) and (point, c, d, p3).
POINT BreakBezier(const POINT& p0, const POINT& p1, const POINT& p2, const POINT& p3, POINT& a, POINT& b, POINT& c,
                  POINT& d, double t);

// Moves the control points so that the curve's point at t moves by the displacement. The ends don't move.
void DragBezier(POINT& p1, POINT& p2, float t, const POINT& displacement);

// Returns the point nearest to q on the infinite line through a and b.
void ToLine(const POINT& a, const POINT& b, const POINT& q, POINT& out);

// Fits a smooth polyline to the points of a freehand stroke. `out` receives new arrays. It is closed if its ends meet.
void SmoothIt(const POINT* points, int count, int tolerance, tagMEGAPLINE* out);

} // extern "C"

void ToLineF(const tagFPOINT* a, const tagFPOINT* b, const tagFPOINT* q, tagFPOINT* out);

// Splits the curve at equal parameter steps into n + 1 curves that share their ends. Returns 3 (n + 1) + 1 points.
std::vector<POINT> SubdivideBezier(const POINT* curve, int n);

// Returns the parameter, 0 to 1, of the curve's point nearest to (x, y).
double NearestBezierParam(int x, int y, const POINT* curve);

// Fits straight and cubic segments to the points (x, y, x, y, ...) by least squares, and splits segments whose squared
// error is too large. `out` receives new arrays; the first and the last point are kept.
tagMEGAPLINE* FitBezierCurve(tagMEGAPLINE* out, const double* coordinates, int count, double squaredError);

// The same with doubles, for boolean operations.
using DCurve = std::array<RealPoint, 4>;
struct CurveHalves {
    DCurve first, second;
};
CurveHalves BreakBezierD(const DCurve& curve, double t);
DCurve curvePart(const DCurve& curve, double from, double to);
RealPoint curvePoint(const DCurve& curve, double t);
RealPoint curveSlope(const DCurve& curve, double t);
float NearestParamD(const DCurve& curve, RealPoint q);
// Whether q is on the curve and not at its ends. Returns the parameter of the nearest point.
bool IsOnBezierD(const DCurve& curve, RealPoint q, int tolerance, float& parameter);
// Whether the curves overlap. Returns both ends of the common part.
bool BezierOverlapD(const DCurve& a, const DCurve& b, RealPoint& start, RealPoint& end, double tolerance);

#pragma GCC visibility pop
