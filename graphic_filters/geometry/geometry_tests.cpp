/*
 * Checks the geometry functions with values that can be worked out by hand: mapping points onto a
 * page, joining edges, translating colours, cutting gradients into bands, and placing markers and
 * text. Most tests go through a table of cases. Where a result depends on the installed fonts, the
 * expected positions are computed from a measured width and height instead of fixed numbers.
 */
#include <cmath>
#include <gtest/gtest.h>

#include "graphic_filters/geometry/colors.h"
#include "graphic_filters/geometry/gradient.h"
#include "graphic_filters/geometry/markers.h"
#include "graphic_filters/geometry/text_layout.h"
#include "graphic_filters/geometry/transform.h"

namespace {
void expectNear(const RealPoint& a, const RealPoint& b, double within = 1e-9) {
    EXPECT_NEAR(a.x, b.x, within);
    EXPECT_NEAR(a.y, b.y, within);
}
COLORREF plain(const ColorValue& color) { return rgbOf(color, {}); }
} // namespace

TEST(Transform, mapsPicturesOntoPages) {
    struct Case {
        Corners picture, page;
        PageTurn turn;
        RealPoint from, to;
    };
    for (const Case& each :
         {Case{{{0, 0}, {1000, 500}}, {{10, 20}, {110, 70}}, PageTurn::Upright, {500, 100}, {60, 30}},
          Case{{{0, 500}, {1000, 0}}, {{0, 0}, {1000, 500}}, PageTurn::Upright, {100, 500}, {100, 0}}, // upside down
          Case{{{0, 0}, {1000, 500}}, {{0, 0}, {50, 100}}, PageTurn::OnItsSide, {1000, 0}, {50, 100}}}) {
        // The first case scales by 0.1, so x = 500 becomes 10 + 50 = 60 and y = 100 becomes 20 +
        // 10 = 30. In the third, the picture's width of 1000 lies along the page's height of 100.
        const Transform transform = ontoPage(each.picture, each.page, each.turn);
        expectNear(transform.point(each.from), each.to);
        // The way back must lead to the same point, so an error in only one direction is noticed.
        expectNear(transform.inverse(each.to), each.from);
    }
    // (1, 2) is first moved to (2, 2) and scaled to (4, 2). Only the angle of `direction` counts:
    // if its length of 3 did too, the result would be (-6, 25).
    const Transform slanted({.before = {1, 0}, .scaleX = 2, .slantX = 0.5, .direction = {0, 3}, .behind = {0, 10}});
    expectNear(slanted.point({1, 2}), {-2, 15}); // (4, 2) is slanted to (5, 2), rotated and translated
    EXPECT_DOUBLE_EQ(slanted.length(3), 6);
}

TEST(PointLists, edgesOfPolygonSetsAreJoined) {
    using enum EdgedPolygons::Edge;
    // Two squares; the last edge of the second one is hidden.
    const EdgedPolygons set{{{{0, 0}, Visible},
                             {{1, 0}, Visible},
                             {{1, 1}, Visible},
                             {{0, 1}, CloseVisible},
                             {{5, 5}, Visible},
                             {{6, 5}, Visible},
                             {{6, 6}, Visible},
                             {{5, 6}, CloseHidden}}};
    const auto edges = visibleEdges(set);
    ASSERT_EQ(edges.size(), 2u);
    // The closing edge is visible, so the first point is repeated at the end. The second square
    // has only three visible edges, and thus four points.
    EXPECT_EQ(edges[0].size(), 5u);
    EXPECT_EQ(edges[1].size(), 4u);
    expectNear(edges[0].back(), {0, 0});
    // Compared exactly, so the function must return these rounded constants and not closer values
    // of pi. Even the zero vector has an angle.
    EXPECT_EQ(vectorAngle(0, 0), 1.5705);
    EXPECT_EQ(vectorAngle(0, -1), 3.141);
    const RealBox ellipse = boxOfEllipse({10, 10}, {13, 14}, {6, 13}); // a circle of radius 5, with rotated diameters
    // The half diameters are (3, 4) and (-4, 3), so the box reaches sqrt(9 + 16) = 5 from the
    // centre in both directions, further than the given points do.
    expectNear(ellipse.lower, {5, 5});
    expectNear(ellipse.upper, {15, 15});
}

