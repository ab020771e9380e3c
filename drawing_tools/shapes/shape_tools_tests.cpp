// Shapes that are changed by their handles.
#include "drawing/document/object_record.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/shapes/ellipse_tool.h"
#include "drawing_tools/shapes/rectangle_tool.h"

namespace {
const MarkedTool rectangle("Rectangle",
                           [](TestPage& page) {
                               page.selection->SelectAll(1);
                               page.start<CRectangleTool>();
                           },
                           {110, 100}, {150, 140});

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

class Rectangles : public testing::Test {
protected:
    Rectangles() {
        Holder<IVnxUIManager> commands;
        int state = -1;
        page.document->GetUIManager(commands.out());
        commands->RegisterState(&UIStates::document, 140, nullptr, false, &state);
        for (const int option : {ObjectCommands::constrained, ObjectCommands::alternative})
            commands->SetItemBits(state, option, IVnxUIManager::enabled, false);
    }
    void add(uint32_t corner, float roundness) {
        const ShapeStyles styles = {.fill = blackFill};
        auto record = makeShapeRecord(recordRectangle, frameAround(page.at({40, 40, 140, 100})),
                                      RectangleBody{corner, roundness}, styles.references());
        EXPECT_EQ(ShapeImport(*page.document).add(1, record.header()), S_OK);
        page.start<CRectangleTool>();
    }
    ObjectFrame frame() const { return frameIn(*record().header()); }
    RectangleBody corners() const {
        RectangleBody body;
        auto read = record();
        EXPECT_TRUE(readRecord(*read.header(), sizeof(ObjectRecordHead), body));
        return body;
    }
    void drag(POINT from, POINT to, int key = 0) const { // which is pressed on the way
        memoryHost().moveTo(page.window, from);
        memoryHost().buttonDown();
        memoryHost().moveTo(page.window, to);
        if (key) memoryHost().holdKey(key);
        memoryHost().buttonUp();
        if (key) memoryHost().releaseKey(key);
    }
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
    RecordBlock record() const {
        Holder<IUnknown> object;
        std::optional<RecordBlock> read;
        page.selection->GetObjectAt(page.selection->GetFirstPosition(), object.out());
        EXPECT_EQ(readObject(*Holder<IVnxDrawObject>::query(object.get()), 0, 0, read), S_OK);
        return *read;
    }
};

TEST_F(Rectangles, FollowTheirHandles) {
    add(1, 0);
    drag({140, 100}, {180, 130}); // a corner, alone
    expectNear(frame()[2], {180, 130});
    expectNear(frame()[1], {140, 40});
    page.undo->Undo();
    expectNear(frame()[2], {140, 100});

    drag({140, 100}, {180, 130}, VK_SHIFT); // the sides keep their directions
    expectNear(frame()[1], {180, 40});
    page.undo->Undo();

    drag({115, 70}, {90, 95}); // from the right to below the centre
    expectNear(frame()[0], {120, 20});
    page.undo->Undo();
    drag({140, 100}, {141, 101});
    expectNear(frame()[2], {140, 100});
    EXPECT_EQ(page.undo->Redo(), S_OK) << "a click is no step";
}

TEST_F(Rectangles, KeepTheSizeOfTheirCorners) {
    add(2, 0.5f);                           // 15 pixels
    drag({140, 100}, {200, 160}, VK_SHIFT); // twice as high
    EXPECT_NEAR(corners().roundness, 0.25, 0.01);
    drag({55, 40}, {70, 43}); // the handle behind the first corner
    EXPECT_NEAR(corners().roundness, 0.5, 0.02);
}

TEST(Ellipses, OpenWhereTheirEndsAreDragged) {
    TestPage page;
    const auto body = [&] {
        Holder<IUnknown> object;
        std::optional<RecordBlock> record;
        EllipseBody read;
        page.selection->GetObjectAt(page.selection->GetFirstPosition(), object.out());
        readObject(*Holder<IVnxDrawObject>::query(object.get()), 0, 0, record);
        EXPECT_TRUE(readRecord(*record->header(), sizeof(ObjectRecordHead), read));
        return read;
    };
    const ShapeStyles styles = {.pen = thinPen};
    const float quarter = float(M_PI / 2);
    auto record = makeShapeRecord(recordEllipse, frameAround(page.at({20, 40, 180, 120})),
                                  EllipseBody{0, quarter, true}, styles.references());
    ASSERT_EQ(ShapeImport(*page.document).add(1, record.header()), S_OK);
    page.start<CEllipseTool>();
    // From the right end and the top, to the point of the ellipse that lies in that direction.
    memoryHost().drag(page.window, {180, 80}, {180, 120});
    EXPECT_NEAR(body().start, 3.5 * M_PI / 2, 0.03);
    EXPECT_NEAR(body().end, quarter, 0.001);
    memoryHost().drag(page.window, {100, 40}, {20, 40});
    EXPECT_NEAR(body().end, 1.5 * M_PI / 2, 0.03);
    page.undo->Undo();
    EXPECT_NEAR(body().end, quarter, 0.001);
}

TEST(Pictures, FollowTheirHandles) {
    TestPage page;
    auto record = makeShapeRecord(recordBitmap, frameAround(page.at({40, 40, 140, 100})), BitmapBody{}, {});
    ASSERT_EQ(ShapeImport(*page.document).add(1, record.header()), S_OK);
    const auto before = page.selectedCorners();
    constexpr CLSID id = {0x1BE7FFE2, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    const auto tool = createTool(id);
    ASSERT_EQ(page.tools->StartTool(tool.get(), {}, nullptr, {}, nullptr), S_OK);
    memoryHost().drag(page.window, {90, 70}, {100, 90}); // by the centre
    EXPECT_NEAR(page.selectedCorners().first.x, page.at({50, 0, 0, 0}).left, 3);
    EXPECT_NEAR(page.selectedCorners().second.y, page.at({0, 0, 0, 120}).bottom, 3);
    page.undo->Undo();
    EXPECT_EQ(page.selectedCorners(), before);
}
} // namespace
