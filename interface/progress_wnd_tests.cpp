/*
 * Puts a progress window through a simulated desktop and checks which input cancels it, which
 * input it swallows, and what its owner hears once it is gone. Several tests create the window in
 * an inner block, because its destructor does part of the work: it deals with waiting clicks and
 * gives the owner back its place in front. Input queued through hostClient() or PostMessage()
 * waits until something handles messages, such as Continue(). TestWindow::take() hands out what
 * the test windows have heard so far, so a call whose result is dropped clears the record before
 * the part that counts.
 */
#include "interface/progress_wnd.h"

#include <gtest/gtest.h>

#include "interface/drawing_progress.h"
#include "interface/test_ground.h"
#include "platform/base/thread.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/test_window.h"

namespace {
constexpr int cancelId = 7, barId = 8;

struct Progress : testing::Test {
    // Declared before the window and therefore destroyed after it, so the owner still exists when
    // the window's destructor runs.
    ControlGround ground{600, 400};
    CProgressWnd window{{"TestProgress", cancelId, barId, "Cancel"}};
};
} // namespace

TEST_F(Progress, RunsUntilSomebodyCancels) {
    // GetFocus() is asked anew for each message, so a key goes to the control that has the focus
    // when it is posted.
    const auto press = [](int key) {
        for (const UINT message : {WM_KEYDOWN, WM_KEYUP})
            PostMessage(GetFocus(), message, WPARAM(key));
    };
    // The end of the program has to be the last way: its quit message must still be there for
    // GetMessage() after the loop.
    const std::pair<const char*, std::function<void(CProgressWnd&)>> ways[] = {
        {"Escape", [&](CProgressWnd&) { press(VK_ESCAPE); }},
        {"Tab and Space",
         [&](CProgressWnd& window) {
             // Tab must be handled before Space is posted, since press() addresses the focused
             // control. This Space cancels, whereas the one sent right after Create() below must
             // not.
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
        // Cancelling is final: a second call says the same without any new input.
        EXPECT_FALSE(each.Continue()) << name;
    }
    // Continue() has met the quit message of the last way, but must not use it up: GetMessage()
    // still returns false here, with the exit code 3.
    MSG quit;
    EXPECT_FALSE(GetMessage(&quit)) << "whoever runs the main loop must still hear of it";
    EXPECT_EQ(quit.wParam, 3u);
}

// The first Escape is already waiting when the window is created, so it was meant for the owner
// and may not cancel. The second is sent in the same way, but after a Continue(), and does cancel.
TEST_F(Progress, AnEscapeFromBeforeItAppearedDoesntStopIt) {
    const auto pressEscape = [&] { hostClient().key(surfaceOf(ground), {.virtualKey = VK_ESCAPE, .down = true}); };
    pressEscape();
    ASSERT_TRUE(window.Create(ground, "Convert", 3));
    EXPECT_TRUE(window.Continue());
    pressEscape();
    EXPECT_FALSE(window.Continue());
}

TEST_F(Progress, WhatFollowsALostPressChangesNothing) {
    MemoryHost& desktop = memoryHost();
    const TestWindow pictures{"pictures", {100, 100, 900, 700}};
    const auto press = [&](int key) { return [&desktop, key] { desktop.press(key); }; };
    const auto click = [&](unsigned keys = 0) {
        return [&, keys] { desktop.click(pictures, {10, 10}, 1, keys); }; // a second after what was before
    };
    const auto pause = [&](int milliseconds) { return [&desktop, milliseconds] { desktop.pass(milliseconds); }; };
    const auto compose = [&] {
        hostClient().inputText(surfaceOf(pictures), "ñ");
        desktop.pump();
    };
    // The Return is scheduled first, because MessageBox() doesn't come back until somebody has
    // answered it.
    const auto message = [&] {
        desktop.later(press(VK_RETURN));
        MessageBox(pictures, "Done", "Work", MB_OK);
    };
    // A repeated key down without a first one stands for a key that was held since before the
    // window appeared. It doesn't count as a lost press.
    const auto hold = [&] {
        hostClient().key(surfaceOf(pictures), {.virtualKey = VK_NEXT, .down = true, .repeat = true});
        desktop.pump();
    };
    constexpr unsigned modifiers = MK_SHIFT | MK_CONTROL | MK_ALT;
    // Each case loses the input of "during" to the progress window, performs "afterwards" on the
    // pictures and lists in "heard" what reaches them. After a lost Right, Delete is dropped after
    // a pause of 1999 ms and heard after 2000. A dropped Delete prolongs this: after 1999 and
    // another 999 ms the next one is dropped, too, but after 1500 and 1000 it is heard. A dropped
    // arrow key doesn't: 1500 and 500 ms are enough. A plain click or a message box ends it at
    // once, a click with Shift or Ctrl doesn't.
    const struct {
        const char* name;
        std::function<void()> during;
        std::vector<std::function<void()>> afterwards;
        const char* heard;
    } cases[] = {
        {"nothing was lost", [] {}, {press(VK_DELETE), click(MK_CONTROL)}, "key down"},
        {"a click", click(), {press(VK_DELETE), compose, click(MK_CONTROL), press(VK_DELETE)}, ""},
        {"a key", press(VK_RIGHT), {press(VK_DELETE), press(VK_ESCAPE), click(MK_SHIFT)}, ""},
        {"composed text", compose, {press(VK_DELETE)}, ""},
        {"keys that change nothing", [&] { desktop.press(VK_TAB, modifiers); }, {press(VK_DELETE)}, "key"},
        {"a key that was pressed before", hold, {press(VK_DELETE)}, "key"},
        {"a plain click", press(VK_RIGHT), {press(VK_DELETE), click(), press(VK_DELETE)}, "down key"},
        {"a message", press(VK_RIGHT), {press(VK_DELETE), message, press(VK_DELETE)}, "key"},
        {"a pause", press(VK_RIGHT), {pause(1999), press(VK_DELETE), pause(999), press(VK_DELETE)}, ""},
        {"a longer pause", press(VK_RIGHT), {pause(2000), press(VK_DELETE)}, "key"},
        {"one after a key", press(VK_RIGHT), {pause(1500), press(VK_DELETE), pause(1000), press(VK_DELETE)}, "key"},
        {"arrow keys", press(VK_RIGHT), {pause(1500), press(VK_DOWN), pause(500), press(VK_DELETE)}, "key"},
        {"one after another key",
         click(),
         {pause(1999), press(VK_DELETE), press(VK_END), pause(1), press(VK_HOME), press(VK_DELETE)},
         "key key"},
    };
    for (const auto& [name, during, afterwards, heard] : cases) {
        desktop.click(pictures, {10, 10});
        {
            CProgressWnd each{{"TestProgress", cancelId, barId, "Cancel"}};
            ASSERT_TRUE(each.Create(pictures, "Convert", 3)) << name;
            bool isOver = false;
            // Both run in this order while WaitFor() handles messages, so the wait can't end
            // before the input has been lost.
            desktop.later(during);
            desktop.later([&] { isOver = true; });
            each.WaitFor([&] { return isOver; });
        }
        // Drops what was heard up to here, so that only the effect of "afterwards" is compared.
        TestWindow::take();
        for (const auto& act : afterwards)
            act();
        std::string taken;
        // Keeps the order in which things were heard: "pictures down" followed by "pictures key"
        // becomes "down key". Other lines are left out.
        for (const std::string& line : TestWindow::take())
            for (const std::string what : {"key", "char", "down"})
                if (line == "pictures " + what) taken += (taken.empty() ? "" : " ") + what;
        EXPECT_EQ(taken, heard) << name;
        // A negative state would mean that Delete is still held. Swallowing a press may not leave
        // the key stuck.
        EXPECT_GE(GetKeyState(VK_DELETE), 0) << name;
    }
}

// A click on the progress window that nobody has handled before it closes counts as a lost press,
// so the Delete after it is dropped as well. A click that waits for the pictures instead must
// reach them, and so must the Delete.
TEST_F(Progress, AClickOnItThatStillWaitsWhenItClosesIsLost) {
    MemoryHost& desktop = memoryHost();
    const TestWindow pictures{"pictures", {100, 100, 900, 700}};
    for (const bool isOnIt : {true, false}) {
        desktop.click(pictures, {10, 10});
        {
            CProgressWnd each{{"TestProgress", cancelId, barId, "Cancel"}};
            ASSERT_TRUE(each.Create(pictures, "Turn", 3));
            // The last call before the click. Nothing handles messages between the click and the
            // end of the block, so it is the destructor that finds the click waiting.
            EXPECT_TRUE(each.Continue());
            const HWND below = isOnIt ? HWND(each) : HWND(pictures);
            const RECT place = GetWindowRect(below);
            for (const PointerAction action : {PointerAction::Down, PointerAction::Up})
                hostClient().pointer(
                    surfaceOf(below),
                    {action, {place.left + 20, place.top + 20}, 1, 0, 0, uint32_t(desktop.milliseconds())});
        }
        TestWindow::take();
        desktop.press(VK_DELETE);
        const std::vector<std::string> heard = TestWindow::take();
        // The comparison with a bool asks for exactly one of each if the click was on the
        // pictures, and for none if it was on the progress window.
        for (const char* what : {"pictures down", "pictures key"})
            EXPECT_EQ(std::ranges::count(heard, what), !isOnIt) << what;
    }
}

// The A is pressed while the page is being saved, yet the B that follows at once is heard. With
// DrawingProgress, a lost key doesn't silence the keys after it, unlike in the cases above.
TEST_F(Progress, ATextIsWrittenOnAfterItsPageWasSaved) {
    const TestWindow text{"text", {100, 100, 900, 700}};
    const DrawingProgress::MakeWindow makeWindow = [] {
        return std::make_unique<CProgressWnd>(CProgressWnd::Looks{"TestProgress", cancelId, barId, "Cancel"});
    };
    const auto saving = Holder<IVnxProgress>::take(new DrawingProgress(makeWindow, text, "Save", "Writing a.kmp"));
    Sleep(450); // until the window may appear
    hostClient().key(surfaceOf(text), {.virtualKey = 'A', .down = true});
    EXPECT_EQ(saving->SetPos(nullptr, nullptr), S_OK);
    saving->Show(false);
    TestWindow::take();
    memoryHost().press('B');
    EXPECT_EQ(std::ranges::count(TestWindow::take(), "text key"), 1);
}

TEST_F(Progress, NothingElseStartsMeanwhile) {
    ASSERT_TRUE(window.Create(ground, "Convert", 100000));
    EXPECT_FALSE(IsWindowEnabled(ground));
    // 70000 doesn't fit into 16 bits, so this also shows that neither the range nor the position
    // of the bar is cut off at 65535.
    window.SetPosition(70000);
    EXPECT_EQ(SendDlgItemMessage(window, barId, PBM_GETPOS), 70000);
    // The fixture's window would otherwise live until the end of the test. Destroying it must
    // enable the owner again.
    DestroyWindow(window);
    EXPECT_TRUE(IsWindowEnabled(ground));
}

TEST_F(Progress, ItsOwnerIsInFrontAfterwardsUnlessTheUserHasGoneOnElsewhere) {
    const ControlGround other{300, 200};
    for (const bool goesOn : {false, true}) {
        // Activating both in turn leaves the other window right behind the owner, as a candidate
        // for the front when the progress window goes away.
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

// Whether another program comes to the front before the window is created or while it is running,
// the window neither takes the front from it nor brings the owner back there when it closes. It is
// visible all the same.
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
    // The long text has 42 characters and the short one 6, so a factor of two leaves room for
    // margins and differences between fonts.
    EXPECT_GT(GetClientRect(GetDlgItem(wide, cancelId)).width(),
              2 * GetClientRect(GetDlgItem(window, cancelId)).width());
}
