// Editing the nodes of a curve with mouse and keys.
#include "drawing_tools/curves/curve_tool.h"

#include "drawing/services/global_ui.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/curves/test_curves.h"

namespace {
constexpr int32_t C = nodeCurve, L = nodeLine, one = nodeControl1, two = nodeControl2, end = nodeEnd;

const MarkedTool nodes("Nodes", [](TestPage& page) {
    // Each kind belongs to the point at the same index and tells what starts there: a line at
    // 20,150, a curve at 60,70, followed by its two control points and its end.
    addCurve(page, {{20, 150}, {60, 70}, {80, 20}, {120, 20}, {140, 90}}, {L, C, one, two, end});
    page.start<CCurveTool>();
});

class Curves : public testing::Test {
protected:
    Curves() {
        page.document->GetUIManager(commands.out());
        // CCurveTool::OnAttach() looks this state up, so it has to exist before a test starts the
        // tool.
        EXPECT_EQ(commands->RegisterState(&UIStates::document, 140, nullptr, false, &state), S_OK);
        // The curve that the tests begin with: a line from 40,120 up to 40,60, then a curve to
        // 120,60.
        addCurve(page, {{40, 120}, {40, 60}, {60, 20}, {100, 20}, {120, 60}}, {L, C, one, two, end});
    }
    void click(POINT at, unsigned keys = 0) const { memoryHost().click(page.window, at, 1, keys); }
    void drag(POINT from, POINT to) const { memoryHost().drag(page.window, from, to); }
    void shiftDrag(POINT from, POINT to) const {
        // Shift is held as a key and also passed with the mouse messages, so both ways of asking
        // for it agree.
        memoryHost().holdKey(VK_SHIFT);
        memoryHost().drag(page.window, from, to, 1, MK_SHIFT);
        memoryHost().releaseKey(VK_SHIFT);
    }
    void invoke(int item) const { EXPECT_EQ(commands->InvokeItem(state, item), S_OK) << item; }
    void switchOn(int item) const { commands->SetItemValue(state, item, IVnxUIManager::enabled | 1, false); }
    std::string outline() const { return selectedOutline(page); }

