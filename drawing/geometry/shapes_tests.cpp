/*
 * Outlines returned by the drawing functions go through nodes(), which takes ownership and leaves
 * a plain list of coordinates and flags to compare. Small shapes are compared exactly, large ones
 * within a tolerance. The corners of a frame are listed in order around it, and y grows downwards,
 * so expected positions subtract the sine. The star tests start from one relative period in a
 * fixed frame; the last one sends it through document coordinates and back, with and without an
 * edit.
 */
#include "drawing/geometry/shapes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/star.h"
#include "drawing/geometry/test_shapes.h"

namespace {
// Comparing the flag as well tells a corner from a curve's control point in the same place.
// GoogleTest finds PrintTo through the argument's type and uses it when a comparison fails.
struct Node {
    LONG x, y;
    int32_t flag;
    bool operator==(const Node&) const = default;
    friend void PrintTo(const Node& node, std::ostream* out) { *out << node.x << "," << node.y << ":" << node.flag; }
};
using Nodes = std::vector<Node>;

// Null becomes an empty list, so a failed creation shows up as a mismatch instead of a crash. Of a
// longer outline just the first line is read. In the expected lists, flag 1 is a node before a
// straight side, 2 the start of a curve, 3 and 4 its control points, and 100 the end.
Nodes nodes(tagMEGAPPLINE* outline) {
    const OutlineHolder holder(outline);
    Nodes result;
    if (outline)
        for (int i = 0; i < outline->lines->count; ++i)
            result.push_back({outline->lines->points[i].x, outline->lines->points[i].y, outline->lines->flags[i]});
    return result;
}

// Half the shortest side is 25, so corners with ratio 1 take 25 units from both ends of a side and
// use up the sides of length 50.
const POINT wide[] = {{0, 0}, {100, 0}, {100, 50}, {0, 50}};
const POINT square[] = {{0, 0}, {100, 0}, {100, 100}, {0, 100}};

Nodes rectangle(const POINT* c, unsigned kind, float ratio) {
    return nodes(CreateMegaPPLineAsRectangle(c, c + 1, c + 2, c + 3, kind, ratio));
}
tagMEGAPPLINE* arc(const POINT* c, double start, double end, int open) {
    return CreateMegaPPLineAsCircle(c, c + 1, c + 2, c + 3, float(start), float(end), open);
}
constexpr double pi = std::numbers::pi;
} // namespace

TEST(Shapes, rectangles) {
    const Nodes plain = {{0, 0, 1}, {100, 0, 1}, {100, 50, 1}, {0, 50, 1}, {0, 0, 100}};
    EXPECT_EQ(plain, rectangle(wide, cornerPlain, 1));
    // A ratio of 0 and the unknown kind 7 both fall back to plain corners.
    EXPECT_EQ(plain, rectangle(wide, cornerRound, 0));
    EXPECT_EQ(plain, rectangle(wide, 7, 1));
    // Sides towards smaller coordinates are one unit shorter, for compatibility with stored drawings.
    EXPECT_EQ((Nodes{{25, 0, 1},
                     {75, 0, 2},
                     {89, 0, 3},
                     {100, 11, 4},
                     {100, 25, 1},
                     {100, 25, 2},
                     {100, 39, 3},
                     {89, 50, 4},
                     {76, 50, 1},
                     {24, 50, 2},
                     {11, 50, 3},
                     {0, 39, 4},
                     {0, 26, 1},
                     {0, 24, 2},
                     {0, 11, 3},
                     {11, 0, 4},
                     {25, 0, 100}}),
              rectangle(wide, cornerRound, 1));
    // Chamfers end at the same points as round corners but need no control points: 4 * 2 + 1 = 9
    // nodes instead of 4 * 4 + 1 = 17.
    EXPECT_EQ((Nodes{{25, 0, 1},
                     {75, 0, 1},
                     {100, 25, 1},
                     {100, 25, 1},
                     {76, 50, 1},
                     {24, 50, 1},
                     {0, 26, 1},
                     {0, 24, 1},
                     {25, 0, 100}}),
              rectangle(wide, cornerChamfer, 1));
    const Nodes inverted = rectangle(square, cornerInvertedRound, 0.5f);
    ASSERT_EQ(17u, inverted.size());
    EXPECT_EQ((Node{76, 0, 2}), inverted[1]);
    // The first control point is straight below the start of the curve. For a round corner it
    // would be on the side itself, at y = 0.
    EXPECT_EQ((Node{76, 14, 3}), inverted[2]) << "the curve bends into the rectangle";
    // The corners coincide in pairs, so two sides have length 0. The full number of nodes is still
    // expected.
    const POINT flat[] = {{5, 5}, {5, 5}, {90, 5}, {90, 5}};
    EXPECT_EQ(17u, rectangle(flat, cornerRound, 1).size()) << "a side without length has no direction";
}

