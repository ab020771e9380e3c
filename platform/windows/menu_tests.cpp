/*
 * Drives pop-up menus on a simulated desktop and checks what they return, what their owner hears
 * and where they appear. TrackPopupMenu() runs its own message loop until the menu closes, so a
 * test first queues keys, clicks and waits with desktop.later() and then opens the menu; the
 * queued steps run inside that loop. Tests that look at posted messages call desktop.pump()
 * afterwards. The fixture supplies a frame window as the owner and a fresh menu for each test,
 * whereas the desktop is shared between them.
 */
#include "platform/windows/menu.h"

#include <algorithm>

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/test_window.h"

namespace {

MemoryHost& desktop = memoryHost();

// One, Two, a separator, Three (disabled), "Send to" with Mail and Disk, Two more.
class MenuTest : public testing::Test {
protected:
    // Both menus exist before this body runs, as they are created by member initializers. Ids 1 to
    // 4 belong to the menu, 30 and 31 to the sub-menu, so a returned id also tells the level; 0
    // means that nothing was chosen.
    MenuTest() {
        AppendMenu(send, 0, 30, "&Mail");
        AppendMenu(send, 0, 31, "&Disk");
        AppendMenu(menu, 0, 1, "&One\tCtrl+O");
        AppendMenu(menu, 0, 2, "&Two");
        AppendMenu(menu, MF_SEPARATOR, 0);
        AppendMenu(menu, MF_GRAYED, 3, "Th&ree");
        AppendMenu(menu, MF_POPUP, uintptr_t(send), "&Send to");
        AppendMenu(menu, 0, 4, "&Two more");
    }
    // DestroyMenu() takes attached sub-menus with it, so send needs no call of its own unless a
    // test has removed it.
    ~MenuTest() override { DestroyMenu(menu); }

    static constexpr int left = 200, top = 200;
    // Rows are 24 high and start 4 below the top; the separator takes 9, hence the 15 subtracted
    // after it. Row 1 is at 200 + 4 + 24 + 12 = 240, row 4 at 200 + 4 + 96 + 12 - 15 = 297. Index
    // 2 would give 264, past the separator, which ends at 261.
    static POINT row(int index) { // the middle of a row; the separator is lower
        return {left + 40, top + 4 + 24 * index + 12 - (index > 2 ? 15 : 0)};
    }
    intptr_t track(UINT flags = TPM_RETURNCMD) { return TrackPopupMenu(menu, flags, left, top, frame); }

