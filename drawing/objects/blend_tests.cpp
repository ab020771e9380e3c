/*
 * Tests blends through the shapes that visitors receive: their boxes, node counts, colours and pen
 * widths. The helpers build closed outlines, solid fills and bounding boxes; the tests then cover
 * plain mixing with hit testing, the limits of coordinates, paths with gradients, and early
 * stopping. With three steps a visitor sees five shapes, so index 2 is the one halfway.
 */
#include <gtest/gtest.h>

#include "drawing/geometry/bounds.h"
#include "drawing/geometry/path.h"
#include "drawing/geometry/reach.h"
#include "drawing/objects/blend_steps.h"
#include "drawing/painting/color_ramp.h"

namespace {
// Repeats the first corner as the closing node, so a triangle has four nodes.
OutlineHolder polygon(std::initializer_list<POINT> corners) {
    Path path;
    path.closed = true;
    for (const POINT corner : corners)
        path.add(corner, nodeLine);
    path.add(*corners.begin(), nodeEnd);
    return toOutline(path);
}
tagVNXFILLSTYLEDATA solid(uint32_t rgb) {
    tagVNXFILLSTYLEDATA fill;
    fill.kind = tagVNXFILLSTYLEDATA::solid;
    fill.setColor({0, rgb, 0});
    return fill;
}
RECT boundsOf(const tagMEGAPPLINE* outline) {
    RECT box;
    GetMPPLineBoundRect(outline, &box, 0);
    return box;
}

TEST(Blends, ChangeOutlineColourAndPenStepByStep) {
    const OutlineHolder triangle = polygon({{0, 100}, {50, 0}, {100, 100}});
    const OutlineHolder pentagon = polygon({{400, 0}, {600, 0}, {600, 100}, {500, 200}, {400, 100}});
    // Red is in the lowest byte, so 0xFF0000 is blue.
    const auto black = solid(0), blue = solid(0xFF0000);
    tagVNXPENSTYLEDATA thin, thick;
    thin.width = 100;
    thick.width = 500;
    const tagPenStylePack thinPen = {&thin}, thickPen = {&thick};
    const Blend blend = {{triangle.get(), &black, &thinPen}, {pentagon.get(), &blue, &thickPen}, nullptr, 3};
    std::vector<RECT> boxes;
    std::vector<uint32_t> colors;
    std::vector<int> widths, nodes;
    BlendSteps(blend, [&](const BlendEnd& shape) {
        boxes.push_back(boundsOf(shape.outline));
        colors.push_back(shape.fill->color().color);
        widths.push_back(shape.pen->pen->width);
        nodes.push_back(shape.outline->lines[0].count);
        return true;
    });
    // The pentagon has five corners and the closing node. The start itself is passed on as given,
    // with its four nodes; only the steps have six.
    EXPECT_EQ(nodes, (std::vector{4, 6, 6, 6, 6})) << "the triangle's sides are cut";
    // A quarter of 255 is 63.75, rounded to 0x40; three quarters are 191.25, rounded to 0xBF.
    EXPECT_EQ(colors, (std::vector<uint32_t>{0, 0x400000, 0x800000, 0xBF0000, 0xFF0000}));
    EXPECT_EQ(widths, (std::vector{100, 200, 300, 400, 500}));
    // Halfway between the right edges 100 and 600. The bottom is likewise halfway between 100 and
    // 200.
    EXPECT_EQ(boxes[2].right, 350);
    EXPECT_EQ(boxes[2].bottom, 150);

    int hit = 0;
    EXPECT_TRUE(HitTestBlend(blend, {275, 75}, 0, &hit, 0));
    EXPECT_EQ(hit, blendOutline) << "the pen is wide enough there";
    // The pentagon ends at x = 600 and the widest pen reaches only 250 further.
    EXPECT_FALSE(HitTestBlend(blend, {5000, 75}, 0, &hit, 0));
}

TEST(Blends, StayWithinReachWhenTheyTurnFarOut) {
    constexpr int far = farthestPlace;
    const OutlineHolder wide = polygon({{far, far}, {-far, far}, {-far, far - 1}, {far, far - 1}});
    const POINT ends[] = {{far, far}, {far, far - 1}};
    Path way;
    for (const POINT point : ends)
        way.add(point, nodeLine);
    way.flags.back() = nodeEnd;
    const OutlineHolder path = toOutline(way);
    // The steps turn by 0.375, 0.75 and 1.125 radians around a centre that the path puts at the
    // right limit, so without limiting, parts of the shape would land beyond it.
    BlendSteps({{wide.get()}, {wide.get()}, path.get(), 3, 1.5f}, [&](const BlendEnd& shape) {
        const RECT box = boundsOf(shape.outline);
        // Limiting the box again must not change it.
        EXPECT_EQ(withinReach(box), box);
        return true;
    });
}

TEST(Blends, RunAlongAPathAndMixGradients) {
    const OutlineHolder a = polygon({{0, 0}, {10, 0}, {10, 10}, {0, 10}});
    Path bend;
    for (const POINT point : {POINT{0, 0}, {1000, 0}, {1000, 1000}})
        bend.add(point, nodeLine);
    bend.flags.back() = nodeEnd;
    const OutlineHolder path = toOutline(bend);
    // The stops have to follow the fill in memory, since firstStop is an offset from the fill's
    // beginning.
    struct {
        tagVNXFILLSTYLEDATA fill;
        tagFILLSTOP stops[3] = {{{0, 0xFF, 0}, 0}, {{0, 0, 0}, 0.25f}, {{0, 0xFF0000, 0}, 1}};
    } gradient;
    gradient.fill.kind = tagVNXFILLSTYLEDATA::radial;
    gradient.fill.stops = 3;
    gradient.fill.firstStop = sizeof gradient.fill;
    const auto white = solid(0xFFFFFF);
    std::vector<RECT> boxes;
    BlendSteps({{a.get(), &white, nullptr}, {a.get(), &gradient.fill, nullptr}, path.get(), 3},
               [&](const BlendEnd& shape) {
                   boxes.push_back(boundsOf(shape.outline));
                   // Checks colours only at the third visit, where t = 0.5. There white and 0xFF
                   // mix to 0x8080FF at position 0, and white and black to 0x808080 at 0.25.
                   if (boxes.size() != 3) return true;
                   EXPECT_EQ(shape.fill->kind, tagVNXFILLSTYLEDATA::radial);
                   CPolyBuffer ramp;
                   ramp.InitFromFill(*shape.fill);
                   EXPECT_EQ(ramp.GetColorAt(0), 0x8080FFu);
                   EXPECT_EQ(ramp.GetColorAt(0.25f), 0x808080u);
                   return true;
               });
    ASSERT_EQ(boxes.size(), 5u);
    // The path is 2000 long, so the steps are centred at distances 500, 1000 and 1500. The first
    // centre is (500, 0), and the square extends 5 to each side.
    EXPECT_EQ(boxes[1], (RECT{495, -5, 505, 5}));
    EXPECT_EQ(boxes[2], (RECT{995, -5, 1005, 5}));
    EXPECT_EQ(boxes[3], (RECT{995, 495, 1005, 505}));
}

TEST(Blends, LeaveOpenShapesUnfilledAndStopWhenAsked) {
    Path line;
    line.add({0, 0}, nodeLine);
    line.add({100, 0}, nodeEnd);
    const OutlineHolder open = toOutline(line), closed = polygon({{0, 0}, {10, 0}, {10, 10}});
    const auto red = solid(0xFF);
    int calls = 0;
    BlendSteps({{open.get(), &red, nullptr}, {closed.get(), &red, nullptr}, nullptr, 5}, [&](const BlendEnd& shape) {
        if (++calls == 2) {
            // Both ends have a red fill, yet the step has none because one of the outlines is
            // open.
            EXPECT_EQ(shape.fill, nullptr);
        }
        // The second call returns false, which skips the other four steps but not the end.
        return calls < 2;
    });
    EXPECT_EQ(calls, 3) << "start, one step, and the end";
}
} // namespace
