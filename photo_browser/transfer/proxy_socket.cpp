/*
 * Opens a connection to a server, either directly or by asking a SOCKS4, SOCKS5 or HTTP proxy for
 * it. The public connecting methods choose a target and pass it to connectTo; with a proxy, ask()
 * dials the proxy and runs the handshake for its kind, which reads the stored target. A handshake
 * takes exactly the bytes of the replies from the socket, because the same socket carries the
 * peer's data afterwards. For a listening proxy, ListenOnProxy reads the first reply and Accept
 * the second on that same connection, so they must be called in this order.
 */
#include "photo_browser/transfer/proxy_socket.h"

#include <fmt/format.h>

#include <algorithm>
#include <cerrno>

#include "photo_browser/transfer/base64.h"

namespace {
constexpr size_t longestText = 255; // of names, users and passwords, since their length is sent as one byte
constexpr size_t longestAnswer = 16'384;

// Gives the lowest `count` bytes with the highest first, the byte order of SOCKS: port 21 becomes
// the bytes 0 and 21.
std::string bytesOf(uint64_t number, int count) {
    std::string bytes;
    for (int shift = 8 * (count - 1); shift >= 0; shift -= 8)
        bytes += char(number >> shift);
    return bytes;
}
// Reverses bytesOf: the bytes 0x13 and 0x89 give 5001. Without the cast, a byte above 127 could be
// negative and overwrite the higher bits.
uint32_t numberIn(std::string_view bytes) {
    uint32_t number = 0;
    for (const char byte : bytes)
        number = number << 8 | uint8_t(byte);
    return number;
}
// The text may have at most 255 bytes. Connect ensures this for names, greetSocks5 for the login.
std::string withLength(const std::string& text) { return char(text.size()) + text; }

std::string addressText(SocketAddress address) {
    const uint32_t host = address.host;
    return fmt::format("{}.{}.{}.{}", host >> 24, host >> 16 & 255, host >> 8 & 255, host & 255);
}

// The name is inserted into text lines and zero-terminated texts, so it mustn't contain control characters.
bool isPlainName(std::string_view name) {
    // A blank is refused as well, since it would end the address in the CONNECT line. Bytes above
    // 127 pass.
    return !name.empty() && name.size() <= longestText &&
           std::ranges::all_of(name, [](char letter) { return uint8_t(letter) > ' ' && letter != 127; });
}

// Whether this is a successful response such as "HTTP/1.1 200 Connected", or may become one.
bool mayGrant(std::string_view answer) {
    constexpr std::string_view start = "HTTP/";
    // Compares only as many characters as have arrived, so "HT" still passes.
    if (answer.substr(0, start.size()) != start.substr(0, answer.size())) return false;
    const size_t end = answer.find("\r\n"), blank = answer.find(' ');
    // The status counts only once the first line is complete: "HTTP/1.1 407 Login" passes until
    // its line break has come, then the 4 ends the attempt.
    return end == std::string_view::npos || (blank < end && answer[blank + 1] == '2');
}
} // namespace

CProxySocket::CProxySocket(ProxySettings proxy, Patience patience)
    : proxy(std::move(proxy))
    , patience(std::move(patience)) {}

// Ends a failed handshake: the half-used connection is closed, so the object tests as false. A
// cancelled attempt gets its own code, since callers must be able to tell it from a refusal.
Error CProxySocket::fail(ProxyError reason) {
    proxyError = reason;
    Close();
    return {patience.cancelled.stop_requested() ? ECANCELED : ECONNREFUSED, "the proxy refuses the connection"};
}

// ---- connecting -----------------------------------------------------------------------------------------------------