    TestWindow frame{"frame", {100, 100, 700, 600}};
    HMENU menu = CreatePopupMenu(), send = CreatePopupMenu();
};

// From no selection, Down goes to row 0 and Up to row 5, whose id is 4. A greyed row can be
// reached but not chosen: after three Downs, Enter on Three does nothing and Escape has to close
// the menu. 'O' has one match and is chosen at once, while 'T' belongs to rows 1 and 5, so it just
// moves the selection and Enter must follow.
TEST_F(MenuTest, choices) {
    struct Case {
        const char* what;
        std::vector<std::function<void()>> steps;
        int chosen;
        bool isPressed = false; // whether the left button is pressed when the menu opens
    };
    auto press = [](std::vector<int> keys) {
        std::vector<std::function<void()>> steps;
        for (int key : keys)
            steps.push_back([key] { desktop.press(key); });
        return steps;
    };
    const Case cases[] = {
        {"down and Enter", press({VK_DOWN, VK_DOWN, VK_RETURN}), 2},
        {"round at the end", press({VK_UP, VK_RETURN}), 4},
        {"greyed ones stay", press({VK_DOWN, VK_DOWN, VK_DOWN, VK_RETURN, VK_ESCAPE}), 0},
        {"its letter", press({'O'}), 1},
        {"a letter twice goes round", press({'T', 'T', VK_RETURN}), 4},
        {"into a sub-menu", press({'S', 'D'}), 31},
        {"out of it again", press({'S', VK_LEFT, VK_UP, VK_UP, VK_RETURN}), 2},
        {"Escape closes one at a time", press({'S', VK_ESCAPE, VK_DOWN, VK_RETURN}), 4},
        {"a click", {[] { desktop.click(nullptr, row(1)); }}, 2},
        {"greyed, then elsewhere",
         {[] { desktop.click(nullptr, row(3)); },
          [] {
              // The click on the greyed row leaves the menu open, so a second one outside has to
              // end it.
              desktop.click(nullptr, {650, 550});
          }},
         0},
        {"the pointer rests, a sub-menu opens",
         {[] { desktop.moveTo(nullptr, row(4)); }, [] { desktop.pass(300); },
          [] {
              // The 300 ms that have passed exceed the hover time of 200, so the sub-menu is open.
              // Its first row is level with the parent's row, and the same height therefore hits
              // Mail, id 30.
              desktop.moveTo(nullptr, {row(4).x + 200, row(4).y});
          },
          [] {
              desktop.click(nullptr, {row(4).x + 200, row(4).y});
          }},
         30},
        {"pressed before it opened, released on a row",
         {[] { desktop.moveTo(nullptr, row(0)); }, [] { desktop.buttonUp(); }},
         1,
         true},
        {"a click that slips onto a row",
         {[] {
              // 7 pixels are more than the 4 that count as a movement, so it is up to
              // isOpeningClick() to have the release ignored. Escape then closes the menu with
              // nothing chosen.
              desktop.moveTo(nullptr, {left + 7, top + 7});
          },
          [] { desktop.buttonUp(); }, [] { desktop.press(VK_ESCAPE); }},
         0,
         true},
        {"another program comes to the front", {[] { desktop.activateOther(); }}, 0},
        {"closed by code", {[] { EndMenu(); }}, 0},
    };
    for (const Case& each : cases) {
        // The tracker measures movement from where the pointer is on opening, so pointer and
        // button must be set before track().
        desktop.moveTo(nullptr, {left, top});
        if (each.isPressed) desktop.buttonDown();
        for (const auto& step : each.steps)
            desktop.later(step);
        EXPECT_EQ(track(), each.chosen) << each.what;
        // Steps left over mean that the menu closed too early, even if the id happens to be right.
        EXPECT_FALSE(desktop.stepsLeft()) << each.what;
        EXPECT_EQ(GetCapture(), nullptr);
        // Undoes the case that brings another program to the front, as the next cases use the same
        // desktop.
        desktop.activateOther(false);
    }
}

TEST_F(MenuTest, ownerHearsOfIt) {
    std::vector<std::string> heard;
    frame.answer = [&](UINT message, WPARAM wParam, LPARAM lParam) {
        static const std::map<UINT, std::string> names = {{WM_ENTERMENULOOP, "enter"}, {WM_INITMENU, "init"},
                                                          {WM_INITMENUPOPUP, "popup"}, {WM_MENUSELECT, "select"},
                                                          {WM_EXITMENULOOP, "exit"},   {WM_COMMAND, "command"},
                                                          {WM_MENUCHAR, "letter"},     {WM_ENTERIDLE, "idle"}};
        auto found = names.find(message);
        if (found == names.end()) return std::optional<LRESULT>();
        // The fixture has greyed Three; enabled at this moment, just before the menu is shown, it
        // can be chosen with Enter.
        if (message == WM_INITMENUPOPUP && HMENU(wParam) == menu) EnableMenuItem(menu, 3, MF_ENABLED);
        // Idle messages in a row count as one, so the expected list doesn't depend on how often
        // the loop waits.
        if (heard.empty() || heard.back() != "idle" || message != WM_ENTERIDLE)
            heard.push_back(found->second + (message == WM_COMMAND || message == WM_MENUSELECT
                                                 ? " " + std::to_string(int16_t(LOWORD(wParam)))
                                                 : ""));
        // The low word is the row to select, the high word what to do with it. Row 3 also has the
        // id 3, which gives "select 3".
        if (message == WM_MENUCHAR) return std::optional<LRESULT>(MAKELPARAM(3, MNC_SELECT));
        return std::optional<LRESULT>(0 * lParam);
    };
    desktop.later([] { desktop.press('X'); }); // no item has this access key, so the owner decides
    desktop.later([] { desktop.press(VK_RETURN); });
    EXPECT_TRUE(track(0));
    desktop.pump();
    // "select 0" is the message that reports the end of the menu, without an item. "command 3"
    // follows "exit" because it is posted, not sent.
    const std::vector<std::string> expected = {"enter",    "init", "popup",    "idle", "letter",
                                               "select 3", "idle", "select 0", "exit", "command 3"};
    EXPECT_EQ(heard, expected);

    heard.clear();
    desktop.later([] { desktop.press(VK_ESCAPE); });
    track(TPM_RETURNCMD | TPM_NONOTIFY);
    EXPECT_EQ(std::ranges::count(heard, "popup"), 0) << "it would change items that aren't its own";
}

// A click outside closes the menu and also goes to the window there, except if that is what has opened the menu.
TEST_F(MenuTest, clicksOutside) {
    TestWindow other("other", {500, 400, 600, 500}, {WS_CHILD | WS_VISIBLE, 0, frame});
    const RECT button{110, 110, 160, 140};
    // The menu hangs below the button, which is passed as the excluded rectangle. The press at
    // 120, 120 lies inside it and must be swallowed, or it would open the menu again.
    for (bool onButton : {false, true}) {
        TestWindow::take();
        desktop.later([&] { desktop.click(nullptr, onButton ? POINT{120, 120} : POINT{650, 550}); });
        TrackPopupMenu(menu, TPM_RETURNCMD, 110, 140, frame, &button);
        desktop.pump();
        std::string heard = TestWindow::taken();
        EXPECT_EQ(heard.find(" down") != std::string::npos, !onButton) << heard;
    }
}

TEST_F(MenuTest, doubleClicksCountOnce) {
    // Relies on take() handing over just what was heard since the call before, so that each count
    // starts from zero.
    const auto presses = [] {
        return std::ranges::count_if(TestWindow::take(), [](const std::string& heard) {
            return heard == "frame down" || heard == "frame twice";
        });
    };
    // The first click already closes the menu, so the second press falls where the menu was and
    // mustn't reach the frame beneath.
    desktop.later([] { desktop.doubleClick(nullptr, row(1)); });
    EXPECT_EQ(track(), 2);
    desktop.pump();
    EXPECT_EQ(presses(), 0) << "it may have opened a field there";
    desktop.later([] { desktop.press('S'); });
    desktop.later([] { desktop.doubleClick(nullptr, {row(4).x + 200, row(4).y}); });
    EXPECT_EQ(track(), 30);
    desktop.pump();
    EXPECT_EQ(presses(), 0) << "in a sub-menu";

    // The first press only closes the menu or the list, and the second one is meant for the window.
    const RECT button{110, 110, 160, 140};
    desktop.later([] { desktop.doubleClick(nullptr, {120, 120}); });
    TrackPopupMenu(menu, TPM_RETURNCMD, 110, 140, frame, &button);
    desktop.pump();
    EXPECT_EQ(presses(), 1);
    const HWND combo =
        CreateWindowEx(0, "ComboBox", "", WS_CHILD | WS_VISIBLE | CBS_DROPDOWNLIST, 0, 0, 100, 200, frame, 0, nullptr);
    desktop.click(combo, {5, 5});
    desktop.doubleClick(frame, {300, 300});
    EXPECT_EQ(presses(), 1);
}

TEST_F(MenuTest, endsBeforeItsWindowCloses) {
    desktop.later([&] { desktop.close(frame); });
    EXPECT_EQ(track(), 0);
    EXPECT_TRUE(IsWindow(frame)) << "the caller may still need it";
    desktop.pump();
    EXPECT_FALSE(IsWindow(frame));
}

TEST_F(MenuTest, staysOnTheScreen) {
    RECT found;
    // Returns the rectangle that the menu had. The queued step runs while it is open, measures the
    // topmost surface and presses Escape, without which TrackPopupMenu() wouldn't return.
    auto placeFor = [&](POINT at, UINT flags, const RECT* exclude = nullptr) {
        desktop.later([&] {
            GetWindowRect(windowOfSurface(desktop.pile().back()), &found);
            desktop.press(VK_ESCAPE);
        });
        TrackPopupMenu(menu, flags, at.x, at.y, frame, exclude);
        return found;
    };
    RECT normal = placeFor({300, 300}, 0);
    EXPECT_EQ((POINT{normal.left, normal.top}), (POINT{300, 300}));
    EXPECT_EQ(placeFor({300, 300}, TPM_RIGHTALIGN).right, 300);
    EXPECT_EQ(placeFor({1270, 300}, 0).right, 1280);
    EXPECT_EQ(placeFor({300, 780}, 0).bottom, 780) << "above the point where there is no room below";
    RECT button{300, 760, 350, 780};
    // The 20 pixels between the button and the screen's end at 800 are too few, so the menu ends
    // at the button's top, 760.
    EXPECT_EQ(placeFor({300, 780}, TPM_VERTICAL, &button).bottom, 760);
    // The rows now need 5 * 24 + 9 + 60 * 24 = 1569 pixels, more than the screen's 800, so the
    // menu fills the height and has to scroll.
    for (int i = 0; i < 60; ++i)
        AppendMenu(menu, 0, 100 + uintptr_t(i), "More");
    RECT tall = placeFor({300, 300}, 0);
    EXPECT_EQ(tall.top, 0);
    EXPECT_EQ(tall.bottom, 800);
    desktop.later([] { desktop.press(VK_END); });
    desktop.later([] { desktop.click(nullptr, {320, 780}); }); // after scrolling to the end
    // The last row has the id 100 + 59 = 159.
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, 300, 300, frame), 159);
}

