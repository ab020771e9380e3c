#include <gtest/gtest.h>

#include "platform/desktop/memory_host.h"
#include "platform/graphics/gdi.h"

TEST(Window, paintsItsClientArea) {
    MemoryHost& desktop = memoryHost();
    WNDCLASS c;
    c.lpszClassName = "Plain";
    c.lpfnWndProc = [](HWND w, UINT m, WPARAM a, LPARAM b) -> LRESULT {
        if (m == WM_PAINT) {
            PAINTSTRUCT p;
            HDC dc = BeginPaint(w, &p);
            FillSolidRect(dc, {0, 0, 50, 50}, RGB(255, 0, 0));
            EndPaint(w, p);
            return 0;
        }
        return DefWindowProc(w, m, a, b);
    };
    c.hbrBackground = CreateSolidBrush(RGB(0, 128, 0));
    ASSERT_TRUE(RegisterClass(c));
    HWND w = CreateWindowEx(0, "plain", "Title", WS_VISIBLE | WS_VSCROLL, 100, 100, 300, 200, nullptr, 0, nullptr);
    ASSERT_TRUE(w);
    desktop.pump();
    EXPECT_EQ(desktop.pixel(w, {10, 10}), RGB(255, 0, 0));
    EXPECT_EQ(desktop.pixel(w, {100, 10}), RGB(0, 128, 0));
    SetScrollInfo(w, SB_VERT, {SIF_ALL, 0, 100, 20, 30}, true);
    desktop.click(w, {5, 5});
    desktop.type("aé");
    DestroyWindow(w);
}
