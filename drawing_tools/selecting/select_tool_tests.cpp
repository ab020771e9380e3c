// Selecting, moving and transforming objects with the mouse.
#include "drawing/document/guidelines.h"
#include "drawing/document/object_record.h"
#include "drawing/geometry/path.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/selecting/select_tool.h"
#include "drawing_tools/selecting/test_selecting.h"
#include "drawing_tools/texts/test_text.h"

namespace {
const MarkedTool moving("Select", [](TestPage& page) { page.start<CSelectTool>(); });
// The drag runs to the left and downwards, so the start isn't the upper left corner of the rubber
// band.
const MarkedTool band("SelectByFrame", [](TestPage& page) { page.start<CSelectTool>(); }, {220, 20}, {120, 130});

const MarkedTool turning("SelectAndTurn",
                         [](TestPage& page) {
                             page.start<CSelectTool>();
                             // The first click selects the object, and the second one on the
                             // selected object shows the handles for rotating.
                             for (int i = 0; i < 2; ++i)
                                 memoryHost().click(page.window, {60, 70});
                         },
                         {118, 108}, {150, 60});

// The shape is 80 pixels wide and 60 high with its centre at (100, 90), which is why many drags
// and clicks below start there.
constexpr RECT shape = {60, 60, 140, 120};

// A drag of the selected shape, and the resulting positions of its first and third corner in pixels, calculated with
// numpy.
struct Gesture {
    const char* step;
    POINT from, to;
    // The corners keep their identity: after mirroring, the first one lies to the right of the
    // third.
    std::array<double, 2> first, third;
    // Ctrl frees the proportions when a corner is dragged, but rounds the angle of a turn.
    // Dragging from (50, 50) to (80, 12) points about 51.7 degrees upwards, and the expected
    // corners belong to 45.
    int key = 0;        // pressed during the drag
    // With turnAround the pressed point is the centre, and the angle counts from the horizontal. A
    // drag by (30, 40) has cosine 0.6 and sine 0.8, so the first corner, at (10, 10) from the
    // centre, goes to (-2, 14), that is to (48, 64).
    int command = 0;    // a ViewCommand that is invoked before
    // In this mode the sides skew, and with Ctrl by a rounded angle: the right side moves by 80 *
    // tan(15°) = 21.436 pixels, although the pointer moves by 20.
    bool turns = false; // shows the handles for rotating
};
using namespace ViewCommands;
// Without Ctrl a corner keeps the proportions, as the pointer is projected onto the diagonal:
// (120, 70) from the fixed corner gives (120 * 80 + 70 * 60) / 10000 = 1.38, and 60 + 80 * 1.38 =
// 170.4. With Shift, corners rotate and sides skew. A skew follows the pointer along the side
// alone, so dragging the upper side by (20, 30) moves it by 20 to the right.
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
    {"Rotate", {148, 52}, {130, 20}, {50.359, 84.019}, {149.641, 95.981}, VK_CONTROL, 0, true},
    {"Skew", {150, 90}, {150, 110}, {60, 60}, {140, 141.436}, VK_CONTROL, 0, true},
    {"Rotate", {50, 50}, {80, 90}, {48, 64}, {48, 164}, 0, turnAround},
    {"Rotate", {50, 50}, {80, 12}, {64.142, 50}, {163.137, 35.858}, VK_CONTROL, turnAround},
    {"Mirror", {150, 40}, {170, 160}, {241.622, 29.730}, {185.405, 112.432}, 0, mirror},
    {"Distort", {140, 120}, {160, 130}, {60, 60}, {160, 130}, 0, distort},
};

