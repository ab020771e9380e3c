// Intersections, hit tests, directions and positions for points, segments, curves and polygons. Only SegmentLengths
// allocates memory.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/flatten.h"
#include "drawing/geometry/outline.h"
#include "drawing/geometry/polygons.h"

struct tagVNXFILLSTYLEDATA;

// Stands for "no point".
constexpr POINT noPoint = {INT32_MAX, INT32_MAX};

#pragma GCC visibility push(default)

int IsOnPoint(const POINT& a, const POINT& b, int tolerance);
int IsOnPoint(int ax, int ay, int bx, int by, int tolerance);

extern "C" {

// Returns 1 if the distance of q from the segment is less than the tolerance. `foot` may be null; it receives the
// nearest point on the infinite line.
int IsOnLine(const POINT& a, const POINT& b, const POINT& q, int tolerance, POINT* foot);
int mrIsOnPolyLine(const POINT* points, int count, const POINT& q, int tolerance);
// If hit, `parameter` and `place` receive the curve's point nearest to q; each may be null.
int IsOnBezier(const POINT& p0, const POINT& p1, const POINT& p2, const POINT& p3, const POINT& q, int tolerance,
               float* parameter, POINT* place);

int IsInside3P(const POINT& a, const POINT& b, const POINT& c, const POINT& q);
int IsInside4P(const POINT& a, const POINT& b, const POINT& c, const POINT& d, const POINT& q);

// Which side of the line from a to b the point c is on: positive, 0 or negative.
double DetectSide(const POINT& a, const POINT& b, const POINT& c);
// Returns 1 if the segments ab and cd intersect. `out` receives the intersection of the infinite lines, or noPoint if
// these are parallel.
int GetIntersect(const POINT& a, const POINT& b, const POINT& c, const POINT& d, POINT* out);

// The direction from a to b, measured from +x towards -y: degrees in [0, 360), radians in [0, 2 pi), or whole degrees
// from 0 to 360.
float mrGetAngle(const POINT& a, const POINT& b);
float mrGetAngleRad(const POINT& a, const POINT& b);
int mrGetIAngle(const POINT& a, const POINT& b);

// Replaces the bounds by the largest size within them that has the proportions of width and height.
void Size2SizeRatio(int width, int height, int& boundWidth, int& boundHeight);

// Returns the colour of a pixel or, on devices with less than 16 bits per pixel, averageColor(), as these show colours
// as patterns.
COLORREF SuckColorHard(HDC dc, const POINT& point);

} // extern "C"

// Returns the weighted average of a pixel and its neighbours. Pixels outside the device are ignored.
COLORREF averageColor(HDC dc, const POINT& point);

// Whether a ray from q in direction +x crosses the edge. Each edge contains its upper end only, so a ray through a
// corner counts once where the outline continues, and twice or not at all where it turns back.
bool rayCrosses(POINT a, POINT b, POINT q);

// Even-odd rule; the polygon is closed implicitly. Points on a right edge are inside, points on a left edge outside.
int IsPointInPolygon(const POINT* points, int count, const POINT* q);
int IsPointInPolySet(const MSPPOLY* set, const POINT* q);
int IsPointNearPolySet(const MSPPOLY* set, const POINT* q, int tolerance);

int IntersectSegmentsD(RealPoint a, RealPoint b, RealPoint c, RealPoint d, RealPoint* out);
int IntersectSegmentsF(tagFPOINT a, tagFPOINT b, tagFPOINT c, tagFPOINT d, tagFPOINT* out);
// Intersection of two infinite lines, truncated to integers. Returns its y, or that of noPoint if they are parallel.
int IntersectLines(const POINT* a, const POINT* b, const POINT* c, const POINT* d, POINT* out);

double GetAngleRadF(const tagFPOINT* a, const tagFPOINT* b);
// Defines the angles of all direction functions in this file.
double directionAngle(double ax, double ay, double bx, double by);

// Whether the first polygon, seen from the fill's centre, goes around it without turning back.
int IsAngularlyMonotonic(const MSPPOLY* set, const tagVNXFILLSTYLEDATA* fill, const RECT* area);

// Returns 1 if the rectangles overlap or touch. `out` receives the intersection and may be null.
int IntersectRects(RECT* out, const RECT* a, const RECT* b);

// Whether omitting `current` makes no visible difference on a device.
int IsNegligibleDevicePoint(const POINT* previous, const POINT* current, const POINT* next);

// The length of each segment. The result has as many entries as there are points; the last one is unused.
std::vector<float> SegmentLengths(const POINT* points, int count);
double PolylineLength(const POINT* points, int count);
// Returns the point at a distance along the polyline. Beyond its end it starts again.
POINT PointAtDistanceCyclic(const POINT* points, int count, const float* lengths, float distance);
// Returns the relative position, 0 to 1, along the polyline of a point on the given segment.
double PolylineParamAt(std::span<const RealPoint> points, RealPoint at, int segment);

// The condition that all segment tests use: the distance from the segment a-b is less than the tolerance.
bool isNearSegment(RealPoint a, RealPoint b, RealPoint q, double tolerance);

#pragma GCC visibility pop
