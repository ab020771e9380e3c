/*
 * Computes the shapes between two drawn shapes and hands them to a visitor one at a time.
 * BlendSteps sets up the outline, fill, pen and path helpers once, then asks each for its state at
 * a parameter t that grows evenly between 0 and 1. The fills and pens it passes on can lie in
 * buffers inside these helpers, which the next step overwrites. HitTestBlend is itself such a
 * visitor, so it tests the same shapes that a painter would receive.
 */
#include "drawing/objects/blend_steps.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <vector>

#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/outline_blend.h"
#include "drawing/geometry/reach.h"
#include "drawing/painting/color_ramp.h"
#include "drawing/services/color.h"
#include "platform/base/numbers.h"

namespace {
using Fill = tagVNXFILLSTYLEDATA;

float mix(float a, float b, float t) { return a + t * (b - a); }
int mix(int a, int b, float t) { return cut(a + double(cutHalf(double(t) * (double(b) - a)))); }
uint32_t mixColors(uint32_t a, uint32_t b, float t) {
    auto part = [t](int from, int to) { return int((1 - t) * float(from) + t * float(to) + 0.5f); };
    return RGB(part(GetRValue(a), GetRValue(b)), part(GetGValue(a), GetGValue(b)), part(GetBValue(a), GetBValue(b)));
}

// ---- fills ----------------------------------------------------------------------------------------------------------

class FillBlend {
public:
    // Decides once between three cases: no fill at all (first stays null), the start's fill for
    // every step (changes stays false), or a mixture. A bitmap at either end can't be mixed, so
    // the start's fill is kept, as it is when the end has none.
    FillBlend(const Blend& blend, bool canFill) {
        const Fill *start = blend.start.fill, *end = blend.end.fill;
        if (!canFill || !start || start->kind == Fill::none) return;
        first = start;
        changes = end && start->kind != Fill::bitmap && end->kind != Fill::none && end->kind != Fill::bitmap;
        if (!changes) return;
        last = end;
        from.InitFromFill(*start);
        to.InitFromFill(*end);
        if (start->kind == Fill::solid && end->kind == Fill::solid) {
            if (!blend.colors.empty()) way.InitFromStops(blend.colors);
            return;
        }
        // The result has a stop at each position where one of the two ramps has one.
        std::vector<float> positions;
        for (const CPolyBuffer* ramp : {&from, &to})
            for (const CPolyBuffer::Stop& stop : ramp->stops())
                positions.push_back(stop.position);
        std::ranges::sort(positions);
        // unique() only finds equal neighbours, so the positions must be sorted before. Ramps with
        // stops at 0, 0.25, 1 and at 0, 1 yield 0, 0.25, 1.
        const auto doubles = std::ranges::unique(positions);
        positions.erase(doubles.begin(), doubles.end());
        for (const float position : positions)
            stops.push_back({{}, position});
    }

    const Fill* at(float t) { // null: not filled
        if (!changes) return first;
        // Two solid fills leave the stops empty, because the constructor returns before it
        // collects positions. Their colour comes from the given colours if there are any, else
        // from both ends.
        if (stops.empty()) {
            Fill solid = *first;
            solid.setColor(
                {ColorModel::rgb,
                 way.stops().empty() ? mixColors(from.GetColorAt(0), to.GetColorAt(0), t) : way.GetColorAt(t), 0});
            return keep(solid);
        }
        // If only one end is a gradient, its kind and geometry serve all steps and only the
        // colours change. If both are, the kind is the start's and the geometry is mixed.
        Fill gradient = first->isGradient() ? *first : *last;
        if (first->isGradient() && last->isGradient()) {
            gradient.centerX = mix(first->centerX, last->centerX, t);
            gradient.centerY = mix(first->centerY, last->centerY, t);
            gradient.angle = mix(first->angle, last->angle, t);
            gradient.steps = mix(first->steps, last->steps, t);
        }
        BlendRampColours(from, to, stops, t);
        gradient.stops = int32_t(stops.size());
        // The offset in bytes from the fill to its stops, which keep() copies directly behind it.
        gradient.firstStop = sizeof gradient;
        return keep(gradient);
    }

private:
    // Puts the fill and its stops into one contiguous block, as firstStop requires. The result
    // points into this block and is overwritten by the next call.
    const Fill* keep(const Fill& fill) {
        block.resize(sizeof fill / 4 + stops.size() * sizeof(tagFILLSTOP) / 4);
        std::memcpy(static_cast<void*>(block.data()), &fill, sizeof fill);
        if (!stops.empty())
            std::memcpy(static_cast<void*>(block.data() + sizeof fill / 4), stops.data(),
                        stops.size() * sizeof stops[0]);
        return reinterpret_cast<const Fill*>(block.data());
    }

