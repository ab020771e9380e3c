/*
 * Paints a gradient as a series of outlines in single colours, which go one by one to the caller's
 * fill function. shadeAreas paints the background, if there is one, and then chooses between a
 * gradient along an axis and one through circles. For both, Ramp samples the colour function into
 * stripes, and each visible stripe becomes a shape that is large enough for the visible box.
 * Shapes overlap and later ones cover earlier ones, so the order of the fill calls has to be kept.
 */
#include "graphic_filters/import/psimport/shading.h"

#include "graphic_filters/import/psimport/color_space.h"

namespace {
constexpr int mostSteps = 256;

Outline polygon(std::initializer_list<RealPoint> corners) {
    Outline path;
    for (const RealPoint& corner : corners)
        path.lineTo(corner);
    path.close();
    return path;
}

Outline circle(const RealPoint& center, double radius) {
    // The usual handle length with which four Bezier curves, one for each quarter, come very close
    // to a circle.
    const double reach = radius * 0.5522847498;
    const auto at = [&](double x, double y) { return RealPoint{center.x + x, center.y + y}; };
    Outline path;
    path.moveTo(at(radius, 0));
    path.curveTo(at(radius, reach), at(reach, radius), at(0, radius));
    path.curveTo(at(-reach, radius), at(-radius, reach), at(-radius, 0));
    path.curveTo(at(-radius, -reach), at(-reach, -radius), at(0, -radius));
    path.curveTo(at(reach, -radius), at(radius, -reach), at(radius, 0));
    path.close();
    return path;
}

// A circle in the opposite direction, which makes a hole in the area around it.
Outline hole(const RealPoint& center, double radius) {
    Outline path;
    // Mirrors the circle at the height of its centre: y becomes 2 * center.y - y, so place and
    // size stay and the direction turns.
    path.add(circle(center, radius), {1, 0, 0, -1, 0, 2 * center.y});
    return path;
}

struct Stripe {
    double from, to; // positions in the gradient, from 0 to 1
    ColorValue color;
};

// The colours of a gradient from one end to the other.
class Ramp {
public:
    explicit Ramp(const Value& shading)
        : space(shading["ColorSpace"])
        , function(shading["Function"])
        , domain(shading["Domain"].numbers()) {
        if (domain.size() < 2) domain = {0, 1};
        const std::vector<Value>& extends = shading["Extend"].items;
        startsBefore = !extends.empty() && extends[0].isTrue();
        goesOn = extends.size() > 1 && extends[1].isTrue();
    }

