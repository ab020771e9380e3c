// The selection is changed with the mouse, as in the window of a host program.
#include "drawing/painting/canvas.h"
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/objects/rectangle.h"

namespace {
// Two filled rectangles, from 11 to 33 and from 41 to 53, lie side by side with a gap between
// them. The fill lets clicks inside them hit.
class DraggedSelection : public OldPage {
protected:
    DraggedSelection() {
        for (const char* corners : {"1133", "4153"}) {
            auto shape = std::make_shared<CV3Rectangle>();
            const POINT a = at(corners), b = at(corners + 2);
            shape->SetCorners(frameOf({a.x, a.y, b.x, b.y}), nullptr);
            CV3Fill fill;
            fill.kind = CV3Fill::solid;
            shape->SetFill(fill, nullptr);
            insert(shape);
        }
    }
    void begin(const char* from, WPARAM keys) {
        // The editor is chosen anew for each press by what lies under the point, so these tests
        // also cover which editor gets the press.
        startEditing(document, editorAt({mapper.DocToDevicePoint(at(from)), at(from)}, guides, document, *this));
        press(from, keys);
    }
    void drag(const char* from, const char* to, WPARAM keys = 0) {
        begin(from, keys);
        move(to, keys);
        release(to, keys);
    }
    V3Guides guides = V3Guides::shown;

    // The first and third corner of each object; selected ones are in brackets.
    std::string boxes() const {
        std::string all;
        for (const auto& layer : (*page)->layers)
            for (const auto& object : (*layer)->objects) {
                // The cast holds because boxes() is called only while the page has just the
                // rectangles.
                const Frame& frame = static_cast<const CV3BoxShape&>(*object->object).GetCorners();
                const std::string text = digitsOf(frame[0]) + digitsOf(frame[2]);
                all += (all.empty() ? "" : " ") + (object->tags & CV3ObjectNode::selected ? "[" + text + "]" : text);
            }
        return all;
    }
};

TEST_F(DraggedSelection, isPickedByClicksAndFrames) {
    const struct {
        const char *from, *to;
        WPARAM keys;
        const char* boxes;
    } steps[] = {
        {"22", "22", 0, "[1133] 4153"},        {"52", "52", MK_SHIFT, "[1133] [4153]"},
        {"22", "22", MK_SHIFT, "1133 [4153]"}, {"66", "66", 0, "1133 4153"},
        {"66", "30", 0, "1133 [4153]"},        {"00", "44", MK_SHIFT, "[1133] [4153]"},
        {"06", "44", 0, "1133 4153"},
    };
    for (const auto& [from, to, keys, expected] : steps) {
        drag(from, to, keys);
        EXPECT_EQ(boxes(), expected) << from << " to " << to;
    }
    // Selecting isn't a change of the document.
    EXPECT_EQ(document.GetUndoStepCount(), 0);
}

TEST_F(DraggedSelection, movesAndIsScaledAsOne) {
    const struct {
        const char *from, *to;
        WPARAM keys;
        const char* boxes;
    } cases[] = {
        {"22", "34", 0, "[2345] [5365]"}, {"22", "62", MK_CONTROL, "[5173] [8193]"}, {"53", "95", 0, "[1155] [7195]"},
        {"51", "91", 0, "[1153] [7193]"}, {"53", "94", MK_CONTROL, "[1155] [7195]"},
    };
    for (const auto& [from, to, keys, expected] : cases) {
        document.selection.SelectAll(page);
        drag(from, to, keys);
        EXPECT_EQ(boxes(), expected) << from << " to " << to;
        // A single step back must restore both rectangles, and they stay selected.
        document.TakeBackStep();
        EXPECT_EQ(boxes(), "[1133] [4153]");
    }
}

TEST_F(DraggedSelection, isSeenWhereItWouldGo) {
    begin("22", 0); // the object is black
    // The rectangle would go from 11 to 14 with its upper left corner, so 25 lies inside its new
    // place and 22 doesn't.
    move("25");
    const Canvas seen(300, 300);
    // The canvas is white and only the marks are drawn on it, so the rectangle itself can't darken
    // 22.
    FillSolidRect(seen.dc(), {0, 0, 300, 300}, RGB(255, 255, 255));
    document.editor->DrawMarks(seen.dc(), mapper);
    const auto greyAt = [&](std::string_view digits) {
        const POINT pixel = mapper.DocToDevicePoint(at(digits));
        return GetRValue(GetPixel(seen.dc(), pixel.x, pixel.y));
    };
    EXPECT_LT(greyAt("25"), 128);
    EXPECT_GT(greyAt("25"), 0) << "what lies there shines through";
    EXPECT_EQ(greyAt("22"), 255);
}

TEST_F(DraggedSelection, leavesGuidesAndEndsOfLinesToOthers) {
    document.selection.Select(insertLine("15-35"));
    // The pressed point is an end of the selected line, so that end moves alone and 15 stays.
    drag("35", "36");
    EXPECT_EQ(lines(), "15-36");
    document.TakeBackStep();
    // The guide is vertical at column 6. Dragging it from 64 to 74 moves it to column 7, but once
    // guides are hidden the same kind of drag leaves it there.
    const auto guide = std::make_shared<CV3GuideLine>(false, at("60").x, 0, at("09").y);
    (*page)->guides.Append(guide);
    drag("64", "74");
    EXPECT_EQ(guide->position, at("70").x);
    guides = V3Guides::hidden;
    drag("74", "84");
    EXPECT_EQ(guide->position, at("70").x);
}

TEST_F(DraggedSelection, staysWhenItIsDropped) {
    document.selection.SelectAll(page);
    begin("22", 0);
    move("44");
    EXPECT_TRUE(document.selection.draggedFrame);
    // The first drag is ended by a key and the second, which grips a corner handle, by losing the
    // mouse. Neither may change the rectangles or add an undo step.
    key(VK_ESCAPE);
    EXPECT_FALSE(document.selection.draggedFrame);
    begin("53", 0);
    move("66");
    loseMouse();
    EXPECT_EQ(boxes(), "[1133] [4153]");
    EXPECT_EQ(document.GetUndoStepCount(), 0);
    EXPECT_FALSE(document.editor);
}
} // namespace
