// A window that handles commands. They are sent to the focused pane first, then to the surrounding windows up to the
// frame, and finally to the application. The items of its menus are updated in the same way.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"

#pragma GCC visibility push(default)

class CFrameWnd : public CWnd {
public:
    // The resource id is that of the title, the icon and the shortcuts, as far as they exist.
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
