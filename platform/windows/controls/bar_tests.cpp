// Toolbars and the bars that hold them.
#include <gtest/gtest.h>

#include "platform/windows/controls/re_bar.h"
#include "platform/windows/controls/test_notices.h"
#include "platform/windows/controls/tool_bar.h"
#include "platform/windows/controls/tool_tip.h"

// The cases share one bar and one log, and later ones build on earlier ones: "group" leaves 105
// checked, then "keys" moves the check back to 104, which the expectations after the table rely
// on. In the expected strings, "101:0" is a command with its notice code and "n-710" is a
// notification code.
TEST(ToolBar, ButtonsCheckGroupAndDropDown) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND bar = log.add("ToolBar", TBSTYLE_TOOLTIPS, {0, 0, 400, 22}, 9);
    // For a separator the first number is its width, not a picture. The plain buttons are 23
    // pixels wide, so index 3 starts at 2 * 23 + 145 = 191.
    const TBBUTTON buttons[] = {{0, 101}, // 0 to 23
                                {1, 102, TBSTATE_ENABLED, TBSTYLE_CHECK},
                                {145, 103, TBSTATE_ENABLED, TBSTYLE_SEP}, // reserves the place of a control
                                {2, 104, TBSTATE_ENABLED | TBSTATE_CHECKED, TBSTYLE_CHECKGROUP},
                                {3, 105, TBSTATE_ENABLED, TBSTYLE_CHECKGROUP},
                                {4, 106, TBSTATE_ENABLED, TBSTYLE_DROPDOWN},
                                {5, 107, 0}};
    SendMessage(bar, TB_ADDBUTTONS, std::size(buttons), LPARAM(buttons));
    auto rect = [&](int index) {
        RECT place;
        SendMessage(bar, TB_GETITEMRECT, WPARAM(index), LPARAM(&place));
        return place;
    };
    // The default of 20 pixels from the right edge misses the arrow of a drop-down button: with a
    // width of 35, the click lands 15 pixels into it. Passing 5 hits the arrow.
    auto click = [&](int index, int fromRight = 20) { desktop.click(bar, {rect(index).right - fromRight, 10}); };
    auto isChecked = [&](int command) { return SendMessage(bar, TB_ISBUTTONCHECKED, WPARAM(command)) != 0; };
    EXPECT_EQ(rect(3).left, 2 * 23 + 145);
    EXPECT_EQ(rect(5).width(), 35);
    check(log, {
                   {"push", [&] { click(0); }, "101:0"},
                   {"check", [&] { click(1); }, "102:0"},
                   {"place of a control", [&] { click(2); }, ""},
                   {"group", [&] { click(4); }, "105:0"},
                   {"arrow", [&] { click(5, 5); }, "n-710"},
                   {"beside the arrow", [&] { click(5, 20); }, "106:0"},
                   {"disabled", [&] { click(6); }, ""},
                   {"enabled by code",
                    [&] {
                        // Button 107 was added with state 0, so the same click gave nothing in the
                        // case before.
                        SendMessage(bar, TB_ENABLEBUTTON, 107, true);
                        click(6);
                    },
                    "107:0"},
                   {"keys",
                    [&] {
                        SetFocus(bar);
                        // Index 1 is hot, Right skips the separator at index 2 and stops at index
                        // 3, and Space presses that button, which is 104.
                        SendMessage(bar, TB_SETHOTITEM, 1);
                        desktop.press(VK_RIGHT);
                        desktop.press(VK_SPACE);
                    },
                    "104:0"},
               });
    EXPECT_TRUE(isChecked(102));
    EXPECT_TRUE(isChecked(104));
    EXPECT_FALSE(isChecked(105)) << "one of a group";

    TBBUTTONINFO info;
    // TB_SETBUTTONINFO finds the button by its command, while TB_GETITEMRECT takes an index. Once
    // it is a separator, its width comes from cx and is not cut to the 400 pixels of the bar, so
    // the next button begins at 5000.
    info.dwMask = TBIF_STYLE | TBIF_SIZE;
    info.fsStyle = TBSTYLE_SEP;
    info.cx = 5000;
    SendMessage(bar, TB_SETBUTTONINFO, 101, LPARAM(&info));
    EXPECT_EQ(rect(1).left, 5000);
}

TEST(ToolBar, TipsAreAskedForByCommand) {
    NoticeLog log;
    HWND bar = log.add("ToolBar", TBSTYLE_TOOLTIPS, {0, 0, 400, 22}, 9);
    const TBBUTTON buttons[] = {{0, 101}, {1, 102}};
    SendMessage(bar, TB_ADDBUTTONS, 2, LPARAM(buttons));
    std::string asked;
    log.also = [&](UINT message, WPARAM, LPARAM lParam) {
        auto* question = reinterpret_cast<NMTTDISPINFO*>(lParam);
        // The message is tested first, because lParam points to a notification only with
        // WM_NOTIFY.
        if (message != WM_NOTIFY || question->hdr.code != TTN_NEEDTEXT) return;
        asked += std::to_string(question->hdr.idFrom) + " ";
        question->lpszText = "Text";
    };
    // At 23 pixels each, x = 10 lies on the first button and x = 30 on the second. The clock
    // advances after each move so that the delay of the tip can pass.
    for (int x : {10, 30}) {
        memoryHost().moveTo(bar, {x, 10});
        memoryHost().advance(600);
    }
    EXPECT_EQ(asked, "101 102 ");
    EXPECT_TRUE(IsWindowVisible(HWND(SendMessage(bar, TB_GETTOOLTIPS))));
}

