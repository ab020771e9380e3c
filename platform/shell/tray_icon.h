// Icons in the desktop's notification area. Main thread only.
#pragma once

#include <string>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

enum TrayAction : UINT { NIM_ADD = 0, NIM_MODIFY = 1, NIM_DELETE = 2 };
enum TrayFlag : UINT { NIF_MESSAGE = 1, NIF_ICON = 2, NIF_TIP = 4 };

struct NOTIFYICONDATA {
    HWND hWnd = nullptr; // gets uCallbackMessage with uID and, in lParam, the mouse message
    UINT uID = 0;
    UINT uFlags = 0; // which of the fields below count
    UINT uCallbackMessage = 0;
    HICON hIcon = nullptr;
    std::string szTip;
};
bool Shell_NotifyIcon(UINT action, const NOTIFYICONDATA& data); // false: no such icon, or the desktop has no area

#pragma GCC visibility pop
