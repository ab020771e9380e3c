// Tooltips.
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

    // For a rectangle in the window. If the text is empty, the window gets TTN_NEEDTEXT.
    void AddTool(HWND window, const RECT& place, uintptr_t id, std::string_view text = {});
    void AddTool(HWND control, std::string_view text = {}); // for a whole control
    void DelTool(HWND window, uintptr_t id);
    void RelayEvent(const MSG& message); // ignores all messages except those of the mouse
    void Activate(bool on) { SendMessage(*this, TTM_ACTIVATE, on); }
    void Pop() { SendMessage(*this, TTM_POP); }
};

#pragma GCC visibility pop
