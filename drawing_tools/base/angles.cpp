/*
 * Calculates directions, constrained points and the control points of nodes. The coordinates are
 * integers with y growing downwards; the work is done in double and rounded at the end.
 * SnapWithAngleConstraint() builds on ConstrainAngle15(), which gets its angle from
 * RoundAngle15(). Note that PointAngleDeg() counts from the left, but ConstrainAngle15() from the
 * right.
 */
#include "drawing_tools/base/angles.h"

#include <cmath>

#include "common/drawing/document.h"
#include "drawing/geometry/bezier.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/windows/window.h"

namespace {
constexpr int step = 15;
constexpr double toRadians = M_PI / 180;

// Rounds toward zero, but tolerates rounding errors: 2.9999999 becomes 3.
LONG whole(double value) { return cut(value + std::copysign(1e-6, value)); }
} // namespace

double PointAngleDeg(POINT p, POINT q) {
    if (p == q) return 0;
    const double x = double(p.x) - q.x, y = double(p.y) - q.y;
    // Ranges from -90 to 270 before the correction. With p above q, atan2(0, -10) is 180 degrees,
    // which gives 270; with p above and to the left, -135 gives -45 and thus 315.
    const double degrees = std::atan2(x, y) / toRadians + 90;
    return degrees < 0 ? degrees + 360 : degrees;
}

int RoundAngle15(double degrees) {
    const int all = cut(degrees), rest = all % step;
    // Works on whole degrees, so the limit is 8, not 7.5: 22.9 is cut to 22 and gives 15, 23 gives
    // 30. -8 gives -15, which the next line turns into 345; 353 gives 360 and thus 0.
    const int rounded = all - rest + (rest >= 8 ? step : rest <= -8 ? -step : 0);
    return (rounded % 360 + 360) % 360;
}

int ConstrainAngle15(POINT anchor, POINT& point) {
    const double radius = distance(anchor, point);
    // Lies between 90 and 450, so cutting it always goes downwards. For a point straight above the
    // anchor it is 270, and the angle becomes 360 - 270 = 90.
    const double turn = -std::atan2(double(anchor.x) - point.x, double(anchor.y) - point.y) / toRadians - 90 + 360;
    const int angle = (360 - RoundAngle15(whole(turn))) % 360;
    point = {anchor.x + whole(radius * std::cos(angle * toRadians)),
             anchor.y - whole(radius * std::sin(angle * toRadians))};
    return angle;
}

POINT SnapWithAngleConstraint(IVnxDocument& document, const SnapRules& rules, POINT anchor, POINT point,
                              bool constrained) {
    if (constrained) ConstrainAngle15(anchor, point);
    POINT snapped = point;
    if (document.SnapPoint(rules, &point, &snapped, nullptr) != S_OK) return point;
    if (!constrained) return snapped;
    // Moves the point along the constrained direction, to the nearer one of the snapped coordinates.
    const double x = double(point.x) - anchor.x, y = double(point.y) - anchor.y;
    const double byX = double(snapped.x) - point.x, byY = double(snapped.y) - point.y;
    if (y == 0) return {snapped.x, point.y};
    if (x == 0) return {point.x, snapped.y};
    // Compares byX / x with byY / y, the relative movement along the line, without dividing. With
    // x = y = 100, byX = 4 and byY = -10, 400 <= 1000 chooses x, and the point moves to 104, 104
    // from the anchor. A coordinate that snapping left alone counts only if both are unchanged.
    const bool isXNearer = byY == 0 || (byX != 0 && std::abs(byX * y) <= std::abs(byY * x));
    if (isXNearer) return {snapped.x, whole(anchor.y + y / x * (double(snapped.x) - anchor.x))};
    return {whole(anchor.x + x / y * (double(snapped.y) - anchor.y)), snapped.y};
}

void SplitInThirds(POINT a, POINT b, POINT& first, POINT& second) {
    // The difference of two LONGs may need more than 32 bits. Each point is counted from its own
    // end, so the rounding is symmetric: 0 to 10 gives 3 and 7.
    const auto third = [](LONG from, LONG to) { return LONG(from + (int64_t(to) - from) / 3); };
    first = {third(a.x, b.x), third(a.y, b.y)};
    second = {third(b.x, a.x), third(b.y, a.y)};
}

// ---- nodes ----------------------------------------------------------------------------------------------------------

NodeKind ClassifyNodeSmoothness(POINT before, POINT node, POINT behind) {
    // The tangent of a tenth of a degree, with the rounding of a float.
    constexpr double sameDirection = 0.0017453310241888004;
    constexpr double sameLength = 396;
    const double x1 = double(node.x) - before.x, y1 = double(node.y) - before.y;
    const double x2 = double(behind.x) - node.x, y2 = double(behind.y) - node.y;
    const double along = x1 * x2 + y1 * y2, aside = x1 * y2 - y1 * x2;
    // aside / along is the tangent of the bend. Legs of (1000, 0) and (1000, 1) give 0.001, which
    // is still smooth; (1000, 2) gives 0.002, a cusp. A control point on the node makes `along` 0
    // and so a cusp too.
    if (along <= 0 || std::abs(aside) >= sameDirection * along) return NodeKind::cusp;
    const double difference = std::abs(distance(before, node) - distance(node, behind));
    return difference >= sameLength ? NodeKind::smooth : NodeKind::symmetric;
}

void MakeNodeSmooth(NodeKind kind, POINT node, POINT& before, POINT& behind) {
    // A control point that lies on the node has no direction and takes that of the other one, even
    // for a cusp. If both lie there they stay equal, and the return below avoids a division by
    // zero.
    if (before == node) before = mirrored(behind, node);
    if (behind == node) behind = mirrored(before, node);
    if (kind == NodeKind::cusp || before == behind) return;
    double lengths[] = {distance(node, before), distance(node, behind)};
    if (kind == NodeKind::symmetric) lengths[0] = lengths[1] = (lengths[0] + lengths[1]) / 2;
    // The new tangent is parallel to the line between the control points. With the node at 0, 0,
    // (-30, 0) and (0, 40) give the direction (30, 40) / 50; a smooth node gets (-18, -24) and
    // (24, 32), a symmetric one (-21, -28) and (21, 28).
    const double x = double(behind.x) - before.x, y = double(behind.y) - before.y, whole = std::hypot(x, y);
    const auto along = [&](double distance) {
        return POINT{roundHalfAway(node.x + x / whole * distance), roundHalfAway(node.y + y / whole * distance)};
    };
    before = along(-lengths[0]);
    behind = along(lengths[1]);
}

POINT MirrorControlPoint(NodeKind kind, POINT control, POINT node, POINT other) {
    if (kind == NodeKind::cusp) return control;
    if (kind == NodeKind::symmetric) return mirrored(other, node);
    const double reach = distance(node, other);
    // Keeps the distance of `control` and turns it opposite to `other`: distances of 20 and 40
    // give the factor -0.5. With `other` on the node there is no direction to follow.
    return reach == 0 ? control : DilateLine(node, other, -distance(control, node) / reach);
}

void RefreshCursorAtPointer() {
    POINT at;
    GetCursorPos(&at);
    const HWND window = WindowFromPoint(at);
    if (!window) return;
    // WM_SETCURSOR needs the part of the window that was hit, so the window is asked for it first,
    // in screen coordinates.
    const LRESULT part = SendMessage(window, WM_NCHITTEST, 0, MAKELPARAM(at.x, at.y));
    SendMessage(window, WM_SETCURSOR, WPARAM(window), MAKELPARAM(part, WM_MOUSEMOVE));
}
