#include "interface/progress_wnd.h"

#include <gtest/gtest.h>

#include "interface/test_ground.h"

namespace {
constexpr int cancelId = 7, barId = 8;

struct Progress : testing::Test {
    ControlGround ground{600, 400};
    CProgressWnd window{{"TestProgress", cancelId, barId, "Cancel"}};
};
} // namespace

TEST_F(Progress, RunsUntilSomebodyCancels) {
    const auto press = [](int key) {
        for (const UINT message : {WM_KEYDOWN, WM_KEYUP})
            PostMessage(GetFocus(), message, WPARAM(key));
    };
    const std::pair<const char*, std::function<void(CProgressWnd&)>> ways[] = {
        {"Escape", [&](CProgressWnd&) { press(VK_ESCAPE); }},
        {"Tab and Space",
         [&](CProgressWnd& window) {
             press(VK_TAB);
             EXPECT_TRUE(window.Continue());
             press(VK_SPACE);
         }},
        {"a click",
         [](CProgressWnd& window) {
             memoryHost().click(GetDlgItem(window, cancelId), {5, 5});
         }},
        {"the end of the program", [](CProgressWnd&) { PostQuitMessage(3); }},
    };
    for (const auto& [name, cancel] : ways) {
        CProgressWnd each{{"TestProgress", cancelId, barId, "Cancel"}};
        ASSERT_TRUE(each.Create(ground, "Convert", 3)) << name;
        for (const int key : {VK_RETURN, VK_SPACE}) { // meant for what the owner shows
            press(key);
            EXPECT_TRUE(each.Continue()) << key;
        }
        cancel(each);
        EXPECT_FALSE(each.Continue()) << name;
        EXPECT_FALSE(each.Continue()) << name;
    }
    MSG quit;
    EXPECT_FALSE(GetMessage(&quit)) << "whoever runs the main loop must still hear of it";
    EXPECT_EQ(quit.wParam, 3u);
}

TEST_F(Progress, AnEscapeFromBeforeItAppearedDoesntStopIt) {
    const auto pressEscape = [&] { hostClient().key(surfaceOf(ground), {.virtualKey = VK_ESCAPE, .down = true}); };
    pressEscape();
    ASSERT_TRUE(window.Create(ground, "Convert", 3));
    EXPECT_TRUE(window.Continue());
    pressEscape();
    EXPECT_FALSE(window.Continue());
}

TEST_F(Progress, NothingElseStartsMeanwhile) {
    ASSERT_TRUE(window.Create(ground, "Convert", 100000));
    EXPECT_FALSE(IsWindowEnabled(ground));
    window.SetPosition(70000);
    EXPECT_EQ(SendDlgItemMessage(window, barId, PBM_GETPOS), 70000);
    DestroyWindow(window);
    EXPECT_TRUE(IsWindowEnabled(ground));
}

TEST_F(Progress, ItsOwnerIsInFrontAfterwardsUnlessTheUserHasGoneOnElsewhere) {
    const ControlGround other{300, 200};
    for (const bool goesOn : {false, true}) {
        SetForegroundWindow(other);
        SetForegroundWindow(ground);
        {
            CProgressWnd each{{"TestProgress", cancelId, barId, "Cancel"}};
            ASSERT_TRUE(each.Create(ground, "Convert", 3));
            EXPECT_EQ(GetActiveWindow(), HWND(each));
            if (goesOn) SetForegroundWindow(other);
        }
        EXPECT_EQ(GetActiveWindow(), HWND(goesOn ? other : ground));
    }
}

TEST_F(Progress, AnotherProgramKeepsTheKeys) {
    for (const bool isLate : {false, true}) {
        SetForegroundWindow(ground);
        memoryHost().pump();
        {
            CProgressWnd each{{"TestProgress", cancelId, barId, "Cancel"}};
            if (!isLate) memoryHost().activateOtherUnnoticed();
            ASSERT_TRUE(each.Create(ground, "Convert", 3));
            EXPECT_TRUE(each.Continue());
            EXPECT_TRUE(IsWindowVisible(each));
            EXPECT_EQ(memoryHost().isOtherInFront(), !isLate);
            if (isLate) memoryHost().activateOtherUnnoticed();
        }
        EXPECT_TRUE(memoryHost().isOtherInFront());
    }
}

TEST_F(Progress, TheButtonHoldsItsText) {
    CProgressWnd wide{{"TestProgress", cancelId, barId, "Stop here and keep what has been converted"}};
    ASSERT_TRUE(wide.Create(ground, "Convert", 3));
    ASSERT_TRUE(window.Create(ground, "Convert", 3));
    EXPECT_GT(GetClientRect(GetDlgItem(wide, cancelId)).width(),
              2 * GetClientRect(GetDlgItem(window, cancelId)).width());
}
