/*
 * Connects, listens and transfers bytes over TCP and IPv4, in such a way that a waiting thread can
 * be cancelled. The sockets don't block: calls such as recv are tried first, and if they aren't
 * ready, waitFor() polls before the next try. Waiting goes through waitUntilDone(), which looks
 * for a cancellation between short steps. Each wait gets the full time of the Patience anew, so a
 * transfer in many pieces may take longer in total. Name queries run in the background, and
 * abandoned ones are set aside until the system has finished with them.
 */
#include "platform/base/socket.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <linux/sockios.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/base/time.h"

namespace {
constexpr int lookEvery = 50; // milliseconds between checks whether to stop

Error problem(int code) { return {code, strerror(code)}; }

// Calls wait(milliseconds) until it succeeds or the time is up, in steps short enough to notice a cancellation.
template <typename Wait>
Result<void> waitUntilDone(const Patience& patience, Wait wait) {
    // A negative time counts as 0; converted to an unsigned number it would be huge.
    const uint64_t end = GetTickCount64() + uint64_t(std::max(patience.milliseconds, 0));
    for (;;) {
        if (patience.cancelled.stop_requested()) return problem(ECANCELED);
        const uint64_t now = GetTickCount64();
        // With 120 milliseconds the steps are about 50, 50 and 20. Then one of 0 follows, since
        // now was read before waiting, so something that became ready at the last moment is still
        // noticed. Without a cancellation, wait is called at least once, even if no time is given.
        if (wait(int(std::min<uint64_t>(lookEvery, end > now ? end - now : 0)))) return {};
        if (now >= end) return problem(ETIMEDOUT);
    }
}

sockaddr_in toSystem(SocketAddress address) {
    sockaddr_in result{};
    result.sin_family = AF_INET;
    result.sin_port = htons(address.port);
    result.sin_addr.s_addr = htonl(address.host);
    return result;
}

SocketAddress fromSystem(const sockaddr_in& address) {
    return {ntohl(address.sin_addr.s_addr), ntohs(address.sin_port)};
}

// Used with getsockname and getpeername. If the call fails, for instance because there is no peer,
// the result is the default address.
template <typename Ask>
SocketAddress askAddress(int descriptor, Ask ask) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    return ask(descriptor, reinterpret_cast<sockaddr*>(&address), &size) == 0 ? fromSystem(address) : SocketAddress();
}

// Without SOCK_NONBLOCK, calls such as recv would block in the system, where a cancellation goes
// unnoticed. SOCK_CLOEXEC closes the socket in programs that this one starts.
int newSocket() { return socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0); }

// ---- names ----------------------------------------------------------------------------------------------------------

// A query of a host's address. The system may wait half a minute for a name server, and the query can't be cancelled.
struct Question {
    // request points to the characters of name and to wanted, so a Question must stay at its
    // address. It is therefore handed on by unique_ptr.
    explicit Question(const std::string& host)
        : name(host) {
        wanted.ai_family = AF_INET;
        wanted.ai_socktype = SOCK_STREAM;
        request.ar_name = name.c_str();
        request.ar_request = &wanted;
    }
    // Must not run while the query is open, or the system would write into freed memory.
    ~Question() {
        if (request.ar_result) freeaddrinfo(request.ar_result);
    }
    bool isOpen() { return gai_error(&request) == EAI_INPROGRESS; }

    const std::string name;
    addrinfo wanted{};
    gaicb request{};
};

// The system still writes into these queries. They are freed when later ones are added.
void keepUntilAnswered(std::unique_ptr<Question> question) {
    static std::mutex lock;
    // A query may still be open when the program ends, and destroying the list then would free
    // memory in use.
    static auto& open = *new std::vector<std::unique_ptr<Question>>; // never destroyed
    const std::lock_guard guard(lock);
    std::erase_if(open, [](const auto& each) { return !each->isOpen(); });
    open.push_back(std::move(question));
}
} // namespace

