/*
 * Builds, combines and inverts affine transforms and applies them to points, rectangles and
 * outlines. The builders write through optional pointers, and the more complex ones chain
 * rotations and scalings with then(), which applies its left side first. Mapping runs through a
 * few templates, which the exported functions instantiate for integer or float targets; they check
 * for null before they write coordinates and return E_INVALIDARG. Outlines are either changed in
 * place or copied into a new one that the caller owns. Angles come from directionAngle(), so they
 * fit the direction in which the rotations turn.
 */
#include "drawing/geometry/matrix.h"

#include <cmath>
#include <numbers>

#include "common/drawing/mapper.h"
#include "drawing/geometry/flatten.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "platform/base/exported.h"
#include "platform/geometry/plane.h"

namespace {
constexpr double radiansPerDegree = 0.017453292519943295;

// `target` may be null.
void store(Matrix* target, const Matrix& matrix) {
    if (target) *target = matrix;
}

// The angle is negated because y grows downwards: a quarter turn around the origin has c = 0 and s
// = -1 and maps (1, 0) to (0, -1). The last two values are chosen so that the centre stays where
// it is.
Matrix rotation(double cx, double cy, double angle) {
    const double c = std::cos(-angle), s = std::sin(-angle);
    return {c, s, -s, c, cx - c * cx + s * cy, cy - s * cx - c * cy};
}
Matrix scaling(double cx, double cy, double sx, double sy) { return {sx, 0, 0, sy, cx - cx * sx, cy - cy * sy}; }

// Rotates the direction `angle` onto the x axis, scales along x, and rotates to newAngle, all around `center`.
Matrix stretchAlong(POINT center, double angle, double factor, double newAngle) {
    // If both angles are equal, the two rotations cancel out except for the stretch between them.
    // Lengths across the direction don't change in any case.
    return rotation(center.x, center.y, -angle)
        .then(scaling(center.x, center.y, factor, 1))
        .then(rotation(center.x, center.y, newAngle));
}

template <typename To, typename From>
To map(const Matrix& matrix, From point) {
    return toPoint<To>(matrix({double(point.x), double(point.y)}));
}

template <typename To, typename From>
HRESULT mapPoints(const From* source, To* target, uint32_t count, const Matrix* matrix) {
    if (!source || !target || !matrix) return E_INVALIDARG;
    // The loop reads this copy, so writing to the target can't change the matrix halfway. The
    // source and target may be the same array, because a point is read completely before its place
    // is overwritten.
    const Matrix m = *matrix;
    for (uint32_t i = 0; i < count; ++i)
        target[i] = map<To>(m, source[i]);
    return S_OK;
}

template <typename Point, typename Rect>
HRESULT mapRects(const RECT* source, Rect* target, uint32_t count, const Matrix* matrix) {
    if (!source || !target || !matrix) return E_INVALIDARG;
    for (uint32_t i = 0; i < count; ++i) {
        const RECT from = source[i];
        const Point first = map<Point>(*matrix, POINT{from.left, from.top});
        const Point second = map<Point>(*matrix, POINT{from.right, from.bottom});
        // The result is spanned by the two mapped corners and isn't the bounding box of the mapped
        // rectangle. Rotating {0, 0, 100, 100} by 45 degrees around its first corner gives a width
        // of 141 and a height of 0.
        target[i] = {first.x, first.y, second.x, second.y};
    }
    return S_OK;
}

template <typename Set>
HRESULT mapInPlace(Set* outline, const Matrix* matrix) {
    if (!outline || !matrix) return E_INVALIDARG;
    // Lines without points are skipped. The check must precede the cast, which would turn a
    // negative count into a huge one.
    for (auto& line : *outline)
        if (line.count > 0) mapPoints(line.points, line.points, uint32_t(line.count), matrix);
    return S_OK;
}

template <typename To, typename From, typename Convert>
To* duplicate(const From* source, Convert convert) {
    // Builds the copy under an owning pointer and gives up ownership with release() at the end, so
    // the caller must free the outline. `source` must not be null; the callers check that.
    return exported([&] {
               auto copy = newOutline<To>(source->count);
               for (int i = 0; i < source->count; ++i) {
                   const auto& from = source->lines[i];
                   auto& to = copy->lines[i];
                   // The arrays for flags and points must exist before the copying below. Flags
                   // and `closed` are taken over unchanged; only coordinates go through `convert`.
                   allocatePoints(to, from.count);
                   to.closed = from.closed;
                   std::copy_n(from.flags, from.count, to.flags);
                   std::transform(from.points, from.points + from.count, to.points, convert);
               }
               return copy;
           })
        .release();
}

template <typename To>
HRESULT duplicateMapped(const tagMEGAPPLINE* source, To** copy, const Matrix* matrix) {
    // Cleared before the other checks, so the caller finds null after invalid arguments too, not a
    // stale pointer.
    if (copy) *copy = nullptr;
    if (!source || !copy || !matrix) return E_INVALIDARG;
    *copy = duplicate<To>(source, [m = *matrix](POINT point) { return map<typename To::Line::Point>(m, point); });
    return *copy ? S_OK : E_OUTOFMEMORY;
}

// The corners of a square inch, to measure the effect of a transform.
constexpr POINT inch[4] = {{0, 0}, {25400, 0}, {25400, 25400}, {0, 25400}};
} // namespace

