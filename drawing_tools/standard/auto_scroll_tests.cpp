// Scrolling while dragging to the border of a view.
#include "drawing_tools/base/test_page.h"
#include "drawing_tools/base/track_tool.h"
#include "drawing_tools/standard/auto_scroll_tool.h"

namespace {
// Keeps the extent of the last finished drag, to show how far the mouse events carried it.
class DraggingTool final : public CTrackTool {
public:
    SIZE dragged;

private:
    HRESULT Commit(IVnxMapper&, POINT start, POINT end) override {
        dragged = {end.x - start.x, end.y - start.y};
        return S_OK;
    }
};

class AutoScroll : public testing::Test {
protected:
    AutoScroll() {
        // The tool scrolls only in its own active view, so one must be announced before a drag.
        ViewEvent active{.view = page.view.get()};
        page.tools->SendEvent(nullptr, ToolEvent::viewActivated, &active);
    }
    ~AutoScroll() override {
        ViewEvent active{.view = page.view.get()};
        page.tools->SendEvent(nullptr, ToolEvent::viewDeactivated, &active);
    }
    // Returns how far the page scrolls while a drag stays at the right border for this time.
    int scrolledAfter(int milliseconds) {
        tagVNXZOOMSTATE before, after;
        page.view->GetZoomState(&before);
        memoryHost().moveTo(page.window, {100, 100});
        memoryHost().buttonDown();
        // Two pixels inside the right edge are near enough to count as the border. The pointer
        // then rests, so whatever moves afterwards comes from the timer.
        memoryHost().moveTo(page.window, {TestPage::side - 2, 100});
        memoryHost().advance(milliseconds);
        memoryHost().buttonUp();
        page.view->GetZoomState(&after);
        return after.shown.left - before.shown.left;
    }
    TestPage page;
    // Must be started first, so that it gets mouse events first.
    Holder<CAutoScrollTool> scrolling = page.start<CAutoScrollTool>();
    Holder<DraggingTool> tool = page.start<DraggingTool>();
};

TEST_F(AutoScroll, WaitsAMomentAndTakesTheDragAlong) {
    // 400 ms make four ticks of 100 ms, and scrolling needs more than four.
    EXPECT_EQ(scrolledAfter(400), 0);
    const int still = tool->dragged.cx;
    const int way = scrolledAfter(1000);
    EXPECT_GT(way, 0);
    // Both drags begin and end at the same places in the window, so the second is longer by just
    // the distance that the page moved.
    EXPECT_NEAR(tool->dragged.cx, still + way, 3);
    memoryHost().advance(1000);
    // If the count of ticks outlived the drag, this single tick would already scroll.
    EXPECT_EQ(scrolledAfter(100), 0) << "it ends with the drag";
}

TEST_F(AutoScroll, RestsWhileOthersMoveThePage) {
    // Two beginnings and one end leave one suspension, so the first drag must not scroll. The
    // second end brings the count to 0.
    for (const uint32_t code : {ToolMessage::panningBegan, ToolMessage::panningBegan, ToolMessage::panningEnded})
        page.tools->SendEvent(nullptr, code, nullptr);
    EXPECT_EQ(scrolledAfter(1000), 0);
    page.tools->SendEvent(nullptr, ToolMessage::panningEnded, nullptr);
    EXPECT_GT(scrolledAfter(1000), 0);
}
} // namespace