namespace {
// A bar 600 pixels wide with three bands that want 200 pixels each, so they exactly fill one line.
// Both tests of the bar start from this layout.
struct BarLog : NoticeLog {
    BarLog() {
        bar = add("ReBar", CCS_NODIVIDER | WS_CLIPCHILDREN, {0, 0, 600, 1}, 7);
        for (UINT id : {1, 2, 3}) {
            REBARBANDINFO band;
            band.fMask = RBBIM_STYLE | RBBIM_CHILD | RBBIM_CHILDSIZE | RBBIM_SIZE | RBBIM_ID;
            band.fStyle = RBBS_CHILDEDGE | RBBS_GRIPPERALWAYS;
            band.hwndChild = CreateWindowEx(0, "Static", "", WS_CHILD, 0, 0, 9, 9, window, id, nullptr);
            band.cxMinChild = 86;
            band.cyMinChild = 22;
            band.cx = 200;
            band.wID = id;
            // An index of -1 appends, so the ID is the index plus one until a band is moved.
            SendMessage(bar, RB_INSERTBAND, WPARAM(-1), LPARAM(&band));
        }
    }
    REBARBANDINFO info(int index) {
        REBARBANDINFO band;
        band.fMask = RBBIM_STYLE | RBBIM_SIZE | RBBIM_ID;
        SendMessage(bar, RB_GETBANDINFO, WPARAM(index), LPARAM(&band));
        return band;
    }
    RECT rect(int index) {
        RECT place;
        SendMessage(bar, RB_GETRECT, WPARAM(index), LPARAM(&place));
        return place;
    }
    std::string order() { // "1 2/3": the third on a line of its own
        std::string all;
        // Bands are listed by index. One whose top is lower than that of the band before it has
        // begun a new line.
        for (int i = 0; i < 3; ++i)
            all += (i == 0 ? "" : rect(i).top > rect(i - 1).top ? "/" : " ") + std::to_string(info(i).wID);
        return all;
    }
    HWND bar;
};
} // namespace

TEST(ReBar, BandsTakeTheirLinesAndTheBarItsHeight) {
    BarLog log;
    EXPECT_EQ(log.take(), "n-831") << "the height is told when it changes, not for each band";
    EXPECT_EQ(SendMessage(log.bar, RB_GETBARHEIGHT), 28);
    EXPECT_EQ(log.order(), "1 2 3");
    MoveWindow(log.bar, 0, 0, 250, 28, true); // each band needs 100 pixels
    EXPECT_EQ(log.take(), "n-831");
    EXPECT_EQ(log.order(), "1 2/3");
    // The two bands of the first line want 400 pixels and get 250. The second gives up 100, down
    // to its minimum, and the first gives up the other 50, which leaves it 150.
    EXPECT_EQ(log.rect(0).right, 150) << "the last ones give way first";
    EXPECT_EQ(log.info(0).cx, 200) << "what the user wants is kept";

    MoveWindow(log.bar, 0, 0, 600, 28, true);
    // The last band goes to the front, which makes the order 3 1 2. Index 1 is then the band with
    // ID 1, and the break set on it below starts the second line.
    SendMessage(log.bar, RB_MOVEBAND, 2, 0);
    REBARBANDINFO band = log.info(1);
    band.fMask = RBBIM_STYLE | RBBIM_SIZE;
    band.fStyle |= RBBS_BREAK;
    SendMessage(log.bar, RB_SETBANDINFO, 1, LPARAM(&band));
    EXPECT_EQ(log.order(), "3/1 2");
    // A hidden band takes up no line but keeps its index, so ID 2 is still found at index 2.
    SendMessage(log.bar, RB_SHOWBAND, 0, false);
    EXPECT_EQ(SendMessage(log.bar, RB_GETROWCOUNT), 1);
    EXPECT_EQ(SendMessage(log.bar, RB_IDTOINDEX, 2), 2);
    EXPECT_EQ(SendMessage(log.bar, RB_IDTOINDEX, 9), -1);
}

TEST(ReBar, GrippersSizeMoveAndBreak) {
    BarLog log;
    MemoryHost& desktop = memoryHost();
    const struct {
        const char* name;
        int band;
        POINT to;
        const char* order;
    } drags[] = {{"narrower neighbour", 1, {153, 14}, "1 2 3"},
                 {"over the next one", 0, {300, 14}, "2 1 3"},
                 {"below the bar", 0, {50, 60}, "1 3/2"},
                 {"back into the line", 2, {590, 14}, "1 3 2"}};
    // Each drag starts from the order that the one before has left, so the rows can't be
    // rearranged. The third drag, for example, takes band 2, which the second one has put at index
    // 0.
    for (const auto& [name, band, to, order] : drags) {
        RECT place = log.rect(band);
        // The drag takes hold 3 pixels inside the band, so a drop at x = 153 puts its left edge at
        // 150. The 14 is half of the line height of 28.
        desktop.drag(log.bar, {place.left + 3, place.top + 14}, to);
        EXPECT_EQ(log.order(), order) << name;
        if (band == 1) {
            EXPECT_EQ(log.rect(1).left, 150);
        }
    }
    EXPECT_EQ(SendMessage(log.bar, RB_GETBARHEIGHT), 28);
}
