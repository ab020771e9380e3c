/*
 * Manages a notification icon and turns mouse messages from it into a menu or a command for the
 * program's main window. Two flags hold the state: enabled says that the icon was accepted, hidden
 * that it has been taken away for a while but can come back. The same data record serves all calls
 * to the shell, so each of them sets the flags it needs first. The menu is loaded anew for each
 * use and isn't kept.
 */
#include "interface/system_tray.h"

#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

namespace {
constexpr size_t longestTip = 63;
constexpr UINT allParts = NIF_TIP | NIF_ICON | NIF_MESSAGE;

HWND mainWindowOfApp() { return GetApp() && GetApp()->mainWindow ? HWND(*GetApp()->mainWindow) : nullptr; }
} // namespace

CSystemTray::~CSystemTray() { RemoveIcon(); }

bool CSystemTray::Create(HWND owner, UINT callbackMessage, const std::string& tip, HICON icon, UINT id) {
    if (!CWnd::Create({.cx = 10, .cy = 10, .style = WS_POPUP})) return false;
    // Without an owner the icon reports to this object's own window, which is why that is created
    // first. WindowProc() then passes the messages on.
    data = {owner ? owner : HWND(*this), id, allParts, callbackMessage, icon, std::string(cutText(tip, longestTip))};
    enabled = Shell_NotifyIcon(NIM_ADD, data);
    hidden = false;
    return enabled;
}

bool CSystemTray::HideIcon() {
    // Hiding an icon twice succeeds, but hiding one that was never added doesn't.
    if (!enabled || hidden) return enabled;
    data.uFlags = NIF_ICON;
    hidden = true;
    return Shell_NotifyIcon(NIM_DELETE, data);
}

bool CSystemTray::AddIcon() {
    if (!enabled || !hidden) return false;
    // HideIcon() has reduced the flags, so all parts must be named again, or the icon would return
    // without its tip and its messages.
    data.uFlags = allParts;
    hidden = false;
    return Shell_NotifyIcon(NIM_ADD, data);
}

void CSystemTray::RemoveIcon() {
    // Clearing the flag first makes a second call harmless, such as the one from the destructor. A
    // hidden icon has already been deleted.
    if (!std::exchange(enabled, false) || hidden) return;
    data.uFlags = 0;
    Shell_NotifyIcon(NIM_DELETE, data);
}

bool CSystemTray::SetDefaultItem(UINT item, bool byPosition) {
    if (item == defaultItem && byPosition == defaultByPosition) return true;
    // The menu is loaded only to see that it exists, and is freed again at once.
    if (!CMenu(LoadMenu(GetResourceModule(), data.uID))) return false;
    defaultItem = item;
    defaultByPosition = byPosition;
    return true;
}

LRESULT CSystemTray::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (enabled && message == data.uCallbackMessage) return OnTrayNotification(wParam, lParam);
    return CWnd::WindowProc(message, wParam, lParam);
}

LRESULT CSystemTray::OnTrayNotification(WPARAM id, LPARAM mouseMessage) {
    const HWND mainWindow = mainWindowOfApp();
    if (id != data.uID || !mainWindow) return false;
    if (mouseMessage == WM_RBUTTONUP) return showMenu(mainWindow);
    if (mouseMessage == WM_LBUTTONDBLCLK) return runDefault(mainWindow);
    return true;
}

LRESULT CSystemTray::showMenu(HWND mainWindow) {
    const CMenu menu = LoadMenu(GetResourceModule(), data.uID);
    if (!menu) return false;
    const HMENU popup = GetSubMenu(menu, 0);
    SetMenuDefaultItem(popup, defaultItem, defaultByPosition);
    // The window must be in front before the menu opens; otherwise the menu wouldn't close when
    // the user clicks elsewhere.
    SetForegroundWindow(mainWindow);
    POINT pointer;
    GetCursorPos(&pointer);
    // The chosen command goes to the main window as WM_COMMAND; it isn't returned here.
    TrackPopupMenu(popup, TPM_LEFTBUTTON, pointer.x, pointer.y, mainWindow);
    return true;
}

LRESULT CSystemTray::runDefault(HWND mainWindow) {
    const CMenu menu = LoadMenu(GetResourceModule(), data.uID);
    if (!menu) return false;
    // A position is looked up in the first submenu to get the command's id. The initial values, 0
    // and by position, mean its first item.
    const auto command = defaultByPosition ? WPARAM(GetMenuItemID(GetSubMenu(menu, 0), int(defaultItem))) : defaultItem;
    SetForegroundWindow(mainWindow);
    SendMessage(mainWindow, WM_COMMAND, command);
    return true;
}
