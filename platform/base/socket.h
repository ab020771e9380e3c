// Connections over TCP. Calls wait on the calling thread, which must not be that of the windows; each wait ends when
// its time is up or another thread wants it to.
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

// How long each single wait may last, not a whole transfer, and who may end it earlier.
struct Patience {
    int milliseconds = 10'000;
    std::stop_token cancelled = {};
};

// Errors have the system's numbers: ETIMEDOUT when the time was up, ECANCELED, EINVAL for a host that nobody knows.
Result<SocketAddress> findHost(const std::string& name, uint16_t port, const Patience& patience = {});

class Socket {
public:
    static Result<Socket> connect(SocketAddress address, Patience patience = {});
    static Result<Socket> connect(const std::string& host, uint16_t port, Patience patience = {});
    static Result<Socket> listen(SocketAddress address, Patience patience = {}); // port 0: any that is free
    Socket(Socket&& other) noexcept;
    Socket& operator=(Socket&& other) noexcept;
    ~Socket();

    Result<Socket> accept() const;
    Result<size_t> receive(void* buffer,
                           size_t size) const; // what has come, at least a byte; 0 = the peer has finished
    Result<void> send(const void* bytes, size_t count) const; // all of them
    Result<void> send(std::string_view text) const { return send(text.data(), text.size()); }
    Result<void> finishSending() const;  // the peer sees the end behind the last byte
    size_t bytesOnTheirWay() const;      // sent, but not yet confirmed by the peer's system
    Result<void> waitForArrival() const; // of all that was sent; an error when the peer has thrown it away
    Result<void> waitForData() const;    // or for the peer's end

    SocketAddress ownAddress() const;
    SocketAddress peerAddress() const;

private:
    Socket(int descriptor, Patience patience);
    Result<void> waitFor(short events) const;

    int descriptor = -1;
    Patience patience;
};

#pragma GCC visibility pop
