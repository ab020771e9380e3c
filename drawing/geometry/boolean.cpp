/*
 * Combines shapes in stages: an outline is divided into closed and open lines, the closed ones go
 * through one Arrangement that yields the boundaries of the wanted area, and nest() sorts these
 * into outer boundaries with holes. join() does this for two shapes; unite() calls it along a
 * binary tree for lists, and clip() cuts open lines with the regions of the other shape.
 * Boundaries are moved from stage to stage, so each can be used once. Outlines that are returned
 * are new and belong to the caller, and null stands for an empty one.
 */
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

    Lines() = default;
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
    // Builds the test from the polygon at the first call and keeps it, so boundaries whose box is
    // never hit cost nothing. The polygon must not change after that.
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
    // For 100 boundaries a stripe holds 11, which gives ten stripes with one boundary in the last.
    const size_t stripe = size_t(std::sqrt(double(order.size()))) + 1;
    for (size_t begin = 0; begin < order.size(); begin += stripe)
        std::ranges::sort(std::span(order).subspan(begin, std::min(stripe, order.size() - begin)), byY);
    std::vector<RECT> boxes;
    for (const Outer* outer : order)
        boxes.push_back(outer->boundary.box);
    // The tree reports positions in `boxes`, which are positions in `order` too, so `order` must
    // stay as it is from here on.
    const BoxTree tree(std::move(boxes));
    // Boundaries have no common edges, so testing the middle of any edge is sufficient.
    auto eachAround = [&](const Boundary& inner, auto visit) {
        const POINT a = inner.polygon[0], b = inner.polygon[1];
        const RealPoint middle = {(double(a.x) + b.x) / 2, (double(a.y) + b.y) / 2};
        // Cutting off the fraction can't lose a box that holds the middle, since boxes have whole
        // coordinates: if 2.5 is between left and right, then so is 2.
        const POINT near = {LONG(middle.x), LONG(middle.y)};
        tree.visit({near.x, near.y, near.x, near.y}, 0, [&](size_t i) {
            // An outer boundary is recognised by its address, so that it isn't counted as its own
            // container. The exact test is needed because a point can be in the box but outside
            // the polygon.
            if (&order[i]->boundary != &inner && order[i]->contains(middle)) visit(*order[i]);
        });
    };
    // All depths must be final before holes are assigned, as the choice below compares them.
    for (Outer& outer : outers)
        eachAround(outer.boundary, [&](Outer&) { ++outer.depth; });
    for (Boundary& hole : holes) {
        Outer* parent = nullptr;
        eachAround(hole, [&](Outer& outer) {
            // If an island in a hole has a hole itself, both outer boundaries contain that hole;
            // the island has depth 1 against 0 and gets it.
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
    // Must come before the sorting: the ranks use the depths that it sets, and the holes then move
    // along with their outer boundary.
    nest(outers, {holes, boundaries.end()});
    auto byRing = [](const Boundary& a, const Boundary& b) { return a.ring < b.ring; };
    auto rank = [&](const Outer& outer) {
        const bool untouched = outer.boundary.whole;
        // False sorts before true. With firstCount = 1, a new boundary has (false, false, ...),
        // ring 0 if left whole has (true, false, ...) and ring 1 has (true, true, ...). Among
        // equals, the less deeply nested one comes first.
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
    // The second operand is empty. Entries 1 and 3 select what is inside the first, with the index
    // read as in joinClosed().
    for (Outer& outer : sorted(Arrangement(closed, {}).boundaries({false, true, false, true}), int(closed.size()))) {
        regions.push_back({Ring(std::move(outer.boundary.path)), {}});
        for (Boundary& hole : outer.holes)
            regions.back().holes.emplace_back(std::move(hole.path));
    }
    return regions;
}

RECT boxOf(const Path& path) {
    // Starts inside out, so that the first point sets all sides. Control points count too, so the
    // box can be larger than the curve but not smaller.
    RECT box = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const POINT p : path.points)
        box = BoxTree::around(box, {p.x, p.y, p.x, p.y});
    return box;
}

std::vector<Path> without(const Ring& hole, std::vector<Path> lines) {
    std::vector<Path> result;
    for (Path& line : lines) {
        const MEGAPLINE_Pair pair(line.line(), hole.line());
        if (pair.apart())
            result.push_back(std::move(line));
        else
            append(result, pair.CreateResult(opSubtract));
    }
    return result;
}

// Returns the parts of the open lines that are inside the other shape, and not in its holes.
std::vector<Path> clip(const std::vector<Path>& lines, const std::vector<Path>& closed) {
    std::vector<Path> result;
    if (lines.empty()) return result;
    const std::vector<Region> regions = toRegions(closed);
    for (const Path& line : lines) {
        const RECT box = boxOf(line);
        for (const Region& region : regions) {
            if (!BoxTree::meet(box, region.outer.box)) continue;
            std::vector<Path> parts = MEGAPLINE_Pair(line.line(), region.outer.line()).CreateResult(opIntersect);
            for (const Ring& hole : region.holes)
                parts = without(hole, std::move(parts));
            append(result, std::move(parts));
        }
    }
    return result;
}

std::vector<Path> joinClosed(const std::vector<Path>& a, const std::vector<Path>& b, MPLOP_OP operation) {
    std::vector<Path> result;
    const int firstCount = int(a.size());
    // The index is 1 for places in `a` only, 2 for `b` only and 3 for both. Subtraction thus gives
    // {false, true, false, false}, and intersection selects the last entry alone.
    const Arrangement::Wanted wanted = {false, operation != opIntersect, operation == opUnite, operation != opSubtract};
    // The shift affects positive coordinates only: 2000 becomes 1999, while 0 and -5 stay.
    const auto add = [&](Boundary& boundary) {
        // Unchanged outlines of the second operand are moved by one unit in an intersection, for compatibility with
        // stored drawings.
        if (operation == opIntersect && boundary.whole && boundary.ring >= firstCount)
            for (POINT& p : boundary.path.points)
                p = {p.x - (p.x > 0), p.y - (p.y > 0)};
        result.push_back(std::move(boundary.path));
    };
    for (Outer& outer : sorted(Arrangement(a, b).boundaries(wanted), firstCount)) {
        add(outer.boundary);
        std::ranges::for_each(outer.holes, add);
    }
    return result;
}

// Open lines are clipped, kept or removed, as MegaPPLineBoolean() says.
Lines join(const Lines& a, const Lines& b, MPLOP_OP operation) {
    Lines result;
    result.closed = joinClosed(a.closed, b.closed, operation);
    if (operation == opIntersect) {
        result.open = clip(a.open, b.closed);
        append(result.open, clip(b.open, a.closed));
    } else if (operation == opUnite) {
        result.open = a.open;
        append(result.open, b.open);
    }
    return result;
}

BoxTree boxesOf(const std::vector<Path>& paths) {
    std::vector<RECT> boxes(paths.size());
    std::ranges::transform(paths, boxes.begin(), boxOf);
    return BoxTree(std::move(boxes));
}

// Compares bounding boxes only: false means that the path can't touch the others, true means that
// it might.
bool reaches(const Path& path, const BoxTree& others) {
    bool found = false;
    others.visit(boxOf(path), 0, [&](size_t) { found = true; });
    return found;
}

// Unites both halves of the list first: then each outline takes part in few steps. Outlines that lie apart from those
// of the other half are skipped.
Lines unite(std::span<const tagMEGAPPLINE* const> shapes) {
    if (shapes.empty()) return {};
    if (shapes.size() == 1) return shapes[0] ? Lines(*shapes[0]) : Lines();
    const size_t middle = shapes.size() / 2;
    // Eight shapes take three levels, so an outline goes through at most three joins instead of up
    // to seven.
    Lines first = unite(shapes.first(middle)), second = unite(shapes.subspan(middle));
    const BoxTree firstBoxes = boxesOf(first.closed), secondBoxes = boxesOf(second.closed);
    std::vector<Path> apart;
    const auto takeApart = [&](std::vector<Path>& paths, const BoxTree& others) {
        const auto away = std::ranges::stable_partition(paths, [&](const Path& path) { return reaches(path, others); });
        std::ranges::move(away, std::back_inserter(apart));
        paths.erase(away.begin(), away.end());
    };
    // If two boxes meet, both paths stay in the join, so no overlap is missed. A hole may be set
    // aside without its outline: the other half doesn't reach into it, and by the even-odd rule it
    // is a hole again once it is appended.
    takeApart(first.closed, secondBoxes);
    takeApart(second.closed, firstBoxes);
    Lines result = join(first, second, opUnite);
    append(result.closed, std::move(apart));
    return result;
}

// Leaves out null shapes and those that can't touch the paths, since subtracting them changes
// nothing. A shape is kept complete even if only one of its closed lines reaches the paths.
std::vector<const tagMEGAPPLINE*> reaching(const std::vector<Path>& paths,
                                           std::span<const tagMEGAPPLINE* const> shapes) {
    std::vector<const tagMEGAPPLINE*> result;
    std::ranges::copy_if(shapes, std::back_inserter(result), [boxes = boxesOf(paths)](const tagMEGAPPLINE* shape) {
        return shape &&
               std::ranges::any_of(Lines(*shape).closed, [&](const Path& path) { return reaches(path, boxes); });
    });
    return result;
}

OutlineHolder outlineOf(Lines lines) {
    append(lines.closed, std::move(lines.open));
    return lines.closed.empty() ? OutlineHolder() : toOutline(lines.closed);
}
} // namespace

Ring::Ring(Path path)
    : Path(std::move(path)) {
    // The parameter has been moved from, so this has to be the line of the new object. The box is
    // computed once; later changes to the points would leave it outdated.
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
    // A missing shape counts as empty: only a union, or `a` minus nothing, leaves something,
    // namely the shape that exists.
    if (!a || !b) {
        if (operation == opIntersect || (operation == opSubtract && !a)) return nullptr;
        return CopyMegaPPLine(a ? a : b);
    }
    return exported([&] { return outlineOf(join(Lines(*a), Lines(*b), operation)); }).release();
}

tagMEGAPPLINE* MEGAPPLINE_Operator::CreateOutput(tagMEGAPPLINE** first, int firstCount, tagMEGAPPLINE** second,
                                                 int secondCount, MPLOP_OP operation) const {
    if (firstCount < 1 || secondCount < 0) return nullptr;
    const std::span shapes(first, size_t(firstCount)), others(second, size_t(secondCount));
    OutlineHolder result;
    if (operation == opUnite) {
        result = exported([&] { return outlineOf(unite(shapes)); });
    } else if (operation == opSubtract && shapes[0]) {
        result = exported([&] {
            const Lines lines(*shapes[0]);
            // Uniting the others first means that `lines` is joined once, however many shapes are
            // subtracted.
            return outlineOf(join(lines, unite(reaching(lines.closed, others)), operation));
        });
    } else if (operation == opIntersect && firstCount > 1) {
        result.reset(MegaPPLineBoolean(shapes[0], shapes[1], operation));
        // Once the result is null it stays null, because an intersection with null returns null.
        for (const tagMEGAPPLINE* next : shapes.subspan(2))
            result.reset(MegaPPLineBoolean(result.get(), next, operation));
    }
    if (result)
        for (tagMEGAPLINE& line : *result)
            RemoveRepeatedLinePoints(&line);
    return result.release();
}