class SelectTool : public testing::Test {
protected:
    // Several tests grab a handle at once, so they rely on the new rectangle being selected.
    SelectTool() { page.addRectangle(shape); }
    void expectCorners(const std::array<double, 2>& first, const std::array<double, 2>& third) const {
        const auto [a, c] = page.selectedCorners();
        const RECT origin = page.at({0, 0, 0, 0});
        const auto expectNear = [&](POINT point, const std::array<double, 2>& pixel) {
            // A pixel is 500 units of the document here, so the tolerance of 5 units is a
            // hundredth of a pixel.
            EXPECT_NEAR(point.x, origin.left + 500 * pixel[0], 5);
            EXPECT_NEAR(point.y, origin.top + 500 * pixel[1], 5);
        };
        expectNear(a, first);
        expectNear(c, third);
    }
    void click(POINT at, int key = 0) const {
        if (key) memoryHost().holdKey(key);
        memoryHost().click(page.window, at);
        if (key) memoryHost().releaseKey(key);
    }
    std::string record() const {
        RecordBlock read = page.selectedRecord();
        // Comparing the bytes of the whole record also reveals changes that the corners wouldn't
        // show.
        return {reinterpret_cast<const char*>(read.data()), read.header()->size};
    }
    uint32_t selected() const {
        const tagSELECTIONINFO* info = nullptr;
        return page.selection->GetInfo(&info) == S_OK ? info->objects : 0;
    }
    SelectingPage page;
};

TEST_F(SelectTool, TransformsByGestures) {
    for (const Gesture& gesture : gestures) {
        SCOPED_TRACE(testing::Message() << gesture.step << " from " << gesture.from.x << ", " << gesture.from.y);
        const std::string before = record();
        if (gesture.command) page.viewCommands.invoke(gesture.command);
        if (gesture.turns) click({100, 90});
        page.drag(gesture.from, gesture.to, gesture.key);
        expectCorners(gesture.first, gesture.third);
        // An armed command holds for a single drag and must be off afterwards.
        EXPECT_FALSE(page.viewCommands.isOn(mirror) || page.viewCommands.isOn(turnAround));
        const char* name = nullptr;
        EXPECT_EQ(page.undo->GetUndoName(&name), S_OK);
        EXPECT_STREQ(name, gesture.step);
        EXPECT_EQ(page.undo->Undo(), S_OK);
        EXPECT_EQ(record(), before);
        EXPECT_EQ(page.objects(), 1u);
        // Distorting and rotating can outlast the undo, so the default tool and a new selection
        // give the next gesture the handles for scaling.
        page.commands.invoke(ObjectCommands::defaultTool);
        page.selection->DeselectAll();
        page.selection->SelectAll(1);
    }
}

TEST_F(SelectTool, LeavesObjectsAloneThatWouldVanish) {
    constexpr std::pair<POINT, POINT> drags[] = {
        {{140, 90}, {60, 90}},   // the right side onto the left one: the width would be 0
        {{100, 60}, {1000, 60}}, // with Ctrl and Shift: skewing until the height would be 0
    };
    const std::string before = record();
    page.drag(drags[0].first, drags[0].second);
    // drag() holds one key by itself, so Shift is pressed around it to have both down.
    memoryHost().holdKey(VK_SHIFT);
    // 900 pixels to the side over a height of 60 are a skew of about 86 degrees, which Ctrl rounds
    // to 90.
    page.drag(drags[1].first, drags[1].second, VK_CONTROL);
    memoryHost().releaseKey(VK_SHIFT);
    EXPECT_EQ(record(), before);
}

TEST_F(SelectTool, CopiesWhileCtrlIsHeld) {
    page.drag({100, 90}, {130, 110}, VK_CONTROL);
    EXPECT_EQ(page.objects(), 2u);
    // The corners are those of the copy, which is selected in place of the original.
    expectCorners({90, 80}, {170, 140});
    page.undo->Undo();
    EXPECT_EQ(page.objects(), 1u);
    page.selection->SelectAll(1);
    click({100, 90}, VK_CONTROL);
    EXPECT_EQ(page.objects(), 1u) << "no copy in the same place";
    click({100, 90});

    // With this option on, a rotation copies without Ctrl.
    page.commands.setOn(ObjectCommands::transformsCopy, true);
    page.drag({140, 60}, {100, 30}, VK_SHIFT);
    EXPECT_EQ(page.objects(), 2u);
    page.drag({170, 90}, {180, 90}); // scaling never copies
    EXPECT_EQ(page.objects(), 2u);
}

