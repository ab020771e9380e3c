#include "drawing/geometry/boolean.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <span>
#include <tuple>

#include "drawing/geometry/arrangement.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/box_tree.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/inside_test.h"
#include "drawing/geometry/measure.h"
#include "platform/base/exported.h"

namespace {
using Regions = std::vector<Region>;

template <typename T>
void append(std::vector<T>& to, std::vector<T> from) {
    std::move(from.begin(), from.end(), std::back_inserter(to));
}

struct Lines {
    std::vector<Path> closed, open;

    explicit Lines(const tagMEGAPPLINE& outline) {
        for (const tagMEGAPLINE& line : outline)
            if (line.count >= 2) (line.closed ? closed : open).emplace_back(line);
    }
};

// Tells which boundaries lie inside an outer one.
class Outer {
public:
    explicit Outer(Arrangement::Boundary from)
        : boundary(std::move(from)) {
        POINT corners[2];
        GetPointsBounds(boundary.polygon.data(), int(boundary.polygon.size()), corners);
        box = {corners[0].x, corners[0].y, corners[1].x, corners[1].y};
    }
    bool contains(RealPoint q) {
        if (!test) {
            std::vector<RealPoint> points;
            for (POINT p : boundary.polygon)
                points.push_back({double(p.x), double(p.y)});
            test.emplace(std::move(points));
        }
        return test->contains(q);
    }

    Arrangement::Boundary boundary;
    RECT box;
    int depth = 0; // how many others lie around it
    std::vector<Arrangement::Boundary> holes;

private:
    std::optional<InsideTest> test; // made when first needed
};

// Tells each outer boundary how deep it lies, and gives each hole to the innermost one around it.
void nest(std::vector<Outer>& outers, std::span<Arrangement::Boundary> holes) {
    // In upright stripes with as many boundaries across as down, so that neighbours lie close together.
    const auto byX = [](const Outer* a, const Outer* b) { return a->box.left < b->box.left; };
    const auto byY = [](const Outer* a, const Outer* b) { return a->box.top < b->box.top; };
    std::vector<Outer*> order;
    for (Outer& outer : outers)
        order.push_back(&outer);
    std::ranges::sort(order, byX);
    const size_t stripe = size_t(std::sqrt(double(order.size()))) + 1;
    for (size_t begin = 0; begin < order.size(); begin += stripe)
        std::ranges::sort(std::span(order).subspan(begin, std::min(stripe, order.size() - begin)), byY);
    std::vector<RECT> boxes;
    for (const Outer* outer : order)
        boxes.push_back(outer->box);
    const BoxTree tree(std::move(boxes));
    // Boundaries share no edges, so the middle of any edge tells where they lie.
    auto eachAround = [&](const Arrangement::Boundary& inner, auto visit) {
        const POINT a = inner.polygon[0], b = inner.polygon[1];
        const RealPoint middle = {(double(a.x) + b.x) / 2, (double(a.y) + b.y) / 2};
        const POINT near = {LONG(middle.x), LONG(middle.y)};
        tree.visit({near.x, near.y, near.x, near.y}, 0, [&](size_t i) {
            if (&order[i]->boundary != &inner && order[i]->contains(middle)) visit(*order[i]);
        });
    };
    for (Outer& outer : outers)
        eachAround(outer.boundary, [&](Outer&) { ++outer.depth; });
    for (Arrangement::Boundary& hole : holes) {
        Outer* parent = nullptr;
        eachAround(hole, [&](Outer& outer) {
            if (!parent || outer.depth > parent->depth) parent = &outer;
        });
        if (parent) parent->holes.push_back(std::move(hole));
    }
}

// Outer boundaries with their holes: those made anew come first, then in the order of the operands.
Regions toRegions(std::vector<Arrangement::Boundary> boundaries, int firstCount) {
    std::vector<Outer> outers;
    const auto holes = std::stable_partition(boundaries.begin(), boundaries.end(),
                                             [](const Arrangement::Boundary& one) { return one.area > 0; });
    for (auto one = boundaries.begin(); one != holes; ++one)
        outers.emplace_back(std::move(*one));
    nest(outers, {holes, boundaries.end()});
    auto byRing = [](const Arrangement::Boundary& a, const Arrangement::Boundary& b) { return a.ring < b.ring; };
    auto rank = [&](const Outer& outer) {
        const bool untouched = outer.boundary.whole;
        return std::tuple(untouched, untouched && outer.boundary.ring >= firstCount, outer.depth, outer.boundary.ring);
    };
    std::stable_sort(outers.begin(), outers.end(), [&](const Outer& a, const Outer& b) { return rank(a) < rank(b); });
    Regions regions;
    for (Outer& outer : outers) {
        regions.push_back({Ring(std::move(outer.boundary.path)), {}});
        std::stable_sort(outer.holes.begin(), outer.holes.end(), byRing);
        for (Arrangement::Boundary& hole : outer.holes)
            regions.back().holes.emplace_back(std::move(hole.path));
    }
    return regions;
}

// Read by the even-odd rule.
Regions toRegions(const std::vector<Path>& closed) {
    return toRegions(Arrangement(closed, {}).boundaries({false, true, false, true}), int(closed.size()));
}

Regions combine(const std::vector<Path>& a, const std::vector<Path>& b, MPLOP_OP operation) {
    const Arrangement::Wanted wanted = {false, operation != opIntersect, operation == opUnite, operation != opSubtract};
    std::vector<Arrangement::Boundary> boundaries = Arrangement(a, b).boundaries(wanted);
    // An outline of the second operand that comes back whole from an intersection is one unit off: stored drawings
    // are so.
    if (operation == opIntersect)
        for (Arrangement::Boundary& boundary : boundaries)
            if (boundary.whole && boundary.ring >= int(a.size()))
                for (POINT& p : boundary.path.points)
                    p = {p.x - (p.x > 0), p.y - (p.y > 0)};
    return toRegions(std::move(boundaries), int(a.size()));
}

// The parts of the open lines inside the other shape's outer boundaries.
std::vector<Path> clip(const std::vector<Path>& lines, const std::vector<Path>& closed) {
    std::vector<Path> result;
    if (lines.empty()) return result;
    const Regions regions = toRegions(closed);
    for (const Path& line : lines)
        for (const Region& region : regions)
            append(result, MEGAPLINE_Pair(line.line(), region.outer.line()).CreateResult(opIntersect));
    return result;
}

std::vector<Path> combine(Lines a, Lines b, MPLOP_OP operation) {
    std::vector<Path> result;
    for (Region& region : combine(a.closed, b.closed, operation)) {
        result.push_back(std::move(region.outer));
        std::move(region.holes.begin(), region.holes.end(), std::back_inserter(result));
    }
    if (operation == opIntersect) {
        append(result, clip(a.open, b.closed));
        append(result, clip(b.open, a.closed));
    } else if (operation == opUnite) {
        append(result, std::move(a.open));
        append(result, std::move(b.open));
    }
    return result;
}
} // namespace