Matrix* mtMakeIdentityMatrix(Matrix* matrix) {
    // The argument is returned as it came, so a null pointer comes back as null.
    store(matrix, {});
    return matrix;
}

void mtMakeOffsetMatrix(Matrix* matrix, Matrix* inverse, int dx, int dy) {
    store(matrix, {1, 0, 0, 1, double(dx), double(dy)});
    // Negated after the conversion to double, as -INT32_MIN doesn't fit into an int.
    store(inverse, {1, 0, 0, 1, -double(dx), -double(dy)});
}

void mtMakeRotationMatrix(Matrix* matrix, Matrix* inverse, int cx, int cy, double degrees) {
    mtMakeRotationMatrixRad(matrix, inverse, cx, cy, degrees * radiansPerDegree);
}
void mtMakeRotationMatrixRad(Matrix* matrix, Matrix* inverse, int cx, int cy, double angle) {
    store(matrix, rotation(cx, cy, angle));
    // Turning back by the same angle around the same centre undoes the rotation, so no division is
    // needed.
    store(inverse, rotation(cx, cy, -angle));
}

void mtMakeScaleMatrix(Matrix* matrix, Matrix* inverse, int cx, int cy, double sx, double sy) {
    store(matrix, scaling(cx, cy, sx, sy));
    // Solves x' = sx * x + cx - cx * sx for x, which requires factors other than 0. With sx = 2
    // and cx = 10, 15 is mapped to 20, and the inverse, 0.5 * 20 + 5, gives 15 again.
    if (inverse) *inverse = {1 / sx, 0, 0, 1 / sy, cx - cx / sx, cy - cy / sy};
}

Matrix* mtMakeSkewMatrix(Matrix* matrix, Matrix*, double kx, double ky, int cx, int cy) {
    // This is x' = x - kx * (y - cy) and y' = y - ky * (x - cx), so the factors are slopes, not
    // angles, and the centre stays fixed. With kx = 0.5, a point 10 above the centre moves 5 to
    // the right.
    store(matrix, {1, -ky, -kx, 1, kx * cy, ky * cx});
    return matrix;
}

void mtMakeMirrorMatrix(Matrix* matrix, Matrix*, int x1, int y1, int x2, int y2) {
    // Turns the line upright, so that negating x reflects in it; the opposite turn then restores
    // its direction. A horizontal line has the angle 0 and needs a quarter turn.
    const double turn = std::numbers::pi / 2 - mtGetAngleRad(x1, y1, x2, y2);
    store(matrix, rotation(x1, y1, turn).then(scaling(x1, y1, -1, 1)).then(rotation(x1, y1, -turn)));
}

