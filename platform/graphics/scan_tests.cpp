// Compares filled shapes and thin lines with simple models that test the centre of each pixel.
#include "platform/graphics/scan.h"

#include <gtest/gtest.h>
#include <map>
#include <random>

#include "platform/graphics/ellipse.h"
#include "platform/graphics/line.h"

namespace {

using Counts = std::map<std::pair<int, int>, int>;

// Counts how often each pixel occurs, so that pixels filled twice are noticed too.
void count(Counts& counts, const Runs& runs) {
    for (const Run& run : runs)
        for (int x = run.left; x < run.right; ++x)
            ++counts[{x, run.y}];
}

// Counts the edges to the right of the centre that cross its row, with their direction; an edge includes its upper end
// only.
bool covers(const Contours& contours, FillRule rule, int x, int y) {
    // The centre of pixel x lies at the whole coordinate x, not at x + 0.5.
    int64_t px = int64_t(x) * fixedOne, py = int64_t(y) * fixedOne;
    int crossings = 0, turns = 0;
    for (const Contour& contour : contours)
        for (size_t i = 0; i < contour.points.size(); ++i) {
            FixedPoint a = contour.points[i], b = contour.points[(i + 1) % contour.points.size()];
            int turn = a.y < b.y ? 1 : -1;
            // From here on, a is the upper end. Horizontal edges never pass the next test, as no
            // row lies between their ends.
            if (turn < 0) std::swap(a, b);
            if (py < a.y || py >= b.y) continue;
            // Not negative if the edge crosses the row to the left of the centre or exactly in it.
            // For a vertical edge at 0 and a centre at 64, it is 64 times the height of the edge.
            int64_t side = (px - a.x) * (int64_t(b.y) - a.y) - (py - a.y) * (int64_t(b.x) - a.x);
            if (side < 0) continue; // pixels exactly on a left edge belong to the shape
            ++crossings;
            turns += turn;
        }
    // With even-odd, each crossing switches between outside and inside; with winding, edges in
    // opposite directions cancel each other.
    return rule == FillRule::EvenOdd ? crossings % 2 != 0 : turns != 0;
}

TEST(Scan, RandomPolygonsHaveThePixelsWhoseCentresLieInside) {
    std::mt19937 random(7);
    // Corners lie up to four pixels outside the box on each side, so that clipping is tested as
    // well.
    std::uniform_int_distribution<int> place(-4 * fixedOne, 24 * fixedOne), whole(-4, 24), length(3, 9);
    const RECT box{0, 0, 20, 20};
    for (int round = 0; round < 400; ++round) {
        // Every second round has two contours, which can overlap or cut holes into each other.
        Contours contours(1 + size_t(round % 2));
        for (Contour& contour : contours)
            for (int i = length(random); i > 0; --i)
                contour.points.push_back(round % 3 ? FixedPoint{place(random), place(random)}
                                                   : FixedPoint{whole(random) * fixedOne, whole(random) * fixedOne});
        FillRule rule = round % 5 < 2 ? FillRule::Winding : FillRule::EvenOdd;
        Counts counts;
        count(counts, scanContours(contours, rule, box));
        // A pixel that is missing in the map counts as 0. One filled twice has the count 2 and
        // fails even inside the shape.
        for (int y = 0; y < 20; ++y)
            for (int x = 0; x < 20; ++x)
                ASSERT_EQ(counts[std::pair(x, y)], covers(contours, rule, x, y)) << round << ": " << x << ", " << y;
    }
}

TEST(Scan, NeighboursMeetWithoutGapOrOverlapAlsoFarAway) {
    std::mt19937 random(11);
    // The second round repeats the test with large coordinates, where products need more bits and
    // rounding errors would show.
    for (int far : {0, farthestPixel / 2}) {
        // The mesh is 12 * 16 = 192 pixels wide, so the box of 200 cuts nothing off.
        const RECT box{far, far, far + 200, far + 200};
        // A mesh of triangles whose inner corners are moved at random.
        constexpr int cells = 12;
        FixedPoint grid[cells + 1][cells + 1];
        for (int y = 0; y <= cells; ++y)
            for (int x = 0; x <= cells; ++x) {
                // Corners on the border stay in place, so the mesh always fills the same square.
                bool inner = x > 0 && y > 0 && x < cells && y < cells;
                // Moves by at most 599/64, about 9.4 pixels, mostly to places between the pixel
                // centres.
                auto moved = [&](int at) { return (far + at * 16) * fixedOne + (inner ? int(random() % 600) : 0); };
                grid[y][x] = {moved(x), moved(y)};
            }
        Counts counts;
        for (int y = 0; y < cells; ++y)
            for (int x = 0; x < cells; ++x) {
                FixedPoint a = grid[y][x], b = grid[y][x + 1], c = grid[y + 1][x], d = grid[y + 1][x + 1];
                // Both triangles of a cell share the diagonal from a to d but follow it in
                // opposite directions, so the result must not depend on the direction of an edge.
                count(counts, scanContours({{{a, b, d}}}, FillRule::EvenOdd, box));
                count(counts, scanContours({{{a, d, c}}}, FillRule::EvenOdd, box));
            }
        for (int y = far; y < far + cells * 16; ++y)
            for (int x = far; x < far + cells * 16; ++x)
                ASSERT_EQ(counts[std::pair(x, y)], 1) << x << ", " << y;
    }
}

TEST(Lines, HaveOnePixelForEachStepAndEraseThemselvesBackwards) {
    const RECT box{-100, -100, 100, 100};
    std::mt19937 random(3);
    std::uniform_int_distribution<int> place(-40, 40);
    for (int round = 0; round < 300; ++round) {
        POINT a{place(random), place(random)}, b{place(random), place(random)};
        Runs there, back;
        addLine(there, a, b, box);
        addLine(back, b, a, box);
        Counts first, second;
        count(first, there);
        count(second, back);
        // A line takes one pixel per step along its longer axis: from (0, 0) to (7, 3) it has 7
        // pixels.
        size_t steps = size_t(std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)));
        ASSERT_EQ(first.size(), steps);
        // A line without length has no pixels, so there are no ends to add below.
        if (!steps) continue;
        // Each direction excludes its own last pixel.
        EXPECT_FALSE(first.contains({b.x, b.y}));
        first[{b.x, b.y}] = 1;
        second[{a.x, a.y}] = 1;
        // With both ends added, the two directions must have the same pixels; otherwise drawing a
        // line backwards wouldn't erase it.
        ASSERT_EQ(first, second) << round;