Result<void> CProxySocket::Connect(const std::string& host, uint16_t port) {
    Close();
    proxyError = ProxyError::None;
    if (!isPlainName(host)) return Error{EINVAL, "the server's name can't be used"};
    if (proxy.kind == HttpProxy) return connectTo({host, {0, port}}); // HTTP proxies resolve names themselves
    const auto address = findHost(host, port, patience);
    if (address) return connectTo({host, *address});
    // Without a proxy nobody else could resolve the name, and after cancelling no further attempt
    // may start.
    if (proxy.kind == NoProxy || address.error().code == ECANCELED) return address.error();
    if (proxy.kind == Socks4Proxy) {
        proxyError = ProxyError::UnknownHost;
        return address.error();
    }
    // SOCKS4a and SOCKS5 proxies can resolve names themselves. The host 0 makes the handshake send
    // the name.
    return connectTo({host, {0, port}});
}

Result<void> CProxySocket::ConnectAddress(SocketAddress address) {
    Close();
    return connectTo({addressText(address), address});
}

Result<void> CProxySocket::ConnectBeside(const CProxySocket& other, uint16_t port) {
    Close();
    proxy = other.proxy;
    patience = other.patience;
    // If the other connection was made by name, its host is 0 and the name is sent again.
    return connectTo({other.target.name, {other.target.address.host, port}});
}

Result<void> CProxySocket::connectTo(const Target& wanted) {
    target = wanted;
    if (proxy.kind != NoProxy) {
        const auto answer = ask(Request::Connect);
        return answer ? Result<void>() : answer.error();
    }
    proxyError = ProxyError::None;
    auto connected = Socket::connect(target.address, patience);
    if (!connected) return connected.error();
    socket = std::move(*connected);
    return {};
}

Result<SocketAddress> CProxySocket::ListenOnProxy(uint32_t expectedPeer) {
    Close();
    target = {addressText({expectedPeer, 0}), {expectedPeer, 0}};
    if (proxy.kind == NoProxy || proxy.kind == HttpProxy) return Error{EOPNOTSUPP, "this proxy can't be called"};
    auto bound = ask(Request::Listen);
    if (bound && !bound->host) bound->host = (*this)->peerAddress().host; // 0 stands for the proxy's own address
    return bound;
}

Result<void> CProxySocket::Accept() {
    if (!socket) return Error{ENOTCONN, "nobody can call"};
    // The proxy sends this second reply when the peer has called. The peer's address in it isn't
    // needed, only whether the call was granted.
    const auto caller = proxy.kind == Socks5Proxy ? readSocks5Answer() : readSocks4Answer();
    return caller ? Result<void>() : caller.error();
}

// ---- requests to the proxy ------------------------------------------------------------------------------------------

Result<SocketAddress> CProxySocket::ask(Request request) {
    proxyError = ProxyError::None;
    auto connected = Socket::connect(proxy.host, proxy.port, patience);
    if (!connected) {
        proxyError = ProxyError::NotReached;
        return connected.error();
    }
    socket = std::move(*connected);
    if (proxy.kind == HttpProxy) return askHttp();
    return proxy.kind == Socks5Proxy ? askSocks5(request) : askSocks4(request);
}

Result<std::string> CProxySocket::receive(size_t count) {
    std::string bytes(count, 0);
    // The reply may arrive in pieces, so this continues until all bytes are there.
    for (size_t have = 0; have < count;) {
        const auto came = (*this)->receive(bytes.data() + have, count - have);
        if (!came) return came.error();
        if (*came == 0) return Error{ECONNRESET, "the proxy has ended the connection"};
        have += *came;
    }
    return bytes;
}

Result<SocketAddress> CProxySocket::askSocks4(Request request) {
    constexpr uint32_t nameFollows = 1; // the address 0.0.0.1
    const bool byName = !target.address.host;
    const std::string message = std::string{4, char(request)} + bytesOf(target.address.port, 2) +
                                bytesOf(byName ? nameFollows : target.address.host, 4) + '\0' +
                                (byName ? target.name + '\0' : std::string());
    if (!(*this)->send(message)) return fail(ProxyError::Refused);
    return readSocks4Answer();
}