void mtMakeRectTrnMatrix(Matrix* matrix, Matrix* inverse, const RECT& from, const RECT& to) {
    // A source without width or height gets the factor 1, which avoids dividing by 0. The absolute
    // values prevent a reflection, and the double parameters keep the differences from
    // overflowing.
    auto factor = [](double from1, double from2, double to1, double to2) {
        return from1 == from2 ? 1.0 : std::abs(to2 - to1) / std::abs(from2 - from1);
    };
    const double sx = factor(from.left, from.right, to.left, to.right);
    const double sy = factor(from.top, from.bottom, to.top, to.bottom);
    // The offsets bring left to left and top to top: from 0..10 to 20..50, the factor is 4 and the
    // offset 20, so 10 is mapped to 50.
    store(matrix, {sx, 0, 0, sy, to.left - from.left * sx, to.top - from.top * sy});
    if (inverse) *inverse = {1 / sx, 0, 0, 1 / sy, from.left - to.left / sx, from.top - to.top / sy};
}

void mtMakeZoomMatrix(Matrix* matrix, Matrix* inverse, double k, int ax, int ay, int bx, int by) {
    // With k = 0 the matrix maps everything to a and can't be undone. The inverse then only moves
    // a to b, but its values remain finite.
    const double g = k == 0 ? 1 : 1 / k;
    // With k = 2, ax = 100 and bx = 30, the offset is 40, and 30 is mapped to 2 * 30 + 40 = 100.
    store(matrix, {k, 0, 0, k, ax - bx * k, ay - by * k});
    store(inverse, {g, 0, 0, g, bx - ax * g, by - ay * g});
}

void mtMakeLineScaleMatrix(Matrix* matrix, Matrix*, const POINT& p0, const POINT& p1, const POINT& p2) {
    // p0 and p1 must differ, as their distance is the divisor. With p0 = (0, 0), p1 = (10, 0) and
    // p2 = (0, -20), p1 is stretched by 2 to (20, 0) and then turned by 90 degrees onto p2.
    store(matrix, stretchAlong(p0, mtGetAngleRad(p0.x, p0.y, p1.x, p1.y), distance(p0, p2) / distance(p0, p1),
                               mtGetAngleRad(p0.x, p0.y, p2.x, p2.y)));
}

void mtMakeLineFactorMatrix(Matrix* matrix, const POINT& p0, const POINT& p1, float factor) {
    const double angle = mtGetAngleRad(p0.x, p0.y, p1.x, p1.y);
    // The same angle twice means that the direction of the line is kept.
    store(matrix, stretchAlong(p0, angle, factor, angle));
}
void mtMakeLineLengthMatrix(Matrix* matrix, const POINT& p0, const POINT& p1, int length) {
    // A length of 50 for points 200 apart gives the factor 0.25. The points must differ here too.
    mtMakeLineFactorMatrix(matrix, p0, p1, float(length / distance(p0, p1)));
}

void mtCombineTransformMatrix2D(Matrix* result, const Matrix* first, const Matrix* second) {
    // If an argument is null, the result keeps its previous value.
    if (result && first && second) *result = first->then(*second);
}

int mtInvertMatrix(Matrix* inverse, const Matrix* matrix) {
    // Thanks to the copy, `inverse` and `matrix` may be the same object.
    const Matrix m = *matrix;
    // Only an area of exactly 0 is rejected. Matrices that almost flatten shapes pass;
    // mtIsDegenerateMatrix() detects those.
    if (m.area() == 0) return 0;
    const double r = 1 / m.area(); // multiplying by the reciprocal gives exactly the values in stored drawings
    *inverse = {m.m22 * r,
                -m.m12 * r,
                -m.m21 * r,
                m.m11 * r,
                (m.m21 * m.dy - m.m22 * m.dx) * r,
                (m.m12 * m.dx - m.m11 * m.dy) * r};
    return 1;
}

double mtGetAngleRad(int x1, int y1, int x2, int y2) { return directionAngle(x1, y1, x2, y2); }

