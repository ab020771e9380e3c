// An icon in the desktop's notification area, with a menu and a command for its double click. The menu resource has the
// icon's id.
#pragma once

#include "platform/classes/wnd.h"
#include "platform/shell/tray_icon.h"

class CSystemTray : public CWnd {
public:
    ~CSystemTray() override;

    // The owner gets the callback message and hands it on to OnTrayNotification(); without one it comes here.
    bool Create(HWND owner, UINT callbackMessage, const std::string& tip, HICON icon, UINT id);
    bool HideIcon();
    bool AddIcon(); // shows a hidden one again
    void RemoveIcon();
    bool SetDefaultItem(UINT item, bool byPosition); // of the menu; false: there is no menu

    virtual LRESULT OnTrayNotification(WPARAM id, LPARAM mouseMessage);

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT showMenu(HWND mainWindow);
    LRESULT runDefault(HWND mainWindow);

    NOTIFYICONDATA data;
    bool enabled = false, hidden = false;
    UINT defaultItem = 0;
    bool defaultByPosition = true;
};
