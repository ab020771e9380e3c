// Files from the web, over http and https. The system's certificates tell which servers are who they say. Calls wait on
// the calling thread, which must not be that of the windows.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/base/result.h"
#include "platform/base/socket.h"

struct WebRequest {
    enum Way { AsSystem, Direct, ThroughProxy };

    std::string url;                    // without a login
    std::string user, password;         // for the server, when it asks
    std::string accept, referer, agent; // none: not sent
    Way way = AsSystem;
    std::string proxy = {}; // "host:port"
    Patience patience = {30'000};
};

struct WebAnswer {
    int code = 0; // 200: the file follows
    std::string reason, location, contentType;
    std::optional<uint64_t> length; // nothing: the server doesn't say
};

// Hears of one answer. Who gives false ends the request with ECANCELED.
class WebReceiver {
public:
    virtual bool OnAnswer(const WebAnswer& answer) = 0; // once, before the first bytes
    virtual bool OnBytes(std::string_view bytes) = 0;

protected:
    ~WebReceiver() = default;
};

// For one request after the other. What it has connected stays so for the next one.
class WebClient {
public:
    virtual ~WebClient() = default;
    // Follows no redirects. An error when the answer doesn't come whole; its code is that of sockets where it has one.
    virtual Result<void> get(const WebRequest& request, WebReceiver& receiver) = 0;
};

#pragma GCC visibility push(default)
Result<std::unique_ptr<WebClient>> openWebClient();
#pragma GCC visibility pop

// What the plug-in exports, under the name "newWebClient".
using NewWebClient = WebClient*();
