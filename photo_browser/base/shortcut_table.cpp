#include "photo_browser/base/shortcut_table.h"

#include "platform/windows/window.h"

bool CShortcutTable::Translate(HWND window, const MSG& message) const {
    if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) return false;
    const int modifiers = (GetKeyState(VK_SHIFT) < 0 ? ShiftKey : 0) | (GetKeyState(VK_CONTROL) < 0 ? ControlKey : 0) |
                          (GetKeyState(VK_MENU) < 0 ? AltKey : 0);
    for (const Shortcut& entry : entries) {
        if (entry.key != int(message.wParam) || entry.modifiers != modifiers) continue;
        if (entry.enabled && !entry.enabled()) return false;
        SendMessage(window, WM_COMMAND, entry.command);
        return true;
    }
    return false;
}
