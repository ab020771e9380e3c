// How a user logs on to a file server, also where a firewall stands in front of it and wants to know more.
#pragma once

#include <functional>
#include <string>

#include "photo_browser/transfer/proxy_socket.h"

enum FirewallKind : int {
    NoFirewall = 0,
    SiteFirewall,        // "SITE host" after its own login
    UserAfterLogon,      // "USER user@host" after its own login
    OpenFirewall,        // "OPEN host"
    TransparentFirewall, // its own login, then the server's
    UserWithoutLogon,    // "USER user@host"
    FirewallUserAtHost,  // "USER firewall user@host", then the server's login
    UserAtHostThenHis,   // "USER user@host firewall user"
    UserAtHisNameAtHost, // "USER user@firewall user@host"
    FirewallKindCount
};

struct FtpLogonRequest {
    ProxySettings proxy; // or firewall: its host and login are the same fields
    FirewallKind firewall = NoFirewall;
    std::string host;
    uint16_t port = 21;
    std::string user, password, account;
};

enum class FtpLogonEnd { LoggedOn, RefusedByFirewall, RefusedByServer };

// Sends one command after the other, as the answers ask for them. What may be seen of a command has no passwords.
using SendLogonCommand = std::function<int(const std::string& command, const std::string& shown)>; // the answer's kind
FtpLogonEnd RunFtpLogon(const FtpLogonRequest& request, const SendLogonCommand& send);