TEST_F(SelectTool, PicksByClicksAndFrames) {
    page.addRectangle({150, 130, 200, 180});
    page.selection->DeselectAll();
    click({100, 90});
    expectCorners({60, 60}, {140, 120});
    click({170, 150}, VK_SHIFT);
    // Shift adds an object to the selection, and a second click with it removes the object again.
    EXPECT_EQ(selected(), 2u);
    click({170, 150}, VK_SHIFT);
    EXPECT_EQ(selected(), 1u);
    page.drag({170, 150}, {180, 150}); // an object that isn't selected can be dragged immediately
    expectCorners({160, 130}, {210, 180});
    // On an empty place Shift keeps the selection, while a plain click clears it.
    click({20, 20}, VK_SHIFT);
    EXPECT_EQ(selected(), 1u);
    click({20, 20});
    EXPECT_EQ(selected(), 0u);

    page.drag({20, 20}, {150, 150});
    expectCorners({60, 60}, {140, 120});
    // With Shift the frame adds what it encloses, here the second rectangle at 160 to 210 and 130
    // to 180. The next frame encloses nothing and has no Shift, so it clears the selection.
    page.drag({230, 230}, {150, 120}, VK_SHIFT);
    EXPECT_EQ(selected(), 2u);
    page.drag({230, 230}, {220, 220});
    EXPECT_EQ(selected(), 0u);
}

TEST_F(SelectTool, FindsObjectsBelowEmptyTexts) {
    const auto kindAt = [&](POINT at) {
        // A selected object is found differently, so each query starts without a selection.
        page.selection->DeselectAll();
        click(at);
        const auto object = page.selectedObject();
        return object ? object->GetType() : 0;
    };
    constexpr POINT onShape = {100, 90}, beside = {170, 90};
    // The text covers the shape from x = 70 to 140 and reaches beyond it to 200. So (100, 90) lies
    // on both, and (170, 90) on the text alone.
    addText(page, "", {70, 70, 200, 110});
    EXPECT_EQ(kindAt(onShape), ObjectKind::rectangle);
    EXPECT_EQ(kindAt(beside), ObjectKind::text) << "it can still be filled in";
    page.drag(onShape, {100, 100}); // while it is selected, its frame is visible
    expectCorners({70, 80}, {200, 120});
    page.undo->Undo();

    page.selection->DeselectAll();
    page.commands.invoke(ObjectCommands::editObject);
    EXPECT_EQ(kindAt(onShape), ObjectKind::text) << "it can be filled in there, too";
    page.commands.invoke(ObjectCommands::defaultTool);

    page.addRectangle({180, 130, 220, 180});
    click(beside, VK_SHIFT);
    // Even inside a group the empty text gives way to the shape below, which is then picked alone;
    // other places pick the whole group.
    page.viewCommands.invoke(ViewCommands::group);
    EXPECT_EQ(kindAt(onShape), ObjectKind::rectangle);
    EXPECT_EQ(kindAt(beside), ObjectKind::groupBegin);
    EXPECT_EQ(kindAt({200, 150}), ObjectKind::groupBegin);

    // A text with content is picked like other objects, although the shape lies below it.
    addText(page, "Title", {70, 70, 200, 110});
    EXPECT_EQ(kindAt(onShape), ObjectKind::text);
}

