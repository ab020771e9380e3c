// Lines of wide pens, cut into dashes.
#include "platform/graphics/stroke.h"

#include <gtest/gtest.h>
#include <random>

#include "platform/base/types.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scan.h"

namespace {

int64_t areaOf(const Runs& runs) {
    int64_t area = 0;
    for (const Run& run : runs)
        area += run.right - run.left;
    return area;
}

// Pictures with smooth edges are drawn in bands, and each band must show the same dashes.
TEST(Dashes, AreTheSameInAPartOfThePicture) {
    constexpr RECT everything{-1000, -1000, 1000, 1000}, part{40, 60, 100, 90};
    const StrokeStyle style{4, LineCap::Round, LineJoin::Round};
    const RECT near = grown(part, 3);
    std::mt19937 random(3);
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    for (int round = 0; round < 3000; ++round) {
        Contour line{{}, below(2) == 0};
        for (int i = 2 + below(5); i > 0; --i)
            line.points.push_back({below(200 * fixedOne), below(200 * fixedOne)});
        const double lengths[] = {1.0 + below(40), 5.0 + below(20)};
        const auto drawn = [&](const RECT& visible) {
            return scanContours(strokeContours(cutDashes({line}, lengths, visible), style), FillRule::Winding, part);
        };
        const Runs whole = drawn(everything), cut = drawn(near);
        // Round ends may differ slightly, because they are calculated at other positions.
        ASSERT_LE(areaOf(difference(whole, cut)) + areaOf(difference(cut, whole)), 3) << round;
    }
}

} // namespace
