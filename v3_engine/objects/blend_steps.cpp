/*
 * Computes the steps between two outlines one by one and hands them to a callback, which can end
 * the run by returning true. Matched pairs the points of the outlines, Pens and Fills mix the
 * look, and place() moves and turns the mixed outline. They all get the same part, which lies
 * strictly between 0 and 1. Pens and Fills return references to objects that the next step may
 * change, so a callback that keeps a pen or fill has to copy it.
 */
#include "v3_engine/objects/blend_steps.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

#include "platform/base/numbers.h"
#include "v3_engine/geometry/polylines.h"

namespace {
constexpr int32_t mostSteps = 1000; // limit for damaged files

int32_t between(int32_t from, int32_t to, double part) {
    // Halves are rounded up in both directions, so 10 to 15 and 15 to 10 both give 13 in the
    // middle. The difference is taken as double, since it could overflow as an integer.
    return cut(from + std::floor((double(to) - from) * part + 0.5));
}
COLORREF between(COLORREF from, COLORREF to, double part) {
    return RGB(between(GetRValue(from), GetRValue(to), part), between(GetGValue(from), GetGValue(to), part),
               between(GetBValue(from), GetBValue(to), part));
}

// The size is tested first, so front() is never called on an empty path, and two equal points
// don't count as closed.
bool isClosed(std::span<const POINT> path) { return path.size() > 2 && path.front() == path.back(); }

// Both outlines with the same number of points, which correspond to each other.
struct Matched {
    Matched(std::span<const POINT> a, std::span<const POINT> b)
        : start(resampled(a, b.size()))
        , end(resampled(b, a.size())) {
        // Open lines keep their direction and first point. A closed outline can begin anywhere and
        // run either way, so both are made to run alike and begin at the top; otherwise the steps
        // would twist.
        if (!isClosed(a) || !isClosed(b)) return;
        for (std::vector<POINT>* path : {&start, &end}) {
            if (polygonOrientation(*path) > 0) std::ranges::reverse(*path);
            rotateToTopPoint(*path);
        }
    }
    // Reads both outlines with the same index, so it relies on their equal size.
    std::vector<POINT> at(double part) const {
        std::vector<POINT> path(start.size());
        for (size_t i = 0; i < path.size(); ++i)
            path[i] = {between(start[i].x, end[i].x, part), between(start[i].y, end[i].y, part)};
        return path;
    }
    std::vector<POINT> start, end;
};

// Moves the centre of the outline along the path, and rotates the outline around it.
void place(std::vector<POINT>& path, std::span<const POINT> way, double part, double degrees) {
    const POINT center = polygonCentroid(path);
    const double length = PolylineLength(way.data(), int(way.size()));
    // Without a path, or with one of no length, the outline stays at its own mixed centre.
    const POINT target = length > 0 ? pointAtLength(way, length, length * part).point : center;
    const double cosine = std::cos(degrees * std::numbers::pi / 180), sine = std::sin(degrees * std::numbers::pi / 180);
    for (POINT& point : path) {
        const double x = double(point.x) - center.x, y = double(point.y) - center.y;
        // Computed from the offsets to the old centre, so moving and turning happen at once. With
        // 90 degrees, a point 10 to the right of the centre goes to 10 less in y.
        point = {cutHalf(target.x + x * cosine + y * sine), cutHalf(target.y + y * cosine - x * sine)};
    }
}

class Pens {
public:
    Pens(const CV3Pen& a, const CV3Pen& b)
        : from(a)
        , to(b)
        , step(a.style == CV3Pen::noOutline ? b : a) {
        // If an end has no outline, the steps change to a thin one of the other end's style.
        if (a.style == CV3Pen::noOutline) {
            from = b;
            // Colour and style are those of the other pen, so only the width changes: towards a
            // width of 40, a part of 0.25 gives 10.
            from.width = 0;
        } else if (b.style == CV3Pen::noOutline) {
            to = a;
            to.width = 0;
        }
    }
    const CV3Pen& at(double part) {
        // Only width and colour are mixed. The style stays as the constructor chose it, that of
        // the start unless the start has no outline.
        step.width = between(from.width, to.width, part);
        step.color = CV3Color(between(from.color.GetRGB(), to.color.GetRGB(), part));
        return step;
    }

private:
    CV3Pen from, to, step;
};

class Fills {
public:
    // A solid start gives way to the kind of the end, so solid to radial makes radial steps. The
    // initialisation of lasting reads from and to, so these must stay declared before it. The
    // references need the blend to outlive this object.
    Fills(const V3BlendSteps& blend)
        : from(blend.start.fill)
        , to(blend.end.fill)
        , ramp(blend.ramp)
        , lasting(from.kind == CV3Fill::solid ? to : from) {
        isMixed = (from.IsGradient() || from.kind == CV3Fill::solid) && (to.IsGradient() || to.kind == CV3Fill::solid);
        if (!isMixed) return;
        step.kind = lasting.kind;
        // Collects the stops of both gradients, sorted and without duplicates: 0, 100 and 0, 40,
        // 100 give 0, 40, 100. A solid fill adds none.
        std::set<int32_t> positions;
        for (const CV3Fill* fill : {&from, &to})
            for (const CV3ColorStop& stop : fill->stops)
                if (fill->IsGradient()) positions.insert(stop.position);
        for (const int32_t position : positions)
            step.stops.push_back({{}, position});
    }
    // Fills that can't be mixed, such as pictures, aren't changed; then the steps have the fill of the start.
    const CV3Fill& at(double part) {
        if (!isMixed) return lasting;
        if (step.kind == CV3Fill::solid) {
            // The ramp is used only between two solid fills. Its positions are whole percent, so a
            // part of 1/6 reads position 17.
            step.color = CV3Color(ramp.empty() ? between(from.color.GetRGB(), to.color.GetRGB(), part)
                                               : colorAt(ramp, int(part * 100 + 0.5)));
            return step;
        }
        // A solid side has the same colour at all positions, so the gradient fades into it or
        // grows out of it.
        for (CV3ColorStop& stop : step.stops)
            stop.color = CV3Color(between(colorOf(from, stop.position), colorOf(to, stop.position), part));
        // Takes the gradient's values first, since a solid fill has none of its own.
        const CV3Fill &a = from.IsGradient() ? from : to, &b = to.IsGradient() ? to : from;
        const int32_t turn = (b.angle - a.angle) % 360;
        // Takes the shorter way round: from 350 to 10 the turn is 20 instead of -340, and halfway
        // the angle is 0. Adding 360 below keeps the result from being negative, so -5 becomes
        // 355.
        const int32_t shortTurn = turn > 180 ? turn - 360 : turn < -180 ? turn + 360 : turn;
        step.angle = (between(a.angle, a.angle + shortTurn, part) + 360) % 360;
        step.steps = between(a.steps, b.steps, part);
        step.centerX = between(a.centerX, b.centerX, part);
        step.centerY = between(a.centerY, b.centerY, part);
        return step;
    }

private:
    static COLORREF colorOf(const CV3Fill& fill, int32_t position) {
        return fill.IsGradient() ? colorAt(fill.stops, position) : fill.color.GetRGB();
    }
    const CV3Fill &from, &to;
    const std::span<const CV3ColorStop> ramp;
    const CV3Fill& lasting;
    CV3Fill step;
    bool isMixed = false;
};
} // namespace

bool visitBlendSteps(const V3BlendSteps& blend, const VisitBlendStep& visit) {
    if (blend.start.path.empty() || blend.end.path.empty()) return false;
    const Matched outlines(blend.start.path, blend.end.path);
    // A negative count gives no steps.
    const int32_t count = std::clamp(blend.count, 0, mostSteps);
    Pens pens(blend.start.pen, blend.end.pen);
    Fills fills(blend);
    for (int32_t i = 0; i < count; ++i) {
        // Leaves out 0 and 1, which are the ends themselves: three steps are at 0.25, 0.5 and
        // 0.75.
        const double part = double(i + 1) / (count + 1);
        std::vector<POINT> path = outlines.at(part);
        // The first step isn't turned: a rotation of 90 over three steps gives 0, 30 and 60
        // degrees.
        place(path, blend.way, part, double(i) * blend.rotation / count);
        if (visit(path, fills.at(part), pens.at(part))) return true;
    }
    return false;
}
