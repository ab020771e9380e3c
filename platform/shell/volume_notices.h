// Sends WM_DEVICECHANGE when volumes are mounted or unmounted.
#pragma once

#include <string>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

enum DeviceEvent : WPARAM {
    DBT_DEVNODES_CHANGED = 7, // sent after each of the other events, with lParam 0
    DBT_DEVICEARRIVAL = 0x8000,
    DBT_DEVICEREMOVECOMPLETE = 0x8004
};
constexpr DWORD DBT_DEVTYP_VOLUME = 2;
constexpr DWORD DBT_DEVTYP_NET = 4; // a network disk that was mounted already, but hasn't answered before

struct DEV_BROADCAST_VOLUME { // lParam of the other events, valid only during the call
    DWORD dbcv_devicetype = DBT_DEVTYP_VOLUME;
    std::string path; // the mount point
};

// The window gets WM_DEVICECHANGE until it is unregistered or destroyed. Main thread only.
bool RegisterDeviceNotification(HWND window);
void UnregisterDeviceNotification(HWND window);

#pragma GCC visibility pop

void tellOfLateVolume(const std::string& path); // sends DBT_DEVICEARRIVAL with DBT_DEVTYP_NET; thread-safe
