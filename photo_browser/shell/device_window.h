// Receives the device messages of the desktop and announces each new volume once.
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
    std::vector<std::string> waiting; // volumes that haven't been announced yet
    bool removalSeen = false, changeSeen = false, busy = false;
};
