/*
 * Checks Outline and Matrix with small shapes whose results can be worked out by hand. The tests
 * share no state, as each builds its own shapes. Arcs are compared with a tolerance, everything
 * else exactly.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <numbers>

#include "platform/geometry/outline.h"

TEST(Outline, isReadContourByContour) {
    Outline outline;
    outline.addBox({{0, 0}, {4, 3}});
    outline.lineTo({9, 9}); // continues where the closed contour began, as in PostScript
    outline.moveTo({1, 1});
    // Two thirds of the way from (1,1) to (4,4) is (3,3), and from (7,1) to (4,4) it is (5,3).
    // These are the control points expected below.
    outline.quadraticTo({4, 4}, {7, 1});
    outline.closeAll();

    std::vector<std::string> read;
    for (const Outline::Contour& contour : outline.contours()) {
        std::string text = fmt::format("{},{}", contour.start().x, contour.start().y);
        contour.trace([&](RealPoint end) { text += fmt::format(" l{},{}", end.x, end.y); },
                      [&](RealPoint a, RealPoint b, RealPoint end) {
                          text += fmt::format(" c{},{} {},{} {},{}", a.x, a.y, b.x, b.y, end.x, end.y);
                      });
        read.push_back(text + (contour.isClosed ? " z" : ""));
    }
    EXPECT_EQ(read, (std::vector<std::string>{"0,0 l4,0 l4,3 l0,3 z", "0,0 l9,9 z", "1,1 c3,3 5,3 7,1 z"}));
    EXPECT_EQ(outline.countContours(), 3u);
    // Iterators are equal when equally many steps remain, so an empty outline begins at its end.
    EXPECT_TRUE(Outline().contours().begin() == Outline().contours().end());
}

TEST(Outline, boundsFollowTheCurveAndNotItsControls) {
    Outline outline;
    outline.moveTo({0, 0});
    // Here y is 12t(1 - t), which peaks at 3 for t = 1/2, although the controls lie at 4.
    outline.curveTo({0, 4}, {8, 4}, {8, 0});
    EXPECT_EQ(outline.bounds(), (RealBox{{0, 0}, {8, 3}}));
    EXPECT_EQ(outline.controlBounds(), (RealBox{{0, 0}, {8, 4}}));
    EXPECT_TRUE(Outline().bounds().isEmpty());
}

TEST(Outline, arcsStayOnTheirEllipse) {
    const RoundShape ellipse{{5, 5}, {3, 1}, {-2, 4}};
    Outline outline;
    outline.moveTo(ellipse.at(0.5));
    outline.arcTo(ellipse, 0.5, 2 * std::numbers::pi);
    // One move, and four steps for the full turn.
    EXPECT_EQ(outline.steps.size(), 5u);
    EXPECT_NEAR(distance(outline.points.front(), outline.points.back()), 0, 1e-12);
    const RealBox box = outline.bounds();
    // 3cos(a) - 2sin(a) swings by hypot(3, 2), about 3.606. Cubic curves only come close to an
    // ellipse, hence the wide tolerance.
    EXPECT_NEAR(box.upper.x, 5 + std::hypot(3, 2), 2e-3);
    EXPECT_NEAR(box.upper.y, 5 + std::hypot(1, 4), 2e-3);
}

TEST(Outline, takesItsOwnPointsAgain) {
    Outline outline;
    outline.moveTo({1, 2});
    for (int i = 0; i < 100; ++i) {
        // The argument refers into the vector that grows during the call. Growth can move the
        // memory, and the point must survive that; a hundred rounds make it happen several times.
        outline.lineTo(outline.points.front());
        outline.moveTo(outline.points.front());
        outline.close();
        outline.lineTo(outline.points.front());
    }
    EXPECT_EQ(std::ranges::count(outline.points, RealPoint{1, 2}), std::ssize(outline.points));
}

TEST(Outline, knowsRectangles) {
    const auto isOne = [](std::vector<RealPoint> corners) {
        Outline outline;
        outline.addPolygon(corners);
        return outline.isRectangle();
    };
    EXPECT_TRUE(isOne({{1, 1}, {5, 1}, {5, 2}, {1, 2}}));
    // Runs the other way round and repeats its first corner at the end.
    EXPECT_TRUE(isOne({{1, 1}, {1, 5}, {2, 5}, {2, 1}, {1, 1}}));
    // The side from (5,2) to (1,3) isn't level.
    EXPECT_FALSE(isOne({{1, 1}, {5, 1}, {5, 2}, {1, 3}}));
    EXPECT_FALSE(isOne({{1, 1}, {5, 1}, {5, 2}}));
}

TEST(Matrix, mapsOneAfterTheOtherAndBack) {
    // turn maps (x,y) to (1 - 2y, 2x), so (3,4) becomes (-7,6), which shift takes to (3,26).
    const Matrix turn{0, 2, -2, 0, 1, 0}, shift{1, 0, 0, 1, 10, 20};
    EXPECT_EQ(turn.then(shift)({3, 4}), shift(turn({3, 4})));
    EXPECT_EQ(turn.inverse()(turn({3, 4})), (RealPoint{3, 4}));
    EXPECT_EQ(turn.around({{0, 0}, {1, 2}}), (RealBox{{-3, 0}, {1, 2}}));
}
