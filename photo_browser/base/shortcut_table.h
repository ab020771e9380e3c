// Keyboard shortcuts of a window.
#pragma once

#include <functional>
#include <vector>

#include "platform/windows/messages.h"

enum ShortcutModifier : int { NoModifier = 0, ShiftKey = 1, ControlKey = 2, AltKey = 4 };

struct Shortcut {
    UINT command = 0;
    int key = 0; // virtual key code, VK_...
    int modifiers = NoModifier;
    std::function<bool()> enabled = {}; // if empty, the shortcut is always enabled
};

std::vector<Shortcut> MenuShortcuts(UINT menu); // the accelerators that the menu resource defines for its commands
std::vector<Shortcut> operator+(std::vector<Shortcut> first, const std::vector<Shortcut>& second);

// Whether this is a message that repeats the press of a key while it is held.
inline bool IsRepeat(const MSG& message) {
    constexpr LPARAM wasDown = 1 << 30;
    return (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) && message.lParam & wasDown;
}

enum class HeldKey { ActsOnce, Repeats };

class CShortcutTable { // if several entries have the same key, the first one is used
public:
    explicit CShortcutTable(std::vector<Shortcut> entries)
        : entries(std::move(entries)) {}

    // If the message is a shortcut, sends its command to the window and returns true. Of a held key that acts once, the
    // repeats do nothing, also if the press was for another window, such as Enter behind a new name.
    bool Translate(HWND window, const MSG& message, HeldKey held = HeldKey::ActsOnce) const;
    // Returns whether the message is a shortcut, also if its command isn't enabled now.
    bool Has(const MSG& message) const { return find(message); }

private:
    const Shortcut* find(const MSG& message) const;

    std::vector<Shortcut> entries;
};
