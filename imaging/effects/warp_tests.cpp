#include "imaging/effects/test_pictures.h"
#include "imaging/effects/warp.h"

TEST(Warp, FourPointsGoWhereTheyBelong) {
    const Corners corners{{{20, 10}, {180, 30}, {160, 190}, {5, 140}}};
    const Projection toSource = Projection::from(corners, 301, 201);
    const double wanted[][2] = {{0, 0}, {300, 0}, {300, 200}, {0, 200}};
    for (size_t i = 0; i < 4; ++i) {
        const RealPoint at = toSource(corners[i].x, corners[i].y);
        EXPECT_NEAR(at.x, wanted[i][0], 1e-6);
        EXPECT_NEAR(at.y, wanted[i][1], 1e-6);
    }
    // Perspective preserves the intersection of the diagonals: it must be mapped to the centre of the source.
    const double slopeA = 180.0 / 140, slopeB = -110.0 / 175;
    const double x = (140 - 5 * slopeB - 10 + 20 * slopeA) / (slopeA - slopeB);
    const RealPoint middle = toSource(x, 10 + (x - 20) * slopeA);
    EXPECT_NEAR(middle.x, 150, 1e-6);
    EXPECT_NEAR(middle.y, 100, 1e-6);
}

TEST(Warp, PaintsTheQuadAndNothingElse) {
    const Pixels source = newPixels(40, 30, 24);
    std::fill_n(source->bits, source->byteCount(), 200);
    const Corners corners{{{10, 10}, {60, 20}, {50, 60}, {5, 40}}};
    for (const bool smooth : {false, true}) {
        const Pixels target = withAnyThreads([&] {
            Pixels pixels = newPixels(80, 80, 24);
            warp(viewOf(*source), viewOf(*pixels), Projection::from(corners, 40, 30),
                 {Sampling::cubic, smooth ? Edges::smooth : Edges::hard});
            return pixels;
        });
        int partly = 0;
        for (int y = 0; y < 80; ++y)
            for (int x = 0; x < 80; ++x) {
                double inside = 1e9; // the distance to the nearest side
                for (size_t i = 0; i < 4; ++i) {
                    const RealPoint a = corners[i], b = corners[(i + 1) % 4];
                    inside = std::min(inside, ((b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x)) /
                                                  std::hypot(b.x - a.x, b.y - a.y));
                }
                const int level = sampleAt(*target, x, y, 0);
                ASSERT_TRUE(inside < 0.001 || level == 200) << x << " " << y;
                ASSERT_TRUE(inside > (smooth ? -1.5 : -0.001) || level == 0) << x << " " << y;
                partly += level > 0 && level < 200;
            }
        EXPECT_EQ(partly > 50, smooth);
    }
}

TEST(Warp, TurnsAboutAnyPoint) {
    const Pixels source = gradient(61, 61);
    for (const double angle : {90.0, 180.0, -90.0, 360.0}) {
        const Pixels target = newPixels(61, 61, 24);
        warp(viewOf(*source), viewOf(*target), inverseOfTurn(angle, shiftForCentre(angle, {30, 30})), {});
        const int quarters = (int(angle) / 90 + 4) % 4;
        for (const auto [x, y] : {POINT{3, 7}, {60, 0}, {30, 30}}) {
            POINT to{x, y};
            for (int i = 0; i < quarters; ++i)
                to = {to.y, 60 - to.x};
            EXPECT_EQ(sampleAt(*source, x, y, 0), sampleAt(*target, to.x, to.y, 0)) << angle;
        }
    }
}
