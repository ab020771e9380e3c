/*
 * Turns the state of a drag into a matrix in document units. The caller sets the kind, the handle,
 * the frame and the points, and nothing here changes them. anyMatrix() picks the formula by kind,
 * and matrix() passes its result on only if it changes something and doesn't press the objects
 * flat. transformedFrame() relies on matrix() too, so the frame stays where it is whenever the
 * objects do.
 */
#include "drawing_tools/selecting/selection_drag.h"

#include <cmath>

#include "drawing_tools/base/angles.h"
#include "platform/base/numbers.h"

using Matrix = tagTRANSFORMMATRIX2D;

POINT SelectionDrag::fixedPoint() const {
    if (kind == lineStart) return line[1];
    if (kind == lineEnd) return line[0];
    // Handles are numbered from 1 to 8, and the opposite one is four further on: 1 gives 4 % 8 + 1
    // = 5, and 6 gives 9 % 8 + 1 = 2.
    return GetHandlePoint(frameAround(frame), (handle + 3) % 8 + 1);
}

// ---- proportions ----------------------------------------------------------------------------------------------------

POINT SelectionDrag::proportional(POINT point) const { return ProjectPointOnLine(fixedPoint(), handlePoint(), point); }

POINT SelectionDrag::proportionalAtX(int x) const {
    const POINT fixed = fixedPoint(), corner = handlePoint();
    // With the fixed corner at (0, 0) and the dragged one at (200, 100), the slope is 0.5, so x =
    // 300 gives y = 150. The corners must differ in x.
    const double slope = (double(corner.y) - fixed.y) / (double(corner.x) - fixed.x);
    return {x, cut(fixed.y + (double(x) - fixed.x) * slope)};
}
POINT SelectionDrag::proportionalAtY(int y) const {
    const POINT fixed = fixedPoint(), corner = handlePoint();
    const double slope = (double(corner.x) - fixed.x) / (double(corner.y) - fixed.y);
    return {cut(fixed.x + (double(y) - fixed.y) * slope), y};
}

// ---- the transformation ---------------------------------------------------------------------------------------------

namespace {
constexpr double radians = M_PI / 180;

// When skewing, a side of the frame moves along itself. The angle is the direction from the fixed corner to the moved
// one.
struct Slide {
    int fixed, moved;
};
// Indexed with handle / 2 - 1, so a skew needs an even handle.
constexpr Slide slides[] = {{3, 0}, {0, 1}, {0, 3}, {1, 0}}; // for the handles 2, 4, 6 and 8
bool isSideways(int handle) { return handle % 4 == 2; }
} // namespace

bool SelectionDrag::hasAngle() const {
    return kind == turn || kind == skew || kind == lineStart || kind == lineEnd || kind == turnAround || kind == mirror;
}

double SelectionDrag::angle() const {
    switch (kind) {
    case turn: {
        const double turned = PointAngleDeg(center, current) - PointAngleDeg(center, handlePoint());
        // Directions of 10 now and 350 at the handle differ by -340, which becomes a turn of 20
        // degrees. A constrained angle is only rounded, without this shift.
        return isConstrained ? RoundAngle15(turned) : turned < 0 ? turned + 360 : turned;
    }
    case skew: {
        const Slide& slide = slides[handle / 2 - 1];
        const POINT fixed = frameAround(frame)[slide.fixed];
        // Only the coordinate along the side follows the mouse, so the side keeps its distance
        // from the fixed one.
        POINT moved = frameAround(frame)[slide.moved];
        (isSideways(handle) ? moved.x : moved.y) += isSideways(handle) ? current.x - start.x : current.y - start.y;
        return isConstrained ? ConstrainAngle15(fixed, moved) : PointAngleDeg(fixed, moved);
    }
    case lineStart:
    case lineEnd: return PointAngleDeg(fixedPoint(), current);
    default: return PointAngleDeg(start, current);
    }
}

Matrix SelectionDrag::scaling() const {
    const POINT fixed = fixedPoint(), before = handlePoint();
    // With the fixed coordinate at 100, dragging from 300 to 400 gives 1.5, and dragging to 0
    // gives -0.5, which mirrors. The 1 also avoids a division by zero.
    const auto factor = [](LONG fixed, LONG before, LONG now) {
        // Handles on the sides scale only one axis.
        return before == fixed ? 1 : (double(now) - fixed) / (double(before) - fixed);
    };
    Matrix matrix;
    mtMakeScaleMatrix(&matrix, nullptr, fixed.x, fixed.y, factor(fixed.x, before.x, current.x),
                      factor(fixed.y, before.y, current.y));
    return matrix;
}

Matrix SelectionDrag::skewing() const {
    const double x = std::cos(angle() * radians), y = -std::sin(angle() * radians);
    const double along = isSideways(handle) ? x : y, across = isSideways(handle) ? y : x;
    const POINT fixed = frameAround(frame)[slides[handle / 2 - 1].fixed];
    // For a sideways handle, 90 degrees gives a slope of 0 and 45 degrees gives 1. As the side
    // approaches the direction in which it slides, the slope grows without limit, and matrix()
    // then drops the result.
    const double slope = -along / across;
    Matrix matrix;
    mtMakeSkewMatrix(&matrix, nullptr, isSideways(handle) ? slope : 0, isSideways(handle) ? 0 : slope, fixed.x,
                     fixed.y);
    return matrix;
}

std::optional<Matrix> SelectionDrag::anyMatrix() const {
    Matrix matrix;
    switch (kind) {
    case move: mtMakeOffsetMatrix(&matrix, nullptr, current.x - start.x, current.y - start.y); break;
    case scale: return scaling();
    case skew: return skewing();
    case turn: mtMakeRotationMatrix(&matrix, nullptr, center.x, center.y, angle()); break;
    case turnAround: mtMakeRotationMatrix(&matrix, nullptr, start.x, start.y, angle()); break;
    case lineStart:
    // The index is 1 for lineEnd and 0 for lineStart, which is the old position of the dragged
    // end.
    case lineEnd: mtMakeLineScaleMatrix(&matrix, nullptr, fixedPoint(), line[kind == lineEnd], current); break;
    case mirror:
        // A mirror line needs two different points to have a direction.
        if (start == current) return std::nullopt;
        mtMakeMirrorMatrix(&matrix, nullptr, start.x, start.y, current.x, current.y);
        break;
    default: return std::nullopt;
    }
    return matrix;
}

// True if the objects would become too small or too flat to be seen and selected.
static bool pressesFlat(const Matrix& matrix) {
    constexpr double least = 1e-3;
    // The determinant is the factor by which areas grow. Comparing it with the square of the
    // longest axis measures flatness regardless of size: scaling by 1 and 0.0005 gives 0.0005 <
    // 0.001 and is refused, while scaling both axes by 0.01 passes.
    const double area = std::abs(matrix.m11 * matrix.m22 - matrix.m12 * matrix.m21);
    const double longest = std::max(std::hypot(matrix.m11, matrix.m12), std::hypot(matrix.m21, matrix.m22));
    return !std::isfinite(longest) || longest < least || area < least * longest * longest;
}

std::optional<Matrix> SelectionDrag::matrix() const {
    const auto any = anyMatrix();
    return any && *any != Matrix() && !pressesFlat(*any) ? any : std::nullopt;
}

Quadrilateral SelectionDrag::transformedFrame() const {
    const Matrix by = matrix().value_or(Matrix());
    Quadrilateral result = frameAround(frame);
    mtTransformPointInplace(result.data(), 4, &by);
    return result;
}
