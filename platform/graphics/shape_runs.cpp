/*
 * Converts figures and round boxes into runs of pixels for brush, pen and gaps. A figure is
 * scanned for its inside, and its outline is then drawn either as thin lines or as a stroked area.
 * A round box takes a shortcut with exact runs if its pen is thin and solid or missing; otherwise
 * it becomes a contour and goes through the figure's path. The parts may overlap until separate()
 * is called.
 */
#include "platform/graphics/shape_runs.h"

#include <numeric>

#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/ellipse.h"
#include "platform/graphics/line.h"
#include "platform/graphics/pen_line.h"
#include "platform/graphics/scan.h"

namespace {

// The empty case is handled first, since the inverted start values would otherwise be returned.
// Bottom is excluded: runs in rows 1 and 3 give top 1 and bottom 4.
RECT boxOf(const Runs& runs) {
    if (runs.empty()) return {};
    RECT box{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Run& run : runs)
        box = {std::min(box.left, run.left), std::min(box.top, run.y), std::max(box.right, run.right),
               std::max(box.bottom, run.y + 1)};
    return box;
}

void addThinOutline(ShapeRuns& runs, const Figure& figure, const RECT& visible, const std::vector<double>& lengths) {
    std::vector<int> pixels;
    for (double length : lengths)
        pixels.push_back(cutHalf(length));
    // If every length becomes 0, the pattern is dropped and the line is drawn solid. The sum is 64
    // bits wide so that long patterns can't overflow it.
    if (std::accumulate(pixels.begin(), pixels.end(), int64_t(0)) == 0) pixels.clear();
    for (const Contour& contour : figure.contours) {
        // The dash state lives for one contour: the pattern continues around corners and starts
        // anew with the next contour.
        DashState dashes(pixels);
        // A closed contour gets one more step, whose end wraps to the first point: with 3 points,
        // i runs from 1 to 3 and the last line goes from point 2 to point 0. An empty contour
        // never enters the loop, so the modulo can't divide by zero.
        for (size_t i = 1; i < contour.points.size() + contour.closed; ++i) {
            FixedPoint a = contour.points[i - 1], b = contour.points[i % contour.points.size()];
            POINT from{pixelOf(a.x), pixelOf(a.y)}, to{pixelOf(b.x), pixelOf(b.y)};
            if (pixels.empty())
                addLine(runs.outline, from, to, visible);
            else
                addDashedLine(runs.outline, runs.gaps, from, to, visible, dashes);
        }
    }
}

Runs wideOutline(const Contours& lines, const RECT& visible, const std::vector<double>& lengths, StrokeStyle style) {
    style.width = std::floor(style.width + 0.5);
    if (lengths.empty()) return scanContours(strokeContours(lines, style), FillRule::Winding, visible);
    // A dash outside the visible box can still reach into it with its caps and corners, so dashes
    // are cut in a larger box. Width 3 and miter limit 10 add 30 pixels on each side. The limit is
    // applied before the conversion to int, which a huge width would overflow.
    int reach = int(std::min(double(farthestPixel), style.width * std::max(2.0, style.miterLimit)));
    RECT near = grown(visible, reach);
    return scanContours(strokeContours(cutDashes(lines, lengths, near), style), FillRule::Winding, visible);
}

} // namespace

RECT ShapeRuns::box() const { return boxAround(boxOf(inside), boxAround(boxOf(outline), boxOf(gaps))); }

// The pen wins over its gaps, and both win over the brush. If eachOnce is false, outline and gaps
// keep their repeated pixels, and only the inside is cut.
void ShapeRuns::separate() {
    if (eachOnce) {
        normalize(outline);
        normalize(gaps);
        gaps = difference(gaps, outline);
    }
    if (!inside.empty()) inside = difference(difference(inside, outline), gaps);
}

ShapeRuns runsOf(const DrawState& state, const Figure& figure, Paint parts, const RECT& visible) {
    ShapeRuns runs;
    runs.eachOnce = figure.eachOnce;
    if (has(parts, Paint::Inside) && state.brush->kind != Brush::Null)
        runs.inside = scanContours(figure.contours, figure.winding ? FillRule::Winding : FillRule::EvenOdd, visible);
    if (!has(parts, Paint::Outline) || state.pen->kind() == PS_NULL) return runs;
    if (isThin(penWidth(state)))
        addThinOutline(runs, figure, visible, penDashes(state));
    else
        runs.outline = wideOutline(figure.contours, visible, penDashes(state), strokeStyle(state));
    if (!paintsGaps(state)) runs.gaps.clear();
    return runs;
}

ShapeRuns runsOf(const DrawState& state, const RoundBox& shape, Paint parts, const RECT& visible) {
    bool pen = has(parts, Paint::Outline) && state.pen->kind() != PS_NULL;
    double width = penWidth(state);
    if (pen && !isThin(width)) {
        // A pen inside of the frame passes its full width, rounded just as wideOutline() rounds
        // it; other wide pens pass 1.
        double inner = state.pen->kind() == PS_INSIDEFRAME ? std::floor(width + 0.5) : 1;
        return runsOf(state, Figure{{contourOf(shape, inner)}}, parts, visible);
    }
    if (pen && !penDashes(state).empty()) return runsOf(state, Figure{{contourOf(shape)}}, parts, visible);
    RoundBox exact = shape;
    if (!pen) {
        // A shape without a pen leaves the right column and the bottom row free, which the pen would have covered.
        --exact.box.right;
        --exact.box.bottom;
        // The corners shrink with the box, so an ellipse stays one: box and corner of 6 by 4 both
        // become 5 by 3. A box of one pixel becomes empty and draws nothing.
        exact.corner = {std::min(shape.corner.cx, exact.box.width()), std::min(shape.corner.cy, exact.box.height())};
    }
    if (exact.box.empty()) return {};
    BoxRuns box = runsOf(exact, visible);
    ShapeRuns runs;
    if (pen) runs.outline = std::move(box.edge);
    if (has(parts, Paint::Inside) && state.brush->kind != Brush::Null) runs.inside = std::move(box.whole);
    return runs;
}
