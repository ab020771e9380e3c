// Commands and keys for the selected objects.
#include "drawing/document/object_data.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/services/global_ui.h"
#include "drawing_tools/selecting/test_selecting.h"

namespace {
// Sends commands and keys to the selecting tool and checks the objects, the name of the last undo
// step and the painted pixels. Each test starts with two overlapping rectangles, both selected.
// Their overlap runs from x = 100 to 140 and from y = 80 to 120, which gives joining and
// subtracting something to work on. The test of the keys also registers a state for the dialogs in
// the global UI manager and has to remove it again.
class SelectCommands : public testing::Test {
protected:
    SelectCommands() {
        page.addRectangle({60, 60, 140, 120});
        page.addRectangle({100, 80, 200, 150});
        page.selection->SelectAll(1);
    }
    std::string lastStep() const {
        // An empty text stands for a history with nothing to undo.
        const char* name = nullptr;
        return page.undo->GetUndoName(&name) == S_OK ? name : "";
    }
    POINT corner() const { return page.selectedCorners().first; }
    SelectingPage page;
};

TEST_F(SelectCommands, MakeOneStepEach) {
    const struct {
        const char* step;
        int item;
        // The number of objects on the page after the command, starting from two.
        uint32_t objects;
    } commands[] = {
        {"Mirror", ViewCommands::flipSideways, 2},
        {"Mirror", ViewCommands::flipUpsideDown, 2},
        {"Duplicate", ViewCommands::duplicate, 4},
        {"Delete", ViewCommands::deleteObjects, 0},
        {"Combine", ViewCommands::combine, 1},
        {"Convert to curves", ViewCommands::convertToCurves, 2},
        {"Lock", ViewCommands::lock, 2},
        {"Unite", ObjectCommands::uniteShapes, 1},
        {"Intersect", ObjectCommands::intersectShapes, 1},
        {"Change fill", ObjectCommands::applyFill, 2},
    };
    for (const auto& [step, item, objects] : commands) {
        SCOPED_TRACE(step);
        // Chooses the set of commands by number. This relies on the object commands in the table
        // starting at applyFill and the view commands lying below it.
        const bool isOfObjects = item >= ObjectCommands::applyFill;
        (isOfObjects ? page.commands : page.viewCommands).invoke(item);
        EXPECT_EQ(lastStep(), step);
        EXPECT_EQ(page.objects(), objects);
        // A single undo must restore both objects: duplicating goes from 2 to 4 and back to 2. A
        // command that made two steps would fail here or at the name.
        EXPECT_EQ(page.undo->Undo(), S_OK);
        EXPECT_EQ(page.objects(), 2u);
        // Neither deleting nor undoing is sure to leave both objects selected, and the next row
        // needs them.
        page.selection->SelectAll(1);
    }
}

TEST_F(SelectCommands, BringToFrontWhatLiesBelow) {
    // Drops the steps made by adding the rectangles; otherwise their name would be found instead
    // of the empty text.
    page.undo->Flush(false);
    page.viewCommands.invoke(ViewCommands::bringToFront);
    EXPECT_EQ(lastStep(), "") << "nothing lies above them";
    // Takes one of the two out of the selection, so that the remaining one has something above it.
    page.selection->DeselectObject(&objectOf(page.selection->GetLastPosition())->place());
    page.viewCommands.invoke(ViewCommands::bringToFront);
    EXPECT_EQ(lastStep(), "Bring to front");
}

TEST_F(SelectCommands, SubtractWhatWasTaken) {
    page.selection->DeselectAll();
    // This point is inside the second rectangle alone, as the first ends at x = 140. The click
    // therefore selects the shape to take.
    memoryHost().click(page.window, {190, 140});
    page.commands.invoke(ObjectCommands::takeShapes);
    EXPECT_EQ(lastStep(), "Take shapes");
    EXPECT_EQ(page.objects(), 1u);
    page.selection->SelectAll(1);
    page.commands.invoke(ObjectCommands::subtractShapes);
    EXPECT_EQ(lastStep(), "Subtract");
    const HDC dc = GetDC(page.window);
    // Without a selection, no handles or frame can cover the pixels that are read.
    page.selection->DeselectAll();
    page.settle();
    EXPECT_EQ(GetPixel(dc, 80, 100), RGB(0, 0, 0));
    // (120, 100) was in the overlap and is now cut out, while (80, 100) was covered by the first
    // rectangle alone and stays black.
    EXPECT_EQ(GetPixel(dc, 120, 100), RGB(255, 255, 255));
    ReleaseDC(page.window, dc);
}

TEST_F(SelectCommands, NudgeByTheSteps) {
    const auto dialogs = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    const CommandSet settings = TestCommands::registerIn(dialogs, UIStates::dialogs);
    constexpr int nudge = 34, largeNudge = 35;
    settings.put(nudge, 100);
    settings.put(largeNudge, 1000);
    const POINT start = corner();
    memoryHost().press(VK_RIGHT);
    memoryHost().press(VK_UP, MK_CONTROL);
    // The arrow uses the small step, 100 to the right. With Ctrl it uses the large one, and up
    // means a smaller y, hence minus 1000.
    EXPECT_EQ(corner(), (POINT{start.x + 100, start.y - 1000}));

    const TestWindow bar{"bar", {300, 0, 400, 50}, {.style = WS_VISIBLE | WS_POPUP}};
    SetFocus(page.window);
    SetCapture(bar); // as bars do while the pointer rests on a button
    memoryHost().press(VK_RIGHT);
    EXPECT_EQ(corner(), (POINT{start.x + 200, start.y - 1000}));
    // Capture by another window doesn't stop the keys, but a pressed button does, so neither the
    // arrow nor Delete may have an effect until it is released.
    memoryHost().buttonDown();
    memoryHost().press(VK_RIGHT);
    memoryHost().press(VK_DELETE);
    EXPECT_EQ(corner(), (POINT{start.x + 200, start.y - 1000})) << "something is being dragged";
    memoryHost().buttonUp();
    SetCapture(bar);
    memoryHost().press(VK_DELETE);
    EXPECT_EQ(page.objects(), 0u);
    ReleaseCapture();
    // The global UI manager outlives this test, so the state would otherwise remain for later
    // ones.
    dialogs->UnregisterState(settings.index());
}
} // namespace
