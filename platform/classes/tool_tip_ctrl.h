// The small text beside the pointer.
//
//     toolTip.Create(*this);
//     toolTip.AddTool(*this, buttonPlace, 1, "New album");
//     bool Pane::PreTranslateMessage(MSG& message) { toolTip.RelayEvent(message); return false; }
#pragma once

#include "platform/classes/wnd.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/tool_tip.h"

#pragma GCC visibility push(default)

class CToolTipCtrl : public CWnd {
public:
    CToolTipCtrl()
        : CWnd("ToolTip") {}
    bool Create(HWND owner, DWORD style = 0) { return CWnd::Create({.hwndParent = owner, .style = WS_POPUP | style}); }

    // A place in the window. No text: the window is asked with TTN_NEEDTEXT.
    void AddTool(HWND window, const RECT& place, uintptr_t id, std::string_view text = {});
    void AddTool(HWND control, std::string_view text = {}); // all of a control
    void DelTool(HWND window, uintptr_t id);
    void RelayEvent(const MSG& message); // other messages than the mouse's are ignored
    void Activate(bool on) { SendMessage(*this, TTM_ACTIVATE, on); }
    void Pop() { SendMessage(*this, TTM_POP); }
};

#pragma GCC visibility pop
