/*
 * Turns rounded boxes and ellipses into two forms: runs of pixels for each row, and contours or
 * arcs made of fixed-point coordinates. The rows get their indent from an integer test against the
 * ellipse of the corners, worked out once for the upper and lower half together. The contours
 * replace the curve by chords, whose number follows from the radius. Nothing is kept between
 * calls.
 */
#include "platform/graphics/ellipse.h"

#include <cmath>
#include <numbers>

namespace {

// The distance between the side of the box and the beginning of the ellipse in each row. A pixel belongs to the ellipse
// if its centre, moved inwards by half a pixel along one axis, lies within the curve through the centres of the
// outermost pixels. Distances from the centre are counted in half pixels, so all comparisons are exact.
class Insets {
public:
    explicit Insets(SIZE size)
        : width(size.cx - 1)
        , height(size.cy - 1) {}

    // The square root gives a first guess, and the exact test then moves it to the smallest inset
    // that passes, so rounding can't shift a pixel. For a 5 by 5 ellipse, width and height are 4:
    // row 0 has dy = 4 and guess 1, inset 0 fails and 1 passes, which leaves three pixels. Row 1
    // has dy = 2 and inset 0.
    int row(int fromEdge) const {
        int64_t dy = std::llabs(height - 2 * int64_t(fromEdge));
        // An ellipse of one row has height 0; it gets its full width instead of a division by
        // zero.
        double along = height ? 1 - double(dy) / double(height) * (double(dy) / double(height)) : 1;
        int64_t guess = int64_t((double(width) - 1 - double(width) * std::sqrt(along)) / 2);
        // Up to width / 2, dx can't become negative, and at that limit the test holds for each row
        // of the ellipse, so none ends up empty.
        int64_t inset = std::clamp<int64_t>(guess, 0, width / 2);
        while (inset > 0 && contains(inset - 1, dy))
            --inset;
        while (inset < width / 2 && !contains(inset, dy))
            ++inset;
        return int(inset);
    }

private:
    bool contains(int64_t inset, int64_t dy) const {
        int64_t dx = width - 2 * inset;
        return within(std::max<int64_t>(0, dx - 1), dy) || within(dx, std::max<int64_t>(0, dy - 1));
    }
    bool within(int64_t dx, int64_t dy) const {
        // The product of two 32-bit sizes fits into 64 bits, but its square needs 128.
        auto square = [](int64_t a, int64_t b) { return __int128(a * b) * (a * b); };
        return square(dx, height) + square(dy, width) <= square(width, height);
    }
    int64_t width, height;
};

} // namespace

BoxRuns runsOf(const RoundBox& shape, const RECT& visible) {
    const RECT& box = shape.box;
    BoxRuns runs;
    int top = std::max(box.top, visible.top), bottom = std::min(box.bottom, visible.bottom);
    // Upper and lower half are symmetrical. The row beyond the first visible one is needed, too.
    int rounded = shape.corner.cx > 1 && shape.corner.cy > 1 ? (shape.corner.cy + 1) / 2 : 0;
    auto fromEdge = [&](int y) { return std::min(y - box.top, box.bottom - 1 - y); };
    // The distance from the edge grows towards the middle, so the smallest one among the visible
    // rows is found at their first or last row.
    int first = std::max(0, std::min(fromEdge(top), fromEdge(bottom - 1)) - 1);
    std::vector<int> insets;
    Insets ellipse(shape.corner);
    for (int row = first; top < bottom && row < rounded && row <= first + 1 + (bottom - top); ++row)
        insets.push_back(ellipse.row(row));
    auto insetOf = [&](int row) { return row < rounded ? insets[size_t(row - first)] : 0; };
    size_t height = size_t(std::max(0, bottom - top));
    runs.whole.reserve(height);
    runs.edge.reserve(2 * height);
    for (int y = top; y < bottom; ++y) {
        int row = fromEdge(y), inset = insetOf(row);
        int left = box.left + inset, right = box.right - inset;
        runs.whole.push_back({y, left, right});
        // The edge continues up to the first pixel of the next outer row, so that it has no holes.
        int reach = row ? std::max(inset + 1, insetOf(row - 1)) : box.width();
        // Parts that touch or overlap become one run, so no pixel is listed twice. In the 5 by 5
        // ellipse, row 0 has reach 5 and gives one run, row 1 has reach 1 and gives two runs of
        // one pixel.
        if (reach >= box.width() - reach) {
            runs.edge.push_back({y, left, right});
        } else {
            runs.edge.push_back({y, left, box.left + reach});
            runs.edge.push_back({y, box.right - reach, right});
        }
    }
    return runs;
}

std::vector<FixedPoint> arcPoints(const RECT& box, double firstAngle, double lastAngle) {
    double radiusX = (box.width() - 1) / 2.0, radiusY = (box.height() - 1) / 2.0;
    double centerX = box.left + radiusX, centerY = box.top + radiusY;
    double radius = std::max({radiusX, radiusY, 1.0});
    // A chord over this angle strays from a circle by 0.1 pixel at most. Radius 100 gives about
    // 0.089, thus 71 pieces for a full turn.
    double step = 2 * std::acos(1 - 0.1 / radius);
    int pieces = std::clamp(int(std::ceil(std::fabs(lastAngle - firstAngle) / step)), 1, 10000);
    std::vector<FixedPoint> points;
    for (int i = 0; i <= pieces; ++i) {
        double angle = firstAngle + (lastAngle - firstAngle) * i / pieces;
        points.push_back({toFixed(centerX + radiusX * std::cos(angle)), toFixed(centerY - radiusY * std::sin(angle))});
    }
    return points;
}

Contour contourOf(const RoundBox& shape, double penWidth) {
    // A pen of width 3 moves the line inwards by 1, so its outer side still ends at the box's
    // edge.
    double inset = (penWidth - 1) / 2;
    double left = shape.box.left + inset, right = shape.box.right - 1 - inset;
    double top = shape.box.top + inset, bottom = shape.box.bottom - 1 - inset;
    // A pen wider than the box would swap the sides; both collapse to the middle instead.
    if (left > right) left = right = (left + right) / 2;
    if (top > bottom) top = bottom = (top + bottom) / 2;
    double radiusX = std::max(0.0, (shape.corner.cx - 1) / 2.0 - inset);
    double radiusY = std::max(0.0, (shape.corner.cy - 1) / 2.0 - inset);
    if (radiusX == 0 || radiusY == 0)
        return {{{toFixed(left), toFixed(top)},
                 {toFixed(right), toFixed(top)},
                 {toFixed(right), toFixed(bottom)},
                 {toFixed(left), toFixed(bottom)}},
                true};
    int pieces = int(arcPoints({0, 0, shape.corner.cx, shape.corner.cy}, 0, std::numbers::pi / 2).size()) - 1;
    Contour contour{{}, true};
    // Quarters follow counter-clockwise from the upper right, each around its own centre; the
    // straight sides arise between the last point of one and the first of the next.
    for (int corner = 0; corner < 4; ++corner) {
        double centerX = corner == 0 || corner == 3 ? right - radiusX : left + radiusX;
        double centerY = corner < 2 ? top + radiusY : bottom - radiusY;
        for (int i = 0; i <= pieces; ++i) {
            double angle = (corner + double(i) / pieces) * std::numbers::pi / 2;
            FixedPoint point{toFixed(centerX + radiusX * std::cos(angle)),
                             toFixed(centerY - radiusY * std::sin(angle))};
            if (contour.points.empty() || contour.points.back() != point) contour.points.push_back(point);
        }
    }
    return contour;
}
