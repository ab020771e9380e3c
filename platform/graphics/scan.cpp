#include "platform/graphics/scan.h"

#include <algorithm>

#include "platform/base/types.h"

namespace {

// Edges are always stored downwards, so that two shapes that share one get the same crossings. In each row, the first
// column to the right of the edge is exactly column - lack / size, with 0 <= lack < size.
struct Edge {
    int firstRow, lastRow;
    int64_t column, lack, size;
    int64_t columnStep, lackStep;
    int turn;

    void step() {
        column += columnStep;
        lack += lackStep;
        if (lack >= size) {
            lack -= size;
            --column;
        }
    }
};

constexpr int firstRowFrom(int32_t y) { return (y + fixedOne - 1) >> 6; }

// Calculated with a type that can hold the product of a coordinate and a height.
template <typename Wide>
Edge makeEdge(FixedPoint from, FixedPoint to, int first, int last, int turn) {
    const int64_t dx = int64_t(to.x) - from.x, dy = int64_t(to.y) - from.y, size = dy * fixedOne;
    const Wide place = Wide(from.x) * dy + Wide(int64_t(first) * fixedOne - from.y) * dx;
    auto roundedUp = [](Wide value, int64_t by) {
        const Wide quotient = value / by;
        return int64_t(quotient + (value % by > 0));
    };
    Edge edge{first, last, roundedUp(place, size), 0, size, 0, 0, turn};
    edge.lack = int64_t(Wide(edge.column) * size - place);
    edge.columnStep = roundedUp(Wide(dx) * fixedOne, size);
    edge.lackStep = int64_t(Wide(edge.columnStep) * size - Wide(dx) * fixedOne);
    return edge;
}

void addEdge(std::vector<Edge>& edges, FixedPoint from, FixedPoint to, const RECT& box) {
    int turn = 1;
    if (from.y > to.y) {
        std::swap(from, to);
        turn = -1;
    }
    const int first = std::max(firstRowFrom(from.y), box.top), last = std::min(firstRowFrom(to.y), box.bottom);
    if (first >= last) return;
    // Coordinates may have 31 bits, so products may exceed 64 bits. Up to this limit they don't, which is much faster
    // and covers all screens.
    constexpr int32_t small = 1 << 25;
    const auto isSmall = [](FixedPoint p) { return p.x < small && p.x > -small && p.y < small && p.y > -small; };
    edges.push_back(isSmall(from) && isSmall(to) ? makeEdge<int64_t>(from, to, first, last, turn)
                                                 : makeEdge<__int128>(from, to, first, last, turn));
}

void addRow(Runs& runs, const std::vector<Edge*>& active, int y, FillRule rule, const RECT& box) {
    int inside = 0;
    int64_t left = 0;
    for (const Edge* edge : active) {
        bool was = inside != 0;
        inside = rule == FillRule::EvenOdd ? !inside : inside + edge->turn;
        if (!was) {
            left = edge->column;
        } else if (!inside) {
            int from = int(std::max<int64_t>(left, box.left)), to = int(std::min<int64_t>(edge->column, box.right));
            if (from >= to) continue;
            if (!runs.empty() && runs.back().y == y && runs.back().right == from)
                runs.back().right = to;
            else
                runs.push_back({y, from, to});
        }
    }
}

} // namespace

Runs scanContours(const Contours& contours, FillRule rule, const RECT& box) {
    std::vector<Edge> edges;
    size_t most = 0;
    for (const Contour& contour : contours)
        most += contour.points.size();
    edges.reserve(most);
    for (const Contour& contour : contours)
        for (size_t i = 0, count = contour.points.size(); i < count; ++i)
            addEdge(edges, contour.points[i], contour.points[i + 1 == count ? 0 : i + 1], box);
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.firstRow < b.firstRow; });

    Runs runs;
    std::vector<Edge*> active;
    auto next = edges.begin();
    for (int y = edges.empty() ? 0 : edges.front().firstRow; next != edges.end() || !active.empty(); ++y) {
        if (active.empty()) y = next->firstRow;
        for (; next != edges.end() && next->firstRow == y; ++next)
            active.push_back(&*next);
        // Insertion sort: the edges are nearly sorted from the previous row.
        for (size_t i = 1; i < active.size(); ++i) {
            Edge* edge = active[i];
            size_t at = i;
            for (; at > 0 && active[at - 1]->column > edge->column; --at)
                active[at] = active[at - 1];
            active[at] = edge;
        }
        addRow(runs, active, y, rule, box);
        std::erase_if(active, [y](const Edge* edge) { return edge->lastRow <= y + 1; });
        for (Edge* edge : active)
            edge->step();
    }
    return runs;
}
