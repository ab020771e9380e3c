/*
 * Feeds pointer, key, focus and timer events into a desktop in memory and compares the messages
 * that the test windows receive. Input comes either from the helpers of the desktop or directly
 * through hostClient(), which lets a test queue several events before pump() handles them. The
 * windows note what they hear in a common log, and their answer functions can react in the middle
 * of a message. All tests share one desktop, so a hook set there has to be removed again.
 */
#include "platform/windows/menu.h"
#include "platform/windows/test_window.h"

namespace {

MemoryHost& desktop = memoryHost();

struct Step {
    const char* what;
    std::function<void()> act;
    const char* heard;
};
// Runs the steps in order on the same windows, so each one starts with the pointer, focus and key
// state that the previous one left. Before each step the pending messages are handled and the log
// is emptied; otherwise the messages of the setup would count as part of the first step.
void check(const std::vector<Step>& steps) {
    for (const Step& each : steps) {
        desktop.pump();
        TestWindow::take();
        each.act();
        std::string heard = TestWindow::taken();
        EXPECT_EQ(heard, each.heard) << each.what;
    }
}

// One long sequence, since most expectations depend on what came before: whether a press is a
// double click, and which window the pointer leaves.
TEST(Pointer, messagesAndWhatComesBeforeThem) {
    TestWindow frame("frame", {100, 100, 500, 400});
    TestWindow child("child", {10, 10, 110, 60}, {WS_CHILD | WS_VISIBLE, 0, frame});
    // A window class without double clicks.
    TestWindow plain("plain", {200, 10, 300, 60}, {WS_CHILD | WS_VISIBLE, 0, frame, {}, 0});
    check({
        {"over the frame",
         [] {
             // The frame covers 100 to 500 by 100 to 400 on the screen and the child only 110 to
             // 210 by 110 to 160, so this point belongs to the frame alone.
             desktop.moveTo(nullptr, {400, 350});
         },
         "frame cursor, frame move-to"},
        // The parent is also asked for the cursor, and a window that the pointer has left is notified.
        {"into the child",
         [&] {
             desktop.moveTo(child, {5, 5});
         },
         "child cursor, frame cursor, child move-to, frame leave"},
        {"press and release", [&] { desktop.buttonDown(), desktop.buttonUp(); },
         "child cursor, frame cursor, child down, child cursor, frame cursor, child up"},
        {"once more at once", [&] { desktop.buttonDown(), desktop.buttonUp(); },
         "child cursor, frame cursor, child twice, child cursor, frame cursor, child up"},
        {"a third time", [&] { desktop.buttonDown(), desktop.buttonUp(); },
         "child cursor, frame cursor, child down, child cursor, frame cursor, child up"},
        {"and a fourth, five pixels beside it",
         [&] {
             // The third press began a new click instead of extending the double click, so the
             // fourth one is its second half. Five pixels in each direction are still near enough
             // for that.
             desktop.moveTo(child, {10, 10});
             desktop.buttonDown(), desktop.buttonUp();
         },
         "child cursor, frame cursor, child move-to, child cursor, frame cursor, child twice, child cursor, frame "
         "cursor, child up"},
        {"no double clicks here",
         [&] {
             // The last 0 in the setup of this window is its class style. Without CS_DBLCLKS the
             // second press arrives as an ordinary one.
             desktop.doubleClick(plain, {5, 5});
         },
         "plain cursor, frame cursor, plain move-to, child leave, plain cursor, frame cursor, plain down, plain "
         "cursor, "
         "frame cursor, plain up, plain cursor, frame cursor, plain down, plain cursor, frame cursor, plain up"},
        {"disabled", [&] { EnableWindow(child, false); }, "child enable"},
        {"its parent gets what it would have got",
         [&] {
             // The disabled child isn't even asked for the cursor. The pointer was over the plain
             // window before, so that one is told that it has left.
             desktop.click(child, {5, 5});
         },
         "frame cursor, frame move-to, plain leave, frame cursor, frame down, frame cursor, frame up"},
    });
}

TEST(Pointer, capturedCoordinatesAreSigned) {
    std::vector<POINT> places;
    TestWindow window("window", {100, 100, 300, 200},
                      {WS_VISIBLE, 0, nullptr, [&](UINT message, WPARAM, LPARAM lParam) {
                           if (message == WM_MOUSEMOVE) places.push_back({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
                           return std::optional<LRESULT>();
                       }});
    // With the capture the window also gets moves outside its area. Its corner is at (100, 100),
    // so the screen position (40, 30) becomes (-60, -70). Read as an unsigned word, the first
    // number would be 65476.
    SetCapture(window);
    desktop.moveTo(nullptr, {40, 30});
    EXPECT_EQ(places, std::vector<POINT>({{-60, -70}}));
    ReleaseCapture();
    desktop.moveTo(nullptr, {41, 30});
    // Without the capture the same region no longer belongs to the window, so the number of places
    // stays at one.
    EXPECT_EQ(places.size(), 1u);
}

TEST(Pointer, wheelAddsUpToNotchesForTheWindowBelow) {
    std::vector<int> amounts;
    TestWindow frame("frame", {100, 100, 500, 400});
    TestWindow child("child", {10, 10, 110, 60},
                     {WS_CHILD | WS_VISIBLE, 0, frame, [&](UINT message, WPARAM wParam, LPARAM) {
                          if (message == WM_MOUSEWHEEL) amounts.push_back(int16_t(HIWORD(wParam)));
                          return std::optional<LRESULT>();
                      }});
    // The focus is in the frame on purpose: the wheel has to reach the child under the pointer
    // nevertheless.
    SetFocus(frame);
    for (int part : {40, 40, 40, 240, 100, -30, -90, 60})
        desktop.wheel(child, {5, 5}, part);
    // A notch is 120. The three parts of 40 make the first one, and 240 arrives as a single
    // message of two notches. The 100 is only kept, and the change of direction discards it: -30
    // and -90 then make -120. If it were still counted, the sum would be -20 and no message would
    // come. The last 60 is too little again.
    EXPECT_EQ(amounts, std::vector<int>({120, 240, -120}));
}

// Windows set the cursor whenever the pointer enters them; each top-level keeps its own on the desktop.
TEST(Pointer, shapes) {
    TestWindow a("a", {100, 100, 200, 200}), b("b", {300, 100, 400, 200});
    // Returning true for WM_SETCURSOR ends the search for a cursor, so the default arrow doesn't
    // replace the hand. Window a has no such answer and shows the arrow.
    b.answer = [](UINT message, WPARAM, LPARAM) {
        if (message != WM_SETCURSOR) return std::optional<LRESULT>();
        SetCursor(LoadCursor(StockCursor::Hand));
        return std::optional<LRESULT>(true);
    };
    desktop.moveTo(a, {5, 5});
    EXPECT_EQ(desktop.cursor, int(StockCursor::Arrow));
    desktop.moveTo(b, {5, 5});
    EXPECT_EQ(desktop.cursor, int(StockCursor::Hand));
    ShowCursor(false);
    // Here -1 means that no cursor is visible, whether it was hidden by ShowCursor() or, as below,
    // set to null.
    EXPECT_EQ(desktop.cursor, -1);
    ShowCursor(true);
    SetCursor(nullptr);
    EXPECT_EQ(desktop.cursor, -1);
    SetCursorPos(305, 105); // at the same position: the window sets the cursor again
    desktop.pump();
    EXPECT_EQ(desktop.cursor, int(StockCursor::Hand));
}

// The window on top disappears on the first release, that is, between the two presses of the
// double click. The second press then falls on the window below, for which the user never meant
// it.
TEST(Pointer, aDoubleClickDoesntReachWhatItsFirstClickHasUncovered) {
    TestWindow below("below", {100, 100, 500, 400});
    const std::pair<const char*, std::function<void(HWND)>> cases[] = {
        {"closed", [](HWND window) { DestroyWindow(window); }},
        {"hidden", [](HWND window) { ShowWindow(window, SW_HIDE); }},
        {"minimized", [](HWND window) { ShowWindow(window, SW_MINIMIZE); }},
        {"moved away", [](HWND window) { MoveWindow(window, 600, 100, 100, 100, true); }},
    };
    // Taking the log also empties it, so every call counts only the presses since the previous
    // one.
    const auto presses = [] { return std::ranges::count(TestWindow::take(), "below down"); };
    for (const auto& [what, act] : cases) {
        TestWindow above("above", {150, 150, 300, 300});
        above.answer = [&](UINT message, WPARAM, LPARAM) {
            if (message == WM_LBUTTONUP) act(above);
            return std::optional<LRESULT>();
        };
        // The position is relative to the upper window, which begins at (150, 150). So it is (200,
        // 200) on the screen, the same place as the single click below.
        desktop.doubleClick(above, {50, 50});
        EXPECT_EQ(presses(), 0) << what;
        // Only the second press of the double click may get lost. A later click on the same place
        // has to arrive, and exactly once.
        desktop.click(nullptr, {200, 200});
        EXPECT_EQ(presses(), 1) << what << ", later";
    }
}

// Consecutive moves in the queue are merged, but not across button presses. Peeking changes nothing.
TEST(Pointer, queuedMovesCollapse) {
    TestWindow window("window", {100, 100, 300, 200});
    // Passes the events directly to the client of the host, so they pile up until the test peeks.
    // The window begins at x = 100, so x is also the position that its messages report.
    auto event = [&](PointerAction action, int x) {
        hostClient().pointer(surfaceOf(window), {action, {100 + x, 110}, 1, 0, 0, 0});
    };
    event(PointerAction::Move, 10);
    event(PointerAction::Move, 20);
    event(PointerAction::Down, 20);
    event(PointerAction::Move, 30);
    event(PointerAction::Move, 40);
    event(PointerAction::Up, 40);
    hostClient().key(surfaceOf(window), {VK_F2, 60, true});
    PostMessage(window, WM_APP);

    MSG message;
    // The key is the last input event. The filter has to look past all the pointer events before
    // it without taking them out.
    ASSERT_TRUE(PeekMessage(&message, nullptr, WM_KEYFIRST, WM_KEYLAST, PM_NOREMOVE));
    EXPECT_EQ(message.wParam, WPARAM(VK_F2));
    // These filters match nothing that is waiting. Even with PM_REMOVE they mustn't use up the
    // events that they pass over.
    EXPECT_FALSE(PeekMessage(&message, nullptr, WM_TIMER, WM_TIMER, PM_REMOVE));
    EXPECT_FALSE(PeekMessage(&message, nullptr, WM_MOUSEWHEEL, WM_MOUSEWHEEL, PM_REMOVE));
    std::vector<std::pair<UINT, int>> taken;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
        taken.emplace_back(message.message, message.message == WM_APP ? 0 : GET_X_LPARAM(message.lParam));
    // The posted message comes first although it was sent last, because posted messages precede
    // input. Moves to 10 and 20 became one, as did those to 30 and 40, but the press between them
    // stayed in its place. For the key, the low word of lParam is the repeat count, hence the 1.
    const std::vector<std::pair<UINT, int>> expected = {{WM_APP, 0},        {WM_MOUSEMOVE, 20}, {WM_LBUTTONDOWN, 20},
                                                        {WM_MOUSEMOVE, 40}, {WM_LBUTTONUP, 40}, {WM_KEYDOWN, 1}};
    EXPECT_EQ(taken, expected);
}

// The press opens a message box, which takes the release. Then the window captures the pointer for the press.
TEST(Pointer, isFreeAlthoughTheReleaseCameBeforeItsPressWasHandled) {
    TestWindow frame("frame", {100, 100, 500, 400});
    TestWindow child("child", {10, 10, 110, 60}, {WS_CHILD | WS_VISIBLE, 0, frame});
    // With the box, the loop inside the handler takes the release while the frame is disabled, so
    // the child can get it only after it has captured the pointer. Without the box the release is
    // still in the queue. In both cases the child must hear of it exactly once: with none it would
    // keep the capture, and a second one would end a press that never was.
    for (const bool boxIsOpen : {true, false}) {
        child.answer = [&](UINT message, WPARAM, LPARAM) {
            if (message != WM_LBUTTONDOWN) return std::optional<LRESULT>();
            EnableWindow(frame, !boxIsOpen);
            MSG other;
            // Runs until nothing is left, so the release has been taken from the queue before
            // SetCapture() is called.
            while (boxIsOpen && PeekMessage(&other, nullptr, 0, 0, PM_REMOVE))
                DispatchMessage(other);
            EnableWindow(frame, true);
            SetCapture(child);
            return std::optional<LRESULT>(0);
        };
        desktop.moveTo(child, {5, 5});
        TestWindow::take();
        // Both events are in the queue before pump() handles the press.
        for (const PointerAction action : {PointerAction::Down, PointerAction::Up})
            hostClient().pointer(surfaceOf(child), {action, {120, 120}, 1, 0, 0, 0});
        desktop.pump();
        EXPECT_EQ(std::ranges::count(TestWindow::take(), "child up"), 1) << boxIsOpen;
        // Otherwise the second round would begin with the pointer still captured.
        ReleaseCapture();
    }
}

TEST(Keys, becomeMessagesAndCharacters) {
    TestWindow frame("frame", {100, 100, 500, 400});
    std::vector<uint32_t> characters;
    frame.answer = [&](UINT message, WPARAM wParam, LPARAM) {
        if (message == WM_CHAR || message == WM_SYSCHAR) characters.push_back(uint32_t(wParam));
        return std::optional<LRESULT>();
    };
    // Modifiers are keys too, so a letter with Ctrl or Alt gives two presses and two releases but
    // one character. With Alt held, the messages are the system variants.
    check({
        {"a letter", [] { desktop.press('A'); }, "frame key, frame char, frame key-up"},
        {"a key without text", [] { desktop.press(VK_F2); }, "frame key, frame key-up"},
        {"with Ctrl", [] { desktop.press('C', MK_CONTROL); },
         "frame key, frame key, frame char, frame key-up, frame key-up"},
        {"with Alt", [] { desktop.press('F', MK_ALT); },
         "frame sys-key, frame sys-key, frame sys-char, frame sys-key-up, frame sys-key-up"},
        {"Alt alone opens the menu", [] { desktop.press(VK_MENU); },
         "frame sys-key, frame sys-key-up, frame sys-command"},
        {"F10 too", [] { desktop.press(VK_F10); }, "frame sys-key, frame sys-key-up, frame sys-command"},
        {"any text, one message for each character", [] { desktop.type("é😀"); },
         "frame key, frame char, frame key-up, frame key, frame char, frame key-up"},
        {"composed text has no keys", [&] { hostClient().inputText(surfaceOf(frame), "ñõ"), desktop.pump(); },
         "frame char, frame char"},
        {"the menu key", [] { desktop.press(VK_APPS); }, "frame key, frame key-up, frame context"},
    });
    // The letter key without Shift gives a small letter, and Ctrl+C gives 3, since C is the third
    // letter. A character beyond 16 bits arrives whole in one message instead of as two
    // surrogates.
    EXPECT_EQ(characters, std::vector<uint32_t>({'a', 3, 'f', 0xE9, 0x1F600, 0xF1, 0xF5}));
}

TEST(Keys, stateAndDetails) {
    LPARAM details = 0;
    int shift = 0;
    TestWindow frame("frame", {100, 100, 500, 400},
                     {WS_VISIBLE, 0, nullptr, [&](UINT message, WPARAM wParam, LPARAM lParam) {
                          if (message == WM_KEYDOWN && wParam == VK_LEFT) {
                              details = lParam;
                              // Read inside the handler, because Shift has been released again by
                              // the time press() returns.
                              shift = GetKeyState(VK_SHIFT);
                          }
                          return std::optional<LRESULT>();
                      }});
    desktop.press(VK_LEFT, MK_SHIFT);
    // Bit 24 of lParam marks extended keys, to which the arrow keys belong.
    EXPECT_TRUE(details & 1 << 24) << "an extended key";
    // GetKeyState() sets the highest bit of a 16-bit number for a pressed key, so pressed means
    // negative.
    EXPECT_LT(shift, 0);
    EXPECT_GE(GetKeyState(VK_SHIFT), 0);
    desktop.press(VK_CAPITAL);
    // Bit 0 changes with each press and stays after the release: 1 after the first, 0 after the
    // second.
    EXPECT_EQ(GetKeyState(VK_CAPITAL), 1);
    desktop.press(VK_CAPITAL);
    EXPECT_EQ(GetKeyState(VK_CAPITAL), 0);

    // Only the press of Alt is sent and never its release. The next key comes with Ctrl alone,
    // from which the queue has to conclude that Alt is up.
    hostClient().key(surfaceOf(frame), {.virtualKey = VK_MENU, .down = true, .alt = true});
    desktop.pump();
    EXPECT_LT(GetKeyState(VK_MENU), 0);
    desktop.press('F', MK_CONTROL); // the window manager has taken the release of Alt
    EXPECT_GE(GetKeyState(VK_MENU), 0);
}

TEST(Keys, shortcuts) {
    std::vector<int> commands;
    TestWindow frame("frame", {100, 100, 500, 400}, {WS_VISIBLE, 0, nullptr, [&](UINT message, WPARAM wParam, LPARAM) {
                                                         if (message == WM_COMMAND) commands.push_back(LOWORD(wParam));
                                                         return std::optional<LRESULT>();
                                                     }});
    // The modifiers must match exactly. Of the seven inputs below, C alone and Shift+F2 therefore
    // give no command, and the other five give 1 to 5. The last entry has no Virtual flag, so it
    // is compared with the typed character and not with a key.
    const ACCEL entries[] = {{ACCEL::Virtual, VK_F2, 1},
                             {ACCEL::Virtual | ACCEL::Control, 'C', 2},
                             {ACCEL::Virtual | ACCEL::Control | ACCEL::Shift, 'C', 3},
                             {ACCEL::Virtual | ACCEL::Alt, VK_RETURN, 4},
                             {0, '+', 5}};
    HACCEL table = CreateAcceleratorTable(entries);
    desktop.translate = [&](MSG& message) { return TranslateAccelerator(frame, table, message); };
    desktop.press(VK_F2);
    desktop.press('C', MK_CONTROL);
    desktop.press('C', MK_CONTROL | MK_SHIFT);
    desktop.press('C');
    desktop.press(VK_RETURN, MK_ALT);
    desktop.press(VK_F2, MK_SHIFT);
    desktop.type("+");
    EXPECT_EQ(commands, std::vector<int>({1, 2, 3, 4, 5}));

    commands.clear(); // the modifiers were pressed before the window got the keys
    // There is no event for Ctrl or Shift themselves. They are known only from the flags of the
    // letter, and the shortcuts still have to work.
    hostClient().key(surfaceOf(frame), {.virtualKey = 'C', .down = true, .control = true});
    hostClient().key(surfaceOf(frame), {.virtualKey = 'C', .down = true, .shift = true, .control = true});
    desktop.pump();
    EXPECT_EQ(commands, std::vector<int>({2, 3}));
    // The click carries no modifiers, so the state of Ctrl has to follow it.
    desktop.click(frame, {5, 5}); // they were released in another window
    EXPECT_GE(GetKeyState(VK_CONTROL), 0);
    // The desktop outlives this test, while the function refers to its local table and frame.
    desktop.translate = nullptr;
    DestroyAcceleratorTable(table);
}

// A handler may move the focus immediately. The latest change wins, and each window gets matching notifications.
TEST(Focus, nestedChanges) {
    TestWindow frame("frame", {100, 100, 500, 400});
    TestWindow a("a", {0, 0, 50, 50}, {WS_CHILD | WS_VISIBLE, 0, frame}),
        b("b", {0, 0, 50, 50}, {WS_CHILD | WS_VISIBLE, 0, frame}),
        c("c", {0, 0, 50, 50}, {WS_CHILD | WS_VISIBLE, 0, frame});
    HWND lost = nullptr;
    b.answer = [&](UINT message, WPARAM, LPARAM) {
        if (message == WM_SETFOCUS) SetFocus(c);
        return std::optional<LRESULT>();
    };
    c.answer = [&](UINT message, WPARAM wParam, LPARAM) {
        if (message == WM_SETFOCUS) lost = HWND(wParam);
        return std::optional<LRESULT>();
    };
    // SetFocus(b) is still notifying b when b passes the focus on. So b gets its focus message
    // first and then its blur, before c gets the focus.
    check({{"b hands it on", [&] { SetFocus(a), SetFocus(b); },
            "frame blur, a focus, a blur, b focus, b blur, c focus"}});
    EXPECT_EQ(GetFocus(), c.handle);
    // The wParam of WM_SETFOCUS is the window that had the focus before. That is b, although it
    // had it only for a moment.
    EXPECT_EQ(lost, b.handle);
    a.answer = [&](UINT message, WPARAM, LPARAM) { // takes the focus back when it loses it
        if (message == WM_KILLFOCUS) SetFocus(a);
        return std::optional<LRESULT>();
    };
    SetFocus(a);
    // The blur message for a is sent during this call, and its handler asks for the focus again.
    // That request is the later one, so it prevails over c.
    SetFocus(c);
    EXPECT_EQ(GetFocus(), a.handle);
    EnableWindow(c, false);
    EXPECT_EQ(SetFocus(c), nullptr);
    // Otherwise a would still reach for the focus while the windows are being destroyed.
    a.answer = nullptr;
}

TEST(Focus, otherProgramsAndModalWindows) {
    TestWindow frame("frame", {100, 100, 500, 400});
    TestWindow edit("edit", {0, 0, 50, 50}, {WS_CHILD | WS_VISIBLE, 0, frame});
    SetFocus(edit);
    // The focus was in the child, not in the frame, so it has to return to the child when the
    // program comes to the front again.
    check({
        {"another program comes to the front", [] { desktop.activateOther(); },
         "frame activate, edit blur, frame program"},
        {"and goes again: the focus returns", [] { desktop.activateOther(false); },
         "frame program, frame activate, edit focus"},
    });
    TestWindow dialog("dialog", {150, 150, 300, 300}, {WS_POPUP | WS_VISIBLE, 0, frame});
    EnableWindow(frame, false);
    int beeps = desktop.beeps;
    // This point is in the disabled frame, outside the dialog, which covers 150 to 300 in both
    // directions. The click beeps and leaves the dialog active.
    desktop.click(nullptr, {110, 390});
    EXPECT_EQ(GetActiveWindow(), dialog.handle);
    EXPECT_GT(desktop.beeps, beeps);
    {
        // This window doesn't own the dialog, but it is disabled as well. A click on it must also
        // leave the dialog active and on top of the pile.
        TestWindow other("other", {600, 100, 900, 400});
        SetActiveWindow(dialog);
        EnableWindow(other, false);
        desktop.click(other, {10, 10});
        EXPECT_EQ(GetActiveWindow(), dialog.handle);
        EXPECT_EQ(desktop.pile().back(), surfaceOf(dialog)) << "otherwise it may be hidden";
    }
    // Enabled before the dialog goes, since a disabled owner couldn't become active in its place.
    EnableWindow(frame, true);
    DestroyWindow(dialog);
    EXPECT_EQ(GetActiveWindow(), frame.handle);
    EXPECT_EQ(GetFocus(), edit.handle);
}

TEST(Focus, reachesTheDesktopForWindowsThatAreShownWithoutIt) {
    TestWindow frame("frame", {100, 100, 500, 400});
    SetFocus(frame);
    TestWindow pane("pane", {150, 150, 300, 300}, {WS_POPUP});
    // SW_SHOWNA shows the pane without activating it, so the frame keeps the focus until
    // SetFocus() moves it.
    ShowWindow(pane, SW_SHOWNA);
    SetFocus(pane);
    desktop.pump();
    desktop.activateOther(); // takes the focus from the window that has it on the desktop
    EXPECT_EQ(GetFocus(), nullptr);
    desktop.activateOther(false);
    // The pane was the last window with the focus, so it and not the frame gets it back.
    EXPECT_EQ(GetFocus(), pane.handle);
}

TEST(Focus, staysInTheWindowThatWasOpenedLast) {
    TestWindow browser("browser", {100, 100, 500, 400});
    TestWindow editor("editor", {200, 100, 600, 400}, {.style = 0});
    TestWindow dialog("dialog", {150, 150, 300, 300}, {.style = WS_POPUP, .parent = browser});
    TestWindow::take();
    // All three before the desktop reports anything.
    ShowWindow(editor, SW_SHOW);
    // By the time the desktop is pumped, three windows have been active in turn. Its reports about
    // the earlier ones mustn't take the focus from the dialog, which came last.
    SetActiveWindow(browser);
    EnableWindow(browser, false);
    ShowWindow(dialog, SW_SHOW);
    SetFocus(dialog);
    desktop.pump();
    EXPECT_EQ(std::ranges::count(TestWindow::take(), "dialog blur"), 0)
        << "its selected number would be written behind";
    EXPECT_EQ(desktop.pile().back(), surfaceOf(dialog));
    // The dialog isn't preferred forever: after a deliberate change to the editor, returning from
    // another program leads back to the editor.
    SetActiveWindow(editor);
    desktop.activateOther();
    desktop.activateOther(false);
    EXPECT_EQ(GetActiveWindow(), editor.handle);
    EnableWindow(browser, true);
}

TEST(Focus, followsTheUserToWindowsThatTheDesktopLeftBehind) {
    TestWindow browser("browser", {100, 100, 500, 400});
    desktop.activateOtherUnnoticed();
    desktop.keepsOtherInFront = true;
    TestWindow first("first", {200, 100, 600, 400}), second("second", {220, 100, 620, 400});
    desktop.pump();
    desktop.keepsOtherInFront = false;
    // The second window was opened last, so the first one can become active only by following this
    // raise.
    desktop.raise(surfaceOf(first), true);
    desktop.pump();
    EXPECT_EQ(GetActiveWindow(), first.handle);
}

TEST(Timers, oneTickForEachWait) {
    TestWindow window("window", {100, 100, 500, 400});
    // 350 milliseconds contain the ends of three waits, at 100, 200 and 300. Setting the timer
    // again discards the 50 that have passed since, so 190 of the new 200 give no tick.
    check({
        {"ticks", [&] { SetTimer(window, 1, 100), desktop.advance(350); }, "window timer, window timer, window timer"},
        {"setting it again begins anew", [&] { SetTimer(window, 1, 200), desktop.advance(190); }, ""},
        {"stopped", [&] { KillTimer(window, 1), desktop.advance(1000); }, ""},
    });
    // Ticks that were missed during a long handler aren't repeated, and input comes first.
    SetTimer(window, 1, 100);
    TestWindow::take();
    // Ten intervals pass before anything is handled, yet only one tick may follow, and only after
    // the posted message.
    desktop.pass(1000);
    PostMessage(window, WM_CLOSE);
    // Answers WM_CLOSE itself, because the default handling would destroy the window before its
    // timer could tick.
    window.answer = [](UINT message, WPARAM, LPARAM) {
        return message == WM_CLOSE ? std::optional<LRESULT>(0) : std::nullopt;
    };
    desktop.pump();
    EXPECT_EQ(TestWindow::taken(), "window close, window timer");
}

} // namespace
