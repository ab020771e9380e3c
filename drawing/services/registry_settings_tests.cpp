/*
 * Saves settings, loads them again and compares the results. The tests share one store and keep
 * apart by their names; where a default is expected, nothing may be stored under that name before.
 * The window test uses two windows, so the second can get its position from the store alone.
 */
#include "drawing/services/registry_settings.h"

#include <gtest/gtest.h>

#include "drawing/services/palette.h"
#include "platform/base/settings_store.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/window.h"

namespace {
TEST(RegistrySettings, KeepTheirTypes) {
    SaveRegInt("Tests\\Deep", "number", -7);
    EXPECT_EQ(LoadRegInt("Tests\\Deep", "number", 1, 0, 0), -7);
    // -7 lies below the range, and the default 50 in the next check lies above it.
    EXPECT_EQ(LoadRegInt("Tests\\Deep", "number", 1, 0, 10), 0);
    EXPECT_EQ(LoadRegInt("Tests\\Deep", "missing", 50, 0, 10), 10);
    EXPECT_EQ(LoadRegInt("Tests\\Deep", "number", 3, 0, 0, true), 3); // a setting for all users

    SaveRegFloat("Tests", "real", 1.5);
    EXPECT_EQ(LoadRegString("Tests", "real", ""), "        1.500000");
    EXPECT_EQ(LoadRegFloat("Tests", "real", 0, 0, 0), 1.5);
    EXPECT_EQ(LoadRegFloat("Tests", "real", 0, 0, 1), 1);
    SaveRegString("Tests", "real", "none");
    // Stored text that isn't a number gives the lower limit here, not the default 7.
    EXPECT_EQ(LoadRegFloat("Tests", "real", 7, 0.5, 1), 0.5);
}

TEST(RegistrySettings, KeepColorsWithoutTheirPalette) {
    SaveRegColor("Tests", "ink", CColor(ColorModel::cmyk, CColor::CMYK(10, 20, 30, 40), "Ink"));
    EXPECT_EQ(LoadRegColor("Tests", "ink", CColor()), CColor(ColorModel::cmyk, CColor::CMYK(10, 20, 30, 40)));
    EXPECT_EQ(LoadRegColor("Tests", "nothing", CColor(5)).GetRGB(), 5u);

    CKWPalette palette;
    const CColor green(RGB(0, 200, 0));
    palette.AddColor(&green);
    CColor entry;
    entry.SetPalette(&palette, 0);
    SaveRegColor("Tests", "entry", entry);
    // With 1 as the default, a result of 0 proves that the value was stored.
    EXPECT_EQ(LoadRegInt("Tests\\entry", "reserved", 1, 0, 0), 0);
    EXPECT_EQ(LoadRegColor("Tests", "entry", CColor()).GetRGB(), green.GetRGB());
}

TEST(RegistrySettings, PlaceWindows) {
    memoryHost();
    RegisterClass({.lpfnWndProc = DefWindowProc, .lpszClassName = "RegistrySettings"});
    auto open = [] {
        return CreateWindowEx(0, "RegistrySettings", "", WS_OVERLAPPEDWINDOW, 10, 10, 300, 200, nullptr, 0, nullptr);
    };
    auto placementOf = [](HWND window) {
        WINDOWPLACEMENT placement;
        GetWindowPlacement(window, &placement);
        return placement;
    };
    const HWND first = open();
    LoadRegWnd("Tests", "window", first);
    const int width = GetSystemMetrics(SM_CXSCREEN);
    EXPECT_EQ(placementOf(first).showCmd, SW_SHOWMAXIMIZED);
    EXPECT_EQ(placementOf(first).rcNormalPosition.left, width / 10);
    // LoadRegWnd() left the window maximised. It is restored first so that SaveRegWnd() stores the
    // normal state and the new outline.
    ShowWindow(first, SW_RESTORE);
    MoveWindow(first, 50, 60, 400, 300, true);
    SaveRegWnd("Tests", "window", first);

    const HWND second = open();
    LoadRegWnd("Tests", "window", second);
    // The right edge is 50 + 400 and the lower edge 60 + 300.
    EXPECT_EQ(GetWindowRect(second), (RECT{50, 60, 450, 360}));
    // Changes just the state below the window's key. As the window has no parent, it must come
    // back maximised.
    SaveRegInt("Tests\\window", "Show state", SW_SHOWMINIMIZED);
    LoadRegWnd("Tests", "window", second);
    EXPECT_EQ(placementOf(second).showCmd, SW_SHOWMAXIMIZED);
    DestroyWindow(first);
    DestroyWindow(second);
}
} // namespace
