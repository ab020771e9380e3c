// Handles keys in dialogs.
#include "platform/base/message_queue.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
constexpr LPARAM isRepeated = 1 << 30; // the key is held; that would answer what nobody has seen yet

UINT codeOf(HWND control, MSG* message) {
    return UINT(SendMessage(control, WM_GETDLGCODE, message ? message->wParam : 0, LPARAM(message)));
}

void focus(HWND control) {
    showFocus(true);
    focusControl(control);
}

void press(HWND dialog, int id) {
    HWND button = GetDlgItem(dialog, id);
    if (button && !IsWindowEnabled(button)) {
        MessageBeep();
        return;
    }
    SendMessage(dialog, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), LPARAM(button));
}

bool enter(HWND dialog, HWND control) {
    if (codeOf(control, nullptr) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) {
        SendMessage(control, BM_CLICK);
        return true;
    }
    int id = int(SendMessage(dialog, DM_GETDEFID));
    press(dialog, id ? id : int(IDOK));
    return true;
}

// While the pointer drags something in the dialog, Escape ends only that. Some controls capture the pointer longer than
// the button is held, for example fields for names.
void escape(HWND dialog) {
    if (GetKeyState(VK_LBUTTON) < 0 && IsChild(dialog, GetCapture()))
        ReleaseCapture();
    else
        press(dialog, IDCANCEL);
}

void arrow(HWND dialog, HWND control, bool back) {
    const bool fromRadio = codeOf(control, nullptr) & DLGC_RADIOBUTTON;
    // Skips what Tab doesn't reach, for example texts and previews, and the fields beside radio buttons.
    const auto isSkipped = [&](HWND each) {
        return fromRadio ? !(codeOf(each, nullptr) & DLGC_RADIOBUTTON) : !(GetWindowLong(each, GWL_STYLE) & WS_TABSTOP);
    };
    const HWND first = GetNextDlgGroupItem(dialog, control, back);
    HWND next = first;
    while (next && next != control && isSkipped(next)) {
        next = GetNextDlgGroupItem(dialog, next, back);
        if (next == first) next = nullptr; // nothing is left: the control itself was disabled while it had the focus
    }
    showFocus(true);
    if (!next || next == control) return;
    SetFocus(next);
    if (codeOf(next, nullptr) & DLGC_RADIOBUTTON && !SendMessage(next, BM_GETCHECK)) SendMessage(next, BM_CLICK);
}

void tab(HWND dialog, HWND control) {
    const bool back = GetKeyState(VK_SHIFT) < 0;
    const HWND next = GetNextDlgTabItem(dialog, control, back);
    focus(next);
    // The control that was left, for example an open list, may have enabled or disabled the next one.
    const HWND now = GetNextDlgTabItem(dialog, control, back), focused = GetFocus();
    if (now != next && (!focused || focused == next)) focus(now);
}

bool key(HWND dialog, MSG& message) {
    UINT code = codeOf(message.hwnd, &message);
    if (code & DLGC_WANTALLKEYS) return false;
    switch (message.wParam) {
    case VK_TAB:
        if (code & DLGC_WANTTAB || GetKeyState(VK_CONTROL) < 0) return false;
        tab(dialog, message.hwnd);
        return true;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
        if (code & DLGC_WANTARROWS || message.hwnd == dialog) return false;
        arrow(dialog, message.hwnd, message.wParam == VK_LEFT || message.wParam == VK_UP);
        return true;
    case VK_RETURN: return message.lParam & isRepeated || enter(dialog, message.hwnd);
    case VK_ESCAPE: escape(dialog); return true;
    }
    return false;
}

bool letter(HWND dialog, const MSG& message) {
    HWND control = controlOfLetter(dialog, char32_t(message.wParam), message.hwnd);
    if (!control || message.lParam & isRepeated) return control;
    UINT code = codeOf(control, nullptr);
    focus(control);
    // The control that was left, for example an open list, may have disabled, hidden or removed this one.
    if (!IsWindowEnabled(control) || !IsWindowVisible(control))
        focus(message.hwnd);
    else if (code & DLGC_BUTTON)
        SendMessage(control, BM_CLICK);
    return true;
}
} // namespace

bool IsDialogMessage(HWND dialog, MSG& message) {
    if (message.hwnd != dialog && !IsChild(dialog, message.hwnd)) return false;
    switch (message.message) {
    case WM_SYSKEYDOWN:
        if (message.wParam == VK_MENU) showFocus(true);
        // Also works if no window has the focus, because the focused control was disabled.
        return !GetFocus() && GetKeyState(VK_MENU) >= 0 && key(dialog, message);
    case WM_KEYDOWN: return key(dialog, message);
    // A letter without Alt that a field doesn't handle must not press a button. If no window has the focus, each letter
    // arrives like one with Alt.
    case WM_SYSCHAR: return (GetFocus() || GetKeyState(VK_MENU) < 0) && letter(dialog, message);
    }
    return false;
}
