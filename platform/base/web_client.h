// Downloads over http and https. Servers are checked against the system's certificates. All calls block the calling
// thread, so never use them on the main thread.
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
    std::string user, password;         // for the server, if it asks for a login
    std::string accept, referer, agent; // empty ones aren't sent
    Way way = AsSystem;
    std::string proxy = {}; // "host:port"
    Patience patience = {30'000};
};

struct WebAnswer {
    int code = 0; // 200: the content follows
    std::string reason, location, contentType;
    std::optional<uint64_t> length; // empty if the server doesn't tell it
};

// Receives one answer. If a function returns false, the request ends with ECANCELED.
class WebReceiver {
public:
    virtual bool OnAnswer(const WebAnswer& answer) = 0; // called once, before the first bytes
    virtual bool OnBytes(std::string_view bytes) = 0;

protected:
    ~WebReceiver() = default;
};

// For one request after the other. Connections stay open for the next request.
class WebClient {
public:
    virtual ~WebClient() = default;
    // Doesn't follow redirects. If the answer is incomplete, it is an error, with the code of the socket's error if
    // there was one.
    virtual Result<void> get(const WebRequest& request, WebReceiver& receiver) = 0;
};

#pragma GCC visibility push(default)
Result<std::unique_ptr<WebClient>> openWebClient();
#pragma GCC visibility pop

// The type of the function "newWebClient", which the plug-in exports.
using NewWebClient = WebClient*();
