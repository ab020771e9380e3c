// Nodes are dragged one by one, and those that belong to them follow.
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/objects/blend.h"
#include "v3_engine/objects/rectangle.h"

namespace {
// In these strings two digits are a point, a hyphen leads to the next node by a straight line, and
// tildes mark a curve with its two control points. So 11~12~32~31 is one curve from 11 to 31 with
// the control points 12 and 32. An exclamation mark at the end says that the line is closed.
class DraggedNodes : public OldPage {
protected:
    CV3Place edit(std::string_view nodes, bool closed = false) {
        const CV3Place place = insertLine(nodes, closed);
        startEditing(document, editorFor(place, document, *this));
        EXPECT_TRUE(document.editor);
        return place;
    }
    // Lets a test run several cases on one page. The editor goes first, because it refers to an
    // object that is removed here.
    void empty() {
        stopEditing(document);
        document.ClearUndo();
        for (const auto& layer : (*page)->layers)
            (*layer)->objects.Clear();
    }
};

TEST_F(DraggedNodes, takeTheirCompanionsAlong) {
    // movedAlone is the result with Shift, or null where Shift makes no difference.
    struct Case {
        const char *line, *from, *to, *moved, *movedAlone;
    };
    // A dragged node takes its control points along: from 11 to 21, the control point 12 goes to
    // 22. A dragged control point turns its partner across a smooth node: around 33, moving 34 to
    // 45 puts 32 at 21, the mirror image. Where a straight line meets the curve, there is no
    // partner to turn.
    const Case open[] = {
        {"11-31-33", "11", "12", "12-31-33", nullptr}, // first
        {"11-31-33", "33", "43", "11-31-43", nullptr}, // last
        {"11-31-33", "31", "42", "11-42-33", nullptr}, // between
        {"11~12~32~31", "11", "21", "21~22~32~31", "21~12~32~31"},
        {"11~12~32~31", "31", "42", "11~12~43~42", "11~12~32~42"},
        {"11-21~22~32~31", "22", "23", "11-21~23~32~31", nullptr},
        {"11~12~32~31-41", "32", "33", "11~12~33~31-41", nullptr},
        {"11~12~32~31~30~50~51", "31", "42", "11~12~43~42~41~50~51", "11~12~32~42~30~50~51"},
        {"11~12~32~31-41", "31", "42", "11~12~43~42-41", "11~12~32~42-41"},
        {"11-21~22~32~31", "21", "12", "11-12~13~32~31", "11-12~22~32~31"},
        {"11~12~32~33~34~54~53", "34", "45", "11~12~21~33~45~54~53", "11~12~32~33~45~54~53"},
        {"11~12~32~33~34~54~53", "32", "42", "11~12~42~33~24~54~53", "11~12~42~33~34~54~53"},
    };
    // The first and the last node of a closed line are one point, so both entries move. Around 33,
    // dragging 43 to 42 turns 23 to 24, although these two control points stand at opposite ends
    // of the list.
    const Case closed[] = {
        {"11-31-33-11", "11", "22", "22-31-33-22!", nullptr},
        {"22~32~43~44-24-22", "22", "11", "11~21~43~44-24-11!", "11~32~43~44-24-11!"},
        {"22-42-44~34~23~22", "22", "11", "11-42-44~34~12~11!", "11-42-44~34~23~11!"},
        {"33~43~54~55~45~23~33", "33", "22", "22~32~54~55~45~12~22!", "22~43~54~55~45~23~22!"},
        {"33~43~54~55~45~23~33", "43", "42", "33~42~54~55~45~24~33!", "33~42~54~55~45~23~33!"},
        {"33~43~54~55~45~23~33", "23", "24", "33~42~54~55~45~24~33!", "33~43~54~55~45~24~33!"},
        {"33~43~54~55~45~23~33", "55", "66", "33~43~65~66~56~23~33!", "33~43~54~66~45~23~33!"},
    };
    const auto check = [&](const Case& c, bool isClosed) {
        for (const auto& [keys, moved] : {std::pair(0, c.moved), {MK_SHIFT, c.movedAlone ? c.movedAlone : c.moved}}) {
            SCOPED_TRACE(std::string(c.line) + " " + c.from + (keys ? " with Shift" : ""));
            edit(c.line, isClosed);
            const std::string before = lines();
            press(c.from, WPARAM(keys));
            move(c.to, WPARAM(keys));
            EXPECT_EQ(lines(), before) << "not before the release";
            release(c.to, WPARAM(keys));
            EXPECT_EQ(lines(), moved);
            // One undo step must bring back the line, and none may be left over.
            EXPECT_TRUE(document.TakeBackStep());
            EXPECT_EQ(lines(), before);
            EXPECT_EQ(document.GetUndoStepCount(), 0);
            empty();
        }
    };
    for (const Case& c : open)
        check(c, false);
    for (const Case& c : closed)
        check(c, true);
}

TEST_F(DraggedNodes, stayWhenTheDragIsGivenUp) {
    edit("11-31-33");
    // A press and release in place is no drag. The next three drags are broken off by Escape, by
    // the loss of the mouse and by a call on the document, and none may leave an undo step.
    press("31");
    release("31");
    press("31");
    move("42");
    key(VK_ESCAPE);
    release("42");
    press("31");
    move("42");
    loseMouse();
    press("31");
    move("42");
    document.ShowGrid(false); // changes nothing
    EXPECT_EQ(lines(), "11-31-33");
    EXPECT_EQ(document.GetUndoStepCount(), 0);
    EXPECT_TRUE(document.editor);
    click("77");
    EXPECT_FALSE(document.editor);
}

TEST_F(DraggedNodes, keepToStepsOfFifteenDegreesWithControl) {
    // The angle is measured from a neighbouring node, or for a control point from its own node.
    // From 11 to 92 it is about 7 degrees, nearer to 0 than to 15, so the node lands on 91.
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {"11-31-33", "31", "92", "11-91-33"},
        {"11-30-33", "11", "49", "39-30-33"},
        {"10~12~32~31", "12", "29", "10~19~32~31"},
        {"11~12~32~31", "31", "92", "11~12~93~92"}, // the end of a curve has no direction that Ctrl could keep
    };
    for (const auto& [line, from, to, moved] : cases) {
        edit(line);
        drag(from, to, MK_CONTROL);
        EXPECT_EQ(lines(), moved);
        empty();
    }
}