int mtIsDegenerateMatrix(const Matrix* matrix) {
    POINT p[4];
    mtTransformPoint(inch, p, 4, matrix);
    // In a parallelogram squeezed to a line, one diagonal is as long as two adjacent sides
    // together, so the ratio approaches 1. An undistorted square gives 0.71, and one flattened to
    // a tenth of its height 0.91. Skewing can lengthen either diagonal, so both are tested.
    const double sides = distance(p[0], p[1]) + distance(p[1], p[2]);
    if (sides == 0) return 1; // everything is mapped to a single point
    return distance(p[0], p[2]) / sides > 0.99 || distance(p[1], p[3]) / sides > 0.99;
}

int mtIsMapperRectilinear(IVnxMapper* mapper) {
    if (!mapper) return 0;
    POINT p[4] = {inch[0], inch[1], inch[2], inch[3]};
    mapper->TransformPoints(p, p, 4);
    // Horizontal edges must stay horizontal and vertical ones vertical, with exactly equal
    // coordinates. Scaling and mirroring along the axes pass, but a quarter turn doesn't, as it
    // exchanges the two directions.
    return p[0].y == p[1].y && p[1].x == p[2].x && p[2].y == p[3].y && p[0].x == p[3].x;
}

HRESULT mtTransformPoint(const POINT* source, POINT* target, uint32_t count, const Matrix* matrix) {
    return mapPoints(source, target, count, matrix);
}
HRESULT mtTransformPointInplace(POINT* points, uint32_t count, const Matrix* matrix) {
    return mapPoints(points, points, count, matrix);
}
HRESULT mtTransformPointToFloat(const POINT* source, tagFPOINT* target, uint32_t count, const Matrix* matrix) {
    return mapPoints(source, target, count, matrix);
}
HRESULT mtTransformRect(const RECT* source, RECT* target, uint32_t count, const Matrix* matrix) {
    // The template argument selects the type of the mapped corners: POINT here, tagFPOINT for
    // float rectangles.
    return mapRects<POINT>(source, target, count, matrix);
}
HRESULT mtTransformRectInplace(RECT* rects, uint32_t count, const Matrix* matrix) {
    return mapRects<POINT>(rects, rects, count, matrix);
}
HRESULT mtTransformRectToFloat(const RECT* source, tagFRECT* target, uint32_t count, const Matrix* matrix) {
    return mapRects<tagFPOINT>(source, target, count, matrix);
}
HRESULT mtTransformMegalineInplace(tagMEGAPPLINE* outline, const Matrix* matrix) { return mapInPlace(outline, matrix); }
HRESULT mtTransformFMegalineInplace(tagFMEGAPPLINE* outline, const Matrix* matrix) {
    return mapInPlace(outline, matrix);
}

HRESULT DuplicateMegaPPLine(const tagMEGAPPLINE* source, tagMEGAPPLINE** copy, const Matrix* matrix) {
    // The type of `copy` decides whether the new outline has integer or float points.
    return duplicateMapped(source, copy, matrix);
}
HRESULT mtTransformMegalineToFloat(const tagMEGAPPLINE* source, tagFMEGAPPLINE** copy, const Matrix* matrix) {
    return duplicateMapped(source, copy, matrix);
}

tagMEGAPPLINE* mtDuplicateMegaline(const tagMEGAPPLINE* outline) {
    // Points are copied directly instead of through an identity matrix, whose rounding would
    // change negative coordinates. A null outline gives null, and so does a failed copy.
    return outline ? duplicate<tagMEGAPPLINE>(outline, [](POINT point) { return point; }) : nullptr;
}
tagFMEGAPPLINE* mtDuplicateMegalineFF(const tagFMEGAPPLINE* outline) {
    return outline ? duplicate<tagFMEGAPPLINE>(outline, [](tagFPOINT point) { return point; }) : nullptr;
}
void mtFreeMegaline(tagMEGAPPLINE* outline) { Delete(outline); }
