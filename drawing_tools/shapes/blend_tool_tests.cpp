// Blends, whose ends and path must stay together after each change.
#include "drawing/document/notifications.h"
#include "drawing/document/object_record.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/path.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/shapes/blend_tool.h"
#include "drawing_tools/shapes/test_values.h"

namespace {
// A blend from the upper left to the lower right.
void addBlend(const TestPage& page) {
    page.selection->DeselectAll();
    page.addRectangle({20, 20, 60, 60});
    page.addRectangle({160, 120, 200, 160});
    // The area covers the whole page, so anything that already lies there would be blended too.
    // The lambda below therefore empties the page before it adds the blend.
    const RECT both = page.at({0, 0, TestPage::side, TestPage::side});
    page.selection->SelectInRect(1, &both, false);
    EXPECT_EQ(page.selection->Blend(3, 0), S_OK);
}
// The drag starts at 40,40, the centre of the first rectangle (20 to 60 both ways), because that
// is where the path begins.
const MarkedTool blend("Blend",
                       [](TestPage& page) {
                           page.selection->SelectAll(1);
                           page.selection->DeleteSelected();
                           addBlend(page);
                           page.start<CBlendTool>();
                       },
                       {40, 40}, {60, 90});

class Blends : public testing::Test {
protected:
    // The order matters: the manager has to be fetched before the commands are built from it, and
    // the blend has to exist before its tool starts.
    Blends() {
        page.document->GetUIManager(manager.out());
        commands = Holder<TestValues>::take(new TestValues(*manager, UIStates::document));
        addBlend(page);
        page.start<CBlendTool>();
    }
    // Counts on from the first position in the selection, so the blend must be selected whenever
    // this is called.
    Holder<IVnxDrawObject> part(int number) const { // 1 and 3 are the ends, 2 is the path
        Holder<IUnknown> object;
        CStdNode* position = page.selection->GetFirstPosition();
        for (; number > 0 && position; --number)
            position = page.selection->GetNextPosition(position, false);
        page.selection->GetObjectAt(position, object.out());
        return Holder<IVnxDrawObject>::query(object.get());
    }
    // The ends of the path, and the centres of both end objects, in pixels.
    std::string places() const {
        std::optional<RecordBlock> record;
        EXPECT_EQ(readObject(*part(2), recordCurve, 0, record), S_OK);
        PackedOutline path(outlineIn(*record->header()));
        const tagMEGAPLINE& line = path->lines[0];
        // One pixel is 500 document units, and adding 250 rounds to the nearest pixel. A point
        // 19,800 units from the left edge gives 20,050 / 500 = 40, so small rounding differences
        // don't show up in the text.
        const auto pixel = [&](POINT at) {
            return std::to_string((at.x - page.page.left + 250) / 500) + "," +
                   std::to_string((at.y - page.page.top + 250) / 500) + " ";
        };
        // Uses the object's bounds, not the path, so the two halves of the result agree only if
        // the ends really moved with the path. The first rectangle gives (20 + 60) / 2 = 40.
        const auto middle = [&](int end) {
            RECT box;
            part(end)->GetBounds(&box, IVnxDrawObject::ownExtent);
            return pixel({(box.left + box.right) / 2, (box.top + box.bottom) / 2});
        };
        return pixel(line.points[0]) + pixel(line.points[line.count - 1]) + "| " + middle(1) + middle(3);
    }
    // Declared first and so destroyed last: the manager and the commands are released while the
    // page still exists.
    TestPage page;
    Holder<IVnxUIManager> manager;
    Holder<TestValues> commands;
};

TEST_F(Blends, KeepTheirEndsOnThePath) {
    const std::string before = places();
    EXPECT_EQ(before, "40,40 180,140 | 40,40 180,140 ");
    memoryHost().drag(page.window, {40, 40}, {60, 90}); // the end of the path
    EXPECT_EQ(places(), "60,90 180,140 | 60,90 180,140 ");
    // A single undo has to restore both the path and the rectangle; two separate steps would leave
    // one of them at the new place.
    page.undo->Undo();
    EXPECT_EQ(places(), before) << "one step";

    memoryHost().click(page.window, {190, 150});            // the second rectangle, which starts its own tool
    memoryHost().drag(page.window, {180, 140}, {150, 180}); // by its centre
    EXPECT_EQ(places(), "40,40 150,180 | 40,40 150,180 ");
    page.undo->Undo();
    EXPECT_EQ(places(), before);
    page.undo->Redo();
    EXPECT_EQ(places(), "40,40 150,180 | 40,40 150,180 ");
    // Puts the second end back at 180,140, where the next drag takes hold of it.
    page.undo->Undo();

    // Both ends are now at height 40, so the path is flat and has no height. The next drag shows
    // that such a path can still be edited.
    memoryHost().drag(page.window, {180, 140}, {180, 40}); // at the same height as the first one
    memoryHost().drag(page.window, {180, 40}, {180, 100});
    EXPECT_EQ(places(), "40,40 180,100 | 40,40 180,100 ");

    page.selection->DeleteSelected();
    EXPECT_EQ(page.objects(), 0u);
    memoryHost().drag(page.window, {40, 40}, {60, 90}); // the tool has ended
    // If the drag above had still changed something, this undo would take back that change instead
    // of the deletion, and the blend would not return.
    page.undo->Undo();
    EXPECT_EQ(places(), "40,40 180,100 | 40,40 180,100 ");
}

TEST_F(Blends, GetNewLooksForOneEndOrBoth) {
    // Reads the two end objects and leaves out the path, so a fill that reached just one end shows
    // up as an unequal pair.
    const auto fills = [&] { return std::pair(part(1)->GetStyle(fillRole), part(3)->GetStyle(fillRole)); };
    EXPECT_EQ(fills(), std::pair(int(blackFill), int(blackFill)));
    commands->invoke(ObjectCommands::applyFill, 0); // the host has chosen no fill
    EXPECT_EQ(fills(), std::pair(-1, -1));
    page.undo->Undo();
    EXPECT_EQ(fills(), std::pair(int(blackFill), int(blackFill)));
    memoryHost().click(page.window, {40, 40}); // a node of the path, so both ends stay selected
    // 30,30 lies inside the first rectangle but away from its centre, where the path has its node.
    // The next command therefore reaches this end alone, and the second one stays black.
    memoryHost().click(page.window, {30, 30});
    commands->invoke(ObjectCommands::applyFill, 0);
    EXPECT_EQ(fills(), std::pair(-1, int(blackFill)));
}
TEST(BlendTool, LeavesGroupsAtTheEndsAlone) {
    TestPage page;
    const ShapeImport import(*page.document);
    // Appends a record to the import. The order of the calls defines the nesting: what follows a
    // begin record belongs to it until the matching container end.
    const auto put = [&](RecordBlock record) {
        EXPECT_EQ(import.file()->PutRecord(record.header(), 0, import.target()), S_OK);
    };
    // Makes a record that consists of a header and `body` bytes behind it; with 0 it is a bare
    // marker.
    const auto mark = [&](uint32_t code, uint32_t body) {
        RecordBlock record(sizeof(tagVNXTRANSPORTHEADER) + body);
        RecordWriter(record.data(), code, sizeof(tagVNXTRANSPORTHEADER) + body);
        return record;
    };
    const auto rectangle = [&](const RECT& pixels) {
        return makeShapeRecord(recordRectangle, frameAround(page.at(pixels)), RectangleBody(), {});
    };
    RecordBlock blend = mark(recordBlendBegin, sizeof(tagVNXBLENDDATA));
    const tagVNXBLENDDATA data;
    std::memcpy(static_cast<char*>(blend.data()) + sizeof(tagVNXTRANSPORTHEADER), &data, sizeof data);
    // Runs from 40,40 to 180,40, which are the centres of the two ends: the group covers 20 to 60
    // both ways, the single rectangle 160 to 200 by 20 to 60.
    Path line;
    for (const auto& [x, flag] : {std::pair(40, nodeLine), {180, nodeEnd}})
        line.add({page.at({x, 0, 0, 0}).left, page.at({0, 40, 0, 0}).top}, flag);
    EXPECT_EQ(import.add(1, blend.header()), S_OK);
    put(mark(recordGroupBegin, 0));
    put(rectangle({20, 20, 40, 60}));
    put(rectangle({40, 20, 60, 60}));
    put(mark(recordContainerEnd, 0));
    put(*makeCurveRecord(*toOutline(line), {}));
    put(rectangle({160, 20, 200, 60}));
    put(mark(recordContainerEnd, 0));
    page.selection->SelectAll(1);
    // Fetches the bounds anew through the selection, so the calls before and after a drag can be
    // compared as long as the blend stays selected.
    const auto group = [&] {
        RECT box;
        Holder<IUnknown> object;
        CStdNode* position = page.selection->GetFirstPosition();
        for (int i = 0; i < 2; ++i)
            position = page.selection->GetNextPosition(position, false);
        page.selection->GetObjectAt(position, object.out());
        Holder<IVnxDrawObject>::query(object.get())->GetBounds(&box, IVnxDrawObject::ownExtent);
        return box;
    };
    const RECT member = group();
    page.start<CBlendTool>();
    memoryHost().drag(page.window, {180, 40}, {180, 120}); // the other end of the path
    EXPECT_EQ(group(), member);
    const tagSELECTIONINFO* info = nullptr;
    page.selection->GetInfo(&info);
    // The rectangle is 40 pixels high, so with its centre at 120 it ends at 140. The tolerance of
    // 600 units is little more than a pixel; the end of the path alone, at 120, would not pass.
    EXPECT_NEAR(info->bounds.bottom, page.at({0, 0, 0, 140}).bottom, 600) << "the rectangle came along";
    // 30,30 lies in the left rectangle of the group. After this click too, dragging the other end
    // must leave the group where it is.
    memoryHost().click(page.window, {30, 30});
    memoryHost().drag(page.window, {180, 120}, {150, 100});
    EXPECT_EQ(group(), member);
}
} // namespace
