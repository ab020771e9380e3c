// TCP connections. All calls block the calling thread, so never use them on the main thread. Each wait ends after a
// time limit, or when another thread cancels it.
#pragma once

#include <stop_token>
#include <string>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

// 127.0.0.1 is 0x7F000001.
struct SocketAddress {
    uint32_t host = 0;
    uint16_t port = 0;
    bool operator==(const SocketAddress&) const = default;
};

// The time limit of each single wait (not of a whole transfer), and a token that cancels waits.
struct Patience {
    int milliseconds = 10'000;
    std::stop_token cancelled = {};
};

// Error codes are those of the system: ETIMEDOUT, ECANCELED if cancelled, EINVAL for an unknown host.
Result<SocketAddress> findHost(const std::string& name, uint16_t port, const Patience& patience = {});

class Socket {
public:
    static Result<Socket> connect(SocketAddress address, Patience patience = {});
    static Result<Socket> connect(const std::string& host, uint16_t port, Patience patience = {});
    static Result<Socket> listen(SocketAddress address, Patience patience = {}); // port 0: any free port
    Socket(Socket&& other) noexcept;
    Socket& operator=(Socket&& other) noexcept;
    ~Socket();

    Result<Socket> accept() const;
    Result<size_t> receive(void* buffer,
                           size_t size) const; // waits for at least one byte; 0 = the peer has closed its side
    Result<void> send(const void* bytes, size_t count) const; // sends all of them
    Result<void> send(std::string_view text) const { return send(text.data(), text.size()); }
    Result<void> finishSending() const; // closes this side for writing: the peer reads the end after the last byte
    size_t bytesOnTheirWay() const;     // sent, but not yet confirmed by the peer's system
    // Until the peer's system has confirmed all that was sent; an error if the peer has dropped the connection.
    Result<void> waitForArrival() const;
    Result<void> waitForData() const; // until data arrive or the peer closes its side

    SocketAddress ownAddress() const;
    SocketAddress peerAddress() const;

private:
    Socket(int descriptor, Patience patience);
    Result<void> waitFor(short events) const;

    int descriptor = -1;
    Patience patience;
};

#pragma GCC visibility pop