Result<SocketAddress> findHost(const std::string& name, uint16_t port, const Patience& patience) {
    // An address in digits needs no query and works without a name server.
    if (in_addr plain{}; inet_pton(AF_INET, name.c_str(), &plain) == 1) return SocketAddress{ntohl(plain.s_addr), port};
    if (name.empty() || name.find('\0') != std::string::npos) return problem(EINVAL);

    auto question = std::make_unique<Question>(name);
    gaicb* list[] = {&question->request};
    if (getaddrinfo_a(GAI_NOWAIT, list, 1, nullptr) != 0) return problem(EAGAIN);
    const Result<void> answered = waitUntilDone(patience, [&](int milliseconds) {
        const timespec limit{0, milliseconds * 1'000'000L};
        // Returns early when the answer comes. Its result is ignored, since isOpen() decides, also
        // after a signal.
        gai_suspend(list, 1, &limit);
        return !question->isOpen();
    });
    if (!answered) {
        // A query that the system is already working on can't be taken back and must stay in
        // memory. Otherwise it is freed on return.
        if (gai_cancel(&question->request) == EAI_NOTCANCELED) keepUntilAnswered(std::move(question));
        return answered.error();
    }
    if (gai_error(&question->request) != 0 || !question->request.ar_result)
        return Error{EINVAL, fmt::format("{} is unknown", name)};
    // wanted asks for IPv4 alone, so this is a sockaddr_in. The first address is taken, and the
    // port is added because the query had none.
    SocketAddress found = fromSystem(*reinterpret_cast<const sockaddr_in*>(question->request.ar_result->ai_addr));
    found.port = port;
    return found;
}

// ---- connections ----------------------------------------------------------------------------------------------------

