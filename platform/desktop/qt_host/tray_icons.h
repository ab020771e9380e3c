// The icons that the program has in the desktop's notification area.
#pragma once

#include <QSystemTrayIcon>

#include <map>
#include <memory>

#include "platform/windows/host.h"

class TrayIcons {
public:
    explicit TrayIcons(HostClient& client)
        : client(client) {}
    uint64_t add(const HostBuffer& picture, const std::string& tip); // 0: the desktop has no tray
    void change(uint64_t icon, const HostBuffer& picture, const std::string& tip);
    void remove(uint64_t icon) { icons.erase(icon); }

private:
    HostClient& client;
    std::map<uint64_t, std::unique_ptr<QSystemTrayIcon>> icons;
    uint64_t last = 0;
};