    TestPage page;
    Holder<IVnxUIManager> commands;
    int state = -1;
};

TEST_F(Curves, FollowMouseAndCommands) {
    using namespace ObjectCommands;
    const auto tool = page.start<CCurveTool>();
    const std::string before = outline();
    EXPECT_EQ(before, "M 40,120 L 40,60 C 60,20 100,20 120,60");
    const struct {
        const char* what;
        std::function<void()> act;
        const char* after;
    } cases[] = {
        {"a node takes its control points along",
         [&] {
             // The node moves by 10,10 and so does its control point, from 60,20 to 70,30. The
             // other control point belongs to the far end and stays.
             drag({40, 60}, {50, 70});
         },
         "M 40,120 L 50,70 C 70,30 100,20 120,60"},
        {"but not with Shift",
         [&] {
             shiftDrag({120, 60}, {130, 70});
         },
         "M 40,120 L 40,60 C 60,20 100,20 130,70"},
        {"a control point",
         [&] {
             // The click selects the node before the drag takes hold of its control point at
             // 60,20.
             click({40, 60}), drag({60, 20}, {80, 10});
         },
         "M 40,120 L 40,60 C 80,10 100,20 120,60"},
        {"a frame and the nodes in it",
         [&] {
             // The frame holds 40,120 and 40,60 but not 120,60. Dragging one of the two then moves
             // both by 10.
             drag({20, 140}, {60, 40}), drag({40, 60}, {50, 60});
         },
         "M 50,120 L 50,60 C 70,20 100,20 120,60"},
        {"a line",
         [&] {
             // The line is held at its middle, so both of its nodes move by -10,5, together with
             // the control point at 60,20.
             drag({40, 90}, {30, 95});
         },
         "M 30,125 L 30,65 C 50,25 100,20 120,60"},
        {"a curve",
         [&] {
             // 80,30 is the middle of the curve. There the two control points count for three
             // quarters, so they move by 10 / 0.75, about 13, to let the middle follow by 10.
             drag({80, 30}, {80, 40});
         },
         "M 40,120 L 40,60 C 60,33 100,33 120,60"},
        {"a new node",
         [&] {
             memoryHost().doubleClick(page.window, {40, 90});
         },
         "M 40,120 L 40,90 L 40,60 C 60,20 100,20 120,60"},
        {"no second node where there is one",
         [&] {
             memoryHost().doubleClick(page.window, {40, 60});
         },
         nullptr},
        {"a smooth node beside a line",
         [&] {
             // The control point keeps its distance of about 45 from the node but turns into the
             // direction of the line: 60 - 45 = 15.
             click({40, 60}), invoke(smoothNode);
         },
         "M 40,120 L 40,60 C 40,15 100,20 120,60"},
        {"a deleted node",
         [&] {
             click({40, 60}), invoke(deleteNodes);
         },
         "M 40,120 L 120,60"},
        {"two pieces",
         [&] {
             // The node is doubled: it ends the first piece and starts the second.
             click({40, 60}), invoke(breakAtNodes);
         },
         "M 40,120 L 40,60 M 40,60 C 60,20 100,20 120,60"},
        {"ends that meet",
         [&] {
             // The drop is 2 units beside the other end and lands exactly on it. The control point
             // moves by the same -80,60 as the node, from 100,20 to 20,80.
             switchOn(joinsEnds), drag({120, 60}, {42, 118});
         },
         "M 40,120 L 40,60 C 60,20 20,80 40,120 Z"},
        {"directions from the end of a line in steps",
         [&] {
             // Seen from 40,60, the pointer is 19 degrees off the vertical. The node goes to 15
             // degrees and keeps the distance of about 61.
             switchOn(constrained), drag({40, 120}, {60, 118});
         },
         "M 56,119 L 40,60 C 60,20 100,20 120,60"},
        {"a line that bends",
         [&] {
             // The pointer rests on the line before Control goes down. The control points start at
             // thirds of the line and move by 20 / 0.75, about 27, so that the middle reaches x =
             // 60.
             memoryHost().moveTo(page.window, {40, 90});
             memoryHost().holdKey(VK_CONTROL);
             drag({40, 90}, {60, 90});
             memoryHost().releaseKey(VK_CONTROL);
         },
         "M 40,120 C 67,100 67,80 40,60 C 60,20 100,20 120,60"},
        {"a cancelled drag",
         [&] {
             // Escape comes while the button is down, so the release after it must not move the
             // node.
             memoryHost().moveTo(page.window, {40, 60});
             memoryHost().buttonDown();
             memoryHost().moveTo(page.window, {80, 80});
             memoryHost().press(VK_ESCAPE);
             memoryHost().buttonUp();
         },
         nullptr},
    };
    // A single undo has to restore the outline, which shows that each change is one step. Cases
    // without an outline of their own expect no change and so undo nothing. Options are switched
    // off again, so that they don't reach the next case.
    for (const auto& each : cases) {
        each.act();
        EXPECT_EQ(outline(), each.after ? each.after : before) << each.what;
        EXPECT_EQ(each.after ? page.undo->Undo() : S_OK, S_OK) << each.what;
        EXPECT_EQ(outline(), before) << each.what << " in one step";
        for (const int option : {joinsEnds, constrained})
            commands->SetItemValue(state, option, IVnxUIManager::enabled, false);
        click({200, 200});
    }
}

TEST_F(Curves, GrowTogetherWhereTheirEndsMeet) {
    const auto tool = page.start<CCurveTool>();
    click({40, 60}), invoke(ObjectCommands::breakAtNodes);
    switchOn(ObjectCommands::joinsEnds);
    drag({120, 60}, {42, 118});
    // The end of the curve meets the start of the line piece, which is turned round and appended.
    // Both ends of the result lie at 40,60, yet the path stays open until it is closed by command.
    EXPECT_EQ(outline(), "M 40,60 C 60,20 20,80 40,120 L 40,60");
    invoke(ObjectCommands::closePaths);
    EXPECT_EQ(outline(), "M 40,60 C 60,20 20,80 40,120 L 40,60 Z");
}

TEST_F(Curves, LookAsBeforeWhenNodesAreAdded) {
    const auto shown = [this] {
        uint32_t shows = 0;
        page.settle();
        page.view->GetDrawState(&shows);
        // The marks of the tool would differ between the pictures, so they are hidden for the
        // picture and brought back afterwards.
        page.view->SetDrawState(shows & ~showToolMarks);
        page.view->Update(nullptr, nullptr);
        const auto pixels = page.pixels();
        page.view->SetDrawState(shows);
        return pixels;
    };
    const auto before = shown();
    const auto tool = page.start<CCurveTool>();
    for (int i = 0; i < 4; ++i) {
        // The frame takes in all nodes, so each round halves all segments: one curve becomes 2, 4,
        // 8 and then 16.
        drag({20, 10}, {200, 200});
        invoke(ObjectCommands::insertNodes);
    }
    const std::string after = outline();
    EXPECT_GT(std::count(after.begin(), after.end(), 'C'), 15);
    // Curves are drawn with many short lines, so antialiased edges differ slightly.
    const auto now = shown();
    constexpr int slight = 50;
    const auto looksDifferent = [](uint32_t a, uint32_t b) { return std::abs(int(a & 255) - int(b & 255)) > slight; };
    // Only the lowest byte of each pixel is compared.
    EXPECT_TRUE(std::equal(now.begin(), now.end(), before.begin(), std::not_fn(looksDifferent)));
}

TEST_F(Curves, GoWithTheirLastNode) {
    const auto tool = page.start<CCurveTool>();
    drag({20, 10}, {200, 200});
    invoke(ObjectCommands::deleteNodes);
    EXPECT_EQ(page.objects(), 0u);
    ToolPosition position = nullptr;
    // The object is gone and the tool has left the host's list, too.
    EXPECT_EQ(page.tools->FindTool(tool.get(), &position), E_INVALIDARG);
}

TEST_F(Curves, KeepOneSegmentAsThePathOfAnotherObject) {
    const auto tool = Holder<CCurveTool>::take(new CCurveTool(CCurveTool::Curve::pathOfObject));
    EXPECT_EQ(page.tools->StartTool(tool.get(), {}, nullptr, {}, nullptr), S_OK);
    drag({20, 10}, {200, 200});
    // All nodes are selected, but mayEmpty() is false here, so one segment remains.
    invoke(ObjectCommands::deleteNodes);
    EXPECT_EQ(outline(), "M 40,60 C 60,20 100,20 120,60");
}
} // namespace
