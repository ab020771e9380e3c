/*
 * Checks when windows are painted and which pixels change, on a desktop in memory. A test marks or
 * moves windows, lets desktop.pump() handle the messages, and then compares the order of messages,
 * the number of paintings, the box of the painted area or single pixels. Counters are reset after
 * the setup, so that the first painting of a new window doesn't count. Rectangles are given as
 * left, top, right and bottom: {100, 100, 400, 300} is 300 wide and 200 high.
 */
#include <thread>

#include "platform/windows/painting.h"
#include "platform/windows/test_window.h"

namespace {

MemoryHost& desktop = memoryHost();
constexpr COLORREF red = RGB(200, 0, 0), green = RGB(0, 200, 0), blue = RGB(0, 0, 200);

// The colour on the screen at this moment, without triggering any painting.
COLORREF shown(HWND window, POINT point) {
    MapWindowPoints(window, GetTopLevel(window), &point, 1);
    // A pixel takes four bytes, with blue first, then green and red, so x = 10 begins at byte 40
    // of its row.
    const uint8_t* p = desktop.surface(window)->shown->row(point.y) + ptrdiff_t(point.x) * 4;
    return RGB(p[2], p[1], p[0]);
}

void fill(HWND window, const RECT& rect, COLORREF color) {
    HDC dc = GetDC(window);
    FillSolidRect(dc, rect, color);
    ReleaseDC(window, dc);
}

TEST(Painting, comesLastAndUntilItIsValid) {
    TestWindow window("window", {100, 100, 400, 300});
    std::string order;
    bool validates = false;
    window.answer = [&](UINT message, WPARAM, LPARAM) {
        if (message == WM_APP) order += 'a';
        if (message == WM_KEYDOWN) order += 'k';
        if (message == WM_TIMER) order += 't';
        if (message != WM_PAINT) return std::optional<LRESULT>();
        order += 'p';
        if (validates) ValidateRect(window);
        // The first WM_PAINT leaves the area invalid and the second validates it, so exactly two
        // must come.
        validates = true;
        return std::optional<LRESULT>(0);
    };
    SetTimer(window, 1, 10);
    desktop.pass(20);
    InvalidateRect(window);
    hostClient().key(surfaceOf(window), {VK_F2, 60, true});
    PostMessage(window, WM_APP);
    desktop.pump();
    // The timer of 10 ms is due after the 20 ms that have passed, and the key was pressed before
    // the message was posted. Still the posted message comes first, then the key, both paintings,
    // and the timer last.
    EXPECT_EQ(order, "akppt");
    KillTimer(window, 1);
}

TEST(Painting, onlyWhatIsInvalid) {
    TestWindow window("window", {100, 100, 400, 300});
    window.paints = 0;
    RECT a{10, 10, 20, 20}, b{30, 40, 50, 60}, inA{12, 12, 15, 15};
    InvalidateRect(window, &a);
    InvalidateRect(window, &b);
    window.ground = red;
    desktop.pump();
    EXPECT_EQ(window.paints, 1);
    // This is the box around both areas. The point (25, 25) below lies in the box but in neither
    // area, so it shows that drawing is clipped to the region itself.
    EXPECT_EQ(window.painted, (RECT{10, 10, 50, 60}));
    EXPECT_EQ(desktop.pixel(window, {45, 55}), red);
    EXPECT_NE(desktop.pixel(window, {25, 25}), red) << "between the two";
    InvalidateRect(window, &a);
    // Cuts a hole into the invalid area: (11, 11) is painted blue, while (13, 13) keeps the red of
    // the previous painting.
    ValidateRect(window, &inA);
    window.ground = blue;
    desktop.pump();
    EXPECT_EQ(desktop.pixel(window, {11, 11}), blue);
    EXPECT_EQ(desktop.pixel(window, {13, 13}), red);
}

// A window keeps its pixels, which can be drawn over and read at any time.
TEST(Painting, drawingAtAnyTime) {
    TestWindow window("window", {100, 100, 400, 300});
    fill(window, {0, 0, 50, 50}, green);
    EXPECT_EQ(shown(window, {10, 10}), green) << "at once";
    HDC dc = GetDC(window);
    EXPECT_EQ(GetPixel(dc, 10, 10), green);
    // DrawFocusRect inverts pixels, so drawing the same rectangle a second time restores them.
    for (int i = 0; i < 2; ++i)
        DrawFocusRect(dc, {5, 5, 200, 100});
    ReleaseDC(window, dc);
    EXPECT_EQ(desktop.pixel(window, {5, 5}), green);
    EXPECT_EQ(desktop.pixel(window, {199, 99}), window.ground);

    std::thread other([&, handle = window.handle] { fill(handle, {60, 0, 80, 20}, red); });
    other.join();
    EXPECT_EQ(desktop.pixel(window, {70, 10}), red);

    ShowWindow(window, SW_HIDE);
    fill(window, {0, 0, 50, 50}, blue); // nothing of the window is visible
    ShowWindow(window, SW_SHOW);
    EXPECT_EQ(desktop.pixel(window, {10, 10}), window.ground);
}

// Another thread draws while the window is moved, resized and destroyed.
TEST(Painting, otherThreadsDuringChanges) {
    TestWindow frame("frame", {100, 100, 400, 300});
    std::atomic<bool> over = false;
    std::atomic<int> drawn = 0;
    {
        TestWindow child("child", {10, 10, 60, 60}, {WS_CHILD | WS_VISIBLE, 0, frame});
        std::thread other([&, handle = child.handle] {
            while (!over) {
                HDC dc = GetDC(handle);
                // The context may be null once the child is destroyed, and only successful drawing
                // counts. The rectangle is far larger than the child, so missing clipping would
                // show in the frame.
                drawn += dc && FillSolidRect(dc, {0, 0, 400, 400}, green);
                ReleaseDC(handle, dc);
            }
        });
        // Goes on after 100 turns until the other thread has drawn at least once; otherwise the
        // test could pass without any overlap. The remainder keeps the sizes bounded: the frame is
        // at most 300 + 99 * 9 = 1191 wide.
        for (int turn = 0; turn < 100 || drawn == 0; ++turn) {
            const int i = turn % 100;
            MoveWindow(frame, 100, 100, 300 + i * 9, 200 + i * 6, true);
            MoveWindow(child, i, 10, 50 + i, 50, true);
            ShowWindow(child, i % 2 ? SW_HIDE : SW_SHOW);
            desktop.pump();
        }
        // Destroyed while the other thread may still be drawing; only then is that thread told to
        // stop.
        DestroyWindow(child);
        over = true;
        other.join();
    }
    desktop.pump();
    // The child's top never goes above y = 10, so this point belongs to the frame in every turn.
    EXPECT_EQ(desktop.pixel(frame, {5, 5}), frame.ground) << "nothing outside of the child";
}

TEST(Painting, parentsAndChildren) {
    for (bool clips : {false, true}) {
        TestWindow frame("frame", {100, 100, 400, 300}, {WS_VISIBLE | (clips ? WS_CLIPCHILDREN : WS_OVERLAPPED)});
        TestWindow child("child", {10, 10, 60, 60}, {WS_CHILD | WS_VISIBLE, 0, frame});
        frame.ground = red;
        child.ground = green;
        InvalidateRect(child);
        desktop.pump();
        child.paints = 0;
        InvalidateRect(frame);
        desktop.pump();
        EXPECT_EQ(desktop.pixel(child, {5, 5}), green);
        // Without WS_CLIPCHILDREN, invalidating the frame also invalidates the child, since the
        // frame paints over it.
        EXPECT_EQ(child.paints, clips ? 0 : 1);
        fill(frame, {0, 0, 300, 200}, blue);
        EXPECT_EQ(desktop.pixel(child, {5, 5}), clips ? green : blue);
        // Goes beyond the child on all four sides.
        fill(child, {-100, -100, 300, 300}, green);
        EXPECT_EQ(desktop.pixel(frame, {5, 5}), blue) << "a child never leaves its area";
    }
}

// The pixels of a moved window are reused; only uncovered and new areas are painted.
TEST(Painting, movingAndSizing) {
    TestWindow frame("frame", {100, 100, 500, 400}, {WS_VISIBLE | WS_CLIPCHILDREN});
    TestWindow child("child", {10, 10, 60, 60}, {WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 0, frame});
    // Marks the child's pixels, so that the checks at (25, 25) can tell whether they moved along.
    fill(child, {0, 0, 50, 50}, green);
    struct Case {
        const char* what;
        RECT place, childPainted, framePainted;
    };
    // Each case starts where the previous one ended. Childpainted is in the child's coordinates,
    // framePainted in those of the frame. From {20, 10, 90, 60} to {10, 10, 40, 60}, for example,
    // the frame gets back x = 40 to 90, and the child needs nothing. In the last case the child's
    // first 10 columns had been outside of the frame, so their pixels were lost and must be
    // painted.
    const Case cases[] = {
        {"a little aside", {20, 10, 70, 60}, {}, {10, 10, 20, 60}},
        {"wider", {20, 10, 90, 60}, {50, 0, 70, 50}, {}},
        {"smaller and back", {10, 10, 40, 60}, {}, {40, 10, 90, 60}},
        {"partly outside", {-10, 10, 20, 60}, {}, {20, 10, 40, 60}},
        {"inside again", {10, 10, 40, 60}, {0, 0, 10, 50}, {0, 10, 10, 60}},
    };
    for (const Case& each : cases) {
        desktop.pump();
        child.painted = frame.painted = {};
        MoveWindow(child, each.place.left, each.place.top, each.place.width(), each.place.height(), true);
        desktop.pump();
        EXPECT_EQ(child.painted, each.childPainted) << each.what;
        EXPECT_EQ(frame.painted, each.framePainted) << each.what;
        EXPECT_EQ(desktop.pixel(child, {25, 25}), green) << each.what;
    }
    desktop.pump();
    child.paints = frame.paints = 0;
    // The frame is 400 x 300 already, so this is a move without a change of size.
    MoveWindow(frame, 0, 0, 400, 300, true);
    desktop.pump();
    EXPECT_EQ(child.paints + frame.paints, 0) << "a top-level has its own picture";
    MoveWindow(frame, 0, 0, 420, 900, true);
    desktop.pump();
    EXPECT_EQ(frame.painted, (RECT{0, 0, 420, 900}));
    EXPECT_EQ(desktop.pixel(frame, {410, 880}), frame.ground);

    TestWindow whole("whole", {0, 0, 100, 100}, {WS_VISIBLE, 0, nullptr, {}, CS_HREDRAW});
    MoveWindow(whole, 0, 0, 110, 100, true);
    desktop.pump();
    // With CS_HREDRAW, a new width invalidates everything, not only the new strip from x = 100 to
    // 110.
    EXPECT_EQ(whole.painted, (RECT{0, 0, 110, 100}));
}

TEST(Painting, scrolling) {
    TestWindow window("window", {100, 100, 300, 300});
    TestWindow child("child", {50, 100, 70, 120}, {WS_CHILD | WS_VISIBLE, 0, window});
    fill(window, {10, 50, 20, 60}, red);
    RECT bared, dirty{100, 100, 110, 110};
    HRGN region = CreateRectRgn(0, 0, 0, 0);
    InvalidateRect(window, &dirty);
    EXPECT_EQ(ScrollWindowEx(window, 0, -30, nullptr, nullptr, region, &bared, true), SIMPLEREGION);
    // The client area is 200 x 200, so scrolling up by 30 bares its last 30 rows.
    EXPECT_EQ(bared, (RECT{0, 170, 200, 200}));
    EXPECT_TRUE(PtInRegion(region, 5, 175));
    EXPECT_FALSE(PtInRegion(region, 5, 165));
    HRGN update = CreateRectRgn(0, 0, 0, 0);
    GetUpdateRgn(window, update);
    // The invalid area {100, 100, 110, 110} is now at {100, 70, 110, 80}.
    EXPECT_TRUE(PtInRegion(update, 105, 75)) << "what was invalid has moved along";
    EXPECT_FALSE(PtInRegion(update, 105, 105));
    DeleteObject(region);
    DeleteObject(update);
    RECT place;
    GetWindowRect(child, &place);
    // In screen coordinates: 100 for the window plus 100 for the child, less the 30 scrolled.
    EXPECT_EQ(place.top, 170);
    EXPECT_EQ(desktop.pixel(window, {15, 25}), red);

    fill(window, {10, 10, 20, 20}, blue);
    RECT part{0, 0, 40, 40}; // only this part scrolls, and the rest isn't changed
    // The blue square would move to x = 35 to 45 but is cut off at 40. So (38, 15) is blue, (42,
    // 15) is untouched, and (15, 15) has been bared and painted with the ground.
    ScrollWindowEx(window, 25, 0, &part, &part, nullptr, nullptr, false);
    EXPECT_EQ(desktop.pixel(window, {38, 15}), blue);
    EXPECT_EQ(desktop.pixel(window, {42, 15}), window.ground);
    EXPECT_EQ(desktop.pixel(window, {15, 15}), window.ground);
}

TEST(Painting, shapes) {
    TestWindow frame("frame", {100, 100, 400, 300});
    TestWindow child("child", {10, 10, 60, 60}, {WS_CHILD | WS_VISIBLE, 0, frame});
    child.ground = green;
    InvalidateRect(child);
    // The system owns the region after a successful call, so the test doesn't delete it.
    SetWindowRgn(child, CreateRectRgn(0, 0, 20, 50));
    EXPECT_EQ(desktop.pixel(child, {10, 10}), green);
    EXPECT_EQ(desktop.pixel(child, {30, 10}), frame.ground);
    EXPECT_EQ(WindowFromPoint({115, 115}), child.handle);
    // The child begins at x = 110 on the screen, so 145 is its column 35, outside of the 20
    // columns of its shape; the point falls through to the frame.
    EXPECT_EQ(WindowFromPoint({145, 115}), frame.handle);
    SetWindowRgn(frame, CreateRectRgn(0, 0, 100, 100));
    EXPECT_EQ(desktop.surface(frame)->shape, std::vector<RECT>({{0, 0, 100, 100}}));
    SetWindowRgn(child, nullptr);
    EXPECT_EQ(desktop.pixel(child, {30, 10}), green);
}

TEST(Painting, putOffWhileRedrawingIsOff) {
    TestWindow window("window", {100, 100, 400, 300});
    window.paints = 0;
    SendMessage(window, WM_SETREDRAW, false);
    InvalidateRect(window);
    desktop.pump();
    EXPECT_EQ(window.paints, 0);
    SendMessage(window, WM_SETREDRAW, true);
    InvalidateRect(window);
    desktop.pump();
    EXPECT_EQ(window.paints, 1);
}

TEST(Painting, whatChangedWhileMinimisedIsPaintedAfterwards) {
    TestWindow window("window", {100, 100, 400, 300});
    // Both ways back must resume painting: the program restores the window, or the desktop reports
    // its new state.
    const std::function<void()> returns[] = {
        [&] { ShowWindow(window, SW_RESTORE); },
        [&] { hostClient().stateChanged(surfaceOf(window), SurfaceState::Normal); },
    };
    for (const auto& comeBack : returns) {
        ShowWindow(window, SW_MINIMIZE);
        window.paints = 0;
        InvalidateRect(window);
        desktop.pump();
        EXPECT_EQ(window.paints, 0);
        // The window is still invalid here, but as it can't be painted, it must not keep the queue
        // awake.
        EXPECT_NE(Painting::instance().timeUntilNext(), 0) << "the program would never sleep";
        comeBack();
        desktop.pump();
        EXPECT_EQ(window.paints, 1);
    }
}

// The scroll bar of a window: range, thumb, and the messages for dragging and paging.
TEST(ScrollBars, ofWindows) {
    std::vector<std::pair<int, int>> told;
    TestWindow window("window", {100, 100, 300, 300}, {WS_VISIBLE});
    window.answer = [&](UINT message, WPARAM wParam, LPARAM) {
        if (message != WM_VSCROLL) return std::optional<LRESULT>();
        SCROLLINFO info{SIF_ALL};
        GetScrollInfo(window, SB_VERT, &info);
        int code = LOWORD(wParam);
        // The position is read from the scroll info because the message itself has room for only
        // 16 bits of it.
        int position = code == SB_THUMBTRACK || code == SB_THUMBPOSITION ? info.nTrackPos
                       : code == SB_PAGEDOWN                             ? info.nPos + info.nPage
                       : code == SB_PAGEUP                               ? info.nPos - info.nPage
                                                                         : info.nPos;
        told.emplace_back(code, position);
        SetScrollPos(window, SB_VERT, position, true);
        return std::optional<LRESULT>(0);
    };
    // The last position is the one where the page ends with the range: 99999 - 10000 + 1 = 90000,
    // so 95000 is cut down to that.
    EXPECT_EQ(SetScrollInfo(window, SB_VERT, {SIF_ALL, 0, 99999, 10000, 95000}, true), 90000) << "kept in its range";
    RECT client;
    GetClientRect(window, &client);
    EXPECT_EQ(client.right, 200 - 14);
    SetScrollPos(window, SB_VERT, 0, true);
    // The bar covers x = 186 to 199 of the window, and 193 is about its middle.
    EXPECT_EQ(desktop.pixel(window, {193, 15}), RGB(90, 90, 90));
    EXPECT_EQ(desktop.pixel(window, {188, 15}), RGB(28, 28, 28));

    // Screen coordinates: the window begins at (100, 100), so the drag starts at (193, 10) inside
    // of it, on the thumb at position 0.
    desktop.drag(nullptr, {293, 110}, {293, 400}); // beyond the end
    ASSERT_GE(told.size(), 3u);
    EXPECT_EQ(told.front().first, SB_THUMBTRACK);
    EXPECT_EQ(told[told.size() - 2], std::make_pair(int(SB_THUMBPOSITION), 90000)) << "wider than 16 bits";
    EXPECT_EQ(told.back().first, SB_ENDSCROLL);

    told.clear();
    SetScrollPos(window, SB_VERT, 0, true);
    desktop.click(nullptr, {293, 250});
    // The click is below the thumb, so it pages: 0 + 10000. The handler has set that position by
    // the time SB_ENDSCROLL arrives, which therefore reports it again.
    EXPECT_EQ(told, (std::vector<std::pair<int, int>>{{SB_PAGEDOWN, 10000}, {SB_ENDSCROLL, 10000}}));

    // Everything is visible, so there is no scroll bar.
    SetScrollInfo(window, SB_VERT, {SIF_RANGE | SIF_PAGE, 0, 9, 10}, true);
    GetClientRect(window, &client);
    // The range 0 to 9 has 10 units and the page shows 10, so the client area gets back the 14
    // columns of the bar.
    EXPECT_EQ(client.right, 200);
}

} // namespace