TEST_F(MenuTest, ownerDrawsItsItems) {
    AppendMenu(menu, MF_OWNERDRAW, 50);
    std::vector<UINT> states;
    RECT drawn;
    frame.answer = [&](UINT message, WPARAM, LPARAM lParam) {
        if (message == WM_MEASUREITEM) {
            auto& size = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            size.itemWidth = 300;
            size.itemHeight = 40;
        }
        if (message == WM_DRAWITEM) {
            auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
            states.push_back(item.itemState);
            drawn = item.rcItem;
            FillSolidRect(item.hDC, item.rcItem, RGB(200, 0, 0));
        }
        return std::optional<LRESULT>();
    };
    desktop.later([] { desktop.press(VK_UP); });
    desktop.later([&] {
        HWND popup = windowOfSurface(desktop.pile().back());
        EXPECT_EQ(desktop.pixel(popup, {drawn.left + 5, drawn.top + 5}), RGB(200, 0, 0));
        EXPECT_EQ(drawn.height(), 40);
        EXPECT_GE(drawn.width(), 300);
        desktop.press(VK_RETURN);
    });
    EXPECT_EQ(track(), 50);
    // One painting on opening and one when Up selects the row; a needless repaint would add an
    // entry.
    EXPECT_EQ(states, std::vector<UINT>({0, ODS_SELECTED}));
}