Ring::Ring(Path path)
    : Path(std::move(path)) {
    const tagMEGAPLINE whole = line();
    const tagMEGAPPLINE outline = {const_cast<tagMEGAPLINE*>(&whole), 1};
    GetMPPLineBoundRect(&outline, &box, 0);
}

Shape StructureMegaPPLine(const tagMEGAPPLINE& outline) {
    Lines lines(outline);
    return {toRegions(lines.closed), std::move(lines.open)};
}

tagMEGAPPLINE* MegaPPLineBoolean(const tagMEGAPPLINE* a, const tagMEGAPPLINE* b, MPLOP_OP operation) {
    if (operation != opIntersect && operation != opSubtract && operation != opUnite) return nullptr;
    if (!a || !b) {
        if (operation == opIntersect || (operation == opSubtract && !a)) return nullptr;
        return CopyMegaPPLine(a ? a : b);
    }
    return exported([&] {
               const std::vector<Path> paths = combine(Lines(*a), Lines(*b), operation);
               return paths.empty() ? OutlineHolder() : toOutline(paths);
           })
        .release();
}

tagMEGAPPLINE* MEGAPPLINE_Operator::CreateOutput(tagMEGAPPLINE** first, int firstCount, tagMEGAPPLINE** second,
                                                 int secondCount, MPLOP_OP operation) const {
    if (firstCount < 1 || secondCount < 0) return nullptr;
    const std::span shapes(first, size_t(firstCount));
    const std::span others = operation == opSubtract ? std::span(second, size_t(secondCount)) : shapes.subspan(1);
    OutlineHolder result(MegaPPLineBoolean(first[0], others.empty() ? nullptr : others[0], operation));
    for (size_t i = 1; i < others.size(); ++i)
        result.reset(MegaPPLineBoolean(result.get(), others[i], operation));
    if (result)
        for (tagMEGAPLINE& line : *result)
            RemoveRepeatedLinePoints(&line);
    return result.release();
}
