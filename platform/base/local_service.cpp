/*
 * Exchanges one text in each direction over a Unix stream socket, with a new connection for each
 * request. open() takes the name and starts a thread that runs State::serve(); send() connects,
 * writes its text and waits for the answer. Each side marks the end of its text by closing its
 * direction, and each checks that the other belongs to the same user. Callers are served one after
 * another, so a slow receive function delays those behind.
 */
#include "platform/base/local_service.h"

#include <fmt/format.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <utility>

#include "platform/base/places.h"
#include "platform/base/thread.h"

namespace {
// Bounds the memory that one peer's text can take. It applies to answers as well as requests.
constexpr size_t longestText = 1 << 20;
// The limit holds for each single call that waits, not for the whole text.
constexpr int patience = 2; // seconds, for a peer that neither sends nor receives

// Braces are evaluated from left to right, so errno is copied before the formatting can change it.
Error systemError(const char* doing) { return {errno, fmt::format("{}: {}", doing, strerror(errno))}; }

class Socket {
public:
    // Takes ownership of the descriptor. A failed one, -1, is accepted too; callers find it by
    // comparing the socket with 0.
    explicit Socket(int descriptor)
        : descriptor(descriptor) {
        const timeval limit{patience, 0};
        setsockopt(descriptor, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
        setsockopt(descriptor, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
    }
    Socket(Socket&& other) noexcept
        : descriptor(std::exchange(other.descriptor, -1)) {}
    ~Socket() {
        if (descriptor >= 0) close(descriptor);
    }
    operator int() const { return descriptor; }

    bool sameUser() const {
        ucred peer{};
        socklen_t size = sizeof peer;
        // The kernel supplies these credentials, not the peer. If they can't be read, the peer
        // counts as another user.
        return getsockopt(descriptor, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == getuid();
    }
    // Both sides send one text each and then close their side for writing.
    bool sendAll(std::string_view text) const {
        while (!text.empty()) {
            // One call may take only part of the text. The flag turns a vanished peer into an
            // error; otherwise SIGPIPE would end the program.
            const ssize_t sent = ::send(descriptor, text.data(), text.size(), MSG_NOSIGNAL);
            if (sent <= 0) return false;
            text.remove_prefix(size_t(sent));
        }
        // Without this the other side's receiveAll() would wait for more until its time limit and
        // fail.
        return shutdown(descriptor, SHUT_WR) == 0;
    }
    Result<std::string> receiveAll() const {
        std::string text;
        char part[4096];
        // Zero means that the peer has finished. A timeout gives -1, so an incomplete text is
        // never returned as a whole one.
        for (ssize_t count; (count = recv(descriptor, part, sizeof part, 0)) != 0;) {
            if (count < 0) return systemError("listening to another program");
            text.append(part, size_t(count));
            if (text.size() > longestText) return Error{EMSGSIZE, "another program says too much"};
        }
        return text;
    }

private:
    int descriptor;
};

Socket newSocket() { return Socket(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)); }

// An abstract address without a file, so nothing is left behind if a program dies. It contains the settings folder,
// since programs with other settings must not talk to each other.
std::pair<sockaddr_un, socklen_t> addressOf(std::string_view name) {
    // At most 6 + 10 + 1 + 16 + 1 + 60 = 94 bytes, which fits the 107 after the leading zero.
    // Names that agree in their first 60 bytes are the same service.
    const std::string full =
        fmt::format("kavex-{}-{:x}-{}", getuid(), std::hash<std::string>()(configFolder()), name.substr(0, 60));
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // The zero byte left in front marks the address as abstract. The length returned must be
    // exact, as further zeros would count as part of the name.
    memcpy(address.sun_path + 1, full.data(), full.size());
    return {address, socklen_t(offsetof(sockaddr_un, sun_path) + 1 + full.size())};
}
} // namespace

struct LocalService::State {
    Socket listener;
    Receive receive;
    // Declared last and so destroyed first, while the listener and the function that serve() uses
    // still exist.
    Thread thread;

    void serve(std::stop_token stop) {
        constexpr int lookEvery = 100; // milliseconds between checks whether to stop
        while (!stop.stop_requested()) {
            pollfd ready{listener, POLLIN, 0};
            // Nobody called within the time, or a signal interrupted the wait; either way it is
            // time to look at the stop request.
            if (poll(&ready, 1, lookEvery) <= 0) continue;
            const Socket caller(accept4(listener, nullptr, nullptr, SOCK_CLOEXEC));
            if (caller < 0 || !caller.sameUser()) continue;
            if (const auto text = caller.receiveAll()) caller.sendAll(receive(*text));
        }
    }
};

Result<LocalService> LocalService::open(std::string_view name, Receive receive) {
    Socket listener = newSocket();
    const auto [address, size] = addressOf(name);
    // Binding fails while another socket has this address, which is how a second service of the
    // same name is refused.
    if (listener < 0 || bind(listener, reinterpret_cast<const sockaddr*>(&address), size) != 0 ||
        listen(listener, 8) != 0)
        return systemError("opening a service");
    auto state = std::make_unique<State>(std::move(listener), std::move(receive));
    // The thread keeps a pointer to the State on the heap, which stays valid when the LocalService
    // is moved.
    state->thread = Thread("service", [self = state.get()](std::stop_token stop) { self->serve(stop); });
    return LocalService(std::move(state));
}

LocalService::LocalService(std::unique_ptr<State> state)
    : state(std::move(state)) {}
// These are defined here because only this file knows the complete State that the pointer has to
// delete.
LocalService::LocalService(LocalService&&) noexcept = default;
LocalService& LocalService::operator=(LocalService&&) noexcept = default;
LocalService::~LocalService() = default;

Result<std::string> LocalService::send(std::string_view name, std::string_view text) {
    const Socket socket = newSocket();
    const auto [address, size] = addressOf(name);
    if (socket < 0 || connect(socket, reinterpret_cast<const sockaddr*>(&address), size) != 0)
        return systemError("reaching another program");
    // Checked before anything is sent, since a program of any user can take an abstract address.
    if (!socket.sameUser()) return Error{EPERM, "the service belongs to another user"};
    if (!socket.sendAll(text)) return systemError("speaking to another program");
    return socket.receiveAll();
}