TEST(Shapes, ellipsesArcsAndPies) {
    // Angle 0 is the centre of the right side, and angles grow counterclockwise on the screen. The
    // control points are about 0.55 of the radius away from the ends of the curve: 50 - 28 = 22
    // and 50 + 28 = 78.
    const Nodes quarter = {{100, 50, 2}, {100, 22, 3}, {78, 0, 4}, {50, 0, 100}};
    // Equal angles stand for the whole ellipse: four curves with three nodes each and the end make
    // 13.
    const Nodes ellipse = nodes(arc(square, 1, 1, 1));
    ASSERT_EQ(13u, ellipse.size());
    // The last node of the quarter is left out because in the ellipse it starts the next curve and
    // has another flag.
    EXPECT_TRUE(std::equal(quarter.begin(), quarter.end() - 1, ellipse.begin()));
    EXPECT_EQ((Node{100, 50, 100}), ellipse.back());
    EXPECT_EQ(quarter, nodes(arc(square, 0, pi / 2, 1)));
    EXPECT_EQ((Nodes{{100, 50, 2}, {100, 22, 3}, {78, 0, 4}, {50, 0, 1}, {50, 50, 1}, {100, 50, 100}}),
              nodes(arc(square, 0, pi / 2, 0)));
    const POINT line[] = {{0, 0}, {100, 0}, {100, 0}, {0, 0}};
    EXPECT_EQ(13u, nodes(arc(line, 0, 1, 1)).size()) << "a frame without a centre gets the whole ellipse";

    const POINT large[] = {{-10000, -10000}, {10000, -10000}, {10000, 10000}, {-10000, 10000}};
    // An arc is split at the centres of the sides, so the number of curves is the number of
    // quarters it touches. From 80 to 10 degrees it passes 90, 180, 270 and 360 and needs five.
    const struct {
        int start, end;
        size_t curves;
    } cases[] = {{10, 80, 1}, {0, 90, 1},  {270, 90, 2}, {100, 90, 4},
                 {80, 10, 5}, {350, 0, 1}, {-90, 90, 2}, {45, 270, 3}};
    for (const auto& c : cases) {
        const Nodes part = nodes(arc(large, c.start * pi / 180, c.end * pi / 180, 1));
        EXPECT_EQ(3 * c.curves + 1, part.size()) << c.start << " to " << c.end;
        for (auto [node, degrees] : {std::pair(part.front(), c.start), {part.back(), c.end}}) {
            const double angle = degrees * pi / 180;
            // One degree is about 175 units on this radius, so a tolerance of 150 still notices an
            // end that is a degree off.
            EXPECT_NEAR(10000 * std::cos(angle), node.x, 150) << c.start << " to " << c.end;
            EXPECT_NEAR(-10000 * std::sin(angle), node.y, 150) << c.start << " to " << c.end;
        }
    }
}

