// Tests for strokes that are drawn as areas: their sides, their ends below arrows, and their bounds.
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "drawing/geometry/arrows.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "drawing/geometry/test_shapes.h"
#include "drawing/geometry/unite_polygons.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/pen_stroke.h"

namespace {
struct OneLine {
    // The parameter hides the member and has been moved from, so the outline has to be made from
    // this->points. This also relies on the points being declared before the outline.
    explicit OneLine(std::vector<tagFPOINT> points)
        : points(std::move(points))
        , outline(CreateFMegaPPLineFromFPoints(this->points.data(), int(this->points.size()))) {}
    std::vector<tagFPOINT> points;
    FOutlineHolder outline;
};

// Each line starts at 0, 0. The first side is measured at the line's start and the second one at
// its end, on the opposite side: the round pen of width 10 gives 0, -5 and then 10, 5. The first
// side must have exactly one segment in each case, even for the line without a length.
TEST(PenSegments, RunBesideTheLineOrKeepTheNib) {
    struct Case {
        tagFPOINT to;
        Nib nib;
        tagFPOINT offset; // of the first side from the line
    };
    const Case cases[] = {
        {{10, 0}, {10, 0, 1}, {0, -5}},      // a round pen
        {{0, 0}, {10, 0, 1}, {0, 0}},        // a line without a length
        {{10, 0}, {10, 0, 0.5f}, {0, 2.5f}}, // a nib in the direction of the line
        {{0, 10}, {10, 0, 0.5f}, {5, 0}},    // a nib perpendicular to the line
        {{10, 0}, {10, 0, 0}, {5, 0}},       // a nib without thickness
    };
    for (const Case& c : cases) {
        std::vector<OffsetSegment> a, b;
        const tagFPOINT points[] = {{0, 0}, c.to};
        OffsetPenSegments(a, b, points, c.nib);
        ASSERT_EQ(a.size(), 1u);
        EXPECT_NEAR(a[0].from.x, c.offset.x, 0.01);
        EXPECT_NEAR(a[0].from.y, c.offset.y, 0.01);
        EXPECT_NEAR(b[0].to.x, c.to.x - c.offset.x, 0.01);
        EXPECT_NEAR(b[0].to.y, c.to.y - c.offset.y, 0.01);
    }
}

// The three calls shorten the same lines further, by inset times width at each end with an arrow.
// The first takes 2 * 3 = 6 units, which swallows the node at 4. The second takes 2 * 5 = 10 from
// both ends: from 6 to 16 and from 100 to 90. The third would take 80 from each end, but only 74
// are left.
TEST(Arrows, CutTheLineUnderThem) {
    const OneLine line({{0, 0}, {4, 0}, {100, 0}});
    int triangle = 1;
    tagPenStylePack pen;
    const FOutlineHolder arrow(CreateDefaultArrows(triangle, &pen.startInset));
    pen.startArrow = arrow.get();
    FPPOLY lines = FMegaPPLineToFPPOLY(line.outline.get());
    ShortenForArrows(lines, *line.outline, pen, 3);
    EXPECT_EQ(lines.polygons[0], (std::vector<tagFPOINT>{{6, 0}, {100, 0}}));
    pen.endArrow = arrow.get();
    pen.endInset = 2;
    ShortenForArrows(lines, *line.outline, pen, 5);
    EXPECT_EQ(lines.polygons[0], (std::vector<tagFPOINT>{{16, 0}, {90, 0}}));
    ShortenForArrows(lines, *line.outline, pen, 40);
    EXPECT_TRUE(lines.polygons[0].empty()) << "the arrows take more room than there is";
}

// Half the width, 500, is added beside the line, and the miter fills the corner up to 100500,
// -500. Cap 0 ends with the line, cap 1 goes on for another 500 units, and the arrow reaches three
// widths above the line without passing its start.
TEST(Strokes, AreMeasuredExactly) {
    struct Case {
        int32_t join, cap;
        bool arrow;
        RECT expected;
    };
    // A line with a right angle: (0, 0), (100000, 0), (100000, 50000). Its width is 1000.
    const Case cases[] = {
        {tagVNXPENSTYLEDATA::miter, 0, false, {0, -500, 100'500, 50'000}},
        {tagVNXPENSTYLEDATA::miter, 1, false, {-500, -500, 100'500, 50'500}},
        {tagVNXPENSTYLEDATA::miter, 0, true, {0, -3000, 100'500, 50'000}},
    };
    for (const Case& c : cases) {
        Path path;
        for (const POINT point : {POINT{0, 0}, {100'000, 0}, {100'000, 50'000}})
            path.add(point, nodeLine);
        path.flags.back() = nodeEnd;
        tagVNXPENSTYLEDATA pen;
        pen.width = 1000;
        pen.join = c.join;
        pen.cap = c.cap;
        tagPenStylePack pack = {&pen};
        int triangle = 1;
        const FOutlineHolder arrow(CreateDefaultArrows(triangle, &pack.startInset));
        if (c.arrow) pack.startArrow = arrow.get();
        RECT bounds;
        GetMPPLineBoundsPerfect(toOutline(path).get(), &pack, &bounds);
        for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
            EXPECT_NEAR(bounds.*side, c.expected.*side, 2);
    }
}

TEST(Arrows, AreShownInHalvesOfARectangle) {
    const Canvas canvas(100, 20);
    int triangle = 1;
    const FOutlineHolder arrow(CreateDefaultArrows(triangle, nullptr));
    const tagVNXPENSTYLEDATA pen;
    for (const ArrowSide side : {ArrowSide::left, ArrowSide::right}) {
        // Both arrows share the canvas, so it is made white again before each one.
        FillSolidRect(canvas.dc(), {0, 0, 100, 20}, 0xFFFFFF);
        SelectObject(canvas.dc(), GetStockBrush(StockBrush::Black));
        DrawArrow(canvas.dc(), {0, 0, 100, 20}, arrow.get(), {&pen}, side);
        const int tip = side == ArrowSide::left ? 10 : 90, inside = side == ArrowSide::left ? 14 : 86;
        EXPECT_EQ(GetPixel(canvas.dc(), tip, 10), 0u);
        EXPECT_EQ(GetPixel(canvas.dc(), inside, 11), 0u);
        EXPECT_EQ(GetPixel(canvas.dc(), 50, 10), 0xFFFFFFu);
    }
}

// The area must be the same by the even-odd rule and by the winding rule.
TEST(Strokes, ComeInOnePieceForMetafiles) {
    // The fixed seed gives the same shapes in each run, so the round in a failure message can be
    // repeated.
    std::mt19937 random(1);
    const auto number = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
    for (int round = 0; round < 400; ++round) {
        Path path;
        path.closed = number(0, 1);
        const bool isRound = number(0, 1); // a ring or random points
        const int corners = number(2, 9), size = number(20, 400);
        for (int i = 0; i < corners; ++i) {
            // Rings are ellipses around 500, 500, half as high as wide. With the largest size they
            // span 100 to 900, inside the tested grid.
            const double angle = 6.283 * i / corners;
            path.add(isRound ? POINT{500 + int(size * std::cos(angle)), 500 + int(size / 2 * std::sin(angle))}
                             : POINT{number(200, 800), number(200, 800)},
                     nodeLine);
        }
        if (path.closed) path.add(path.points[0], nodeLine);
        path.flags.back() = nodeEnd;
        const FOutlineHolder outline(MegaPPLineToFMegaPPLine(outlineOf({path}).get()));
        tagVNXPENSTYLEDATA pen;
        pen.join = number(0, 2);
        pen.cap = number(0, 2);
        pen.miterLimit = number(0, 5);
        StrokeScale scale = {float(number(5, 200)), 1, 1, {0, 0, 1000, 1000}, false};
        const FPPOLY line = FMegaPPLineToFPPOLY(outline.get());
        const StrokeArea pieces = strokeOf(*outline, line, {&pen}, scale);
        // The same stroke once more, now as outlines instead of pieces.
        scale.outlined = true;
        const MSPPOLY parts = FloatPolysToMSPPOLY({pieces.pieces}),
                      united = UniteByWinding(FloatPolysToMSPPOLY(strokeOf(*outline, line, {&pen}, scale).outlines));
        int wrong = 0;
        // Tests 44 by 44 points per round, 23 units apart.
        for (POINT q = {3, 0}; q.y < 1000; q.y += 23)
            for (q.x = 3; q.x < 1000; q.x += 23) {
                // A point counts as covered however many pieces overlap there, as with the winding
                // rule. Counting the crossings of all pieces together would leave holes where two
                // of them overlap.
                const bool covered = parts.any([&](std::span<const POINT> piece) {
                    return IsPointInPolygon(piece.data(), int(piece.size()), &q);
                });
                // Points within 3 units of an edge are left out, since both areas were rounded to
                // whole units separately.
                wrong += covered != bool(IsPointInPolySet(&united, &q)) && !IsPointNearPolySet(&parts, &q, 3);
            }
        EXPECT_EQ(wrong, 0) << "round " << round;
    }
}
} // namespace