TEST_F(SelectTool, TurnsAboutAMovedCenter) {
    const std::string before = record();
    // The click on the selected shape shows the handles for rotating and the mark of the centre.
    click({100, 90});
    page.drag({100, 90}, {60, 60}); // moves the centre of rotation to the first corner
    EXPECT_EQ(record(), before);
    // The angle counts from the corner (140, 60), level with the new centre, and not from the
    // handle at (148, 52). Pointing straight up is thus exactly 90 degrees, and the third corner's
    // offset (80, 60) becomes (60, -80).
    page.drag({148, 52}, {60, 30}); // rotates from the right to the top
    expectCorners({60, 60}, {120, -20});
    // The turned shape reaches to (120, 60), so its lower right handle is at (128, 68). The way
    // back succeeds just if the centre has outlasted the first rotation.
    page.drag({128, 68}, {60, 100}); // and back, about the same centre
    expectCorners({60, 60}, {140, 120});
}

TEST_F(SelectTool, SnapsByTheNearerCorner) {
    Holder<IVnxGuidelines> lines;
    GuidelineCursor* cursor = nullptr;
    const RECT at = page.at({202, 42, 0, 0});
    page.document->GetGuidelines(lines.out());
    lines->OpenPageCursor(1, &cursor);
    lines->AddGuideline(cursor, false, at.left, nullptr);
    lines->AddGuideline(cursor, true, at.top, nullptr);
    lines->CloseCursor(cursor);
    // The move by (60, -20) puts the right side at 200 and the upper one at 40. Snapping adds 2 to
    // both, for the guidelines at 202 and 42.
    page.drag({100, 90}, {160, 70}); // the right and the upper side are 2 pixels away from a guideline
    expectCorners({122, 42}, {202, 102});
}

TEST_F(SelectTool, DragsTheEndsOfALine) {
    Path path;
    const RECT ends = page.at({150, 150, 200, 150});
    path.add({ends.left, ends.top}, nodeLine);
    path.add({ends.right, ends.bottom}, nodeEnd);
    auto line = makeCurveRecord(*toOutline(path), ShapeStyles{.pen = thinPen}.references());
    ASSERT_EQ(ShapeImport(*page.document).add(1, line->header()), S_OK);
    const auto expectLine = [&](const RECT& pixels) {
        const tagSELECTIONINFO* info = nullptr;
        page.selection->GetInfo(&info);
        const RECT expected = page.at(pixels);
        EXPECT_NEAR(info->lineStart.x, expected.left, 5);
        EXPECT_NEAR(info->lineStart.y, expected.top, 5);
        EXPECT_NEAR(info->lineEnd.x, expected.right, 5);
        EXPECT_NEAR(info->lineEnd.y, expected.bottom, 5);
    };
    page.drag({200, 150}, {180, 200});
    expectLine({150, 150, 180, 200});
    // From the fixed end at (180, 200) the pointer is 1 pixel to the right and 50 up, which is
    // rounded to vertical, so x becomes 180.
    page.drag({150, 150}, {181, 150}, VK_CONTROL); // constrained to a vertical line from the other end
    expectLine({180, 150, 180, 200});
    page.drag({180, 150}, {180, 200}); // onto the other end: ignored
    expectLine({180, 150, 180, 200});
    // Pressing between the ends moves the whole line.
    page.drag({180, 175}, {190, 175});
    expectLine({190, 150, 190, 200});
}

TEST_F(SelectTool, OpensObjectsByADoubleClick) {
    page.addRectangle({150, 130, 200, 180});
    memoryHost().doubleClick(page.window, {100, 90});
    EXPECT_EQ(page.commands.data(ObjectCommands::editObject), int(EditMode::rectangle));
    // Scaling by the frame would keep the proportions and end at (162.4, 136.8), so reaching (160,
    // 140) shows that the rectangle's own tool is at work.
    page.drag({140, 120}, {160, 140}); // the rectangle tool moves only this corner
    expectCorners({60, 60}, {160, 140});
    // The click misses the open rectangle, so its tool reports a press without effect and the
    // select tool opens the object found there.
    click({170, 170}); // selects the other object
    expectCorners({150, 130}, {200, 180});
    // Ends the editing, so that the next drag moves the whole object again.
    page.commands.invoke(ObjectCommands::defaultTool);
    page.drag({175, 155}, {185, 155});
    expectCorners({160, 130}, {210, 180});
}
} // namespace