TEST(Shapes, frames) {
    POINT q[4];
    const POINT center = {0, 0}, side = {10, 0};
    // The side's centre is 10 units to the right, so the second and third corners are at x = 10
    // and the square extends 10 units from its centre each way.
    mrCountRectFromCenterAndAngle(&center, &side, q, q + 1, q + 2, q + 3);
    EXPECT_EQ((std::vector<POINT>{{-10, 10}, {10, 10}, {10, -10}, {-10, -10}}), std::vector<POINT>(q, q + 4));

    const POINT large[] = {{0, 0}, {10000, 0}, {10000, 10000}, {0, 10000}},
                trapezium[] = {{2000, 0}, {8000, 0}, {10000, 10000}, {0, 10000}};
    const POINT inside = {2500, 7500}, corner = {10000, 0};
    // An unchanged frame must leave the point alone, and a corner must go to the same corner of
    // the new frame.
    EXPECT_TRUE(IsOnPoint(inside, MapPointBetweenFrames(large, large, &inside), 1));
    EXPECT_TRUE(IsOnPoint({8000, 0}, MapPointBetweenFrames(large, trapezium, &corner), 1));
    // No affine transformation turns a square into a trapezium, so the mapping has to take all
    // four corners into account for the way back to cancel the way there.
    const POINT bent = MapPointBetweenFrames(large, trapezium, &inside);
    EXPECT_TRUE(IsOnPoint(inside, MapPointBetweenFrames(trapezium, large, &bent), 40)) << bent.x << " " << bent.y;

    POINT samples[frameEllipsePoints];
    SampleFrameEllipse(large, samples);
    EXPECT_EQ((POINT{5000, 0}), samples[0]);
    EXPECT_EQ((POINT{10000, 5000}), samples[30]);
    // Four quarters of 30 steps are 120 steps, so the last of the 121 points repeats the first.
    EXPECT_EQ(samples[0], samples[120]);
}

TEST(Shapes, pointsOfFlatAndCrossedFramesStayBetweenTheNewSides) {
    const struct {
        POINT from[4], to[4], point, expected;
    } cases[] = {
        // a straight line, one corner of which is moved
        {{{0, 0}, {900, 0}, {900, 0}, {0, 0}}, {{0, 0}, {900, 600}, {900, 0}, {0, 0}}, {300, 0}, {300, 200}},
        {{{0, 0}, {0, 0}, {0, 900}, {0, 900}}, {{0, 0}, {0, 0}, {0, 900}, {600, 900}}, {0, 300}, {200, 300}},
        // a rotated line that becomes horizontal
        {{{0, 0}, {866, 500}, {866, 500}, {0, 0}}, {{0, 0}, {1000, 0}, {1000, 0}, {0, 0}}, {433, 250}, {500, 0}},
        // flattened to a horizontal and to a rotated line
        {{{0, 0}, {900, 0}, {900, 900}, {0, 900}}, {{0, 50}, {900, 50}, {900, 50}, {0, 50}}, {300, 600}, {300, 50}},
        {{{0, 0}, {900, 0}, {900, 900}, {0, 900}}, {{0, 0}, {866, 500}, {866, 500}, {0, 0}}, {450, 600}, {433, 250}},
        // self-intersecting before or after the change
        {{{0, 0}, {900, 0}, {900, 900}, {0, 900}}, {{0, 0}, {900, 900}, {900, 0}, {0, 900}}, {450, 450}, {450, 450}},
        {{{0, 0}, {900, 900}, {900, 0}, {0, 900}}, {{0, 0}, {900, 0}, {900, 900}, {0, 900}}, {450, 450}, {450, 450}},
    };
    // In the first case the point is at 300 of 900, a third of the line, and lands on a third of
    // the side that was moved: (300, 200). In the fifth, x = 450 is half the width and becomes the
    // middle of the rotated line, (433, 250).
    for (const auto& c : cases) {
        const POINT mapped = MapPointBetweenFrames(c.from, c.to, &c.point);
        EXPECT_TRUE(IsOnPoint(c.expected, mapped, 2)) << mapped.x << " " << mapped.y;
    }
}

