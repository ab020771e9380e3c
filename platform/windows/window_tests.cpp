/*
 * Checks the window functions against a host that exists only in memory, so that a test can click,
 * drag, type and let time pass without a real desktop. Test windows keep a shared record of what
 * they hear: a test empties it, acts, pumps the queue and compares the text. A handler given to a
 * test window answers a message by returning a value, or returns an empty optional to leave it to
 * the usual handling. The last two tests run real threads against the message queue of the testing
 * thread.
 */
#include <thread>

#include "platform/windows/test_window.h"

namespace {

MemoryHost& desktop = memoryHost();

// The messages that windows get for various actions, in order.
TEST(Window, messageOrder) {
    // Three levels, so that the cases can tell what a parent, a child and a grandchild hear. The
    // names reappear in the expected texts.
    TestWindow frame("frame", {100, 100, 500, 400});
    TestWindow pane("pane", {10, 10, 110, 60}, {WS_CHILD | WS_VISIBLE, 0, frame});
    TestWindow inner("inner", {5, 5, 50, 30}, {WS_CHILD | WS_VISIBLE, 0, pane});
    struct Case {
        const char* what;
        std::function<void()> act;
        // One entry of window name and message for each event, in order of arrival. An empty text
        // means that nothing may be heard.
        const char* heard;
    };
    // The cases build on each other and can't be reordered: "the same size again" needs the size
    // set just before, and hiding the pane only moves the focus because the first case gave it to
    // the inner window.
    const Case cases[] = {
        {"focus goes down", [&] { SetFocus(inner); }, "frame blur, inner focus"},
        {"a smaller window", [&] { MoveWindow(frame, 100, 100, 300, 300, true); }, "frame size"},
        {"the same size again", [&] { MoveWindow(frame, 100, 100, 300, 300, true); }, ""},
        {"a frame that stays as it was",
         [&] {
             // SWP_FRAMECHANGED has the frame calculated anew. The client area comes out as
             // before, so no size message may follow.
             SetWindowPos(frame, nullptr, 0, 0, 0, 0,
                          SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
         },
         ""},
        {"a scroll bar appears", [&] { ShowScrollBar(frame, SB_VERT, true); }, "frame size"},
        {"only the place", [&] { MoveWindow(pane, 0, 0, 100, 50, true); }, "pane move"},
        {"hidden with the focus in it", [&] { ShowWindow(pane, SW_HIDE); }, "pane show, inner blur, frame focus"},
        {"minimised", [&] { ShowWindow(frame, SW_MINIMIZE); }, "frame size, frame activate, frame blur"},
        {"restored", [&] { ShowWindow(frame, SW_RESTORE); }, "frame size, frame activate, frame focus"},
        {"asked to close", [&] { desktop.close(frame); },
         "frame sys-command, frame close, frame activate, frame blur, frame destroy, pane destroy, inner destroy, "
         "inner end, pane end, frame end"},
    };
    for (const Case& each : cases) {
        // Handles what the creation of the windows or the previous case left in the queue, then
        // empties the record, so that only this action's messages are compared.
        desktop.pump();
        TestWindow::take();
        each.act();
        // Some messages are only queued by the action and arrive during this second round.
        desktop.pump();
        std::string heard = TestWindow::taken();
        EXPECT_EQ(heard, each.heard) << each.what;
    }
}

TEST(Window, creationCanBeRefused) {
    int deaths = 0;
    // A result of -1 for WM_CREATE refuses the window. It must still get its WM_NCDESTROY, and
    // exactly once, since handlers release their data there.
    TestWindow window("window", {0, 0, 10, 10}, {0, 0, nullptr, [&](UINT message, WPARAM, LPARAM) {
                                                     deaths += message == WM_NCDESTROY;
                                                     return message == WM_CREATE ? std::optional<LRESULT>(-1)
                                                                                 : std::nullopt;
                                                 }});
    EXPECT_FALSE(IsWindow(window));
    EXPECT_EQ(deaths, 1);
}

// A window may be destroyed in each of its handlers, together with its children.
TEST(Window, destroyedInsideItsOwnHandler) {
    // Each message gets a fresh pair of windows. With WM_DESTROY, the handler calls
    // DestroyWindow() for a frame that is already being destroyed.
    for (UINT fatal : {WM_SIZE, WM_SETFOCUS, WM_LBUTTONDOWN, WM_SETCURSOR, WM_NCHITTEST, WM_PAINT, WM_KEYDOWN, WM_CHAR,
                       WM_TIMER, WM_WINDOWPOSCHANGING, WM_ACTIVATE, WM_DESTROY, WM_KILLFOCUS}) {
        TestWindow frame("frame", {100, 100, 500, 400});
        // Stays false while the child is created, as creation itself can send some of these
        // messages and would destroy the frame too early.
        bool armed = false;
        TestWindow child("child", {10, 10, 110, 60},
                         {WS_CHILD | WS_VISIBLE, 0, frame, [&](UINT message, WPARAM, LPARAM) {
                              // Destroys the parent, so the child disappears while its own handler
                              // is still running.
                              if (armed && message == fatal) DestroyWindow(frame);
                              return std::optional<LRESULT>();
                          }});
        armed = true;
        // These steps provoke the messages of the list one after the other; the timer of 50 ms
        // expires within the 100 ms below. Once the fatal message has come, the remaining calls
        // run with handles of destroyed windows and must cope with that.
        SetTimer(child, 1, 50);
        MoveWindow(child, 0, 0, 200, 200, true);
        desktop.click(child, {5, 5});
        SetFocus(child);
        desktop.type("x");
        desktop.advance(100);
        // Still needed for messages that the steps above don't cause, such as WM_DESTROY, which
        // only comes from this call.
        if (IsWindow(frame)) DestroyWindow(frame);
        EXPECT_FALSE(IsWindow(child)) << "message " << fatal;
    }
}

TEST(Window, ownedWindowsStayAboveAndDieAlong) {
    TestWindow frame("frame", {0, 0, 400, 300}), other("other", {0, 0, 400, 300});
    // A popup with a parent is owned by it, not contained in it: its position counts from the
    // screen, and it isn't clipped to the frame.
    TestWindow tool("tool", {10, 10, 60, 60}, {WS_POPUP | WS_VISIBLE, 0, frame});
    SetActiveWindow(other);
    SetActiveWindow(frame);
    // The point lies in all three windows. Activating the frame last brings it above the other
    // window, and its tool has to come along.
    EXPECT_EQ(WindowFromPoint({20, 20}), tool.handle);
    // The host lists its surfaces from bottom to top, so the last one is in front.
    EXPECT_EQ(desktop.pile().back(), surfaceOf(tool));
    EXPECT_EQ(GetParent(tool), frame.handle);
    DestroyWindow(frame);
    EXPECT_FALSE(IsWindow(tool));
}

TEST(Window, siblingsKeepTheirOrder) {
    TestWindow frame("frame", {0, 0, 400, 300});
    TestWindow a("a", {0, 0, 50, 50}, {WS_CHILD | WS_VISIBLE, 0, frame});
    TestWindow b("b", {0, 0, 50, 50}, {WS_CHILD | WS_VISIBLE, 0, frame});
    TestWindow c("c", {0, 0, 50, 50}, {WS_CHILD | WS_VISIBLE, 0, frame});
    // Joins the names from the top child to the bottom one.
    auto order = [&] {
        std::string names;
        for (HWND each = GetWindow(frame, GW_CHILD); each; each = GetWindow(each, GW_HWNDNEXT))
            names += GetWindowText(each);
        return names;
    };
    // Leaves only the order to be changed by SetWindowPos().
    constexpr UINT stay = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
    EXPECT_EQ(order(), "abc"); // in the order of creation, which is that of the Tab key
    SetWindowPos(c, HWND_TOP, 0, 0, 0, 0, stay);
    EXPECT_EQ(order(), "cab");
    // A window given as the second argument ends up directly above the moved one: "cab" without c
    // is "ab", and c after a gives "acb".
    SetWindowPos(c, a, 0, 0, 0, 0, stay);
    EXPECT_EQ(order(), "acb");
    SetWindowPos(a, HWND_BOTTOM, 0, 0, 0, 0, stay);
    EXPECT_EQ(order(), "cba");
    // The previous sibling is the one above. The bottom window has no next one.
    EXPECT_EQ(GetWindow(b, GW_HWNDPREV), c.handle);
    EXPECT_EQ(GetWindow(a, GW_HWNDNEXT), nullptr);
}

TEST(Window, placementsSurviveStates) {
    TestWindow frame("frame", {100, 100, 500, 400}, {WS_VISIBLE | WS_MAXIMIZEBOX});
    ShowWindow(frame, SW_SHOWMAXIMIZED);
    desktop.pump();
    RECT place;
    GetWindowRect(frame, &place);
    EXPECT_EQ(place, desktop.screens.workArea);
    WINDOWPLACEMENT stored;
    ASSERT_TRUE(GetWindowPlacement(frame, &stored));
    EXPECT_EQ(stored.showCmd, SW_SHOWMAXIMIZED);
    // The normal position is kept while the window is maximised, so that it can return there
    // later.
    EXPECT_EQ(stored.rcNormalPosition, (RECT{100, 100, 500, 400}));

    // A window that was maximised before it was minimised becomes maximised again, not normal,
    // with either command.
    for (const int command : {SW_RESTORE, SW_SHOWNOACTIVATE}) {
        ShowWindow(frame, SW_MINIMIZE);
        ShowWindow(frame, command);
        EXPECT_TRUE(IsZoomed(frame)) << command;
    }
    // Full screen covers the whole screen, not just the work area, and ends in the state before
    // it, here maximised.
    SetFullScreen(frame, true);
    desktop.pump();
    GetWindowRect(frame, &place);
    EXPECT_EQ(place, desktop.screens.screen);
    SetFullScreen(frame, false);
    EXPECT_TRUE(IsZoomed(frame));
    // Only now does the normal state return, with the rectangle from the start, although the
    // window was maximised, minimised and full screen in between.
    ShowWindow(frame, SW_RESTORE);
    desktop.pump();
    GetWindowRect(frame, &place);
    EXPECT_EQ(place, (RECT{100, 100, 500, 400}));

    // Created invisible, so that the test can see that SetWindowPlacement() also shows it.
    TestWindow second("second", {0, 0, 10, 10}, {0});
    stored.showCmd = SW_SHOWNORMAL;
    const RECT area = desktop.screens.workArea;
    // A stored rectangle is pushed back into the work area and keeps its size if that fits. One
    // that ends 150 beyond the right edge moves left by 150; one that is too wide gets the full
    // width.
    const struct {
        RECT stored, shown;
    } cases[]{
        {{10, 20, 210, 120}, {10, 20, 210, 120}},
        {{5000, 5000, 5200, 5100},
         {area.right - 200, area.bottom - 100, area.right, area.bottom}}, // the screen was removed
        // The screen was wider.
        {{area.right - 50, 20, area.right + 150, 120}, {area.right - 200, 20, area.right, 120}},
        {{10, 20, 5000, 120}, {area.left, 20, area.right, 120}},
    };
    for (const auto& each : cases) {
        stored.rcNormalPosition = each.stored;
        SetWindowPlacement(second, stored);
        GetWindowRect(second, &place);
        EXPECT_TRUE(IsWindowVisible(second));
        EXPECT_EQ(place, each.shown);
    }
}

TEST(Window, userCanMoveAndSizeIt) {
    TestWindow frame("frame", {100, 100, 400, 300},
                     {WS_VISIBLE | WS_THICKFRAME, 0, nullptr, [&](UINT message, WPARAM, LPARAM lParam) {
                          // The point is in screen coordinates. With the frame at (100, 100), the
                          // 4 leftmost pixels act as the sizing border and the 20 topmost ones as
                          // the caption; the border is tested first.
                          if (message == WM_NCHITTEST) {
                              if (GET_X_LPARAM(lParam) < 104) return std::optional<LRESULT>(HTLEFT);
                              if (GET_Y_LPARAM(lParam) < 120) return std::optional<LRESULT>(HTCAPTION);
                          }
                          if (message == WM_GETMINMAXINFO)
                              reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = {200, 100};
                          return std::optional<LRESULT>();
                      }});
    RECT place;
    // Grabs the left border and pulls it by 50, so left goes from 100 to 150 while the right edge
    // stays at 400. The new width of 250 is above the minimum of 200.
    desktop.drag(nullptr, {102, 200}, {152, 200});
    GetWindowRect(frame, &place);
    EXPECT_EQ(place, (RECT{150, 100, 400, 300}));

    // All events of a quick drag have arrived before the press is handled.
    const auto event = [&](PointerAction action, POINT point) {
        hostClient().pointer(surfaceOf(frame), {action, point, action == PointerAction::Move ? 0 : 1});
    };
    // At y = 110 the press hits the caption. The release is already waiting when the press is
    // handled, yet the window must still move by the whole distance of (30, 20).
    event(PointerAction::Move, {200, 110});
    event(PointerAction::Down, {200, 110});
    event(PointerAction::Move, {230, 130});
    event(PointerAction::Up, {230, 130});
    desktop.pump();
    GetWindowRect(frame, &place);
    EXPECT_EQ(place, (RECT{180, 120, 430, 320}));
}

// Four threads post at the same time: no message is lost, and those of each thread stay in order.
TEST(Window, postsOfManyThreads) {
    constexpr int threads = 4, each = 25000;
    // For each thread, the number that its next message must carry. Plain integers are enough,
    // since the handler runs in the testing thread only.
    int next[threads] = {}, disorder = 0, count = 0;
    TestWindow window("window", {0, 0, 10, 10}, {0, 0, nullptr, [&](UINT message, WPARAM wParam, LPARAM lParam) {
                                                     if (message != WM_APP) return std::optional<LRESULT>();
                                                     // After a lost message every later one of that
                                                     // thread is out of step too, so a single gap can
                                                     // give a large count.
                                                     disorder += next[wParam]++ != lParam;
                                                     ++count;
                                                     return std::optional<LRESULT>(0);
                                                 }});
    std::vector<std::thread> posters;
    // The posters get copies of the thread's number and of the handle, since the loop variable
    // changes while they run.
    for (int thread = 0; thread < threads; ++thread)
        posters.emplace_back([=, handle = window.handle] {
            for (int i = 0; i < each; ++i)
                PostMessage(handle, WM_APP, WPARAM(thread), i);
        });
    // The count is tested before GetMessage(), which could otherwise wait for a message after the
    // last one has been handled.
    for (MSG message; count < threads * each && GetMessage(&message);)
        DispatchMessage(message);
    // A thread that is still joinable when its object is destroyed ends the process.
    for (std::thread& poster : posters)
        poster.join();
    EXPECT_EQ(count, threads * each);
    EXPECT_EQ(disorder, 0);
}

// A call from another thread waits for its result, and is handled in modal loops, too.
TEST(Window, sentFromAnotherThread) {
    TestWindow window("window", {0, 0, 10, 10},
                      {0, 0, nullptr, [&](UINT message, WPARAM wParam, LPARAM) {
                           return message == WM_APP ? std::optional<LRESULT>(LRESULT(wParam) * 2) : std::nullopt;
                       }});
    LRESULT answer = 0;
    // Read by the testing thread while the sender writes it, hence atomic. The answer itself needs
    // no such care, as it is only read after join().
    std::atomic<bool> done = false;
    std::thread sender([&, handle = window.handle] {
        answer = SendMessage(handle, WM_APP, 21);
        done = true;
        // Wakes GetMessage(), which might otherwise go on sleeping after the flag was set.
        PostMessage(handle, WM_NULL);
    });
    // The sent message is handled while this thread waits in GetMessage(). Without this loop the
    // sender would never get its result.
    for (MSG message; !done && GetMessage(&message);)
        DispatchMessage(message);
    sender.join();
    EXPECT_EQ(answer, 42);
}

} // namespace
