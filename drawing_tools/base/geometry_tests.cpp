// Dragged frames, angles, and control points of nodes.
#include <gtest/gtest.h>

#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/quadrilateral.h"

namespace {
constexpr Quadrilateral box = {{{0, 0}, {100, 0}, {100, 60}, {0, 60}}};
// No two sides are parallel, so a drag that wrongly treats the frame as a rectangle or
// parallelogram gives different corners here.
constexpr Quadrilateral leaning = {{{0, 0}, {100, 20}, {130, 90}, {20, 60}}};

TEST(Frames, FollowTheirHandles) {
    struct Case {
        Quadrilateral frame;
        int handle;
        POINT target;
        bool distort;
        Quadrilateral expected;
    };
    // Without `distort`, moved sides keep their directions. Dragging the third corner of `leaning`
    // to (150, 110) fixes (0, 0), and the second corner slides along its side to (112.5, 22.5),
    // cut to (112, 22). With `distort`, a corner moves alone and a side takes the whole offset:
    // handle 4 goes from (100, 30) to (150, 10), which adds (50, -20) to both its corners. The
    // corner that stops at the diagonal lands at the foot of the perpendicular, 9600/13600 of the
    // way from (100, 0) to (0, 60). The last case needs products beyond 32 bits.
    const Case cases[] = {
        {box, firstCorner, {-10, -20}, false, {{{-10, -20}, {100, -20}, {100, 60}, {-10, 60}}}},
        {box, firstCorner, {-10, -20}, true, {{{-10, -20}, {100, 0}, {100, 60}, {0, 60}}}},
        {box, 4, {150, 10}, false, {{{0, 0}, {150, 0}, {150, 60}, {0, 60}}}},
        {box, 4, {150, 10}, true, {{{0, 0}, {150, -20}, {150, 40}, {0, 60}}}},
        {box, center, {60, 20}, false, {{{10, -10}, {110, -10}, {110, 50}, {10, 50}}}},
        {box, thirdCorner, {10, 10}, true, {{{0, 0}, {100, 0}, {29, 42}, {0, 60}}}}, // stops at the diagonal
        {leaning, thirdCorner, {150, 110}, false, {{{0, 0}, {112, 22}, {150, 110}, {25, 76}}}},
        {leaning, 6, {75, 95}, false, {{{0, 0}, {100, 20}, {139, 112}, {27, 82}}}},
        {{{{0, 0}, {2000000000, 0}, {2000000000, 1500000000}, {0, 1500000000}}},
         thirdCorner,
         {1000000001, 700000001},
         false,
         {{{0, 0}, {1000000001, 0}, {1000000001, 700000001}, {0, 700000001}}}},
    };
    for (const Case& each : cases) {
        Quadrilateral frame = each.frame;
        ApplyHandleDrag(frame, each.handle, each.target, each.distort);
        EXPECT_EQ(frame, each.expected) << "handle " << each.handle << " to " << each.target.x;
    }
    // Finding a handle and dragging it must agree on where it is, for the corners, the sides and
    // the center alike. A drag to the handle's own position must not let rounding creep into the
    // corners.
    for (int handle = firstCorner; handle <= center; ++handle) {
        EXPECT_EQ(ClassifyRectPoint(leaning, GetHandlePoint(leaning, handle)), handle);
        Quadrilateral frame = leaning;
        ApplyHandleDrag(frame, handle, GetHandlePoint(frame, handle), false);
        EXPECT_EQ(frame, leaning) << "it stays where it was taken";
    }
    // The diagonals lie on one line and so have no single crossing, but the center must still be
    // defined.
    const Quadrilateral flat = {{{0, 0}, {100, 0}, {100, 0}, {0, 0}}};
    EXPECT_EQ(GetHandlePoint(flat, center), (POINT{50, 0}));
}

TEST(Frames, RoundTheirCornersUpToHalfOfTheShortestSide) {
    double ratio = 0;
    // The ratio is the distance from the corner divided by half of the shortest side, here 60 / 2
    // = 30, so 15 gives 0.5.
    EXPECT_EQ(ProjectOnCornerSide(box, 0, {15, 40}, ratio), (POINT{15, 0}));
    EXPECT_DOUBLE_EQ(ratio, 0.5);
    // Index 1 measures from (100, 0) along the same side. The projection is 85 away, beyond the
    // limit of 30, so the ratio is held at 1.
    EXPECT_EQ(ProjectOnCornerSide(box, 1, {15, 40}, ratio), (POINT{71, 0}));
    EXPECT_DOUBLE_EQ(ratio, 1);
    // Index 7 is on the left side. The projection (0, -9) lies beyond the corner, which holds the
    // ratio at 0.
    EXPECT_EQ(ProjectOnCornerSide(box, 7, {5, -9}, ratio), (POINT{0, 0}));
    EXPECT_DOUBLE_EQ(ratio, 0);
}

TEST(Lines, MeetOnlyOnTheirSegments) {
    POINT at;
    EXPECT_TRUE(SegmentIntersection({0, 0}, {10, 10}, {0, 10}, {10, 0}, at));
    EXPECT_EQ(at, (POINT{5, 5}));
    // The first segment ends before the crossing, so the result is false although the extended
    // lines meet at (5, 5). Parallel lines, in contrast, set `at` to `nowhere`.
    EXPECT_FALSE(SegmentIntersection({0, 0}, {4, 4}, {0, 10}, {10, 0}, at));
    EXPECT_EQ(at, (POINT{5, 5}));
    EXPECT_FALSE(SegmentIntersection({0, 0}, {10, 0}, {20, 0}, {30, 0}, at));
    EXPECT_EQ(at, (POINT{nowhere, nowhere}));
    EXPECT_EQ(ProjectPointOnLine({0, 0}, {10, 10}, {0, -7}), (POINT{-3, -3})) << "toward zero";
}

TEST(Directions, GoInStepsOf15Degrees) {
    const struct {
        POINT point;
        double degrees;
    } directions[] = {{{-1, 0}, 0}, {{0, 1}, 90}, {{1, 0}, 180}, {{0, -1}, 270}, {{-1, -1}, 315}, {{0, 0}, 0}};
    for (const auto& each : directions)
        EXPECT_DOUBLE_EQ(PointAngleDeg(each.point, {0, 0}), each.degrees);
    // The switch isn't at the halfway point 7.5: 7.9 still gives 0, and 8 gives 15. 359 rounds up
    // to 360, which wraps to 0.
    EXPECT_EQ(RoundAngle15(7.9), 0);
    EXPECT_EQ(RoundAngle15(8), 15);
    EXPECT_EQ(RoundAngle15(359), 0);

    // Here 0 degrees points to positive x, unlike in the table above, and angles grow toward
    // negative y. The point is projected on the chosen direction: (100, -90) goes to ((100 + 90) /
    // 2, -95).
    const struct {
        POINT from, to;
        int angle;
    } cases[] = {{{100, 0}, {100, 0}, 0},
                 {{100, -90}, {95, -95}, 45},
                 {{3, -100}, {0, -100}, 90},
                 {{-70, 70}, {-70, 70}, 225},
                 {{86, 50}, {86, 49}, 330}};
    for (const auto& each : cases) {
        POINT point = each.from;
        EXPECT_EQ(ConstrainAngle15({0, 0}, point), each.angle);
        EXPECT_EQ(point, each.to);
    }
}

TEST(Nodes, BecomeSmoothAndStaySo) {
    // Lengths may differ by 395 and still count as symmetric; 396 makes the node smooth.
    EXPECT_EQ(ClassifyNodeSmoothness({-100, 0}, {0, 0}, {496, 0}), NodeKind::smooth);
    EXPECT_EQ(ClassifyNodeSmoothness({-100, 0}, {0, 0}, {495, 0}), NodeKind::symmetric);
    EXPECT_EQ(ClassifyNodeSmoothness({-3, -9000}, {0, 0}, {2, 9000}), NodeKind::symmetric) << "steep ones too";
    EXPECT_EQ(ClassifyNodeSmoothness({-100, 0}, {0, 0}, {100, 1}), NodeKind::cusp);
    EXPECT_EQ(ClassifyNodeSmoothness({100, 0}, {0, 0}, {100, 0}), NodeKind::cusp);
    EXPECT_EQ(ClassifyNodeSmoothness({0, 0}, {0, 0}, {100, 0}), NodeKind::cusp);
    for (const NodeKind kind : {NodeKind::symmetric, NodeKind::smooth})
        for (const POINT behind : {POINT{900, 300}, POINT{0, 5000}, POINT{0, 0}, POINT{-800, 10}}) {
            // The second point starts off the line, at a right angle or nearly so, on the node
            // itself, or on the same side as the first.
            POINT before = {-1000, 200}, after = behind;
            MakeNodeSmooth(kind, {0, 0}, before, after);
            // This relies on the order of the values of NodeKind: a node that must be smooth may
            // also turn out symmetric.
            EXPECT_LE(ClassifyNodeSmoothness(before, {0, 0}, after), kind);
            EXPECT_EQ(MirrorControlPoint(NodeKind::symmetric, before, {0, 0}, after), (POINT{-after.x, -after.y}));
        }
    // A smooth node keeps the length of the moved point, 50, and takes the direction opposite to
    // (100, 0). The expected length is 49 after conversion to integers.
    EXPECT_EQ(MirrorControlPoint(NodeKind::smooth, {0, 50}, {0, 0}, {100, 0}), (POINT{-49, 0}));
}
} // namespace