TEST(Shapes, bounds) {
    const OutlineHolder line = toOutline(polyline({{0, 0}, {1000, 500}})), closed = toOutline(box(0, 0, 9, 9));
    RECT outline, stroke;
    tagVNXPENSTYLEDATA pen;
    pen.join = tagVNXPENSTYLEDATA::round;
    tagPenStylePack pack;
    pack.pen = &pen;
    GetMPPLineBounds(line.get(), nullptr, &outline, &stroke);
    EXPECT_EQ((RECT{0, 0, 1000, 500}), outline);
    EXPECT_EQ(outline, stroke);
    GetMPPLineBounds(line.get(), &pack, nullptr, &stroke);
    EXPECT_EQ((RECT{-100, -100, 1100, 600}), stroke) << "a pen of width 0 counts as 100";
    // The pack points to the pen, so this assignment takes effect in the next call. With mitred
    // joins the margin is the width times the limit: 50 * 3 = 150.
    pen = {tagVNXPENSTYLEDATA::miter, 0, 3, 50};
    GetMPPLineBounds(line.get(), &pack, nullptr, &stroke);
    EXPECT_EQ((RECT{-150, -150, 1150, 650}), stroke);

    const tagFPOINT head[] = {{-4, -1}, {0, 0}, {-4, 1}};
    const FOutlineHolder arrow(CreateFMegaPPLineFromFPoints(head, 3));
    const OutlineHolder level = toOutline(polyline({{0, 0}, {1000, 0}}));
    // With a width of 50 the head reaches 4 * 50 = 200 units to the left of the line's start and
    // 50 up and down. The margin of 150 is added to that, and the distances towards negative
    // coordinates are one unit shorter.
    pack.startArrow = arrow.get();
    GetMPPLineBounds(level.get(), &pack, nullptr, &stroke);
    EXPECT_EQ((RECT{-199 - 150, -49 - 150, 1150, 200}), stroke) << "the arrow's corners, grown by the width";

    POINT center;
    // The exact centre is 4.5, which becomes 4.
    GetCentroid(closed.get(), &center, 0);
    EXPECT_EQ((POINT{4, 4}), center);
    GetCentroid(nullptr, &center, 0);
    EXPECT_EQ(noPoint, center);
    GetMPPLineBoundsPerfect(line.get(), nullptr, &outline);
    EXPECT_EQ(RECT(), outline) << "open lines without a pen cover nothing";
    const MSPPOLY atOrigin = {{{0, 0}, {5, 5}, {7, 6}}, {3}};
    // The rectangle begins with other values and must cover the whole polygon afterwards,
    // including its point at the origin.
    RECT grown = {3, 3, 4, 4};
    EXPECT_EQ((RECT{0, 0, 7, 6}), *GetPolyBounds(&atOrigin, &grown, 1));
}

namespace {
FPath starSegment() {
    FPath segment;
    segment.add({0, 1}, nodeLine);
    segment.add({0.5f, 0.4f}, nodeLine);
    segment.add({1, 1}, nodeEnd);
    return segment;
}
// The ellipse in this frame is a circle of radius 10000 around (10000, 10000).
const POINT starFrame[] = {{0, 0}, {20000, 0}, {20000, 20000}, {0, 20000}};
} // namespace