        // A smaller box must only remove pixels.
        const RECT part{-7, -9, 13, 11};
        Runs clipped;
        addLine(clipped, a, b, part);
        Counts rest;
        count(rest, clipped);
        // The end was only added for the comparison above; the clipped line excludes it too.
        first.erase({b.x, b.y});
        std::erase_if(first, [&](const auto& pixel) {
            return !part.contains({pixel.first.first, pixel.first.second});
        });
        ASSERT_EQ(rest, first) << round;
    }
}

// Both lines share one DashState, which carries the position in the pattern from the first line to
// the second.
TEST(Lines, DashesCountFromTheFirstPointAndGoOnAroundCorners) {
    const int lengths[] = {3, 2};
    // The second box begins at x = 50, so the clipped part of the line must still advance the
    // pattern.
    const RECT everything{0, 0, 100, 100}, right{50, 0, 100, 100};
    for (const RECT& box : {everything, right}) {
        DashState state(lengths);
        Runs dashes, gaps;
        addDashedLine(dashes, gaps, {0, 0}, {61, 0}, box, state);
        addDashedLine(dashes, gaps, {61, 0}, {61, 30}, box, state);
        Counts drawn, free;
        count(drawn, dashes);
        count(free, gaps);
        // 61 steps to the right and 30 down. The corner belongs to the second line, as the first
        // excludes its end; it is step 61, and 61 % 5 = 1 lies in a dash.
        for (int step = 0; step < 91; ++step) {
            std::pair<int, int> pixel = step < 61 ? std::pair(step, 0) : std::pair(61, step - 61);
            bool visible = pixel.first >= box.left;
            ASSERT_EQ(drawn.contains(pixel), visible && step % 5 < 3) << step;
            ASSERT_EQ(free.contains(pixel), visible && step % 5 >= 3) << step;
        }
    }
}

TEST(Ellipses, FillTheirBoxAndHaveAClosedEdge) {
    for (int width = 1; width <= 40; ++width)
        for (int height = 1; height <= 40; ++height) {
            const RECT box{5, 7, 5 + width, 7 + height};
            // The corners are as large as the box itself, so the rounded box is an ellipse.
            BoxRuns runs = runsOf({box, {width, height}}, {0, 0, 100, 100});
            ASSERT_EQ(runs.whole.size(), size_t(height));
            int widest = 0;
            for (size_t i = 0; i < runs.whole.size(); ++i) {
                // The name needs the colons because within a test, Run is a member of
                // testing::Test.
                const ::Run &run = runs.whole[i], &mirrored = runs.whole[runs.whole.size() - 1 - i];
                // Each row must be as far from the left side of the box as from the right one, and
                // equal to its mirror image at the other end.
                ASSERT_TRUE(run.left < run.right && run.left - box.left == box.right - run.right);
                ASSERT_EQ(run.left, mirrored.left);
                widest = std::max(widest, run.right - run.left);
            }
            // No row can be wider than the box because of the symmetry above, but at least one has
            // to reach both sides.
            ASSERT_EQ(widest, width);
            Counts edge, whole;
            count(edge, runs.edge);
            count(whole, runs.whole);
            for (auto& [pixel, times] : edge) {
                ASSERT_EQ(times, 1);
                ASSERT_TRUE(whole.contains(pixel));
            }
            // The edge has no holes: leaving the shape horizontally always crosses it.
            for (auto& [pixel, times] : whole) {
                if (edge.contains(pixel)) continue;
                // A pixel that isn't part of the edge must have all four neighbours within the
                // shape.
                for (auto [dx, dy] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}})
                    ASSERT_TRUE(whole.contains({pixel.first + dx, pixel.second + dy})) << width << " x " << height;
            }
        }
    // Exact even for ellipses larger than any screen.
    BoxRuns huge = runsOf({{-1000000, -1000000, 1000001, 1000001}, {2000001, 2000001}}, {0, 600000, 100, 600001});
    // The radius is 1000000.5 around pixel 0. In row 600000, the half width is about 800000.6, so
    // pixel 800000 is the last one inside. The clip box limits the rows here, but not the width of
    // the run.
    EXPECT_EQ(huge.whole[0].right, 800001);
}

} // namespace
