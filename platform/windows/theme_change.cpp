// The theme that is in force, and what happens when a skin brings another one.
#include <array>

#include "platform/graphics/objects.h"
#include "platform/windows/theme.h"
#include "platform/windows/window_tree.h"

namespace {
Theme& current() {
    static Theme theme = darkTheme();
    return theme;
}

// Window classes hold on to these handles, so a new theme changes the colour of the brush behind each.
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
