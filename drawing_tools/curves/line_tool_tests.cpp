// Paths drawn with the mouse.
#include "drawing_tools/curves/line_tool.h"

#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/curves/test_curves.h"

namespace {
// The function returns with the path unfinished, so the tool is still in the middle of drawing.
const MarkedTool line("Line", [](TestPage& page) {
    page.start<CLineTool>();
    memoryHost().click(page.window, {30, 30});
    memoryHost().drag(page.window, {60, 170}, {90, 170});
});

// Plays the host for the tool. The listener answers for the drawLine item with the kind of line a
// test has chosen, and the items are registered and enabled before the tool starts.
class Lines : public testing::Test {
protected:
    Lines() {
        page.document->GetUIManager(commands.out());
        EXPECT_EQ(commands->RegisterState(&UIStates::document, 140, nullptr, false, &state), S_OK);
        commands->SetListener(state, ObjectCommands::drawLine, listener.get());
        for (int item = 0; item < 140; ++item)
            commands->SetItemValue(state, item, IVnxUIManager::enabled, false);
        tool = page.start<CLineTool>();
    }
    void click(POINT at) const { memoryHost().click(page.window, at); }
    void drag(POINT from, POINT to) const { memoryHost().drag(page.window, from, to); }
    void hold(int key, const std::function<void()>& action) const {
        memoryHost().holdKey(key);
        action();
        memoryHost().releaseKey(key);
    }
    void invoke(int item) const { EXPECT_EQ(commands->InvokeItem(state, item), S_OK) << item; }
    // Sets the lowest bit in addition to `enabled`, because SetItemValue replaces the whole value.
    void switchOn(int item) const { commands->SetItemValue(state, item, IVnxUIManager::enabled | 1, false); }
    std::string outline() const { return selectedOutline(page); }