    // Borrowed from the blend, which must outlive this object.
    const Fill *first = nullptr, *last = nullptr;
    bool changes = false;
    CPolyBuffer from, to, way;
    std::vector<tagFILLSTOP> stops;
    std::vector<uint32_t> block;
};

// ---- pens -----------------------------------------------------------------------------------------------------------

bool draws(const tagPenStylePack* pack) { return pack && pack->pen && pack->pen->color.model != ColorModel::none; }

class PenBlend {
public:
    // Without a visible pen at the start, no step has one. If only the end lacks it, the steps
    // keep the start's width and nib.
    explicit PenBlend(const Blend& blend) {
        if (!draws(blend.start.pen)) return;
        pack = *blend.start.pen;
        if (draws(blend.end.pen)) end = blend.end.pen->pen;
    }
    const tagPenStylePack* at(float t) { // null: no pen
        if (!pack) return nullptr;
        const tagVNXPENSTYLEDATA& start = *pack->pen;
        pen = start;
        pen.color = {ColorModel::rgb, CColor(&start.color).GetRGB(), 0};
        if (end) {
            pen.color.color = mixColors(pen.color.color, CColor(&end->color).GetRGB(), t);
            pen.width = mix(start.width, end->width, t);
            pen.nibAngle = mix(start.nibAngle, end->nibAngle, t);
            pen.nibRatio = mix(start.nibRatio, end->nibRatio, t);
        }
        // Everything in the pack except the pen itself stays as at the start. The result points to
        // members, so the next call changes it.
        drawn = *pack;
        drawn.pen = &pen;
        return &drawn;
    }

private:
    std::optional<tagPenStylePack> pack;
    const tagVNXPENSTYLEDATA* end = nullptr;
    tagVNXPENSTYLEDATA pen;
    tagPenStylePack drawn;
};

// ---- places ---------------------------------------------------------------------------------------------------------

// Positions of the steps along a path or with a rotation.
class Way {
public:
    // Without a path there are no points, and place() then neither moves nor turns a step.
    Way(const tagMEGAPPLINE* path, float angle)
        : angle(angle) {
        if (path && path->count > 0) points = MEGAPLINEToPOLYGON(path->lines).points;
        if (points.empty()) return;
        lengths = SegmentLengths(points.data(), int(points.size()));
        length = float(PolylineLength(points.data(), int(points.size())));
    }
    void place(tagMEGAPPLINE* outline, float t) const {
        // A path of at most two points without rotation leaves the outline where the blending of
        // the outlines put it.
        if (points.empty() || (points.size() <= 2 && angle == 0)) return;
        POINT center;
        // The centre is taken before turning, as it is both the pivot and the origin of the shift
        // to the target.
        GetCentroid(outline, &center, 0);
        const POINT target = length > 0
                                 ? PointAtDistanceCyclic(points.data(), int(points.size()), lengths.data(), t * length)
                                 : points[0];
        if (angle != 0) {
            tagTRANSFORMMATRIX2D turn;
            mtMakeRotationMatrixRad(&turn, nullptr, center.x, center.y, double(t) * angle);
            mtTransformMegalineInplace(outline, &turn);
        }
        // The sum starts with a double, so it can't overflow int before it is limited.
        const auto moved = [](double place, int from, int to) { return withinReach(cut(place + to - from)); };
        for (const tagMEGAPLINE& line : *outline)
            for (POINT& point : std::span(line.points, size_t(line.count)))
                point = {moved(point.x, center.x, target.x), moved(point.y, center.y, target.y)};
    }

private:
    const float angle;
    std::vector<POINT> points;
    std::vector<float> lengths;
    float length = 0;
};
} // namespace

void BlendRampColours(const CPolyBuffer& a, const CPolyBuffer& b, std::span<tagFILLSTOP> stops, float t) {
    for (tagFILLSTOP& stop : stops)
        stop.color = {ColorModel::rgb, mixColors(a.GetColorAt(stop.position), b.GetColorAt(stop.position), t), 0};
}

void BlendSteps(const Blend& blend, const BlendVisitor& visit) {
    if (!blend.start.outline || !blend.end.outline) return;
    OutlineBlend outlines(*blend.start.outline, *blend.end.outline);
    FillBlend fills(blend, outlines.hasClosedLines());
    PenBlend pens(blend);
    const Way way(blend.path, blend.angle);
    bool goesOn = visit(blend.start);
    // Three steps give 1/4, hence t = 0.25, 0.5 and 0.75. The limit at 0 keeps a count of -1 from
    // dividing by zero.
    const float step = 1 / (float(std::max(blend.steps, 0)) + 1);
    float t = step;
    for (int i = 0; i < blend.steps && goesOn; ++i, t += step) {
        tagMEGAPPLINE* outline = outlines.at(t);
        // An empty outline ends the steps, but the end is still visited.
        if (outline->count == 0) break;
        way.place(outline, t);
        goesOn = visit({outline, fills.at(t), pens.at(t), blend.start.image});
    }
    visit(blend.end);
}

bool HitTestBlend(const Blend& blend, const POINT& point, int tolerance, int* hit, uint32_t flags) {
    int found = 0;
    BlendSteps(blend, [&](const BlendEnd& shape) {
        // Needed because the end is visited even after false was returned; it must not replace an
        // earlier hit.
        if (found) return false;
        const MSPPOLY polygons = MegaPPLineToMSPPOLY(shape.outline);
        // Half of the pen lies on each side of the outline: a width of 500 adds 250 to the
        // tolerance.
        const int reach = tolerance + (shape.pen && shape.pen->pen ? shape.pen->pen->width / 2 : 0);
        if (shape.pen && IsPointNearPolySet(&polygons, &point, reach)) {
            found = blendOutline;
            return false;
        }
        const bool filled = shape.fill && shape.fill->kind != Fill::none;
        if (!filled && !(flags & alsoUnfilled)) return true;
        bool inside = false;
        for (const tagMEGAPLINE& line : *shape.outline) {
            if (!line.closed) continue;
            const std::vector<POINT> polygon = MEGAPLINEToPOLYGON(&line).points;
            // Each closed line around the point toggles the result, so a point within two nested
            // lines is in a hole and counts as outside.
            inside ^= IsPointInPolygon(polygon.data(), int(polygon.size()), &point) != 0;
        }
        if (inside) found = filled ? blendInside : blendUnfilled;
        return !found;
    });
    // Without a hit, the caller's value stays unchanged.
    if (found && hit) *hit = found;
    return found != 0;
}
