// An icon in the desktop's notification area, with a menu and a command for double clicks. The menu's resource has the
// same id as the icon.
#pragma once

#include "platform/classes/wnd.h"
#include "platform/shell/tray_icon.h"

class CSystemTray : public CWnd {
public:
    ~CSystemTray() override;

    // The owner gets the callback message and must pass it on to OnTrayNotification(). Without an owner, this object
    // handles it.
    bool Create(HWND owner, UINT callbackMessage, const std::string& tip, HICON icon, UINT id);
    bool HideIcon();
    bool AddIcon(); // also shows an icon again that was hidden
    void RemoveIcon();
    bool SetDefaultItem(UINT item, bool byPosition); // false if there is no menu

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
