#include "drawing/geometry/unite_polygons.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {
// A dot in a ring, like in many letters and signs. Programs draw their outlines in any direction.
TEST(UnitedPolygons, StayAsTheyAreIfBothFillRulesShowTheSame) {
    constexpr int outer = 1, hole = 2, dot = 4;
    for (int reversed = 0; reversed <= (outer | hole | dot); ++reversed) {
        MSPPOLY ring;
        for (const auto& [bit, from, to] : {std::tuple{outer, 0, 100}, {hole, 20, 80}, {dot, 40, 60}}) {
            const auto begin = ring.points.insert(ring.points.end(), {{from, from}, {to, from}, {to, to}, {from, to}});
            if (reversed & bit) std::reverse(begin, ring.points.end());
            ring.counts.push_back(4);
        }
        const bool hasHole = !(reversed & outer) != !(reversed & hole);
        const MSPPOLY united = UniteByWinding(ring);
        EXPECT_EQ(united.counts.size(), hasHole ? 3 : 1) << reversed;
        EXPECT_EQ(united.points == ring.points, hasHole) << reversed;
    }
}
} // namespace
