// Tests many points against the same polygon. Edges are sorted into horizontal bands, so each test checks only those of
// one band.
#pragma once

#include <algorithm>
#include <vector>

#include "drawing/geometry/flatten.h"

// Whether a ray from q in direction +x crosses the edge.
inline bool crossesRay(RealPoint a, RealPoint b, RealPoint q) {
    return (a.y <= q.y) != (b.y <= q.y) && a.x + (q.y - a.y) * (b.x - a.x) / (b.y - a.y) > q.x;
}

class InsideTest {
public:
    explicit InsideTest(std::vector<RealPoint> polygon)
        : points(std::move(polygon))
        , bands(std::clamp<size_t>(points.size() / 4, 1, 4096)) {
        if (points.empty()) return;
        const auto [low, high] =
            std::minmax_element(points.begin(), points.end(), [](RealPoint a, RealPoint b) { return a.y < b.y; });
        top = low->y;
        bottom = high->y;
        // First pass: counts the edges of each band. Second pass: stores them.
        starts.resize(bands + 2);
        eachEntry([&](size_t band, size_t) { ++starts[band + 2]; });
        for (size_t i = 2; i < starts.size(); ++i)
            starts[i] += starts[i - 1];
        edges.resize(starts.back());
        eachEntry([&](size_t band, size_t edge) { edges[starts[band + 1]++] = uint32_t(edge); });
    }

    // Even-odd rule.
    bool contains(RealPoint q) const {
        if (points.empty() || !(q.y >= top && q.y <= bottom)) return false;
        const size_t band = bandOf(q.y);
        bool inside = false;
        for (uint32_t i = starts[band]; i < starts[band + 1]; ++i)
            inside ^= crossesRay(points[edges[i]], next(edges[i]), q);
        return inside;
    }

private:
    RealPoint next(size_t i) const { return points[i + 1 == points.size() ? 0 : i + 1]; }
    size_t bandOf(double y) const {
        return bottom > top ? std::min(bands - 1, size_t((y - top) / (bottom - top) * double(bands))) : 0;
    }
    template <typename Visit>
    void eachEntry(Visit visit) const {
        for (size_t i = 0; i < points.size(); ++i) {
            const auto [low, high] = std::minmax({points[i].y, next(i).y});
            if (low == high) continue;
            for (size_t band = bandOf(low), last = bandOf(high); band <= last; ++band)
                visit(band, i);
        }
    }

    std::vector<RealPoint> points;
    size_t bands;
    double top = 0, bottom = 0;
    std::vector<uint32_t> starts; // the edges of band i are from starts[i] to starts[i + 1]
    std::vector<uint32_t> edges;
};
