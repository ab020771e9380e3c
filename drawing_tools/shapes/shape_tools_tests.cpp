// Changing shapes by their handles.
#include "drawing/document/object_record.h"
#include "drawing/objects/object_cells.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/shapes/ellipse_tool.h"
#include "drawing_tools/shapes/rectangle_tool.h"
#include "drawing_tools/shapes/star_tool.h"
#include "drawing_tools/shapes/test_values.h"

namespace {
const MarkedTool rectangle("Rectangle",
                           [](TestPage& page) {
                               // This case adds no shape of its own, so it relies on the page
                               // already having content to select.
                               page.selection->SelectAll(1);
                               page.start<CRectangleTool>();
                           },
                           {110, 100}, {150, 140});

// Its first point, {150, 130}, is the lower right corner of the frame {50, 60, 150, 130}.
const MarkedTool ellipse("Ellipse",
                         [](TestPage& page) {
                             page.selection->DeselectAll();
                             auto record =
                                 makeShapeRecord(recordEllipse, frameAround(page.at({50, 60, 150, 130})),
                                                 EllipseBody{1, 3, false}, ShapeStyles{.fill = blackFill}.references());
                             ShapeImport(*page.document).add(1, record.header());
                             page.start<CEllipseTool>();
                         },
                         {150, 130}, {190, 160});

// Five arms come from the default of StarShape. One period has an outer node at 1, an inner one at
// 0.5 and the closing outer node, which gives a sharpness of 0.5. The frame spans 100 by 100
// pixels around the centre {90, 90}, and the tests below build on these numbers.
void addStar(const TestPage& page) {
    StarShape star;
    star.rim.add({0, 1}, nodeLine);
    star.rim.add({0.5f, 0.5f}, nodeLine);
    star.rim.add({1, 1}, nodeEnd);
    auto record = star.record(frameAround(page.at({40, 40, 140, 140})), ShapeStyles{.fill = blackFill}.references());
    EXPECT_EQ(ShapeImport(*page.document).add(1, record.header()), S_OK);
}

const MarkedTool star("Star",
                      [](TestPage& page) {
                          page.selection->DeselectAll();
                          addStar(page);
                          page.start<CStarTool>();
                      },
                      {140, 140}, {170, 160});

const MarkedTool arm("StarArm",
                     [](TestPage& page) {
                         Holder<IVnxUIManager> manager;
                         page.document->GetUIManager(manager.out());
                         const auto commands = Holder<TestValues>::take(new TestValues(*manager, UIStates::document));
                         // Set before the tool starts, so that it begins with its nodes, not its
                         // frame, as the things to drag.
                         commands->values[ObjectCommands::starMode] = 1;
                         page.selection->DeselectAll();
                         addStar(page);
                         page.settle(); // otherwise the view would be painted after the marks
                         page.start<CStarTool>();
                     },
                     {110, 75}, {130, 50});

class Rectangles : public testing::Test {
protected:
    // RegisterState has to come first, because it supplies the `state` number that SetItemBits
    // needs.
    Rectangles() {
        Holder<IVnxUIManager> commands;
        int state = -1;
        page.document->GetUIManager(commands.out());
        commands->RegisterState(&UIStates::document, 140, nullptr, false, &state);
        for (const int option : {ObjectCommands::constrained, ObjectCommands::alternative})
            commands->SetItemBits(state, option, IVnxUIManager::enabled, false);
    }
    // The rectangle covers 100 by 60 pixels with its centre at {90, 70}. It is added before the
    // tool starts, and the helpers below read it back through the selection.
    void add(uint32_t corner, float roundness) {
        const ShapeStyles styles = {.fill = blackFill};
        auto record = makeShapeRecord(recordRectangle, frameAround(page.at({40, 40, 140, 100})),
                                      RectangleBody{corner, roundness}, styles.references());
        EXPECT_EQ(ShapeImport(*page.document).add(1, record.header()), S_OK);
        page.start<CRectangleTool>();
    }
    // The temporary record lives until the end of this statement, which is enough because the
    // frame is returned by value.
    ObjectFrame frame() const { return frameIn(*page.selectedRecord().header()); }
    // Reads the body that follows the record head. `read` keeps the record alive while its header
    // is in use.
    RectangleBody corners() const {
        RectangleBody body;
        auto read = page.selectedRecord();
        EXPECT_TRUE(readRecord(*read.header(), sizeof(ObjectRecordHead), body));
        return body;
    }
    // The key goes down after the last move and comes up after the button. The tool must therefore
    // react to the key with the pointer at rest, and still sees it held when the drag ends.
    void drag(POINT from, POINT to, int key = 0) const { // `key` is pressed during the drag
        memoryHost().moveTo(page.window, from);
        memoryHost().buttonDown();
        memoryHost().moveTo(page.window, to);
        if (key) memoryHost().holdKey(key);
        memoryHost().buttonUp();
        if (key) memoryHost().releaseKey(key);
    }
    // Compares in document units. A pixel is 500 units, so the tolerance of 600 allows slightly
    // more than one pixel of rounding.
    void expectNear(POINT point, POINT pixel) const {
        const RECT there = page.at({pixel.x, pixel.y, 0, 0});
        EXPECT_NEAR(point.x, there.left, 600);
        EXPECT_NEAR(point.y, there.top, 600);
    }
    TestPage page;

private:
    static ObjectFrame frameIn(const tagVNXTRANSPORTHEADER& record) {
        ObjectFrame frame;
        EXPECT_TRUE(readFrame(record, frame));
        return frame;
    }
};

// Frame corners count clockwise from the upper left: 0 is {40, 40}, 1 is {140, 40} and 2 is {140,
// 100}. Each undo restores this frame for the next drag.
TEST_F(Rectangles, FollowTheirHandles) {
    add(1, 0);
    drag({140, 100}, {180, 130}); // moves only this corner
    expectNear(frame()[2], {180, 130});
    expectNear(frame()[1], {140, 40});
    page.undo->Undo();
    expectNear(frame()[2], {140, 100});

    drag({140, 100}, {180, 130}, VK_SHIFT); // the sides keep their directions
    // Corner 1 follows to x = 180 but stays at y = 40, so the frame remains a rectangle.
    expectNear(frame()[1], {180, 40});
    page.undo->Undo();

    drag({115, 70}, {90, 95}); // rotates from the right to below the centre
    // The pointer goes from 25 pixels right of the centre {90, 70} to 25 below it, a quarter turn
    // clockwise. Corner 0 lies at (-50, -30) from the centre and turns to (30, -50), which is
    // {120, 20}.
    expectNear(frame()[0], {120, 20});
    page.undo->Undo();
    // One pixel in each direction still counts as a click. Redo must then succeed, since the
    // rotation undone before is still waiting and no new step has replaced it.
    drag({140, 100}, {141, 101});
    expectNear(frame()[2], {140, 100});
    EXPECT_EQ(page.undo->Redo(), S_OK) << "a click is no step";
}

// Roundness is a fraction of half the shorter side: 0.5 of 30 pixels gives 15.
TEST_F(Rectangles, KeepTheSizeOfTheirCorners) {
    add(2, 0.5f);                           // 15 pixels
    drag({140, 100}, {200, 160}, VK_SHIFT); // twice the height
    // The frame is now 160 by 120 pixels, so the same 15 pixels are a quarter of the new half side
    // of 60.
    EXPECT_NEAR(corners().roundness, 0.25, 0.01);
    drag({55, 40}, {70, 43}); // the rounding handle after the first corner
    // The handle is now 30 pixels from the corner at x = 40, and 30 / 60 = 0.5. The 3 pixels
    // downwards do not count.
    EXPECT_NEAR(corners().roundness, 0.5, 0.02);
}

// Angles are in radians and run anticlockwise from the right. The ellipse has its centre at {100,
// 80} and half axes of 80 and 40 pixels, so the arc starts at {180, 80} and ends at {100, 40}.
TEST(Ellipses, OpenWhereTheirEndsAreDragged) {
    TestPage page;
    const auto body = [&] {
        EllipseBody read;
        EXPECT_TRUE(readRecord(*page.selectedRecord().header(), sizeof(ObjectRecordHead), read));
        return read;
    };
    const ShapeStyles styles = {.pen = thinPen};
    const float quarter = float(M_PI / 2);
    auto record = makeShapeRecord(recordEllipse, frameAround(page.at({20, 40, 180, 120})),
                                  EllipseBody{0, quarter, true}, styles.references());
    ASSERT_EQ(ShapeImport(*page.document).add(1, record.header()), S_OK);
    page.start<CEllipseTool>();
    // The end moves to the point of the ellipse in the direction of the pointer.
    memoryHost().drag(page.window, {180, 80}, {180, 120});
    // The pointer is at (80, 40) from the centre. Divided by the half axes this is (1, 1), so the
    // angle is 45 degrees below the right, or 315, and not the 333 seen on the screen.
    EXPECT_NEAR(body().start, 3.5 * M_PI / 2, 0.03);
    EXPECT_NEAR(body().end, quarter, 0.001);
    memoryHost().drag(page.window, {100, 40}, {20, 40});
    // Here (-80, -40) becomes (-1, -1), up and to the left, which is 135 degrees.
    EXPECT_NEAR(body().end, 1.5 * M_PI / 2, 0.03);
    page.undo->Undo();
    EXPECT_NEAR(body().end, quarter, 0.001);
}

class Stars : public testing::Test {
protected:
    Stars() {
        page.document->GetUIManager(manager.out());
        commands = Holder<TestValues>::take(new TestValues(*manager, UIStates::document));
        addStar(page);
        page.start<CStarTool>();
    }
    // The record is a named variable because both reads use its header.
    std::pair<StarShape, ObjectFrame> star() const {
        std::pair<StarShape, ObjectFrame> read;
        RecordBlock record = page.selectedRecord();
        EXPECT_TRUE(read.first.read(*record.header()) && readFrame(*record.header(), read.second));
        return read;
    }
    // Recomputes the outline from the stored record, so it shows what was committed and not the
    // feedback of the drag. Dividing by 500 turns document units into whole pixels.
    POINT pixelOfNode(int node) const { // a node of the first arm
        const auto [shape, frame] = star();
        const POINT at = shape.outline(frame)->lines[0].points[node];
        return {(at.x - page.page.left) / 500, (at.y - page.page.top) / 500};
    }
    // Members are destroyed in reverse order, so the command values and the manager are released
    // before the page.
    TestPage page;
    Holder<IVnxUIManager> manager;
    Holder<TestValues> commands;
};

TEST_F(Stars, AreChangedByTheirFrameAndByCommands) {
    memoryHost().drag(page.window, {90, 90}, {110, 95}); // by the centre
    EXPECT_NEAR(star().second[0].x, page.at({60, 0, 0, 0}).left, 3);
    commands->invoke(ObjectCell::starArms, 7);
    EXPECT_EQ(star().first.arms, 7u);
    // Command values are integers, so the float travels as its bits.
    commands->invoke(ObjectCell::starSharpness, std::bit_cast<int32_t>(0.25f));
    EXPECT_NEAR(star().first.sharpness(), 0.25, 0.001);
    commands->invoke(ObjectCell::starArms, 0); // ignored: a star needs arms
    EXPECT_EQ(star().first.arms, 7u);
    // Two steps are undone, the sharpness and the arms. Had the ignored 0 left a step, the star
    // would still have 7 arms here.
    page.undo->Undo();
    page.undo->Undo();
    page.selection->SelectAll(1);
    EXPECT_EQ(star().first.arms, 5u);
}

TEST_F(Stars, ChangeAllArmsWithOne) {
    // Both pixels are taken before the drag, while the inner node is still at half the radius.
    const POINT inner = pixelOfNode(1), outer = pixelOfNode(0);
    commands->invoke(ObjectCommands::starMode, 1);
    memoryHost().drag(page.window, inner, {(inner.x + 90) / 2, (inner.y + 90) / 2}); // halfway to the centre
    // Halfway from 0.5 to the centre is 0.25, and the tool must also report this value to the
    // command below.
    EXPECT_NEAR(star().first.sharpness(), 0.25, 0.02);
    EXPECT_NEAR(std::bit_cast<float>(commands->values[ObjectCell::starSharpness]), 0.25, 0.02);
    EXPECT_EQ(pixelOfNode(0), outer);
    EXPECT_EQ(star().first.rim.points.size(), 3u);
    commands->invoke(ObjectCommands::breakAtNodes, 0); // ignored: would leave half an arm
    EXPECT_EQ(star().first.rim.points.size(), 3u);
    commands->invoke(ObjectCommands::insertNodes, 0);
    EXPECT_GT(star().first.rim.points.size(), 3u);
    // Takes back the inserted nodes and then the drag. The ignored break must not have left a
    // step, or the sharpness would still be 0.25.
    page.undo->Undo();
    page.undo->Undo();
    page.selection->SelectAll(1);
    EXPECT_NEAR(star().first.sharpness(), 0.5, 0.001);

    const auto corner = star().second[0];
    memoryHost().drag(page.window, {90, 90}, {110, 95});
    EXPECT_EQ(star().second[0], corner) << "only nodes are dragged";
    commands->invoke(ObjectCommands::starMode, 0);
    memoryHost().drag(page.window, {90, 90}, {110, 95});
    EXPECT_NE(star().second[0], corner);
}

TEST(Pictures, FollowTheirHandles) {
    TestPage page;
    auto record = makeShapeRecord(recordBitmap, frameAround(page.at({40, 40, 140, 100})), BitmapBody{}, {});
    ASSERT_EQ(ShapeImport(*page.document).add(1, record.header()), S_OK);
    const auto before = page.selectedCorners();
    constexpr CLSID id = {0x1BE7FFE2, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    // Created by its class ID through the factory, so the test needs no header of the tool.
    const auto tool = createTool(id);
    ASSERT_EQ(page.tools->StartTool(tool.get(), {}, nullptr, {}, nullptr), S_OK);
    memoryHost().drag(page.window, {90, 70}, {100, 90}); // by the centre
    // The drag is 10 pixels right and 20 down: the left edge goes from 40 to 50, the lower one
    // from 100 to 120.
    EXPECT_NEAR(page.selectedCorners().first.x, page.at({50, 0, 0, 0}).left, 3);
    EXPECT_NEAR(page.selectedCorners().second.y, page.at({0, 0, 0, 120}).bottom, 3);
    page.undo->Undo();
    EXPECT_EQ(page.selectedCorners(), before);
}
} // namespace
