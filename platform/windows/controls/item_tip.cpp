#include "platform/windows/controls/item_tip.h"

#include "platform/base/message_queue.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/tool_tip.h"

ItemTip::~ItemTip() {
    if (IsWindow(window)) DestroyWindow(window);
}

HWND ItemTip::tip(HWND owner) {
    if (!window) window = CreateWindowEx(0, "ToolTip", "", WS_POPUP | TTS_NOPREFIX, 0, 0, 0, 0, owner, 0, nullptr);
    return window;
}

void ItemTip::replace(HWND other) {
    window = other;
    current = 0;
}

void ItemTip::over(HWND owner, uintptr_t item, const RECT& place) {
    if (item == current) return;
    TOOLINFO tool;
    tool.hwnd = owner;
    tool.uId = current;
    if (current) SendMessage(tip(owner), TTM_DELTOOL, 0, LPARAM(&tool));
    current = tool.uId = item;
    tool.rect = place;
    if (current) SendMessage(tip(owner), TTM_ADDTOOL, 0, LPARAM(&tool));
}

void ItemTip::relay(HWND owner, UINT message, LPARAM lParam) const {
    if (!window) return;
    MSG event;
    event.hwnd = owner;
    event.message = message;
    event.lParam = lParam;
    SendMessage(window, TTM_RELAYEVENT, 0, LPARAM(&event));
}
