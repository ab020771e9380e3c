// WM_DEVICECHANGE for volumes that arrive and go.
#pragma once

#include <string>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

enum DeviceEvent : WPARAM {
    DBT_DEVNODES_CHANGED = 7, // after each arrival and removal, without a record
    DBT_DEVICEARRIVAL = 0x8000,
    DBT_DEVICEREMOVECOMPLETE = 0x8004
};
constexpr DWORD DBT_DEVTYP_VOLUME = 2;
constexpr DWORD DBT_DEVTYP_NET = 4; // a disk that was there, but answers only now

struct DEV_BROADCAST_VOLUME { // lParam of arrival and removal, only during the call
    DWORD dbcv_devicetype = DBT_DEVTYP_VOLUME;
    std::string path; // where it is or was mounted
};

// The window hears of volumes until it is taken out again or destroyed. Main thread only.
bool RegisterDeviceNotification(HWND window);
void UnregisterDeviceNotification(HWND window);

#pragma GCC visibility pop

void tellOfLateVolume(const std::string& path); // from any thread
