// A connection to a server, directly or through a proxy. Like its sockets it waits on the calling thread.
#pragma once

#include <optional>
#include <string>

#include "platform/base/socket.h"

enum ProxyKind : int { NoProxy = 0, Socks4Proxy, Socks4aProxy, Socks5Proxy, HttpProxy };

struct ProxySettings {
    ProxyKind kind = NoProxy;
    std::string host;
    uint16_t port = 0;
    std::string user, password; // only for SOCKS5 and HTTP; no user: no login
};

enum class ProxyError {
    None,
    NotReached,    // the proxy itself
    Refused,       // or its answer made no sense
    OtherVersion,  // it doesn't speak SOCKS5
    UnknownMethod, // it wants a login of an unknown kind
    LoginRefused,
    LoginMissing,
    UnknownHost, // SOCKS4 proxies can't look up names
};

class CProxySocket {
public:
    explicit CProxySocket(ProxySettings proxy = {}, Patience patience = {});

    // When these fail, GetProxyError() tells whether the proxy was the reason.
    Result<void> Connect(const std::string& host, uint16_t port);
    Result<void> ConnectAddress(SocketAddress address);
    Result<void> ConnectBeside(const CProxySocket& other, uint16_t port); // to the same host, in the same way
    // For a peer that shall call back: gives the address at which the proxy waits for it. Accept() waits as well.
    Result<SocketAddress> ListenOnProxy(uint32_t expectedPeer);
    Result<void> Accept();
    void Close() { socket.reset(); }

    ProxyError GetProxyError() const { return proxyError; }
    const Socket* operator->() const { return &*socket; } // once it is connected
    explicit operator bool() const { return socket.has_value(); }

private:
    // By its address where that is known, else by its name.
    struct Target {
        std::string name;
        SocketAddress address;
    };
    enum class Request : char { Connect = 1, Listen = 2 };

    Result<void> connectTo(const Target& wanted);
    Result<SocketAddress> ask(Request request); // gives the address in the proxy's answer
    Result<SocketAddress> askSocks4(Request request);
    Result<SocketAddress> askSocks5(Request request);
    Result<void> greetSocks5();
    Result<SocketAddress> askHttp();
    Result<SocketAddress> readSocks4Answer();
    Result<SocketAddress> readSocks5Answer();
    Result<std::string> receive(size_t count); // exactly so many bytes: what follows belongs to the peer
    Error fail(ProxyError reason);

    ProxySettings proxy;
    Patience patience;
    Target target;
    std::optional<Socket> socket;
    ProxyError proxyError = ProxyError::None;
};