TEST_F(DraggedNodes, closeALineAtItsOtherEnd) {
    edit("11-31-33");
    drag("33", "11");
    EXPECT_EQ(lines(), "11-31-11!");
    document.TakeBackStep();
    EXPECT_EQ(lines(), "11-31-33");
    drag("11", "33");
    EXPECT_EQ(lines(), "33-31-33!");
    empty();
    // Two nodes can't enclose anything, so the ends meet but the line stays open.
    edit("11-31");
    drag("11", "31");
    EXPECT_EQ(lines(), "31-31");
}

TEST_F(DraggedNodes, joinTheLineWhereAnEndIsDropped) {
    // The joined line keeps the direction of the edited one, and the other line is reversed where
    // necessary: 11 dropped on 55 gives 57-55-31-33. The dragged node merges with the end that it
    // meets.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"11", "55", "57-55-31-33"},
        {"11", "57", "55-57-31-33"},
        {"33", "55", "11-31-55-57"},
        {"33", "57", "11-31-57-55"},
    };
    for (const auto& [from, to, joined] : cases) {
        SCOPED_TRACE(joined);
        insertLine("55-57");
        edit("11-31-33");
        drag(from, to);
        EXPECT_EQ(lines(), joined);
        drag("55", "66");
        EXPECT_EQ(lines().find("55"), std::string::npos) << "it is a part of the line";
        document.TakeBackStep();
        document.TakeBackStep();
        EXPECT_EQ(lines(), "55-57 11-31-33");
        empty();
    }
}

TEST_F(DraggedNodes, ofABlendTakeItsObjectsAlong) {
    const auto box = [&](std::string_view corner, std::string_view opposite) {
        const POINT a = at(corner), b = at(opposite);
        const auto made = std::make_shared<CV3Rectangle>();
        made->SetCorners({a, POINT{b.x, a.y}, b, POINT{a.x, b.y}}, nullptr);
        return insert(made);
    };
    const CV3Place start = box("00", "22"), end = box("60", "82");
    const auto blend = std::make_shared<CV3Blend>();
    const CV3Place place = insert(blend);
    blend->SetNode(*place.object);
    blend->SetMembers({start.object, end.object}, nullptr);
    blend->SetPath(nodesOf("11-41-71"), false, nullptr);
    startEditing(document, editorFor(place, document, *this));
    // The path, then the centres of the first and the last object, which shows whether they stay
    // at its ends.
    const auto state = [&] {
        return textOf(blend->GetPathObject().GetNodes()) + ' ' +
               digitsOf(polygonCentroid(blend->GetStart().GetPath())) + ' ' +
               digitsOf(polygonCentroid(blend->GetEnd().GetPath()));
    };
    insertLine("77-78");
    drag("71", "77");
    EXPECT_EQ(state(), "11-41-77 11 77");
    EXPECT_EQ(lines(), "77-78") << "which stays what it is";
    drag("41", "43");
    EXPECT_EQ(state(), "11-43-77 11 77");
    document.TakeBackStep();
    document.TakeBackStep();
    EXPECT_EQ(state(), "11-41-71 11 71");
}
} // namespace