TEST(Colors, areTranslated) {
    using enum ColorTranslation;
    struct Case {
        ColorTranslation translation;
        COLORREF from, to;
    };
    // The first colour counts as gray, since its parts differ by 10 at most; the second doesn't
    // and stays the same. The last is the inverse of the third's gray: 255 - 76 = 179.
    for (const Case& each : {Case{InverseGraysOnly, RGB(100, 105, 110), RGB(155, 150, 145)},
                             Case{InverseGraysOnly, RGB(100, 200, 100), RGB(100, 200, 100)},
                             Case{GrayScale, RGB(255, 0, 0), RGB(76, 76, 76)}, Case{Inverse, 0, RGB(255, 255, 255)},
                             Case{InverseGrayScale, RGB(255, 0, 0), RGB(179, 179, 179)}})
        EXPECT_EQ(translated(each.from, each.translation), each.to);
    EXPECT_EQ(plain({ColorValue::Cmyk, {200, 0, 0, 100}}), RGB(0, 155, 155));
}

TEST(Gradient, bandsFollowItsKind) {
    struct Band {
        RealBox box;
        COLORREF color;
        RealPoint start;
    };
    const ColorValue black = ColorValue::rgb(0), white = ColorValue::rgb(RGB(255, 255, 255));
    const auto bandsOf = [&](GradientDefinition gradient) {
        gradient.stops = {2, {1}, {black, white}}; // four colours in all
        std::vector<Band> bands;
        paintGradient(gradient, {{0, 0}, {400, 200}}, plain, [&](const Outline& band, COLORREF color) {
            bands.push_back({band.bounds(), color, band.points[0]});
        });
        return bands;
    };
    const auto upwards = bandsOf({});
    ASSERT_EQ(upwards.size(), 4u);
    // The first band covers the whole box, and the later ones are painted over it. So only their
    // lower edges tell where a colour begins: 200 / 4 = 50 units apart.
    expectNear(upwards[0].box.upper, {400, 200});
    // A third of the way from black to white: 255 / 3 = 85.
    EXPECT_EQ(upwards[1].color, RGB(85, 85, 85));
    EXPECT_EQ(upwards[3].color, RGB(255, 255, 255));
    EXPECT_NEAR(upwards[1].box.lower.y, 50, 0.5);
    EXPECT_NEAR(upwards[3].box.lower.y, 150, 0.5);
    // Begins at the left; at each end, a quarter has no gradient.
    const auto padded = bandsOf({.angle = 2700, .pad = 25});
    // The gradient takes the middle 200 units, from x = 100 to 300. Its four bands are 50 wide, so
    // the second begins at 150 and the fourth at 250.
    EXPECT_NEAR(padded[1].box.lower.x, 150, 0.5);
    EXPECT_NEAR(padded[3].box.lower.x, 250, 0.5);
    const auto square = bandsOf({.kind = 3});
    // The third of four bands has half the size of the first, a square with sides of 400. So it
    // reaches 100 from the centre (200, 100).
    expectNear(square[2].box.lower, {100, 0}, 0.5); // half of the longer side
    const auto round = bandsOf({.kind = 2});
    // The full radius reaches from the centre to the corners of the box, so that no corner stays
    // unpainted. The third band has half of it.
    EXPECT_NEAR(std::hypot(round[2].start.x - 200, round[2].start.y - 100), std::hypot(200, 100) / 2, 0.5);
    EXPECT_EQ(bandsOf({.kind = 4}).size(), 5u);
}

