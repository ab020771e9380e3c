#include "photo_browser/shell/device_window.h"

#include <utility>

#include "platform/shell/volume_notices.h"
#include "platform/windows/window.h"

DeviceWindow::DeviceWindow(Arrived arrived)
    : arrived(std::move(arrived)) {
    Create({.style = WS_POPUP});
    RegisterDeviceNotification(*this);
}

DeviceWindow::~DeviceWindow() { UnregisterDeviceNotification(*this); }

const MessageMap& DeviceWindow::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_DEVICECHANGE>(&DeviceWindow::OnDeviceChange)};
    return map;
}

// arrived() may open a dialog. Volumes that arrive meanwhile are announced after it.
void DeviceWindow::tell() {
    if (std::exchange(busy, true)) return;
    while (!waiting.empty()) {
        const std::string volume = waiting.front();
        waiting.erase(waiting.begin());
        arrived(volume);
    }
    busy = false;
}

// A volume's arrival is normally followed by DBT_DEVNODES_CHANGED, but some card readers send these events in reverse
// order. The volume is announced when both were received.
Answer DeviceWindow::OnDeviceChange(WPARAM event, LPARAM record) {
    const auto* device = reinterpret_cast<const DEV_BROADCAST_VOLUME*>(record);
    if (event == DBT_DEVICEARRIVAL && device && device->dbcv_devicetype == DBT_DEVTYP_VOLUME) {
        removalSeen = false;
        waiting.push_back(device->path);
        if (changeSeen) tell();
    } else if (event == DBT_DEVICEREMOVECOMPLETE && device && device->dbcv_devicetype == DBT_DEVTYP_VOLUME) {
        removalSeen = true;
        changeSeen = false;
        std::erase(waiting, device->path);
    } else if (event == DBT_DEVNODES_CHANGED) {
        tell();
        if (!removalSeen) changeSeen = true;
    }
    return {};
}
