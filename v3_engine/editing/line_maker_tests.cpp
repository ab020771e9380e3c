// Lines are drawn by clicks and drags.
#include <map>

#include "platform/objects/component.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/editing/status_texts.h"
#include "v3_engine/editing/test_hand.h"

namespace {
class DrawnLines : public OldPage {
protected:
    // The fixture itself serves as the view.
    void start() { startEditing(document, editorFor(V3Making::line, document, *this)); }
};

// Positions have one digit for each coordinate. In lines(), a dash joins nodes, "!" marks a closed
// line and a space separates lines.
TEST_F(DrawnLines, growLinkByLinkAndClose) {
    start();
    drag("11", "41");
    EXPECT_EQ(lines(), "11-41");
    drag("55", "44"); // continues at the last end, wherever the button was pressed
    click("14");
    EXPECT_EQ(lines(), "11-41-44-14");
    document.TakeBackStep();
    EXPECT_EQ(lines(), "11-41-44");
    click("11");
    EXPECT_EQ(lines(), "11-41-44-11!");
    // Closing the line finishes it, and Finish() selects it.
    EXPECT_EQ(document.selection.GetObjects().size(), 1);
    drag("66", "77");
    EXPECT_EQ(lines(), "11-41-44-11! 66-77") << "another one";
    // Four links are left to undo: three of the closed line and one of the second. The link to 14
    // was already taken back.
    for (int links = 0; links < 4; ++links)
        document.TakeBackStep();
    EXPECT_EQ(lines(), "");
}

TEST_F(DrawnLines, beginWithAClickAndEndWithADoubleOne) {
    start();
    click("11");
    EXPECT_EQ(lines(), "");
    click("31");
    press("35");
    // Losing the mouse or pressing Escape during a drag gives up that link but keeps the line.
    loseMouse();
    press("35");
    move("36");
    key(VK_ESCAPE);
    EXPECT_EQ(lines(), "11-31");
    click("33");
    mouse(WM_LBUTTONDBLCLK, "33", MK_LBUTTON);
    release("33");
    EXPECT_EQ(lines(), "11-31-33");
    click("55");
    EXPECT_EQ(lines(), "11-31-33") << "another one has begun";
}

TEST_F(DrawnLines, endWithTheirPage) {
    // Another page remains when `*page` is removed.
    document.AddPage(nullptr, false);
    start();
    drag("11", "41");
    press("44");
    ASSERT_TRUE(document.RemovePage(*page));
    EXPECT_FALSE(document.editor);
    EXPECT_TRUE(document.selection.IsEmpty());
    // The editor is gone, so this release must not add a link to the removed page.
    release("55");
    document.selection.SelectAll(page);
    document.selection.Select({page, (*page)->layers.GetFirst()->shared_from_this(),
                               (*page)->layers.GetFirst()->object->objects.GetFirst()->shared_from_this()},
                              CV3Selection::Others::leave);
    EXPECT_TRUE(document.selection.IsEmpty());
    start();
    drag("66", "77");
    EXPECT_EQ(lines(), "11-41") << "nothing more is drawn there";
}

TEST_F(DrawnLines, keepToStepsOfFifteenDegreesWithControl) {
    start();
    // From 11, the slope is 1 in 8 or about 7.1°, less than half a step, so the link becomes level
    // and ends at 91. From there, 89 is equally far off the other axis, which gives 99.
    drag("11", "92", MK_CONTROL);
    click("89", MK_CONTROL);
    EXPECT_EQ(lines(), "11-91-99");
}

TEST_F(DrawnLines, areToldInTheStatusLine) {
    // Keeps the latest text of each pane. The map sorts them by pane number, which fixes their
    // order in shown().
    struct StatusLine final : Component<IV3Notify> {
        HRESULT Notify(intptr_t, intptr_t) override { return S_OK; }
        HRESULT ShowStatusText(int32_t pane, const char* text) override { return panes[pane] = text, S_OK; }
        std::map<int32_t, std::string> panes;
    };
    const auto line = Holder<StatusLine>::take(new StatusLine);
    setNotifySink(line.get());
    const auto shown = [&] {
        std::string all;
        for (const auto& [pane, text] : line->panes)
            all += text + '|';
        return all;
    };
    start();
    press("11");
    move("33");
    // A digit is worth 2 mm: 3 gives 6 mm from the origin, and the way from 1 to 3 gives 4 mm.
    EXPECT_EQ(shown(), "x: 6.00 mm y: 6.00 mm|dx: 4.00 mm dy: 4.00 mm|Angle: 315.0°|");
    release("33");
    EXPECT_EQ(shown(), "x: ---.-- mm y: ---.-- mm|dx: ---.-- mm dy: ---.-- mm|Angle: ---.-- |---|");
    key(VK_ESCAPE);
    EXPECT_EQ(line->panes[V3StatusPane::selection], "Line on Main");
    setNotifySink({});
}

TEST_F(DrawnLines, areForLayersThatCanBeChanged) {
    CV3LayerNode& layer = *(*page)->FindLayer(document.GetCurrentLayer());
    layer->settings.isLocked = true;
    // A locked layer yields no editor at all, so there is nothing to press with.
    EXPECT_FALSE(editorFor(V3Making::line, document, *this));
}
} // namespace
