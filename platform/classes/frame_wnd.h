// A window with commands: they go to the pane that has the focus, then to the windows around it up to the frame, and at
// last to the application. Its menus ask the same way how their items look.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"

#pragma GCC visibility push(default)

class CFrameWnd : public CWnd {
public:
    // The resource id names its title, its icon and its shortcuts, as far as they exist.
    bool LoadFrame(UINT resource, DWORD style = WS_OVERLAPPEDWINDOW, HWND parent = nullptr);

    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;
    bool RouteCommand(const CommandRequest& request) override;

    Owned<HACCEL> accelerators;

protected:
    void OnInitMenuPopup(HMENU menu);

private:
    Owned<HICON> icon;
};

#pragma GCC visibility pop
