// Frames are changed by dragging their handles.
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/objects/bitmap.h"
#include "v3_engine/objects/rectangle.h"

namespace {
// The fixture itself serves as the editors' view. Points are written as two digits, x before y,
// and a frame as its four corners in order around it.
class DraggedFrames : public OldPage {
protected:
    template <typename Kind>
    void put(const char* from, const char* to) {
        auto shape = std::make_shared<Kind>();
        shape->SetDocument(&document);
        shape->SetCorners(frameOf({at(from).x, at(from).y, at(to).x, at(to).y}), nullptr);
        place = insert(shape);
        startEditing(document, editorFor(place, document, *this));
    }
    std::string corners() const {
        std::string all;
        for (const POINT corner : static_cast<const CV3BoxShape&>(*place.object->object).GetCorners())
            all += (all.empty() ? "" : " ") + digitsOf(corner);
        return all;
    }
    CV3Place place;
};

TEST_F(DraggedFrames, followTheirHandles) {
    // The frame starts as 22 62 64 24. Pulling corner 64 to 75 moves that corner alone; with Shift
    // its neighbours follow to 72 and 25. Pulling the side handle 42 to 51 moves both its corners
    // by 1 and -1, but with Shift only the -1 counts: 21 61.
    put<CV3Rectangle>("22", "64");
    const struct {
        const char *from, *to;
        WPARAM keys;
        const char* corners;
    } cases[] = {
        {"64", "75", 0, "22 62 75 24"},        {"64", "75", MK_SHIFT, "22 72 75 25"}, {"42", "51", 0, "31 71 64 24"},
        {"42", "51", MK_SHIFT, "21 61 64 24"}, {"43", "54", 0, "33 73 75 35"},        {"64", "64", 0, "22 62 64 24"},
        {"42", "46", MK_SHIFT, "26 66 64 24"},
    };
    for (const auto& [from, to, keys, expected] : cases) {
        drag(from, to, keys);
        EXPECT_EQ(corners(), expected) << from << " to " << to;
        // Each case needs the same initial frame. The click from 64 to 64 made no step, so nothing
        // is taken back there.
        document.TakeBackStep();
        EXPECT_EQ(corners(), "22 62 64 24");
    }
    EXPECT_EQ(document.GetUndoStepCount(), 0) << "a click is no change";
}

TEST_F(DraggedFrames, stayAsTheyWereWhenTheyAreDropped) {
    put<CV3Rectangle>("22", "64");
    press("64");
    move("75");
    EXPECT_EQ(corners(), "22 62 64 24");
    // The release after Escape must not apply the cancelled drag.
    key(VK_ESCAPE);
    release("75");
    press("64");
    move("75");
    loseMouse();
    EXPECT_EQ(corners(), "22 62 64 24");
    EXPECT_TRUE(document.editor);
    press("33");
    EXPECT_FALSE(document.editor) << "there is no handle";
    EXPECT_EQ(document.GetUndoStepCount(), 0);
}

TEST_F(DraggedFrames, turnPicturesOver) {
    put<CV3Bitmap>("22", "64");
    // The right side passes the left one and stops at x = 0. A picture's corners are then put in
    // order again, 02 22 24 04 instead of 22 02 04 24, while the rectangle pulled from 42 to 46
    // above keeps its reversed order.
    drag("63", "03");
    EXPECT_EQ(corners(), "02 22 24 04");
    drag("04", "40");
    EXPECT_EQ(corners(), "20 40 42 22");
    document.TakeBackStep();
    document.TakeBackStep();
    EXPECT_EQ(corners(), "22 62 64 24");
}
} // namespace