TEST_F(MenuTest, itemsByIdAndPosition) {
    // The result is the previous state, 0 for unchecked, or -1 if no item has the id.
    EXPECT_EQ(CheckMenuItem(menu, 31, MF_CHECKED), 0) << "ids reach into sub-menus";
    EXPECT_EQ(GetMenuState(send, 1, MF_BYPOSITION), UINT(MF_CHECKED));
    EXPECT_EQ(CheckMenuItem(menu, 99, MF_CHECKED), -1);
    EXPECT_TRUE(CheckMenuRadioItem(menu, 1, 2, 2, MF_BYCOMMAND));
    EXPECT_EQ(GetMenuState(menu, 1, MF_BYCOMMAND) & MF_CHECKED, 0u);
    EXPECT_TRUE(GetMenuState(menu, 2, MF_BYCOMMAND) & MF_RADIOCHECK);
    InsertMenu(menu, 2, MF_BYCOMMAND, 7, "Before two");
    EXPECT_EQ(GetMenuItemID(menu, 1), 7u);
    // The order is now One, Before two, Two, separator, Three, Send to, Two more, so position 5 is
    // Send to and 6 of 7 items remain.
    EXPECT_TRUE(RemoveMenu(menu, 5, MF_BYPOSITION)); // removing an item doesn't destroy its sub-menu
    EXPECT_TRUE(IsMenu(send));
    EXPECT_EQ(GetMenuItemCount(menu), 6);
    // No longer attached to menu, so the fixture's destructor doesn't reach it.
    DestroyMenu(send);
}

} // namespace
