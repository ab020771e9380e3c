/*
 * Receives notices about disks through a window that is never shown. Once there is a host,
 * startWithDesktop() creates the window on the main thread and registers it; hear() then drops
 * remembered previews and updates folders. Repeated calls change nothing until stop() destroys the
 * window.
 */
#include "browser_core/library/volume_listener.h"

#include <utility>

#include "browser_core/folders/folder.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "platform/base/thread.h"
#include "platform/shell/volume_notices.h"
#include "platform/windows/host.h"
#include "platform/windows/window.h"

namespace {
constexpr char className[] = "{F5EE6E30-7CE2-488f-B0E9-87A0CAB17D01}";

LRESULT hear(HWND window, UINT message, WPARAM event, LPARAM record) {
    if (message == WM_DEVICECHANGE && (event == DBT_DEVICEARRIVAL || event == DBT_DEVICEREMOVECOMPLETE)) {
        const auto* volume = reinterpret_cast<const DEV_BROADCAST_VOLUME*>(record);
        if (volume && volume->dbcv_devicetype == DBT_DEVTYP_VOLUME) RecentPreviews::shared().forgetBelow(volume->path);
        // Not limited to volumes: other types, such as DBT_DEVTYP_NET, update the folders but keep
        // their previews.
        if (volume) Folder::followVolume(volume->path);
    }
    return DefWindowProc(window, message, event, record);
}
} // namespace

void VolumeListener::startWithDesktop() {
    if (window || !hasHost() || !isMainThread()) return;
    RegisterClass({.lpfnWndProc = hear, .lpszClassName = className});
    window = CreateWindowEx(0, className, "", WS_POPUP, 0, 0, 0, 0, nullptr, 0, nullptr);
    if (window) RegisterDeviceNotification(window);
}

void VolumeListener::stop() {
    if (window) DestroyWindow(std::exchange(window, nullptr));
}