    class KindOfLine final : public Component<IVnxUIListener> {
    public:
        HRESULT OnChange(int, int, int) override { return S_OK; }
        HRESULT PutData(int, int, intptr_t) override { return S_OK; }
        // `data` must point to an int32_t, since the kind is written with that size.
        HRESULT GetData(int, int, void* data) override {
            *static_cast<int32_t*>(data) = int32_t(kind);
            return S_OK;
        }
        LineKind kind = LineKind::path;
    };
    const Holder<KindOfLine> listener = Holder<KindOfLine>::take(new KindOfLine);
    TestPage page;
    Holder<IVnxUIManager> commands;
    int state = -1;
    Holder<CLineTool> tool;
};

TEST_F(Lines, GrowByClicksAndDrags) {
    using namespace ObjectCommands;
    // The cases run in order on one page with one tool, and the outline is that of the selection,
    // not of all objects drawn so far.
    const struct {
        const char* what;
        LineKind kind;
        std::function<void()> draw;
        const char* outline;
    } cases[] = {
        {"corners", LineKind::path,
         [&] {
             click({20, 20}), click({60, 20}), click({60, 60});
         },
         "M 20,20 L 60,20 L 60,60"},
        {"the same place twice", LineKind::path,
         [&] {
             // The third click has no distance to the second node, so it adds no segment.
             click({20, 20}), click({60, 20}), click({60, 20});
         },
         "M 20,20 L 60,20"},
        {"back to the first node", LineKind::path,
         [&] {
             // The last click misses the first node by 3 and 2 units but still closes the path,
             // and the closing line ends exactly at 20,20.
             click({20, 20}), click({60, 20}), click({60, 60}), click({23, 18});
         },
         "M 20,20 L 60,20 L 60,60 L 20,20 Z"},
        {"a curve, and one that goes on smoothly", LineKind::path,
         [&] {
             // The drag pulls the control point behind the node to 80,40. The one before it is
             // mirrored: 2 * 60 - 80 gives 40,40.
             click({20, 80}), drag({60, 40}, {80, 40}), click({100, 80});
         },
         "M 20,80 C 20,80 40,40 60,40 C 80,40 100,80 100,80"},
        {"a first node with a tangent", LineKind::path,
         [&] {
             drag({20, 80}, {20, 40}), click({100, 80});
         },
         "M 20,80 C 20,40 100,80 100,80"},
        {"a little shaking is no curve", LineKind::path,
         [&] {
             // A drag of 6 by 4 units counts as a click, and the node stays where the button was
             // pressed.
             click({20, 80}), drag({60, 40}, {66, 44});
         },
         "M 20,80 L 60,40"},
        {"straight ones by drags", LineKind::straightSegment,
         [&] {
             drag({20, 80}, {60, 40}), drag({10, 10}, {90, 10});
         },
         "M 10,10 L 90,10"},
        {"straight ones that go on", LineKind::straightPath,
         [&] {
             // The second drag starts at 80,40, but its line begins at the last node, 60,40. Just
             // the release point counts.
             drag({20, 80}, {60, 40}), drag({80, 40}, {90, 60});
         },
         "M 20,80 L 60,40 L 90,60"},
        {"a single curve", LineKind::segment,
         [&] {
             click({20, 80}), drag({60, 40}, {80, 40}), click({100, 80});
         },
         ""}, // the next path has begun, so nothing is selected
        {"a drop, with one node", LineKind::path,
         [&] {
             // The path closes on its own single node, so both control points belong to one curve.
             // The second is mirrored from the pointer: 2 * 60 - 100 gives 20,80.
             drag({60, 80}, {20, 40}), drag({60, 80}, {100, 80});
         },
         "M 60,80 C 20,40 20,80 60,80 Z"},
        {"closed by a command", LineKind::path,
         [&] {
             click({20, 20}), click({60, 20}), click({60, 60}), invoke(closePaths);
         },
         "M 20,20 L 60,20 L 60,60 L 20,20 Z"},
        {"in steps of 15 degrees", LineKind::straightPath,
         [&] { hold(VK_CONTROL, [&] {
                   // The drag rises 4 units over 80, about 3 degrees. The nearest step of 15
                   // degrees is 0, so the line becomes level.
                   switchOn(constrained), drag({20, 80}, {100, 84});
               }); }, "M 20,80 L 100,80"},
    };
    for (const auto& each : cases) {
        listener->kind = each.kind;
        each.draw();
        EXPECT_EQ(outline(), each.outline) << each.what;
        // Ends the path. Otherwise the first click of the next case would add a segment to it.
        page.tools->SendEvent(nullptr, ToolMessage::finishEdits, nullptr);
        commands->SetItemValue(state, constrained, IVnxUIManager::enabled, false);
        page.selection->DeselectAll();
    }
}

TEST_F(Lines, AreOneObjectAndAStepForEachSegment) {
    click({20, 20}), click({60, 20}), click({60, 60});
    EXPECT_EQ(page.objects(), 1u);
    // Escape ends the path without removing the object, so the next click starts a second one.
    memoryHost().press(VK_ESCAPE);
    EXPECT_EQ(outline(), "M 20,20 L 60,20 L 60,60") << "what was drawn stays";
    click({100, 100}), click({120, 100});
    EXPECT_EQ(page.objects(), 2u);

    // After another selection, the tool must begin a new path instead of replacing the selected object.
    page.selection->SelectAll(1);
    click({150, 100}), click({170, 100});
    EXPECT_EQ(page.objects(), 3u);
    EXPECT_EQ(outline(), "M 150,100 L 170,100");
    // Undo takes back the third object, the second one, and then the two segments of the first.
    // That object therefore survives one step longer, and the count stays at 1 once.
    for (uint32_t left : {2u, 1u, 1u, 0u}) {
        EXPECT_EQ(page.undo->Undo(), S_OK);
        EXPECT_EQ(page.objects(), left);
    }
}

TEST_F(Lines, GoOnFromAnEndThatIsThere) {
    addCurve(page, {{40, 120}, {40, 60}, {120, 60}}, {nodeLine, nodeLine, nodeEnd});
    // With nothing selected, the tool has to find the curve by the position of its end.
    page.selection->DeselectAll();
    switchOn(ObjectCommands::joinsEnds);
    listener->kind = LineKind::straightPath;
    // The press is one unit away from the curve's first node. The new segment must follow that
    // node, so the stored outline runs in the opposite direction.
    drag({41, 119}, {80, 150});
    EXPECT_EQ(outline(), "M 120,60 L 40,60 L 40,120 L 80,150");
    // After the reversal, 120,60 is the first node, so this click closes the path.
    click({120, 60});
    EXPECT_EQ(outline(), "M 120,60 L 40,60 L 40,120 L 80,150 L 120,60 Z");
    EXPECT_EQ(page.objects(), 1u);
}
} // namespace
