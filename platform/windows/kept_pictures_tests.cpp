// Windows reuse their pixels when they move, scroll and change. The result must always be the same as after a complete
// repaint.
#include "platform/base/random.h"
#include "platform/windows/test_window.h"

namespace {

MemoryHost& desktop = memoryHost();

// Paints a pattern that makes every wrong shift visible.
class Pane : public TestWindow {
public:
    // The tint is the red part of all colours in this pane, so pixels that end up in the wrong
    // pane are noticed too.
    Pane(const char* name, RECT place, HWND parent, int tint, DWORD clips)
        : TestWindow(name, place, {WS_CHILD | WS_VISIBLE | clips, 0, parent}) {
        answer = [=, this](UINT message, WPARAM, LPARAM) {
            if (message != WM_PAINT) return std::optional<LRESULT>();
            PAINTSTRUCT paint;
            HDC dc = BeginPaint(*this, &paint);
            // Covers what lies outside the pattern of 20 by 20 squares, for instance the rows
            // above it after scrolling down.
            FillSolidRect(dc, paint.rcPaint, RGB(tint, 0, 0));
            for (int y = 0; y < 20; ++y)
                for (int x = 0; x < 20; ++x) {
                    // After scrolling by two rows, the row with y = 0 begins at 32. Green and blue
                    // depend on x and y, at most 19 * 12 = 228, so each square has its own colour.
                    int top = (y + scrolled) * 16;
                    FillSolidRect(dc, {x * 16, top, x * 16 + 16, top + 16}, RGB(tint, x * 12, y * 12));
                }
            EndPaint(*this, paint);
            return std::optional<LRESULT>(0);
        };
    }
    void scroll(int rows) {
        // Changed before the call, so that a repaint of the uncovered strip already fits the
        // pixels that were shifted.
        scrolled += rows;
        ScrollWindowEx(*this, 0, rows * 16, nullptr, nullptr, nullptr, nullptr, false);
    }

private:
    int scrolled = 0;
};

// Compares the picture made from reused pixels with the one after everything was painted again.
// The bytes are copied, so the repaint can't alter the first picture.
bool looksPaintedAnew(HWND frame) {
    auto bytes = [&] {
        Pixels pixels = desktop.picture(frame);
        return std::string(pixels->bits, pixels->bits + pixels->byteCount());
    };
    std::string kept = bytes();
    RedrawWindow(frame, nullptr, true, false);
    return kept == bytes();
}

TEST(KeptPictures, randomChanges) {
    for (DWORD clips : {DWORD(WS_CLIPCHILDREN), DWORD(0)}) {
        TestWindow frame("frame", {100, 100, 400, 400}, {WS_VISIBLE | clips});
        // The panes themselves always clip. Only the frame is tested both with and without
        // WS_CLIPCHILDREN.
        constexpr DWORD own = WS_CLIPSIBLINGS | WS_CLIPCHILDREN;
        Pane a("a", {0, 0, 120, 120}, frame, 60, own), b("b", {50, 50, 200, 200}, frame, 120, own),
            c("c", {10, 10, 60, 60}, b, 180, own), d("d", {100, 20, 220, 90}, frame, 240, own);
        Pane* panes[] = {&a, &b, &c, &d};
        RedrawWindow(frame, nullptr, true, false); // when they were painted first, they had no pattern yet
        Random random;
        // Gives 0 to limit - 1. The moves below thus place a pane from -50 to 199 and make it 20
        // to 219 pixels wide, so it is often cut off at the edge of its parent.
        auto number = [&](int limit) { return random.next() % limit; };
        for (int step = 0; step < 300; ++step) {
            Pane& pane = *panes[number(4)];
            int action = number(7);
            constexpr UINT stay = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
            if (action < 3)
                MoveWindow(pane, number(250) - 50, number(250) - 50, 20 + number(200), 20 + number(200), true);
            if (action == 3) SetWindowPos(pane, number(2) ? HWND_TOP : HWND_BOTTOM, 0, 0, 0, 0, stay);
            // Shows the pane in three of four cases, so that hidden ones don't pile up and leave
            // little to compare.
            if (action == 4) ShowWindow(pane, number(4) ? SW_SHOWNA : SW_HIDE);
            // A null region removes the previous one, which uncovers pixels without any move.
            if (action == 5) SetWindowRgn(pane, number(2) ? CreateRectRgn(5, 5, 20 + number(100), 90) : nullptr);
            if (action == 6) pane.scroll(number(2) ? 1 : -1);
            if (number(3)) continue; // sometimes makes several changes before the next paint
            ASSERT_TRUE(looksPaintedAnew(frame)) << "step " << step << ", action " << action << ", clips " << clips;
        }
    }
}

// Controls without WS_CLIPSIBLINGS may overlap temporarily while a dialog is laid out again.
TEST(KeptPictures, controlsChangePlaces) {
    TestWindow frame("frame", {100, 100, 400, 400});
    Pane a("a", {}, frame, 60, 0), b("b", {}, frame, 120, 0), c("c", {}, frame, 180, 0), d("d", {}, frame, 240, 0);
    std::vector<HWND> panes = {a, b, c, d};
    Random random;
    for (int step = 0; step < 100; ++step) {
        // Both numbers may be equal. Then the order stays and only the size changes.
        std::swap(panes[size_t(random.next() % 4)], panes[size_t(random.next() % 4)]);
        int size = 40 + random.next() % 60;
        // All four places change in one batch, so the new place of one pane can lie on the old
        // pixels of another that are still needed.
        HDWP moves = BeginDeferWindowPos(4);
        for (int i = 0; i < 4; ++i)
            DeferWindowPos(moves, panes[size_t(i)], nullptr, i % 2 * size, i / 2 * size, size, size,
                           SWP_NOZORDER | SWP_NOACTIVATE);
        EndDeferWindowPos(moves);
        ASSERT_TRUE(looksPaintedAnew(frame)) << "step " << step;
    }
}

} // namespace
