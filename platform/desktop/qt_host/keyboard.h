// From the desktop's keys to the window layer's.
#pragma once

#include <QKeyEvent>

#include <map>
#include <optional>
#include <vector>

#include "platform/windows/host.h"

class Keyboard {
public:
    // Nothing for keys that the window layer shall not see.
    std::optional<HostKey> translate(const QKeyEvent& event);
    bool changesLayout(const QKeyEvent& event); // it was written with another one than the key before
    // Keys whose release will never be told, because the focus has left.
    std::vector<HostKey> releaseAll();
    bool isDown(int virtualKey) const; // now

private:
    std::map<int, HostKey> held;     // by key code; a release may have another symbol than its press
    std::map<int, int> seenKeyCodes; // the key code that last gave a virtual key: layouts differ
    std::optional<uint32_t> layout;  // among those of the keyboard
};

unsigned mouseKeys(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers); // MK_ flags
