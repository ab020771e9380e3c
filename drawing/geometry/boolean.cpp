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
#include "platform/base/numbers.h"

namespace {
using Boundary = Arrangement::Boundary;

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

// An outer boundary with its holes. Tests whether other boundaries are inside.
class Outer {
public:
    explicit Outer(Boundary from)
        : boundary(std::move(from)) {}
    bool contains(RealPoint q) {
        if (!test) {
            std::vector<RealPoint> points;
            for (POINT p : boundary.polygon)
                points.push_back({double(p.x), double(p.y)});
            test.emplace(std::move(points));
        }
        return test->contains(q);
    }

    Boundary boundary;
    int depth = 0; // number of outer boundaries that contain this one
    std::vector<Boundary> holes;

private:
    std::optional<InsideTest> test; // created on first use
};

// Sets the depth of each outer boundary, and moves each hole to the innermost outer boundary that contains it.
void nest(std::vector<Outer>& outers, std::span<Boundary> holes) {
    // Sorts the boundaries into vertical stripes and each stripe by y, so that neighbours in the list are close
    // together.
    const auto byX = [](const Outer* a, const Outer* b) { return a->boundary.box.left < b->boundary.box.left; };
    const auto byY = [](const Outer* a, const Outer* b) { return a->boundary.box.top < b->boundary.box.top; };
    std::vector<Outer*> order;
    for (Outer& outer : outers)
        order.push_back(&outer);
    std::ranges::sort(order, byX);
    const size_t stripe = size_t(std::sqrt(double(order.size()))) + 1;
    for (size_t begin = 0; begin < order.size(); begin += stripe)
        std::ranges::sort(std::span(order).subspan(begin, std::min(stripe, order.size() - begin)), byY);
    std::vector<RECT> boxes;
    for (const Outer* outer : order)
        boxes.push_back(outer->boundary.box);
    const BoxTree tree(std::move(boxes));
    // Boundaries have no common edges, so testing the middle of any edge is sufficient.
    auto eachAround = [&](const Boundary& inner, auto visit) {
        const POINT a = inner.polygon[0], b = inner.polygon[1];
        const RealPoint middle = {(double(a.x) + b.x) / 2, (double(a.y) + b.y) / 2};
        const POINT near = {LONG(middle.x), LONG(middle.y)};
        tree.visit({near.x, near.y, near.x, near.y}, 0, [&](size_t i) {
            if (&order[i]->boundary != &inner && order[i]->contains(middle)) visit(*order[i]);
        });
    };
    for (Outer& outer : outers)
        eachAround(outer.boundary, [&](Outer&) { ++outer.depth; });
    for (Boundary& hole : holes) {
        Outer* parent = nullptr;
        eachAround(hole, [&](Outer& outer) {
            if (!parent || outer.depth > parent->depth) parent = &outer;
        });
        if (parent) parent->holes.push_back(std::move(hole));
    }
}

// Returns the outer boundaries with their holes. New ones come first, then the unchanged ones in the order of the
// operands.
std::vector<Outer> sorted(std::vector<Boundary> boundaries, int firstCount) {
    std::vector<Outer> outers;
    const auto holes =
        std::stable_partition(boundaries.begin(), boundaries.end(), [](const Boundary& one) { return one.area > 0; });
    for (auto one = boundaries.begin(); one != holes; ++one)
        outers.emplace_back(std::move(*one));
    nest(outers, {holes, boundaries.end()});
    auto byRing = [](const Boundary& a, const Boundary& b) { return a.ring < b.ring; };
    auto rank = [&](const Outer& outer) {
        const bool untouched = outer.boundary.whole;
        return std::tuple(untouched, untouched && outer.boundary.ring >= firstCount, outer.depth, outer.boundary.ring);
    };
    std::stable_sort(outers.begin(), outers.end(), [&](const Outer& a, const Outer& b) { return rank(a) < rank(b); });
    for (Outer& outer : outers)
        std::stable_sort(outer.holes.begin(), outer.holes.end(), byRing);
    return outers;
}

// Uses the even-odd rule.
std::vector<Region> toRegions(const std::vector<Path>& closed) {
    std::vector<Region> regions;
    for (Outer& outer : sorted(Arrangement(closed, {}).boundaries({false, true, false, true}), int(closed.size()))) {
        regions.push_back({Ring(std::move(outer.boundary.path)), {}});
        for (Boundary& hole : outer.holes)
            regions.back().holes.emplace_back(std::move(hole.path));
    }
    return regions;
}

// Returns the parts of the open lines that are inside the outer boundaries of the other shape.
std::vector<Path> clip(const std::vector<Path>& lines, const std::vector<Path>& closed) {
    std::vector<Path> result;
    if (lines.empty()) return result;
    const std::vector<Region> regions = toRegions(closed);
    for (const Path& line : lines)
        for (const Region& region : regions)
            append(result, MEGAPLINE_Pair(line.line(), region.outer.line()).CreateResult(opIntersect));
    return result;
}

// Combines a shape with others, one after another. Boundaries that are too far from the next shape are skipped.
class Joined {
public:
    explicit Joined(Lines first)
        : open(std::move(first.open)) {
        for (Path& path : first.closed)
            closed.push_back({.path = std::move(path)});
    }
    void join(Lines next, MPLOP_OP operation) {
        std::erase_if(open, [](const Path& path) { return path.points.size() < 2; }); // clipped to nothing
        const int count = int(closed.size());
        std::vector<Boundary> all;
        std::vector<Path> near;
        std::vector<int> numbers; // indices in `closed` of the paths in `near`
        const RECT area = reachOf(next);
        for (int i = 0; i < count; ++i) {
            Boundary& each = closed[size_t(i)];
            if (!isArranged || BoxTree::meet(each.box, area)) {
                near.push_back(std::move(each.path));
                numbers.push_back(i);
            } else if (operation != opIntersect) {
                each.ring = i;
                each.whole = true;
                all.push_back(std::move(each));
            }
        }
        const int nearCount = int(near.size());
        const Arrangement::Wanted wanted = {false, operation != opIntersect, operation == opUnite,
                                            operation != opSubtract};
        const auto changing = isArranged ? std::optional(area) : std::nullopt;
        std::vector<Boundary> boundaries;
        if (operation == opUnite || !near.empty())
            boundaries = Arrangement(near, next.closed, changing).boundaries(wanted);
        for (Boundary& made : boundaries) {
            const bool isOfNext = made.ring >= nearCount;
            // Unchanged outlines of the second operand are moved by one unit in an intersection, for compatibility with
            // stored drawings.
            if (operation == opIntersect && made.whole && isOfNext)
                for (POINT& p : made.path.points)
                    p = {p.x - (p.x > 0), p.y - (p.y > 0)};
            made.ring = isOfNext ? made.ring - nearCount + count : numbers[size_t(made.ring)];
            all.push_back(std::move(made));
        }
        closed.clear();
        for (Outer& outer : sorted(std::move(all), count)) {
            closed.push_back(std::move(outer.boundary));
            append(closed, std::move(outer.holes));
        }
        isArranged = true;
        joinOpen(std::move(next), near, operation);
    }
    bool isEmpty() const { return closed.empty() && open.empty(); }
    std::vector<Path> paths() && {
        std::vector<Path> result;
        for (Boundary& each : closed)
            result.push_back(std::move(each.path));
        append(result, std::move(open));
        return result;
    }

private:
    // Includes a margin, since rounding may move places together.
    static RECT reachOf(const Lines& lines) {
        constexpr int margin = 2;
        RECT area = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
        for (const std::vector<Path>* each : {&lines.closed, &lines.open})
            for (const Path& path : *each)
                for (const POINT p : path.points)
                    area = {std::min(area.left, p.x), std::min(area.top, p.y), std::max(area.right, p.x),
                            std::max(area.bottom, p.y)};
        return {cut(double(area.left) - margin), cut(double(area.top) - margin), cut(double(area.right) + margin),
                cut(double(area.bottom) + margin)};
    }
    void joinOpen(Lines next, const std::vector<Path>& near, MPLOP_OP operation) {
        if (operation == opIntersect) {
            open = clip(open, next.closed);
            append(open, clip(next.open, near));
        } else if (operation == opUnite) {
            append(open, std::move(next.open));
        } else {
            open.clear();
        }
    }