Result<SocketAddress> CProxySocket::readSocks4Answer() {
    constexpr char granted = 90;
    const auto answer = receive(8);
    if (!answer || (*answer)[0] != 0 || (*answer)[1] != granted) return fail(ProxyError::Refused);
    // Here the port comes before the address, the other way round than in SOCKS5.
    return SocketAddress{numberIn(answer->substr(4, 4)), uint16_t(numberIn(answer->substr(2, 2)))};
}

Result<SocketAddress> CProxySocket::askSocks5(Request request) {
    if (const auto greeted = greetSocks5(); !greeted) return greeted.error();
    constexpr char byAddress = 1, byName = 3;
    const std::string host =
        target.address.host ? byAddress + bytesOf(target.address.host, 4) : byName + withLength(target.name);
    if (!(*this)->send(std::string{5, char(request), 0} + host + bytesOf(target.address.port, 2)))
        return fail(ProxyError::Refused);
    return readSocks5Answer();
}

Result<void> CProxySocket::greetSocks5() {
    constexpr char noLogin = 0, withPassword = 2;
    const bool hasLogin = !proxy.user.empty();
    // The second byte is the number of offered methods. A login is offered only if there is one,
    // and the proxy chooses.
    if (!(*this)->send(hasLogin ? std::string{5, 2, withPassword, noLogin} : std::string{5, 1, noLogin}))
        return fail(ProxyError::Refused);
    const auto method = receive(2);
    if (!method) return fail(ProxyError::Refused);
    if ((*method)[0] != 5) return fail(ProxyError::OtherVersion);
    if ((*method)[1] == noLogin) return {};
    if ((*method)[1] != withPassword) return fail(ProxyError::UnknownMethod);
    if (!hasLogin) return fail(ProxyError::LoginMissing);
    // A length of 256 would be sent as 0, so longer texts end the login before anything of it is
    // sent.
    if (std::max(proxy.user.size(), proxy.password.size()) > longestText) return fail(ProxyError::LoginRefused);
    const bool isSent = bool((*this)->send('\1' + withLength(proxy.user) + withLength(proxy.password)));
    const auto answer = isSent ? receive(2) : Error{};
    if (!answer || (*answer)[1] != 0) return fail(ProxyError::LoginRefused);
    return {};
}

Result<SocketAddress> CProxySocket::readSocks5Answer() {
    constexpr char address4 = 1, address6 = 4;
    const auto head = receive(5); // including the first byte of the address
    if (!head || (*head)[0] != 5 || (*head)[1] != 0) return fail(ProxyError::Refused);
    // One byte of the address is already in `head`: 3 of 4 remain for IPv4 and 15 of 16 for IPv6.
    // For a name that byte is its length, so "\4home" leaves 4. The port's two bytes follow.
    const size_t rest = (*head)[3] == address4 ? 3 : (*head)[3] == address6 ? 15 : uint8_t((*head)[4]);
    const auto tail = receive(rest + 2);
    if (!tail) return fail(ProxyError::Refused);
    const uint32_t host = (*head)[3] == address4 ? numberIn((*head)[4] + tail->substr(0, 3)) : 0;
    return SocketAddress{host, uint16_t(numberIn(tail->substr(rest)))};
}

Result<SocketAddress> CProxySocket::askHttp() {
    const std::string host = fmt::format("{}:{}", target.name, target.address.port);
    std::string message = fmt::format("CONNECT {} HTTP/1.1\r\nHost: {}\r\n", host, host);
    if (!proxy.user.empty()) {
        const std::string login = Base64EncodeText(proxy.user + ":" + proxy.password);
        message += fmt::format("Authorization: Basic {}\r\nProxy-Authorization: Basic {}\r\n", login, login);
    }
    if (!(*this)->send(message + "\r\n")) return fail(ProxyError::Refused);
    std::string answer;
    // The header's length isn't known beforehand, so it is read byte by byte up to the blank line;
    // a larger read could swallow the server's first bytes.
    while (!answer.ends_with("\r\n\r\n")) {
        const auto next = receive(1);
        if (!next || answer.size() > longestAnswer || !mayGrant(answer += *next)) return fail(ProxyError::Refused);
    }
    return SocketAddress{};
}
