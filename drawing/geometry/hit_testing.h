// Whether and where points, segments, curves and polygons meet; directions and positions along polylines.
// None of these allocates or keeps anything, but for SegmentLengths.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/flatten.h"
#include "drawing/geometry/outline.h"
#include "drawing/geometry/polygons.h"

struct tagVNXFILLSTYLEDATA;

// Stands for a missing point.
constexpr POINT noPoint = {INT32_MAX, INT32_MAX};

#pragma GCC visibility push(default)

int IsOnPoint(const POINT& a, const POINT& b, int tolerance);
int IsOnPoint(int ax, int ay, int bx, int by, int tolerance);

extern "C" {

// 1 when q lies closer than the tolerance to the segment; foot (may be null) gets the point of the line next to q.
int IsOnLine(const POINT& a, const POINT& b, const POINT& q, int tolerance, POINT* foot);
int mrIsOnPolyLine(const POINT* points, int count, const POINT& q, int tolerance);
// On a hit, parameter and place (each may be null) get the curve's point next to q.
int IsOnBezier(const POINT& p0, const POINT& p1, const POINT& p2, const POINT& p3, const POINT& q, int tolerance,
               float* parameter, POINT* place);

int IsInside3P(const POINT& a, const POINT& b, const POINT& c, const POINT& q);
int IsInside4P(const POINT& a, const POINT& b, const POINT& c, const POINT& d, const POINT& q);

// Positive, 0 or negative: on which side of the line from a to b the point c lies.
double DetectSide(const POINT& a, const POINT& b, const POINT& c);
// 1 when the segments ab and cd meet. Out gets the common point of the line ab and the line cd, noPoint for parallels.
int GetIntersect(const POINT& a, const POINT& b, const POINT& c, const POINT& d, POINT* out);

// The direction from a to b, from +x towards -y. Degrees in [0, 360), radians in [0, 2 pi), whole degrees 0 to 360.
float mrGetAngle(const POINT& a, const POINT& b);
float mrGetAngleRad(const POINT& a, const POINT& b);
int mrGetIAngle(const POINT& a, const POINT& b);

// The largest size with the proportions of width and height that fits the bounds, written over the bounds.
void Size2SizeRatio(int width, int height, int& boundWidth, int& boundHeight);

// The colour of a pixel; an average of its surroundings where the device has few colours and mixes them by patterns.
COLORREF SuckColorHard(HDC dc, const POINT& point);

} // extern "C"

// The colour of a pixel and its neighbours, the nearer the more; pixels outside the device don't count.
COLORREF averageColor(HDC dc, const POINT& point);

// Whether a ray from q towards +x crosses the edge. An edge holds its upper end and not its lower one, so a ray through
// a corner counts once where the outline passes on and never where it turns back.
bool rayCrosses(POINT a, POINT b, POINT q);

// Even-odd; the polygon closes itself. A point on a right edge is inside, one on a left edge outside.
int IsPointInPolygon(const POINT* points, int count, const POINT* q);
int IsPointInPolySet(const MSPPOLY* set, const POINT* q);
int IsPointNearPolySet(const MSPPOLY* set, const POINT* q, int tolerance);

int IntersectSegmentsD(RealPoint a, RealPoint b, RealPoint c, RealPoint d, RealPoint* out);
int IntersectSegmentsF(tagFPOINT a, tagFPOINT b, tagFPOINT c, tagFPOINT d, tagFPOINT* out);
// Where two endless lines meet, cut to whole units. Gives the y, which is that of noPoint for parallels.
int IntersectLines(const POINT* a, const POINT* b, const POINT* c, const POINT* d, POINT* out);

double GetAngleRadF(const tagFPOINT* a, const tagFPOINT* b);
// The rule behind all direction angles here.
double directionAngle(double ax, double ay, double bx, double by);

// Whether the first polygon, seen from the fill's centre in the rectangle, runs round it without turning back.
int IsAngularlyMonotonic(const MSPPOLY* set, const tagVNXFILLSTYLEDATA* fill, const RECT* area);

// 1 when the rectangles overlap or touch; out (may be null) gets the common part.
int IntersectRects(RECT* out, const RECT* a, const RECT* b);

// Whether a point adds nothing to a line drawn on a device.
int IsNegligibleDevicePoint(const POINT* previous, const POINT* current, const POINT* next);

// |P[i+1] - P[i]| for each segment; as long as the points, so that the last entry is unused.
std::vector<float> SegmentLengths(const POINT* points, int count);
double PolylineLength(const POINT* points, int count);
// The place at a distance along the polyline, which starts again when its end is passed.
POINT PointAtDistanceCyclic(const POINT* points, int count, const float* lengths, float distance);
// How far along the polyline, from 0 to 1, a point lies that is known to be on the given segment.
double PolylineParamAt(std::span<const RealPoint> points, RealPoint at, int segment);

// The common shape of all tests for segments: q within the tolerance of a-b, both compared strictly.
bool isNearSegment(RealPoint a, RealPoint b, RealPoint q, double tolerance);

#pragma GCC visibility pop
