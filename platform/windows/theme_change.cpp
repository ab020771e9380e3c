// The current theme, and what happens when a skin changes it.
#include <array>

#include "platform/graphics/objects.h"
#include "platform/windows/theme.h"
#include "platform/windows/window_tree.h"

namespace {
Theme& current() {
    static Theme theme = darkTheme();
    return theme;
}

// Window classes keep the handles of these brushes, so a new theme replaces the colour behind each handle.
struct ThemeBrush {
    std::shared_ptr<Brush> brush;
    HBRUSH handle = nullptr;
};

std::array<ThemeBrush, size_t(Color::Count)>& themeBrushes() {
    static auto all = [] {
        std::array<ThemeBrush, size_t(Color::Count)> result;
        for (size_t i = 0; i < result.size(); ++i) {
            result[i].brush = std::make_shared<Brush>();
            result[i].brush->color = current().colors[i];
            result[i].handle = brushes().add(result[i].brush);
        }
        return result;
    }();
    return all;
}
} // namespace

const Theme& theme() { return current(); }
COLORREF themeColor(Color color) { return current()[color]; }
HBRUSH themeBrush(Color color) { return themeBrushes()[size_t(color)].handle; }

void setTheme(const Theme& theme) {
    current() = theme;
    for (size_t i = 0; i < theme.colors.size(); ++i)
        themeBrushes()[i].brush->color = theme.colors[i];
    std::vector<HWND> windows;
    for (const WindowPointer& top : WindowTree::instance().topLevels)
        WindowTree::forEachBelow(*top, [&](Window& window) { windows.push_back(window.handle); });
    for (HWND window : windows) {
        SendMessage(window, WM_SYSCOLORCHANGE);
        if (IsWindowVisible(window)) SendMessage(window, WM_NCPAINT);
        InvalidateRect(window);
    }
}