Socket::Socket(int descriptor, Patience patience)
    : descriptor(descriptor)
    , patience(std::move(patience)) {
    const int on = 1; // sends short messages at once, without waiting until the peer has confirmed the previous one
    // For -1 nothing is called, so errno still holds the reason when the function that made the
    // socket reads it.
    if (descriptor >= 0) setsockopt(descriptor, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
}

Socket::Socket(Socket&& other) noexcept
    : descriptor(std::exchange(other.descriptor, -1))
    , patience(std::move(other.patience)) {}

// The previous descriptor passes to other and is closed with it.
Socket& Socket::operator=(Socket&& other) noexcept {
    std::swap(descriptor, other.descriptor);
    std::swap(patience, other.patience);
    return *this;
}

Socket::~Socket() {
    if (descriptor >= 0) close(descriptor);
}

// poll also reports errors and hang-ups as ready, whatever was asked for, and the caller's next
// step finds out the reason. An interrupted poll returns -1 and counts as not ready yet.
Result<void> Socket::waitFor(short events) const {
    return waitUntilDone(patience, [&](int milliseconds) {
        pollfd ready{descriptor, events, 0};
        return poll(&ready, 1, milliseconds) > 0;
    });
}

Result<Socket> Socket::connect(const std::string& host, uint16_t port, Patience patience) {
    const auto address = findHost(host, port, patience);
    return address ? connect(*address, std::move(patience)) : address.error();
}

Result<Socket> Socket::connect(SocketAddress address, Patience patience) {
    Socket socket(newSocket(), std::move(patience));
    const sockaddr_in peer = toSystem(address);
    if (socket.descriptor < 0) return problem(errno);
    if (::connect(socket.descriptor, reinterpret_cast<const sockaddr*>(&peer), sizeof peer) == 0) return socket;
    if (errno != EINPROGRESS) return problem(errno);
    // Writable means that the attempt is over, not that it succeeded. SO_ERROR below tells which.
    if (const auto waited = socket.waitFor(POLLOUT); !waited) return waited.error();
    int refusal = 0;
    socklen_t size = sizeof refusal;
    getsockopt(socket.descriptor, SOL_SOCKET, SO_ERROR, &refusal, &size);
    if (refusal) return problem(refusal);
    return socket;
}

Result<Socket> Socket::listen(SocketAddress address, Patience patience) {
    Socket socket(newSocket(), std::move(patience));
    const sockaddr_in own = toSystem(address);
    constexpr int waitingCallers = 5;
    // The first step that fails ends the chain, so errno belongs to it. It is read before the
    // socket closes itself.
    if (socket.descriptor < 0 || bind(socket.descriptor, reinterpret_cast<const sockaddr*>(&own), sizeof own) != 0 ||
        ::listen(socket.descriptor, waitingCallers) != 0)
        return problem(errno);
    return socket;
}

Result<Socket> Socket::accept() const {
    for (;;) {
        // On Linux, accepted sockets don't inherit these flags, so they are given again. The new
        // socket takes over the listener's patience, including its cancellation.
        Socket caller(accept4(descriptor, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK), patience);
        if (caller.descriptor >= 0) return caller;
        // ECONNABORTED means that a caller gave up before it was accepted, so the next one is
        // awaited.
        if (errno != EAGAIN && errno != EINTR && errno != ECONNABORTED) return problem(errno);
        if (const auto waited = waitFor(POLLIN); !waited) return waited.error();
    }
}

// Returns what has arrived, perhaps less than size. For a size above 0, the result 0 means that
// the peer has finished sending.
Result<size_t> Socket::receive(void* buffer, size_t size) const {
    for (;;) {
        const ssize_t count = recv(descriptor, buffer, size, 0);
        const int on = 1; // some peers send their next message only when this one is confirmed
        // The system may leave this mode by itself, so it is set after each receipt.
        if (count > 0) setsockopt(descriptor, IPPROTO_TCP, TCP_QUICKACK, &on, sizeof on);
        if (count >= 0) return size_t(count);
        if (errno != EAGAIN && errno != EINTR) return problem(errno);
        if (const auto waited = waitFor(POLLIN); !waited) return waited.error();
    }
}

Result<void> Socket::send(const void* bytes, size_t count) const {
    auto* next = static_cast<const char*>(bytes);
    while (count > 0) {
        // While the system takes the bytes at once, waitFor() isn't reached, so a long transfer
        // must look for a cancellation here.
        if (patience.cancelled.stop_requested()) return problem(ECANCELED);
        // May take only a part of the bytes; the loop goes on after it. MSG_NOSIGNAL makes a
        // broken connection return EPIPE instead of raising a signal that would end the program.
        const ssize_t sent = ::send(descriptor, next, count, MSG_NOSIGNAL);
        if (sent >= 0) {
            next += sent;
            count -= size_t(sent);
        } else if (errno != EAGAIN && errno != EINTR) {
            return problem(errno);
        } else if (const auto waited = waitFor(POLLOUT); !waited) {
            return waited.error();
        }
    }
    return {};
}

// The peer gets what was sent before and then the end of the data. Receiving from it still works.
Result<void> Socket::finishSending() const {
    if (shutdown(descriptor, SHUT_WR) != 0) return problem(errno);
    return {};
}

// Counts the bytes that the peer's system hasn't confirmed, including those not sent yet. A failed
// query also gives 0.
size_t Socket::bytesOnTheirWay() const {
    int count = 0;
    return ioctl(descriptor, SIOCOUTQ, &count) == 0 ? size_t(count) : 0;
}

Result<void> Socket::waitForArrival() const {
    // Kept outside the wait, since reading SO_ERROR clears it. An error ends the wait too and
    // takes precedence over an empty queue.
    int reset = 0;
    const Result<void> arrived = waitUntilDone(patience, [&](int milliseconds) {
        socklen_t size = sizeof reset;
        getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &reset, &size);
        if (reset || bytesOnTheirWay() == 0) return true;
        // Merely sleeps, for 5 milliseconds at most, before the queue is looked at again.
        poll(nullptr, 0, std::min(milliseconds, 5));
        return false;
    });
    return reset ? problem(reset) : arrived;
}

Result<void> Socket::waitForData() const { return waitFor(POLLIN); }

SocketAddress Socket::ownAddress() const { return askAddress(descriptor, getsockname); }
SocketAddress Socket::peerAddress() const { return askAddress(descriptor, getpeername); }
