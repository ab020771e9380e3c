// Drawing the standard shapes by dragging, or by a click and the host's dialog.
#include <cmath>

#include "drawing/document/object_record.h"
#include "drawing/objects/object_cells.h"
#include "drawing/services/global_ui.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/shapes/shape_drag_tool.h"
#include "drawing_tools/shapes/size_dialogs.h"
#include "drawing_tools/shapes/test_values.h"

namespace {
// The values are positions in the table of standard shapes, which the tool receives as a number.
enum Shape : uint32_t { rectangle, square, ellipse, circle, polygon, star };

Holder<CShapeDragTool> startDrawing(const TestPage& page, uint32_t shape) {
    auto tool = Holder<CShapeDragTool>::take(new CShapeDragTool);
    tagEVUSERINITTOOLDATA data{.value = shape};
    EXPECT_EQ(page.tools->StartTool(tool.get(), {}, &data, {}, nullptr), S_OK);
    return tool;
}
const MarkedTool drawn("Shape", [](TestPage& page) { startDrawing(page, star); });

class Drawing : public testing::Test {
protected:
    Drawing() { page.document->GetUIManager(manager.out()); }
    template <typename Body>
    Body body() const {
        Body read;
        EXPECT_TRUE(readRecord(*page.selectedRecord().header(), sizeof(ObjectRecordHead), read));
        return read;
    }
    void expectBox(const RECT& pixels) const {
        const RECT expected = page.at(pixels);
        // The first corner isn't the upper left one for every shape: the frame of a star begins at
        // the lower left. Hence the minimum and maximum.
        const auto [first, opposite] = page.selectedCorners();
        constexpr int near = 2; // tolerance, since points snap to pixels
        EXPECT_NEAR(std::min(first.x, opposite.x), expected.left, near);
        EXPECT_NEAR(std::min(first.y, opposite.y), expected.top, near);
        EXPECT_NEAR(std::max(first.x, opposite.x), expected.right, near);
        EXPECT_NEAR(std::max(first.y, opposite.y), expected.bottom, near);
    }
    // The keys are pressed during the drag.
    void drag(POINT from, POINT to, std::initializer_list<int> keys = {}) const {
        memoryHost().moveTo(page.window, from);
        memoryHost().buttonDown();
        memoryHost().moveTo(page.window, to);
        for (const int key : keys)
            memoryHost().holdKey(key);
        // The button goes up while the keys are still held, so the shape is finished in the
        // switched mode. Letting go of the keys afterwards switches back, which leaves the tool
        // unchanged for the next drag.
        memoryHost().buttonUp();
        for (const int key : keys)
            memoryHost().releaseKey(key);
    }
    TestPage page;
    Holder<IVnxUIManager> manager;
};

TEST_F(Drawing, MakesEachShapeAsAStepOfItsOwn) {
    constexpr uint32_t codes[] = {recordRectangle, recordRectangle, recordEllipse, recordEllipse, recordStar,
                                  recordStar,      recordStar,      recordStar,    recordStar,    recordStar};
    for (uint32_t shape = 0; shape < 10; ++shape) {
        SCOPED_TRACE(shape);
        const auto tool = startDrawing(page, shape);
        drag({20, 30}, {110, 90});
        EXPECT_EQ(page.selectedRecord().header()->type & recordCodeMask, codes[shape]);
        // The drag spans 90 by 60 pixels. Regular shapes take the longer side for both, so the
        // lower edge moves from 90 to 120.
        if (shape == square || shape == circle)
            expectBox({20, 30, 110, 120});
        else
            expectBox({20, 30, 110, 90});
        drag({120, 100}, {150, 130});
        EXPECT_EQ(page.objects(), 2u) << "the tool stays";
        // Two shapes take two undos, one for each.
        page.undo->Undo();
        page.undo->Undo();
        EXPECT_EQ(page.objects(), 0u);
        page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    }
}

TEST_F(Drawing, FollowsKeysAndCommands) {
    const auto values = Holder<TestValues>::take(new TestValues(*manager, UIStates::document));
    startDrawing(page, rectangle);
    drag({60, 60}, {100, 90}, {VK_CONTROL});
    // Ctrl makes the 40 by 30 drag regular, so it becomes 40 by 40.
    expectBox({60, 60, 100, 100});
    drag({60, 60}, {100, 90});
    expectBox({60, 60, 100, 90});
    drag({60, 60}, {100, 90}, {VK_SHIFT});
    // With Shift, the start is the centre: 40 pixels to either side of 60 and 30 above and below
    // it.
    expectBox({20, 30, 100, 90});
    drag({60, 60}, {100, 90}, {VK_SHIFT, VK_CONTROL});
    // Both keys together give 40 pixels from the centre in all four directions.
    expectBox({20, 20, 100, 100});

    // The values must be there before the drag begins, because the tool reads them at that moment.
    values->values[ObjectCell::cornerKind] = 2;
    values->values[ObjectCell::cornerSize] = 7500; // 15 pixels
    drag({20, 30}, {110, 90});
    EXPECT_EQ(body<RectangleBody>().corner, 2u);
    // The shorter side has 60 pixels and its half 30, so 15 pixels are a share of 0.5.
    EXPECT_NEAR(body<RectangleBody>().roundness, 0.5, 0.001);
    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);

