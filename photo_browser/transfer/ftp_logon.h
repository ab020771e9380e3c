// Logs on to an FTP server, also through the firewalls that need a login or the server's name.
#pragma once

#include <functional>
#include <string>

#include "photo_browser/transfer/proxy_socket.h"

enum FirewallKind : int {
    NoFirewall = 0,
    SiteFirewall,        // "SITE host" after the firewall's login
    UserAfterLogon,      // "USER user@host" after the firewall's login
    OpenFirewall,        // "OPEN host"
    TransparentFirewall, // the firewall's login, then the server's
    UserWithoutLogon,    // "USER user@host"
    FirewallUserAtHost,  // "USER firewall user@host", then the server's login
    UserAtHostThenHis,   // "USER user@host firewall user"
    UserAtHisNameAtHost, // "USER user@firewall user@host"
    FirewallKindCount
};

struct FtpLogonRequest {
    ProxySettings proxy; // also contains host and login of a firewall
    FirewallKind firewall = NoFirewall;
    std::string host;
    uint16_t port = 21;
    std::string user, password, account;
};

enum class FtpLogonEnd { LoggedOn, RefusedByFirewall, RefusedByServer };

// Sends the commands that the server's replies require. `shown` is the command with hidden passwords, for the log.
// Returns the first digit of the reply.
using SendLogonCommand = std::function<int(const std::string& command, const std::string& shown)>;
FtpLogonEnd RunFtpLogon(const FtpLogonRequest& request, const SendLogonCommand& send);
