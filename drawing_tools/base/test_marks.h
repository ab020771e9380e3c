// Tests that the marks of a tool disappear without a trace, also while its view scrolls, zooms and paints. Each tool
// needs one line in the tests of its folder:
//
//     const MarkedTool star("Star", [](TestPage& page) { page.start<CStarTool>(); });
#pragma once

#include "drawing_tools/base/test_page.h"
#include "drawing_tools/base/tool_messages.h"

struct MarkedTool {
    using Start = void (*)(TestPage& page); // starts the tool and creates what it needs
    // `from` and `to`: a drag that the tool shows.
    MarkedTool(const char* name, Start start, POINT from = {60, 70}, POINT to = {150, 130});
};

class ToolMarksTest : public testing::Test {
public:
    ToolMarksTest(MarkedTool::Start start, POINT from, POINT to)
        : start(start)
        , from(from)
        , to(to) {}

private:
    std::vector<uint32_t> withoutMarks() {
        uint32_t state = 0;
        page.settle();
        page.view->GetDrawState(&state);
        page.view->SetDrawState(state & ~showToolMarks);
        page.view->Update(nullptr, nullptr);
        auto pixels = page.pixels();
        page.view->SetDrawState(state);
        page.view->Update(nullptr, nullptr);
        return pixels;
    }
    void move(int x, int y) { memoryHost().moveTo(page.window, {x, y}); }
    void TestBody() override;

    const MarkedTool::Start start;
    const POINT from, to;
    TestPage page;
};

inline MarkedTool::MarkedTool(const char* name, Start start, POINT from, POINT to) {
    testing::RegisterTest("ToolMarks", name, nullptr, nullptr, __FILE__, __LINE__,
                          [=]() -> testing::Test* { return new ToolMarksTest(start, from, to); });
}

inline void ToolMarksTest::TestBody() {
    page.addRectangle({30, 40, 110, 100});
    page.addRectangle({90, 80, 200, 150}, whiteFill);
    page.selection->DeselectAll();
    start(page);
    const auto empty = withoutMarks();
    page.expectWhole("it stands still");

    move(from.x, from.y);
    memoryHost().buttonDown();
    const auto pressed = page.pixels();
    move((from.x + to.x) / 2, from.y);
    move(to.x, to.y);
    EXPECT_FALSE(pressed == page.pixels()) << "a drag is seen";
    page.expectWhole("something is dragged");
    const SIZE way = {17, -9}, back = {-17, 9};
    page.view->ScrollBy(&way, 0);
    page.expectWhole("the page scrolls");
    move(to.x + 5, to.y);
    page.expectWhole("the drag goes on");
    page.view->Zoom(IVnxView::zoomIn, nullptr);
    move(to.x, to.y + 7);
    page.expectWhole("the page grows");
    page.view->Zoom(IVnxView::previousZoom, nullptr);
    const RECT upperHalf = {0, 0, TestPage::side, TestPage::side / 2};
    InvalidateRect(page.window, &upperHalf);
    move(to.x, to.y);
    page.expectWhole("a part was painted");
    memoryHost().press(VK_ESCAPE);
    page.expectWhole("it was cancelled");
    memoryHost().buttonUp();

    page.view->ScrollBy(&back, 0);
    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    page.selection->DeselectAll();
    page.expectWhole("it has left");
    page.view->DrawDocument(nullptr); // paints again, since the dots of guidelines have scrolled
    page.settle();
    EXPECT_TRUE(empty == page.pixels()) << "it has changed nothing";
}