    std::vector<Boundary> closed; // each outer boundary is followed by its holes
    std::vector<Path> open;
    bool isArranged = false; // false: `closed` contains the original paths, which may cross
};

OutlineHolder outlineOf(Joined joined) {
    const std::vector<Path> paths = std::move(joined).paths();
    return paths.empty() ? OutlineHolder() : toOutline(paths);
}

// Applies MegaPPLineBoolean() to one shape after another; each may be null.
OutlineHolder joinAll(const tagMEGAPPLINE* first, std::span<tagMEGAPPLINE* const> others, MPLOP_OP operation) {
    std::optional<Joined> joined;
    if (first) joined.emplace(Lines(*first));
    for (const tagMEGAPPLINE* other : others) {
        if (!joined && other && operation == opUnite)
            joined.emplace(Lines(*other));
        else if (joined && other)
            joined->join(Lines(*other), operation);
        else if (operation == opIntersect)
            joined.reset();
        if (joined && joined->isEmpty()) joined.reset();
    }
    return joined ? outlineOf(std::move(*joined)) : OutlineHolder();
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
               Joined joined((Lines(*a)));
               joined.join(Lines(*b), operation);
               return outlineOf(std::move(joined));
           })
        .release();
}

tagMEGAPPLINE* MEGAPPLINE_Operator::CreateOutput(tagMEGAPPLINE** first, int firstCount, tagMEGAPPLINE** second,
                                                 int secondCount, MPLOP_OP operation) const {
    if (firstCount < 1 || secondCount < 0) return nullptr;
    const std::span shapes(first, size_t(firstCount));
    const std::span others = operation == opSubtract ? std::span(second, size_t(secondCount)) : shapes.subspan(1);
    OutlineHolder result(MegaPPLineBoolean(first[0], others.empty() ? nullptr : others[0], operation));
    if (others.size() > 1) result = exported([&] { return joinAll(result.get(), others.subspan(1), operation); });
    if (result)
        for (tagMEGAPLINE& line : *result)
            RemoveRepeatedLinePoints(&line);
    return result.release();
}
