// New objects with a frame are drawn with the mouse.
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/objects/box_shape.h"

namespace {
class DrawnFrames : public OldPage {
protected:
    void start(V3Making kind) { startEditing(document, editorFor(kind, document, *this)); }
    // The corners of the topmost object; "" if there is none.
    std::string corners() const {
        const auto& objects = (*(*page)->FindLayer(document.GetCurrentLayer()))->objects;
        if (objects.IsEmpty()) return "";
        std::string all;
        // The cast is unchecked, so the topmost object on the current layer must be a CV3BoxShape
        // here.
        for (const POINT corner : static_cast<const CV3BoxShape&>(*(*objects.GetLast()).object).GetCorners())
            all += (all.empty() ? "" : " ") + digitsOf(corner);
        return all;
    }
};

TEST_F(DrawnFrames, goFromCornerToCorner) {
    const struct {
        const char *from, *to;
        WPARAM keys;
        // The corners go round the frame from the drag's start. With Ctrl, 15 to 43 is 3 wide and
        // 2 high, so the height grows to 3 and the end becomes 42. With Shift the start is the
        // centre: 33 to 54 puts the opposite corner at 12.
        const char* corners;
    } cases[] = {
        {"11", "43", 0, "11 41 43 13"},
        {"44", "21", 0, "44 24 21 41"},
        {"33", "54", MK_SHIFT, "12 52 54 14"},
        {"15", "43", MK_CONTROL, "15 45 42 12"},
        {"44", "53", MK_SHIFT | MK_CONTROL, "35 55 53 33"},
    };
    start(V3Making::rectangle);
    for (const auto& [from, to, keys, expected] : cases) {
        drag(from, to, keys);
        EXPECT_EQ(corners(), expected);
        EXPECT_EQ(document.selection.GetObjects().size(), 1);
        // A single step must take back the whole drawing, so that each case begins empty.
        document.TakeBackStep();
        EXPECT_EQ(corners(), "");
    }
}

TEST_F(DrawnFrames, growFromTheirMiddleWhileShiftIsDown) {
    start(V3Making::ellipse);
    press("22");
    move("44");
    // Without Shift the frame was 22 to 44, so its middle, 33, stays fixed from here on, and
    // pulling to 55 puts the opposite corner at 11.
    move("55", MK_SHIFT);
    EXPECT_EQ(corners(), "") << "it isn't there before the button is up";
    release("55", MK_SHIFT);
    EXPECT_EQ(corners(), "11 51 55 15");
}

TEST_F(DrawnFrames, leaveNothingWhenTheyAreDropped) {
    start(V3Making::rectangle);
    click("22");
    drag("22", "52");
    press("22");
    move("44");
    key(VK_ESCAPE);
    release("44");
    press("22");
    move("44");
    loseMouse();
    EXPECT_EQ(corners(), "");
    EXPECT_EQ(document.GetUndoStepCount(), 0);
    // Without a drag to cancel, Escape ends the editor itself.
    key(VK_ESCAPE);
    EXPECT_FALSE(document.editor);
}

TEST_F(DrawnFrames, holdTextsAndTables) {
    for (const V3Making kind : {V3Making::frameText, V3Making::table}) {
        start(kind);
        drag("44", "21");
        // Unlike a rectangle's, these corners begin at the smallest x and y, whichever way the
        // mouse went.
        EXPECT_EQ(corners(), "21 41 44 24");
        stopEditing(document);
        document.TakeBackStep();
    }
    EXPECT_EQ(document.CountObjects(), 0);
}
} // namespace
