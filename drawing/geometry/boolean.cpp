#include "drawing/geometry/boolean.h"

#include <algorithm>
#include <deque>
#include <iterator>
#include <numeric>
#include <optional>
#include <span>

#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/measure.h"
#include "platform/base/exported.h"

namespace {
using Regions = std::vector<Region>;
using Rings = std::vector<Ring>;

// How two rings lie to each other. Most pairs are told apart by their boxes.
class Relation {
public:
    Relation(const Ring& first, const Ring& second) {
        if (IntersectRects(nullptr, &first.box, &second.box)) pair.emplace(first.line(), second.line());
    }
    bool apart() const { return !pair || pair->apart(); }
    bool crossing() const { return pair && !pair->separate(); }
    bool firstInside() const { return pair && pair->firstInside(); }
    bool secondInside() const { return pair && pair->secondInside(); }
    Rings result(MPLOP_OP operation) const {
        Rings rings;
        for (Path& path : pair->CreateResult(operation))
            rings.emplace_back(std::move(path));
        return rings;
    }

private:
    std::optional<MEGAPLINE_Pair> pair;
};

size_t countPoints(const Rings& rings) {
    return std::accumulate(rings.begin(), rings.end(), size_t(0),
                           [](size_t count, const Ring& ring) { return count + ring.points.size(); });
}
size_t countPoints(const Region& region) { return region.outer.points.size() + countPoints(region.holes); }

template <typename T>
void append(std::vector<T>& to, std::vector<T> from) {
    std::move(from.begin(), from.end(), std::back_inserter(to));
}

// Where edges fall upon each other, rounding can bring a new crossing for each one that goes, so that splitting and
// joining would never end. One operation may write so many points, which is far more than shapes need; then it leaves
// what still crosses as it is.
class Combiner {
public:
    explicit Combiner(std::initializer_list<const tagMEGAPPLINE*> outlines) {
        size_t points = 0, lines = 0;
        for (const tagMEGAPPLINE* outline : outlines) {
            points += size_t(CountMegaPPLinePoints(outline));
            lines += size_t(outline->count);
        }
        pointsLeft = 20'000 + points * (200 + lines);
    }

    Shape structure(const tagMEGAPPLINE& outline);
    std::vector<Path> combine(Shape a, Shape b, MPLOP_OP operation);

private:
    Regions nest(Rings rings);
    Regions addHole(Region region, const Ring& ring);
    Regions subtract(Regions regions, const Ring& ring);
    Regions subtract(Regions regions, const Rings& rings);
    Regions subtract(Regions regions, const Region& other);
    Regions intersect(const Ring& a, const Ring& b);
    Regions intersect(const Region& a, const Region& b);
    std::optional<Regions> unite(const Region& a, const Region& b);
    Regions unite(Regions a, Regions b);

    void spend(size_t points) { pointsLeft -= std::min(pointsLeft, points); }

