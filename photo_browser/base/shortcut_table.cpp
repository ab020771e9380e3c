/*
 * Finds the shortcut that belongs to a pressed key and sends its command to a window. Tables can
 * be joined from the accelerators of menus and from other lists with operator+. Where two entries
 * have the same keys, the first one counts, even if it is disabled.
 */
#include "photo_browser/base/shortcut_table.h"

#include <algorithm>

#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

std::vector<Shortcut> MenuShortcuts(UINT menu) {
    const Owned<HACCEL> keys(LoadAccelerators(GetResourceModule(), menu));
    std::vector<Shortcut> all;
    for (const ACCEL& key : CopyAcceleratorTable(keys))
        all.push_back({key.cmd, key.key,
                       (key.fVirt & ACCEL::Shift ? ShiftKey : 0) | (key.fVirt & ACCEL::Control ? ControlKey : 0) |
                           (key.fVirt & ACCEL::Alt ? AltKey : 0)});
    return all;
}

std::vector<Shortcut> operator+(std::vector<Shortcut> first, const std::vector<Shortcut>& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

const Shortcut* CShortcutTable::find(const MSG& message) const {
    if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) return nullptr;
    // The modifiers must match exactly: Ctrl+Shift+S doesn't trigger an entry for Ctrl+S.
    const int modifiers = (GetKeyState(VK_SHIFT) < 0 ? ShiftKey : 0) | (GetKeyState(VK_CONTROL) < 0 ? ControlKey : 0) |
                          (GetKeyState(VK_MENU) < 0 ? AltKey : 0);
    const auto entry = std::find_if(entries.begin(), entries.end(), [&](const Shortcut& each) {
        return each.key == int(message.wParam) && each.modifiers == modifiers;
    });
    return entry != entries.end() ? &*entry : nullptr;
}

bool CShortcutTable::Translate(HWND window, const MSG& message, HeldKey held) const {
    const Shortcut* const entry = find(message);
    // A disabled shortcut counts as not handled, so the caller can pass the key on.
    if (!entry || (entry->enabled && !entry->enabled())) return false;
    // Repeats of a held key that aren't wanted send no command, but still count as handled.
    if (held == HeldKey::Repeats || !IsRepeat(message)) SendMessage(window, WM_COMMAND, entry->command);
    return true;
}
