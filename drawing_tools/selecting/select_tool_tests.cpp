// Objects picked, moved and transformed with the mouse.
#include "drawing/document/object_record.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/selecting/select_tool.h"
#include "drawing_tools/selecting/test_selecting.h"

namespace {
const MarkedTool moving("Select", [](TestPage& page) {
    page.selection->SelectAll(1);
    page.start<CSelectTool>();
});
const MarkedTool band("SelectByFrame", [](TestPage& page) { page.start<CSelectTool>(); }, {220, 20}, {120, 130});

constexpr RECT shape = {60, 60, 140, 120};

// One drag, and where the corners of the shape are then: in pixels, as numpy gives them.
struct Gesture {
    const char* step;
    POINT from, to;
    std::array<double, 2> first, third;
    int key = 0;     // held meanwhile
    int command = 0; // of the view, before
};
constexpr Gesture gestures[] = {
    {"Move", {100, 90}, {130, 110}, {90, 80}, {170, 140}},
    {"Change size", {140, 120}, {180, 130}, {60, 60}, {170.4, 142.8}},
    {"Change size", {140, 120}, {180, 130}, {60, 60}, {180, 130}, VK_CONTROL},
    {"Change size", {60, 60}, {40, 10}, {40, 10}, {140, 120}, VK_CONTROL},
    {"Change size", {140, 90}, {160, 200}, {60, 60}, {160, 120}},
    {"Change size", {100, 60}, {120, 40}, {60, 40}, {140, 120}},
    {"Rotate", {140, 60}, {100, 30}, {52, 104}, {148, 76}, VK_SHIFT},
    {"Skew", {100, 60}, {120, 90}, {80, 60}, {140, 120}, VK_SHIFT},
    {"Skew", {60, 90}, {90, 70}, {60, 40}, {140, 120}, VK_SHIFT},
};

class SelectTool : public testing::Test {
protected:
    SelectTool() { page.addRectangle(shape); }
    static void expectNear(POINT point, const std::array<double, 2>& pixel, const RECT& origin) {
        EXPECT_NEAR(point.x, origin.left + 500 * pixel[0], 5);
        EXPECT_NEAR(point.y, origin.top + 500 * pixel[1], 5);
    }
    std::string record() const {
        Holder<IUnknown> object;
        std::optional<RecordBlock> read;
        page.selection->GetObjectAt(page.selection->GetFirstPosition(), object.out());
        EXPECT_EQ(readObject(*Holder<IVnxDrawObject>::query(object.get()), 0, 0, read), S_OK);
        return {reinterpret_cast<const char*>(read->data()), read->header()->size};
    }
    SelectingPage page;
};

TEST_F(SelectTool, TransformsByGestures) {
    for (const Gesture& gesture : gestures) {
        SCOPED_TRACE(testing::Message() << gesture.step << " from " << gesture.from.x << ", " << gesture.from.y);
        const std::string before = record();
        if (gesture.command) page.viewCommands.invoke(gesture.command);
        page.drag(gesture.from, gesture.to, gesture.key);
        const auto [first, third] = page.selectedCorners();
        const RECT origin = page.at({0, 0, 0, 0});
        expectNear(first, gesture.first, origin);
        expectNear(third, gesture.third, origin);
        const char* name = nullptr;
        EXPECT_EQ(page.undo->GetUndoName(&name), S_OK);
        EXPECT_STREQ(name, gesture.step);
        EXPECT_EQ(page.undo->Undo(), S_OK);
        EXPECT_EQ(record(), before);
        EXPECT_EQ(page.objects(), 1u);
    }
}
} // namespace
