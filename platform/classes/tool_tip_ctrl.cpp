#include "platform/classes/tool_tip_ctrl.h"

void CToolTipCtrl::AddTool(HWND window, const RECT& place, uintptr_t id, std::string_view text) {
    TOOLINFO tool{0, window, id, place, std::string(text)};
    SendMessage(*this, TTM_ADDTOOL, 0, LPARAM(&tool));
}

void CToolTipCtrl::AddTool(HWND control, std::string_view text) {
    TOOLINFO tool{TTF_IDISHWND | TTF_SUBCLASS, GetParent(control), uintptr_t(control), {}, std::string(text)};
    SendMessage(*this, TTM_ADDTOOL, 0, LPARAM(&tool));
}

void CToolTipCtrl::DelTool(HWND window, uintptr_t id) {
    TOOLINFO tool{0, window, id, {}, {}};
    SendMessage(*this, TTM_DELTOOL, 0, LPARAM(&tool));
}

void CToolTipCtrl::RelayEvent(const MSG& message) {
    if (*this && message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST)
        SendMessage(*this, TTM_RELAYEVENT, 0, LPARAM(&message));
}
