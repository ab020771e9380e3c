#include "platform/classes/frame_wnd.h"

#include "platform/classes/cmd_ui.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

const MessageMap& CFrameWnd::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_INITMENUPOPUP>(&CFrameWnd::OnInitMenuPopup),
    };
    return map;
}

bool CFrameWnd::LoadFrame(UINT resource, DWORD style, HWND parent) {
    HMODULE module = GetResourceModule();
    std::string title = LoadString(module, resource);
    if (!Create({.hwndParent = parent,
                 .x = CW_USEDEFAULT,
                 .y = CW_USEDEFAULT,
                 .cx = CW_USEDEFAULT,
                 .cy = CW_USEDEFAULT,
                 .style = style,
                 .lpszName = title}))
        return false;
    accelerators = LoadAccelerators(module, resource);
    icon = LoadIcon(module, resource);
    if (icon) SendMessage(*this, WM_SETICON, true, LPARAM(HICON(icon)));
    return true;
}

bool CFrameWnd::PreTranslateMessage(MSG& message) {
    return accelerators && TranslateAccelerator(*this, accelerators, message);
}

bool CFrameWnd::RouteCommand(const CommandRequest& request) {
    HWND frame = *this;
    for (HWND pane = GetFocus(); pane && pane != frame && IsChild(frame, pane); pane = GetParent(pane))
        if (CWnd* object = FromHandle(pane); object && object->HandleCommand(request)) return true;
    if (FromHandle(frame) != this) return false;
    return HandleCommand(request) || (GetApp() && GetApp()->HandleCommand(request));
}

void CFrameWnd::OnInitMenuPopup(HMENU menu) { UpdateMenu(menu, *this); }
