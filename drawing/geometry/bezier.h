// Single cubic curves, four points each, and straight segments: split, drag, measure, project, fit.
#pragma once

#include <array>
#include <vector>

#include "drawing/geometry/flatten.h"
#include "drawing/geometry/outline.h"

#pragma GCC visibility push(default)

// The point at f times the way from a to b; with a whole number, the point at that distance from a towards b.
POINT DilateLine(const POINT& a, const POINT& b, double f);
POINT DilateLine(const POINT& a, const POINT& b, int distance);

extern "C" {

// The curve's point at t. It splits the curve into (p0, a, b, point) and (point, c, d, p3).
POINT BreakBezier(const POINT& p0, const POINT& p1, const POINT& p2, const POINT& p3, POINT& a, POINT& b, POINT& c,
                  POINT& d, double t);

// Moves the control points so that the curve's point at t moves by the displacement while its ends stay.
void DragBezier(POINT& p1, POINT& p2, float t, const POINT& displacement);

// The point of the endless line through a and b that lies next to q.
void ToLine(const POINT& a, const POINT& b, const POINT& q, POINT& out);

// Fits a smooth polyline through the points of a freehand stroke. Out gets new arrays; it closes when the ends meet.
void SmoothIt(const POINT* points, int count, int tolerance, tagMEGAPLINE* out);

} // extern "C"

void ToLineF(const tagFPOINT* a, const tagFPOINT* b, const tagFPOINT* q, tagFPOINT* out);

// Cuts the curve into n + 1 pieces of equal parameter steps that share their ends: 3 (n + 1) + 1 points.
std::vector<POINT> SubdivideBezier(const POINT* curve, int n);

// The parameter, 0 to 1, of the curve's point next to (x, y).
double NearestBezierParam(int x, int y, const POINT* curve);

// Fits straight and cubic segments through the points (x, y, x, y, ...) by least squares, splitting where the squared
// error is too large. Out gets new arrays and keeps the first and the last point.
tagMEGAPLINE* FitBezierCurve(tagMEGAPLINE* out, const double* coordinates, int count, double squaredError);

// The same on doubles, for the boolean operations.
using DCurve = std::array<RealPoint, 4>;
struct CurveHalves {
    DCurve first, second;
};
CurveHalves BreakBezierD(const DCurve& curve, double t);
DCurve curvePart(const DCurve& curve, double from, double to);
RealPoint curvePoint(const DCurve& curve, double t);
RealPoint curveSlope(const DCurve& curve, double t);
float NearestParamD(const DCurve& curve, RealPoint q);
// Whether q lies on the curve but at neither end; the parameter is that of the point next to q.
bool IsOnBezierD(const DCurve& curve, RealPoint q, int tolerance, float& parameter);
// Whether the two curves run along each other, and from where to where.
bool BezierOverlapD(const DCurve& a, const DCurve& b, RealPoint& start, RealPoint& end, double tolerance);

#pragma GCC visibility pop
