// A connection to a server, directly or through a proxy. It blocks the calling thread.
#pragma once

#include <optional>
#include <string>

#include "platform/base/socket.h"

enum ProxyKind : int { NoProxy = 0, Socks4Proxy, Socks4aProxy, Socks5Proxy, HttpProxy };

struct ProxySettings {
    ProxyKind kind = NoProxy;
    std::string host;
    uint16_t port = 0;
    std::string user, password; // only for SOCKS5 and HTTP; no login if `user` is empty
};

enum class ProxyError {
    None,
    NotReached,    // the proxy can't be reached
    Refused,       // the proxy has refused the request or sent an invalid reply
    OtherVersion,  // the proxy doesn't support SOCKS5
    UnknownMethod, // the proxy requires an unsupported kind of login
    LoginRefused,
    LoginMissing,
    UnknownHost, // the name can't be resolved, and a SOCKS4 proxy can't do it either
};

class CProxySocket {
public:
    explicit CProxySocket(ProxySettings proxy = {}, Patience patience = {});

    // If these fail, GetProxyError() tells whether the proxy was the reason.
    Result<void> Connect(const std::string& host, uint16_t port);
    Result<void> ConnectAddress(SocketAddress address);
    Result<void> ConnectBeside(const CProxySocket& other, uint16_t port); // to the same host through the same proxy
    // Lets the proxy wait for a connection from the peer. Returns the proxy's address for that. Accept() blocks until
    // the peer has connected.
    Result<SocketAddress> ListenOnProxy(uint32_t expectedPeer);
    Result<void> Accept();
    void Close() { socket.reset(); }

    ProxyError GetProxyError() const { return proxyError; }
    const Socket* operator->() const { return &*socket; } // only while connected
    explicit operator bool() const { return socket.has_value(); }

private:
    // The name is used if address.host is 0.
    struct Target {
        std::string name;
        SocketAddress address;
    };
    enum class Request : char { Connect = 1, Listen = 2 };

    Result<void> connectTo(const Target& wanted);
    Result<SocketAddress> ask(Request request); // returns the address in the proxy's reply
    Result<SocketAddress> askSocks4(Request request);
    Result<SocketAddress> askSocks5(Request request);
    Result<void> greetSocks5();
    Result<SocketAddress> askHttp();
    Result<SocketAddress> readSocks4Answer();
    Result<SocketAddress> readSocks5Answer();
    Result<std::string> receive(size_t count); // reads no further, since following bytes come from the peer
    Error fail(ProxyError reason);

    ProxySettings proxy;
    Patience patience;
    Target target;
    std::optional<Socket> socket;
    ProxyError proxyError = ProxyError::None;
};
