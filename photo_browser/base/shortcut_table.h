// Keyboard shortcuts of a window, by key and modifiers.
#pragma once

#include <functional>
#include <vector>

#include "platform/windows/messages.h"

enum ShortcutModifier : int { NoModifier = 0, ShiftKey = 1, ControlKey = 2, AltKey = 4 };

struct Shortcut {
    UINT command = 0;
    int key = 0; // VK_
    int modifiers = NoModifier;
    std::function<bool()> enabled = {}; // empty: always
};

std::vector<Shortcut> MenuShortcuts(UINT menu); // the keys that stand behind its commands
std::vector<Shortcut> operator+(std::vector<Shortcut> first, const std::vector<Shortcut>& second);

class CShortcutTable { // the first entry for a key counts
public:
    explicit CShortcutTable(std::vector<Shortcut> entries)
        : entries(std::move(entries)) {}

    // Sends the command to the window when the message is a shortcut. True: used up.
    bool Translate(HWND window, const MSG& message) const;

private:
    std::vector<Shortcut> entries;
};
