/*
 * Keeps tables of keyboard shortcuts behind handles and turns matching key messages into
 * WM_COMMAND. TranslateAccelerator() finds the table, tests its entries in order with fits() and
 * sends the command of the first match. All tables are in one HandleTable, shared by the process.
 */
#include "platform/base/handle_table.h"
#include "platform/base/text.h"
#include "platform/windows/menu.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"

namespace {

HandleTable<HACCEL, std::vector<ACCEL>>& tables() {
    static HandleTable<HACCEL, std::vector<ACCEL>> all;
    return all;
}

bool fits(const ACCEL& entry, const MSG& message) {
    // Bit 29 is set while Alt is held.
    bool alt = message.lParam & (LPARAM(1) << 29);
    if (!(entry.fVirt & ACCEL::Virtual)) {
        bool typed = message.message == WM_CHAR || message.message == WM_SYSCHAR;
        // Shift and Control aren't compared here, since they already determine which character
        // arrives.
        return typed && message.wParam == entry.key && alt == bool(entry.fVirt & ACCEL::Alt);
    }
    // Modifiers must match exactly: an entry for Control+S doesn't fit Control+Shift+S.
    return (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) && message.wParam == entry.key &&
           (GetKeyState(VK_SHIFT) < 0) == bool(entry.fVirt & ACCEL::Shift) &&
           (GetKeyState(VK_CONTROL) < 0) == bool(entry.fVirt & ACCEL::Control) && alt == bool(entry.fVirt & ACCEL::Alt);
}

} // namespace

HACCEL CreateAcceleratorTable(std::span<const ACCEL> entries) {
    return tables().add(std::make_shared<std::vector<ACCEL>>(entries.begin(), entries.end()));
}

bool DestroyAcceleratorTable(HACCEL table) { return tables().remove(table) != nullptr; }

std::vector<ACCEL> CopyAcceleratorTable(HACCEL table) {
    const auto found = tables().find(table);
    return found ? *found : std::vector<ACCEL>();
}

bool TranslateAccelerator(HWND window, HACCEL handle, const MSG& message) {
    auto table = tables().find(handle);
    if (!table || message.message < WM_KEYFIRST || message.message > WM_KEYLAST || !IsWindowEnabled(window))
        return false;
    for (const ACCEL& entry : *table)
        if (fits(entry, message)) {
            // The 1 in the high word marks a command from a shortcut; menus send 0.
            SendMessage(window, WM_COMMAND, MAKEWPARAM(entry.cmd, 1), 0);
            return true;
        }
    return false;
}
