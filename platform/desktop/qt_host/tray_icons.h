// The program's icons in the notification area of the desktop.
#pragma once

#include <QSystemTrayIcon>

#include <map>
#include <memory>

#include "platform/windows/host.h"

class TrayIcons {
public:
    explicit TrayIcons(HostClient& client)
        : client(client) {}
    // Returns 0 if the desktop has no notification area.
    uint64_t add(const HostBuffer& picture, const std::string& tip);
    void change(uint64_t icon, const HostBuffer& picture, const std::string& tip);
    void remove(uint64_t icon) { icons.erase(icon); }

private:
    HostClient& client;
    std::map<uint64_t, std::unique_ptr<QSystemTrayIcon>> icons;
    uint64_t last = 0;
};