TEST(Star, outline) {
    FPath path = starSegment();
    const tagFMEGAPLINE segment = path.line();
    auto star = [&](const POINT* c, uint32_t n) { return CreateMegaPPLineAsStar(c, c + 1, c + 2, c + 3, &segment, n); };
    const Nodes points = nodes(star(starFrame, 5));
    ASSERT_EQ(11u, points.size());
    EXPECT_EQ(100, points.back().flag);
    for (size_t i = 0; i < 10; ++i) {
        // Five periods with two nodes each are 36 degrees apart. Odd nodes are the inner ones, at
        // 0.4 * 10000 = 4000.
        const double angle = i * pi / 5, radius = i % 2 ? 4000 : 10000;
        EXPECT_NEAR(10000 + radius * std::cos(angle), points[i].x, 60) << i;
        EXPECT_NEAR(10000 - radius * std::sin(angle), points[i].y, 60) << i;
    }
    const POINT flat[] = {{0, 0}, {100, 0}, {100, 0}, {0, 0}};
    EXPECT_EQ(nullptr, star(flat, 5));
    EXPECT_EQ(nullptr, star(starFrame, 0));
    EXPECT_EQ(nullptr, star(starFrame, 4'000'000'000)) << "more than any drawing holds";
}

TEST(Star, sharpnessAndNormalizing) {
    FPath path = starSegment();
    tagFMEGAPLINE segment = path.line();
    EXPECT_FLOAT_EQ(0.4f, GetStarSharpness(&segment));
    SetStarSharpness(&segment, 0.6f);
    EXPECT_FLOAT_EQ(0.6f, segment.points[1].y);
    EXPECT_FLOAT_EQ(1, segment.points[0].y);

    // With factors 2, 1.2 and 2 the tips are outside the ellipse. Normalizing must double the
    // frame around its centre, which takes the corner (0, 0) to (-10000, -10000), and halve the
    // factors.
    for (int i = 0; i < 3; ++i)
        segment.points[i].y *= 2;
    POINT f[] = {starFrame[0], starFrame[1], starFrame[2], starFrame[3]};
    const Nodes before = nodes(CreateMegaPPLineAsStar(f, f + 1, f + 2, f + 3, &segment, 5));
    NormalizeStar(f[0], f[1], f[2], f[3], &segment);
    EXPECT_TRUE(IsOnPoint({-10000, -10000}, f[0], 1));
    EXPECT_FLOAT_EQ(1, segment.points[0].y);
    const Nodes after = nodes(CreateMegaPPLineAsStar(f, f + 1, f + 2, f + 3, &segment, 5));
    for (size_t i = 0; i < before.size(); ++i)
        EXPECT_TRUE(IsOnPoint(before[i].x, before[i].y, after[i].x, after[i].y, 30)) << i;
}

TEST(Star, editedPeriod) {
    // The order of the members matters: segment is made from path, and period from f and segment.
    // store() converts the period, which a test may have edited by then, back into relative nodes.
    struct Edit {
        POINT f[4] = {starFrame[0], starFrame[1], starFrame[2], starFrame[3]};
        FPath path = starSegment();
        tagFMEGAPLINE segment = path.line();
        OutlineHolder period{Get1SegmentFromStar(f, f + 1, f + 2, f + 3, &segment, 5)};
        int turned = 0;
        FPath store() {
            const std::unique_ptr<tagFMEGAPLINE, OutlineDeleter> result(CreateRelativeSegmentUsingModifiedAbsoluteOne(
                f, f + 1, f + 2, f + 3, period->lines, 5, &segment, turned));
            return FPath(*result);
        }
    };
    Edit same;
    const FPath kept = same.store();
    EXPECT_EQ(0, same.turned);
    ASSERT_EQ(3u, kept.points.size());
    EXPECT_NEAR(0.5, kept.points[1].x, 0.001);
    EXPECT_NEAR(0.4, kept.points[1].y, 0.001);
    EXPECT_EQ((tagFPOINT{1, kept.points[0].y}), kept.points[2]);

    Edit sharper; // the inner node is moved halfway to the centre
    POINT& inner = sharper.period->lines->points[1];
    inner = {(inner.x + 10000) / 2, (inner.y + 10000) / 2};
    EXPECT_NEAR(0.2, sharper.store().points[1].y, 0.001);
    EXPECT_EQ(0, sharper.turned);

    for (int end : {0, 2}) { // moving either end by 30 degrees rotates the star
        Edit turned;
        // The ends of the first of five periods are at 0 and 360 / 5 = 72 degrees. A turn of 30
        // degrees moves a tip by about 5176 units, well above the minimum for a rotation.
        const double angle = (end == 0 ? 0 : 72) + 30;
        turned.period->lines->points[end] = {LONG(10000 + 10000 * std::cos(angle * pi / 180)),
                                             LONG(10000 - 10000 * std::sin(angle * pi / 180))};
        turned.store();
        EXPECT_EQ(1, turned.turned);
        // The second corner is at 45 degrees from the centre before the edit, so the rest is the
        // rotation of the frame.
        EXPECT_NEAR(30, (mrGetAngle({10000, 10000}, turned.f[1]) - 45), 0.7) << end;
    }
}
