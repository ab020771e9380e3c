// Hears of volumes that arrive, and tells the main frame once for each.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/classes/wnd.h"

class DeviceWindow : public CWnd {
public:
    using Arrived = std::function<void(const std::string& volume)>;
    explicit DeviceWindow(Arrived arrived);
    ~DeviceWindow() override;

    const MessageMap& GetMessageMap() const override;

private:
    Answer OnDeviceChange(WPARAM event, LPARAM record);
    void tell();

    Arrived arrived;
    std::vector<std::string> waiting; // volumes that are still to be told
    bool removalSeen = false, changeSeen = false, busy = false;
};