    // One stripe for each visible colour.
    std::vector<Stripe> stripes() const {
        // Takes the colour at the middle of each step and joins equal neighbours, so a gradient of
        // one colour gives one stripe from 0 to 1. The result is never empty, which callers rely
        // on when they use front and back.
        std::vector<Stripe> result;
        for (int i = 0; i < mostSteps; ++i) {
            const double from = double(i) / mostSteps, to = double(i + 1) / mostSteps;
            const double input = domain[0] + (domain[1] - domain[0]) * (from + to) / 2;
            const ColorValue color = space.color(function(std::span(&input, 1)));
            if (!result.empty() && result.back().color == color)
                result.back().to = to;
            else
                result.push_back({from, to, color});
        }
        return result;
    }
    bool startsBefore = false, goesOn = false;

private:
    ColorSpace space;
    Function function;
    std::vector<double> domain;
};

void shadeAlongAxis(const Value& shading, const RealBox& seen, const FillArea& fill) {
    const std::vector<double> ends = shading["Coords"].numbers();
    if (ends.size() < 4) return;
    const RealPoint start{ends[0], ends[1]}, axis{ends[2] - ends[0], ends[3] - ends[1]};
    const double square = axis.x * axis.x + axis.y * axis.y;
    // Ends that coincide give no direction and would lead to a division by zero below. The negated
    // test catches NaN too.
    if (!(square > 0)) return;
    // The extent of the visible area along the axis and to its sides.
    double first = RealBox::far, last = -RealBox::far, side = 0;
    for (const RealPoint& corner : seen.corners()) {
        // Both measures are in lengths of the axis. With Coords 0 0 4 0, the corner 8, 6 lies 8 *
        // 4 / 16 = 2 along it and 6 * 4 / 16 = 1.5 to the side.
        const double x = corner.x - start.x, y = corner.y - start.y;
        first = std::min(first, (x * axis.x + y * axis.y) / square);
        last = std::max(last, (x * axis.x + y * axis.y) / square);
        side = std::max(side, std::abs(x * axis.y - y * axis.x) / square);
    }
    const Ramp ramp(shading);
    const double begin = ramp.startsBefore ? first : std::max(first, 0.0);
    const double end = ramp.goesOn ? last : std::min(last, 1.0);
    const auto at = [&](double along, double across) {
        return RealPoint{start.x + axis.x * along + axis.y * across, start.y + axis.y * along - axis.x * across};
    };
    // Each stripe continues to the far end, so that no seams are visible.
    bool isFirst = true;
    const std::vector<Stripe> stripes = ramp.stripes();
    for (const Stripe& stripe : stripes) {
        const bool isLast = &stripe == &stripes.back();
        // Skips stripes outside the visible part, but keeps the last for an area beyond the end
        // and the first for one before the start. If 1.5 to 2 is visible and the gradient goes on,
        // the last colour fills it.
        if ((stripe.to <= begin && !isLast) || (stripe.from >= end && !isFirst)) continue;
        const double from = isFirst ? begin : stripe.from;
        isFirst = false;
        if (from < end) fill(polygon({at(from, -side), at(end, -side), at(end, side), at(from, side)}), stripe.color);
    }
}

struct Disc {
    RealPoint center;
    double radius = 0;
};

// The outline around two discs and the area between them.
Outline hull(const Disc& a, const Disc& b) {
    const double dx = b.center.x - a.center.x, dy = b.center.y - a.center.y, distance = std::hypot(dx, dy);
    Outline path = circle(b.center, b.radius);
    if (distance <= std::abs(b.radius - a.radius)) return path;
    // The angle between the axis and the points where the tangents touch. Equal radii give 90
    // degrees; radii 3 and 1 at distance 4 give acos(0.5), which is 60. The return above keeps the
    // argument between -1 and 1.
    const double turn = std::acos((a.radius - b.radius) / distance), axis = std::atan2(dy, dx);
    const auto edge = [&](const Disc& disc, double angle) {
        return RealPoint{disc.center.x + disc.radius * std::cos(angle), disc.center.y + disc.radius * std::sin(angle)};
    };
    path.add(polygon({edge(a, axis - turn), edge(b, axis - turn), edge(b, axis + turn), edge(a, axis + turn)}));
    return path;
}

void shadeThroughCircles(const Value& shading, const RealBox& seen, const FillArea& fill) {
    const std::vector<double> ends = shading["Coords"].numbers();
    if (ends.size() < 6) return;
    const Disc first{{ends[0], ends[1]}, std::abs(ends[2])}, last{{ends[3], ends[4]}, std::abs(ends[5])};
    const auto at = [&](double part) {
        return Disc{between(first.center, last.center, part),
                    std::max(first.radius + (last.radius - first.radius) * part, 0.0)};
    };
    const double distance = std::hypot(last.center.x - first.center.x, last.center.y - first.center.y);
    // Both are true for two equal circles in the same place, which then count as growing.
    const bool grows = last.radius - first.radius >= distance, shrinks = first.radius - last.radius >= distance;
    const Ramp ramp(shading);
    std::vector<Stripe> stripes = ramp.stripes();
    // One circle contains the other: larger rings come first.
    if (grows || shrinks) {
        const Disc &outer = grows ? last : first, &inner = grows ? first : last;
        const bool fillsInner = grows ? ramp.startsBefore : ramp.goesOn;
        const auto ring = [&](Outline path, const ColorValue& color) {
            // Without an extension on the inner side, the inner circle has to stay unpainted, so
            // each ring leaves it out.
            if (!fillsInner && inner.radius > 0) path.add(hole(inner.center, inner.radius));
            fill(path, color);
        };
        // Puts the outermost stripe first, both for the painting order and for the colour around
        // the outer circle.
        if (grows) std::ranges::reverse(stripes);
        if (grows ? ramp.goesOn : ramp.startsBefore) {
            Outline around = outlineOf(seen);
            around.add(hole(outer.center, outer.radius), {});
            fill(around, stripes.front().color);
        }
        for (const Stripe& stripe : stripes) {
            const Disc disc = at(grows ? stripe.to : stripe.from);
            ring(circle(disc.center, disc.radius), stripe.color);
        }
        return;
    }
    const double size = std::hypot(seen.width(), seen.height()), change = last.radius - first.radius;
    // Parts are measured in distances between the centres: a visible diagonal of 10 and a distance
    // of 4 give 1 + 20 / 4 = 6.
    const double reach = 1 + 2 * size / std::max(distance, 1e-9);
    // The cone ends at the point where the radius is 0.
    const double point = change != 0 ? -first.radius / change : RealBox::far;
    if (ramp.startsBefore) fill(hull(at(point < 0 ? std::max(point, -reach) : -reach), first), stripes.front().color);
    for (const Stripe& stripe : stripes)
        fill(hull(at(stripe.from), at(stripe.to)), stripe.color);
    if (ramp.goesOn) fill(hull(last, at(point > 1 ? std::min(point, reach) : reach)), stripes.back().color);
}
} // namespace

void shadeAreas(const Value& shading, const RealBox& seen, const FillArea& fill) {
    if (seen.isEmpty()) return;
    if (shading["Background"].kind == Value::Array)
        fill(outlineOf(seen), ColorSpace(shading["ColorSpace"]).color(shading["Background"].numbers()));
    // Types other than 2 and 3 get no more than the background here.
    switch (int(shading["ShadingType"].numberOr(0))) {
    case 2: return shadeAlongAxis(shading, seen, fill);
    case 3: return shadeThroughCircles(shading, seen, fill);
    default: break;
    }
}
