// Icons in the desktop's notification area. Main thread only.
#pragma once

#include <string>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

enum TrayAction : UINT { NIM_ADD = 0, NIM_MODIFY = 1, NIM_DELETE = 2 };
enum TrayFlag : UINT { NIF_MESSAGE = 1, NIF_ICON = 2, NIF_TIP = 4 };

struct NOTIFYICONDATA {
    HWND hWnd = nullptr; // gets uCallbackMessage, with uID in wParam and the mouse message in lParam
    UINT uID = 0;
    UINT uFlags = 0; // NIF_ flags of the valid members below
    UINT uCallbackMessage = 0;
    HICON hIcon = nullptr;
    std::string szTip;
};
// False if there is no such icon, or the desktop has no notification area.
bool Shell_NotifyIcon(UINT action, const NOTIFYICONDATA& data);

#pragma GCC visibility pop