    size_t pointsLeft;
};

// Regions for closed polylines, read by the even-odd rule.
Regions Combiner::nest(Rings rings) {
    // Crossing rings are replaced by what each has alone. Those before `i` don't cross each other.
    for (size_t i = 1; i < rings.size() && pointsLeft > 0; ++i)
        for (size_t j = 0; j < i; ++j) {
            const Relation relation(rings[j], rings[i]);
            if (!relation.crossing()) continue;
            Rings parts = relation.result(opSubtract);
            append(parts, Relation(rings[i], rings[j]).result(opSubtract));
            spend(countPoints(parts));
            rings.erase(rings.begin() + long(i));
            rings.erase(rings.begin() + long(j));
            append(rings, std::move(parts));
            i = std::max<size_t>(i, 2) - 2; // both are gone; go on with the ring that has moved up
            break;
        }

    const size_t count = rings.size();
    std::vector<std::vector<size_t>> within(count); // the rings inside each ring
    std::vector<int> around(count);                 // how many rings not yet taken lie around each
    for (size_t i = 0; i < count; ++i)
        for (size_t j = i + 1; j < count; ++j) {
            const Relation relation(rings[i], rings[j]);
            if (!relation.firstInside() && !relation.secondInside()) continue;
            const size_t inner = relation.firstInside() ? i : j, outer = i + j - inner;
            within[outer].push_back(inner);
            ++around[inner];
        }

    Regions regions;
    std::vector<bool> taken(count);
    auto take = [&](size_t ring) {
        taken[ring] = true;
        for (size_t inner : within[ring])
            --around[inner];
    };
    for (bool found = true; found;) {
        found = false;
        for (size_t i = 0; i < count && !found; ++i) {
            if (taken[i] || around[i] != 0) continue;
            found = true;
            regions.push_back({std::move(rings[i]), {}});
            std::vector<size_t> holes;
            for (size_t inner : within[i])
                if (!taken[inner] && around[inner] == 1) holes.push_back(inner);
            take(i);
            for (size_t hole : holes) {
                regions.back().holes.push_back(std::move(rings[hole]));
                take(hole);
            }
        }
    }
    return regions;
}

// Cuts a hole that lies inside the region. It joins the holes that it overlaps; what they enclose becomes an island.
Regions Combiner::addHole(Region region, const Ring& ring) {
    Regions holes;
    for (Ring& hole : region.holes)
        holes.push_back({std::move(hole), {}});
    region.holes.clear();
    Regions islands;
    for (Region& hole : unite(std::move(holes), {{ring, {}}})) {
        region.holes.push_back(std::move(hole.outer));
        for (Ring& island : hole.holes)
            islands.push_back({std::move(island), {}});
    }
    islands.insert(islands.begin(), std::move(region));
    return islands;
}

Regions Combiner::subtract(Regions regions, const Ring& ring) {
    Regions result;
    for (Region& region : regions) {
        const Relation relation(region.outer, ring);
        if (relation.apart()) {
            result.push_back(std::move(region));
        } else if (relation.crossing()) {
            Regions parts = nest(relation.result(opSubtract));
            for (const Ring& hole : region.holes)
                parts = subtract(std::move(parts), hole);
            append(result, std::move(parts));
        } else if (!relation.firstInside()) {
            append(result, addHole(std::move(region), ring));
        }
    }
    return result;
}

Regions Combiner::subtract(Regions regions, const Rings& rings) {
    for (const Ring& ring : rings)
        regions = subtract(std::move(regions), ring);
    return regions;
}

Regions Combiner::intersect(const Ring& a, const Ring& b) {
    const Relation relation(a, b);
    return relation.apart() ? Regions() : nest(relation.result(opIntersect));
}

Regions Combiner::intersect(const Region& a, const Region& b) {
    return subtract(subtract(intersect(a.outer, b.outer), a.holes), b.holes);
}

// What is left lies outside the other region or in its holes.
Regions Combiner::subtract(Regions regions, const Region& other) {
    Regions inHoles;
    for (const Region& region : regions)
        for (const Ring& hole : other.holes)
            append(inHoles, subtract(intersect(region.outer, hole), region.holes));
    Regions result = subtract(std::move(regions), other.outer);
    append(result, std::move(inHoles));
    return result;
}

bool liesInHole(const Ring& ring, const Region& region) {
    return std::any_of(region.holes.begin(), region.holes.end(),
                       [&](const Ring& hole) { return Relation(ring, hole).firstInside(); });
}

// Nothing when the two don't overlap.
std::optional<Regions> Combiner::unite(const Region& a, const Region& b) {
    const Relation relation(a.outer, b.outer);
    if (relation.apart() || liesInHole(a.outer, b) || liesInHole(b.outer, a)) return {};
    Regions holes; // what neither of them fills
    for (const Ring& hole : b.holes)
        append(holes, subtract({{hole, {}}}, a.outer));
    for (const Ring& hole : a.holes) {
        append(holes, subtract({{hole, {}}}, b.outer));
        for (const Ring& other : b.holes)
            append(holes, intersect(hole, other));
    }
    Regions result = nest(relation.result(opUnite));
    for (const Region& hole : holes)
        result = subtract(std::move(result), hole.outer);
    return result;
}

// Neither list overlaps within itself. United regions come first, then those that stayed as they were.
Regions Combiner::unite(Regions a, Regions b) {
    struct Part {
        Region region;
        bool united;
    };
    std::vector<Part> done;
    std::deque<Part> waiting;
    for (Region& region : a)
        done.push_back({std::move(region), false});
    for (Region& region : b)
        waiting.push_back({std::move(region), false});
    while (!waiting.empty()) {
        Part next = std::move(waiting.front());
        waiting.pop_front();
        std::optional<Regions> both;
        for (size_t i = 0; i < done.size() && !both && pointsLeft > 0; ++i) {
            both = unite(done[i].region, next.region);
            if (both) done.erase(done.begin() + long(i));
        }
        if (!both) {
            done.push_back(std::move(next));
            continue;
        }
        for (Region& region : *both) { // it may overlap what its parts didn't
            spend(countPoints(region));
            waiting.push_front({std::move(region), true});
        }
    }
    std::stable_partition(done.begin(), done.end(), [](const Part& part) { return part.united; });
    Regions result;
    for (Part& part : done)
        result.push_back(std::move(part.region));
    return result;
}

// The parts of the open lines inside the other shape's outer boundaries.
std::vector<Path> clip(const std::vector<Path>& lines, const Regions& regions) {
    std::vector<Path> result;
    for (const Path& line : lines)
        for (const Region& region : regions)
            append(result, MEGAPLINE_Pair(line.line(), region.outer.line()).CreateResult(opIntersect));
    return result;
}

Shape Combiner::structure(const tagMEGAPPLINE& outline) {
    Shape shape;
    Rings rings;
    for (const tagMEGAPLINE& line : outline) {
        if (line.count < 2) continue;
        if (line.closed)
            rings.emplace_back(Path(line));
        else
            shape.openLines.emplace_back(line);
    }
    shape.regions = nest(std::move(rings));
    return shape;
}

std::vector<Path> Combiner::combine(Shape a, Shape b, MPLOP_OP operation) {
    Regions regions;
    std::vector<Path> result;
    switch (operation) {
    case opIntersect:
        for (const Region& one : a.regions)
            for (const Region& other : b.regions)
                append(regions, intersect(one, other));
        result = clip(a.openLines, b.regions);
        append(result, clip(b.openLines, a.regions));
        break;
    case opSubtract:
        regions = std::move(a.regions);
        for (const Region& other : b.regions)
            regions = subtract(std::move(regions), other);
        break;
    case opUnite:
        regions = unite(std::move(a.regions), std::move(b.regions));
        result = std::move(a.openLines);
        append(result, std::move(b.openLines));
        break;
    }
    std::vector<Path> closed;
    for (Region& region : regions) {
        closed.push_back(std::move(region.outer));
        std::move(region.holes.begin(), region.holes.end(), std::back_inserter(closed));
    }
    append(closed, std::move(result));
    return closed;
}
} // namespace

Ring::Ring(Path path)
    : Path(std::move(path)) {
    const tagMEGAPLINE whole = line();
    const tagMEGAPPLINE outline = {const_cast<tagMEGAPLINE*>(&whole), 1};
    GetMPPLineBoundRect(&outline, &box, 0);
}

Shape StructureMegaPPLine(const tagMEGAPPLINE& outline) { return Combiner({&outline}).structure(outline); }

tagMEGAPPLINE* MegaPPLineBoolean(const tagMEGAPPLINE* a, const tagMEGAPPLINE* b, MPLOP_OP operation) {
    if (operation != opIntersect && operation != opSubtract && operation != opUnite) return nullptr;
    if (!a || !b) {
        if (operation == opIntersect || (operation == opSubtract && !a)) return nullptr;
        return CopyMegaPPLine(a ? a : b);
    }
    return exported([&] {
               Combiner combiner({a, b});
               const std::vector<Path> paths =
                   combiner.combine(combiner.structure(*a), combiner.structure(*b), operation);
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