    startDrawing(page, star);
    values->values[ObjectCell::starArms] = 7;
    values->put(ObjectCell::starSharpness, 0.25f);
    memoryHost().moveTo(page.window, {100, 100});
    memoryHost().buttonDown();
    memoryHost().moveTo(page.window, {140, 130});
    // One notch adds an arm, from 7 to 8. It has to come before the button is released, since the
    // tool ignores the wheel outside a drag.
    memoryHost().wheel(page.window, {140, 130}, 120);
    memoryHost().buttonUp();
    const RecordBlock read = page.selectedRecord();
    EXPECT_EQ(body<StarBody>().arms, 8u);
    tagFPOINT inner;
    // Skips the first point of the star and reads the second, whose y holds the sharpness.
    EXPECT_TRUE(readRecord(*RecordBlock(read).header(), body<StarBody>().points + sizeof inner, inner));
    EXPECT_NEAR(inner.y, 0.25, 0.001);
}

TEST_F(Drawing, MakesStarsThatStandUpright) {
    startDrawing(page, star);
    const POINT corners[] = {{20, 30}, {110, 90}};
    // Drags once from either corner. The first point has to be at the top and in the middle, at
    // (20 + 110) / 2 = 65, both times.
    for (const int from : {0, 1}) {
        drag(corners[from], corners[1 - from]);
        RecordBlock read = page.selectedRecord();
        ObjectFrame frame;
        StarShape made;
        ASSERT_TRUE(readFrame(*read.header(), frame) && made.read(*read.header()));
        const POINT tip = made.outline(frame)->lines[0].points[0];
        EXPECT_NEAR(tip.x, page.at({65, 0, 0, 0}).left, 2);
        EXPECT_NEAR(tip.y, page.at({0, 30, 0, 0}).top, 2);
    }
}

TEST_F(Drawing, AsksForTheSizeAfterAClick) {
    const auto global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    startDrawing(page, ellipse);
    memoryHost().click(page.window, {100, 100});
    // Without a dialog, the frame of a click has no size, so nothing is made.
    EXPECT_EQ(page.objects(), 0u) << "nobody can be asked";

    const auto dialogs = Holder<TestValues>::take(new TestValues(*global, UIStates::dialogs));
    dialogs->dialog = SizeDialogs::runEllipse;
    // Leaves the dialog's result unset, which counts as cancelling.
    dialogs->onDialog = [] {};
    memoryHost().click(page.window, {100, 100});
    EXPECT_EQ(page.objects(), 0u) << "the user cancelled";
    dialogs->onDialog = [&] {
        // These are 40 by 20 pixels at 500 units each.
        dialogs->values[SizeDialogs::ellipseWidth] = 20'000;
        dialogs->values[SizeDialogs::ellipseHeight] = 10'000;
        dialogs->put(SizeDialogs::arcEnd, 90);
        dialogs->values[SizeDialogs::runEllipse] = 1;
    };
    memoryHost().click(page.window, {100, 100});
    expectBox({100, 100, 140, 120});
    // The dialog works with degrees and the record with radians.
    EXPECT_NEAR(body<EllipseBody>().end, M_PI / 2, 0.001);

    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    startDrawing(page, circle);
    // The dialog still holds 20000 by 10000 from the ellipse. The circle takes the width for both,
    // hence 40 by 40 pixels.
    dialogs->onDialog = [&] { dialogs->values[SizeDialogs::runEllipse] = 1; }; // accepts the initial values
    memoryHost().click(page.window, {60, 60});
    expectBox({60, 60, 100, 100});
    // The manager is shared by the whole process, so these values mustn't stay registered after
    // the test.
    dialogs->unregister();
}
} // namespace