TEST(Gradient, rampsHaveRoomForAllStops) {
    const ColorValue a = ColorValue::rgb(10), b = ColorValue::rgb(20), c = ColorValue::rgb(90);
    EXPECT_EQ(colorRamp({0, {0.5, 1}, {a, b, c}}, plain).size(), 34u);
    EXPECT_EQ(colorRamp({0, {0.25, 0.5}, {a, b, c}}, plain).size(), 18u); // there is no colour behind the last stop
    // Half way between 10 and 90.
    EXPECT_EQ(colorRamp({256, {1}, {a, c}}, plain)[128], 50u);
    // A stop at 0 leaves no room for a ramp, but the first colour remains.
    EXPECT_EQ(colorRamp({0, {0}, {a, b}}, plain), std::vector<COLORREF>{10});
}

TEST(Markers, areAsLargeAsTheyShould) {
    for (int type = -41; type <= 5; ++type) {
        const MarkerSign sign = markerSign(type, 20, {100, 50});
        EXPECT_EQ(sign.outline.isEmpty(), type == 0) << type;
        if (type == 0) continue;
        const RealBox box = sign.outline.bounds();
        // Half the size of 20 on each side of (100, 50), with a tolerance of 1. The sign must also
        // be centred, or it would exceed one side.
        EXPECT_TRUE(box.lower.x >= 89 && box.lower.y >= 39 && box.upper.x <= 111 && box.upper.y <= 61) << type;
    }
}

TEST(TextLayout, boxesStandWhereTheAlignmentSays) {
    FontTable fonts;
    fonts.setList({"Swiss:Helvetica"});
    // Sets the same place and text each time, so the boxes differ only by what a case passes.
    // value() throws if there is no layout.
    const auto layOut = [&](TextPiece piece, Alignment alignment, int path = 0, RealPoint along = {1, 0}) {
        piece.at = {100, 100};
        piece.text = "Hamburg";
        const TextRun run{piece, {.height = 10}};
        return layOutText({&run, 1}, {.along = along, .path = path, .alignment = alignment}, fonts).value();
    };
    const TextBox usual = layOut({}, {});
    const double width = usual.width, height = usual.height;
    // The width depends on the font, so only its magnitude is checked. The cases below use the
    // measured values.
    EXPECT_GT(width, 40);
    EXPECT_LT(width, 80);
    struct Case {
        const char* name;
        TextBox box;
        RealPoint lowerLeft, upperRight, end;
    };
    // A positive width is a limit, into which the text is squeezed with its height unchanged; a
    // negative one is the exact width, here 300. `end` isn't always the right edge: with right
    // alignment it is the left one, at 100 - width.
    for (const Case& each :
         {Case{"usual", usual, {100, 100}, {100 + width, 100 + height}, {100 + width, 100}},
          Case{"centre",
               layOut({}, {2}),
               {100 - width / 2, 100},
               {100 + width / 2, 100 + height},
               {100 + width / 2, 100}},
          Case{"right and top", layOut({}, {3, 1}), {100 - width, 100 - height}, {100, 100}, {100 - width, 100}},
          Case{"too wide", layOut({.width = 20, .height = 10}, {}), {100, 100}, {120, 100 + height}, {120, 100}},
          Case{"stretched", layOut({.width = -300}, {}), {100, 100}, {400, 100 + height}, {400, 100}},
          Case{"to the left", layOut({}, {}, 1), {100 - width, 100}, {100, 100 + height}, {100 - width, 100}},
          Case{"upwards turned",
               layOut({}, {}, 0, {0, 1}),
               {100, 100},
               {100 - height, 100 + width},
               {100, 100 + width}}}) {
        SCOPED_TRACE(each.name);
        expectNear(each.box.corners[0], each.lowerLeft);
        // This corner is opposite to corners[0]. For text that runs upwards, it lies to the left
        // of the place, because the letters' height extends there.
        expectNear(each.box.corners[2], each.upperRight);
        expectNear(each.box.end, each.end);
    }
    // Without any run there is nothing to lay out, and the result is empty.
    EXPECT_FALSE(layOutText({}, {}, fonts));
}
