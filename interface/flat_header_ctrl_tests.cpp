#include "interface/flat_header_ctrl.h"
#include "interface/test_ground.h"
#include "platform/windows/resources.h"
#include "platform/windows/theme.h"

namespace {

struct List : ControlGround {
    List() {
        header.CWnd::Create(*this, 1, {0, 0, 400, 24}, WS_CHILD | WS_VISIBLE | HDS_BUTTONS | HDS_DRAGDROP);
        for (int i = 0; i < 5; ++i)
            header.InsertItem(i, {.mask = HDI_TEXT | HDI_WIDTH | HDI_FORMAT, .cxy = 60, .pszText = "Name"});
        memoryHost().pump();
    }
    Answer OnNotify(NMHDR& notice) override {
        if (notice.code == HDN_BEGINDRAG) {
            hear("begin");
            return refuses;
        }
        if (notice.code == HDN_ENDDRAG) hear("end");
        if (notice.code == HDN_ITEMCLICK) hear("click");
        return 0;
    }
    std::string order() const {
        std::string all;
        for (const int item : header.GetOrderArray())
            all += std::to_string(item);
        return all;
    }
    CFlatHeaderCtrl header;
    bool refuses = false;
};

TEST(FlatHeaderCtrl, MovesColumnsIntoGaps) {
    const struct {
        int fromX, toX;
        const char* order;
    } cases[] = {
        {90, 220, "02314"}, // beyond the middle of the fourth column, but not yet at the position before the fifth
        {90, 200, "02134"}, // before the fourth
        {270, 70, "04123"}, // before the second
        {90, 20, "10234"},  // before the first
        {90, 130, "01234"}, // right edge of the dragged column
        {90, 45, "01234"},  // left edge of the dragged column
        {90, 340, "02341"}, // 40 pixels to the right of the last column
        {90, 360, "01234"}, // too far away
    };
    for (const auto& each : cases) {
        List list;
        memoryHost().drag(list.header, {each.fromX, 10}, {each.toX, 12});
        EXPECT_EQ(list.order(), each.order) << each.fromX << " to " << each.toX;
        EXPECT_EQ(takeHeard(), "begin end");
    }
}

TEST(FlatHeaderCtrl, LeavesColumnsAfterEscapeAndWhereTheParentRefuses) {
    List list;
    MemoryHost& desktop = memoryHost();
    desktop.moveTo(list.header, {30, 10});
    desktop.buttonDown();
    desktop.moveTo(list.header, {160, 10}, MK_LBUTTON);
    desktop.holdKey(VK_ESCAPE);
    desktop.advance(60);
    desktop.releaseKey(VK_ESCAPE);
    desktop.buttonUp();
    EXPECT_EQ(takeHeard(), "begin end");
    EXPECT_EQ(list.order(), "01234");

    list.refuses = true;
    const size_t windows = desktop.pile().size();
    desktop.moveTo(list.header, {30, 10});
    desktop.buttonDown();
    desktop.moveTo(list.header, {160, 10}, MK_LBUTTON);
    EXPECT_EQ(desktop.pile().size(), windows) << "nothing floats";
    desktop.buttonUp();
    EXPECT_EQ(takeHeard(), "begin end");
    EXPECT_EQ(list.order(), "01234");

    desktop.click(list.header, {30, 10});
    EXPECT_EQ(takeHeard(), "click");
    desktop.drag(list.header, {60, 10}, {80, 10});
    EXPECT_EQ(list.header.GetItemRect(0).right, 80) << "dividers size their column";
}

TEST(FlatHeaderCtrl, DrawsTheSortArrow) {
    List list;
    const COLORREF dark = GetSysColor(COLOR_BTNSHADOW), light = GetSysColor(COLOR_BTNHIGHLIGHT);
    for (const bool ascending : {true, false}) {
        list.header.SetItem(0, {.mask = HDI_TEXT, .pszText = ""});
        list.header.SetSortColumn(0, ascending);
        memoryHost().pump();
        // The mark is 8 pixels wide and begins at (6, 7).
        EXPECT_EQ(pixelAt(list.header, 9, ascending ? 7 : 14), dark);
        EXPECT_EQ(pixelAt(list.header, 10, ascending ? 7 : 14), light);
        EXPECT_EQ(pixelAt(list.header, 8, ascending ? 14 : 7), ascending ? light : dark) << "the long side";
    }
}
} // namespace
