/*
 * Lets CProxySocket talk to a scripted proxy on the local machine. Each script lists the bytes
 * that the proxy expects and its replies, so the tests check the exact requests, the resulting
 * error and that the server's first bytes are left unread. Further tests cover waiting for
 * callers, unusable names and the Base64 functions.
 */
#include "photo_browser/transfer/proxy_socket.h"

#include <gtest/gtest.h>

#include <cerrno>

#include "photo_browser/transfer/base64.h"
#include "photo_browser/transfer/test_peer.h"

using namespace std::string_literals;

namespace {
// One step of the script: the proxy first reads as many bytes as `heard` has, then sends `answer`.
// If `heard` is empty, it replies without waiting for a request.
struct Exchange {
    std::string heard, answer;
};

// A proxy that sends its replies in parts. The server's first bytes follow directly behind the last reply.
struct TestProxy {
    // This and `heard` must stay above `peer`, whose thread may use them as soon as it is created.
    std::vector<Exchange> exchanges;
    std::string heard;
    TestPeer peer{[this](const Socket& caller, TestPeer&) {
        for (const Exchange& each : exchanges) {
            heard += TestPeer::read(caller, each.heard.size());
            // The pause between the halves usually makes the client see an incomplete reply first,
            // which its receive() has to complete.
            const size_t half = each.answer.size() / 2;
            (void)caller.send(each.answer.substr(0, half));
            Sleep(5);
            (void)caller.send(each.answer.substr(half) + (&each == &exchanges.back() ? "hello" : ""));
        }
        // Keeps the connection open until the client closes it.
        TestPeer::read(caller);
    }};

    std::string expected() const {
        std::string all;
        for (const Exchange& each : exchanges)
            all += each.heard;
        return all;
    }
};

// The suffix s keeps the zero bytes, at which a plain literal would end.
const std::string granted4 = "\0\x5A\0\0\0\0\0\0"s, granted5 = "\5\0\0\1\0\0\0\0\0\0"s;
} // namespace

TEST(ProxySocket, SpeaksWithEveryKindOfProxy) {
    // The ending .invalid is reserved for names that never resolve, so these cases reach the proxy
    // by name or fail. "\0\x15" is port 21 in two bytes.
    const std::string known = "192.0.2.7", unknown = "photos.invalid", port21 = "\0\x15"s;
    const std::string address = "\xC0\0\2\7"s;
    struct Case {
        const char* name;
        ProxySettings proxy;
        std::string host;
        std::vector<Exchange> exchanges;
        ProxyError error = ProxyError::None;
    };
    const ProxySettings login5{Socks5Proxy, "", 0, "anna", "secret"}, loginHttp{HttpProxy, "", 0, "anna", "secret"};
    // With SOCKS4 an unknown name ends before the proxy is called, so that script is empty. The
    // name in the reply of "5 by name" checks an address of variable length. The login of 256
    // letters doesn't fit the length byte, and the endless header exceeds the limit of 16,384
    // bytes. "http, refused" and "no http" have no blank line, since such replies must be refused
    // before the header ends.
    for (const Case& each : std::initializer_list<Case>{
             {"4", {Socks4Proxy}, known, {{"\4\1"s + port21 + address + "\0"s, granted4}}},
             {"4, refused",
              {Socks4Proxy},
              known,
              {{"\4\1"s + port21 + address + "\0"s, "\0\x5B\0\0\0\0\0\0"s}},
              ProxyError::Refused},
             {"4, unknown name", {Socks4Proxy}, unknown, {}, ProxyError::UnknownHost},
             {"4a", {Socks4aProxy}, unknown, {{"\4\1"s + port21 + "\0\0\0\1\0"s + unknown + "\0"s, granted4}}},
             {"5", {Socks5Proxy}, known, {{"\5\1\0"s, "\5\0"s}, {"\5\1\0\1"s + address + port21, granted5}}},
             {"5 by name",
              {Socks5Proxy},
              unknown,
              {{"\5\1\0"s, "\5\0"s}, {"\5\1\0\3\x0E"s + unknown + port21, "\5\0\0\3\4home\0\0"s}}},
             {"5 with login",
              login5,
              known,
              {{"\5\2\2\0"s, "\5\2"s}, {"\1\4anna\6secret"s, "\1\0"s}, {"\5\1\0\1"s + address + port21, granted5}}},
             {"5, wrong login",
              login5,
              known,
              {{"\5\2\2\0"s, "\5\2"s}, {"\1\4anna\6secret"s, "\1\1"s}},
              ProxyError::LoginRefused},
             {"5, long login",
              {Socks5Proxy, "", 0, std::string(256, 'a'), ""},
              known,
              {{"\5\2\2\0"s, "\5\2"s}},
              ProxyError::LoginRefused},
             {"5, login missing", {Socks5Proxy}, known, {{"\5\1\0"s, "\5\2"s}}, ProxyError::LoginMissing},
             {"5, no method", login5, known, {{"\5\2\2\0"s, "\5\xFF"s}}, ProxyError::UnknownMethod},
             {"5 is 4", {Socks5Proxy}, known, {{"\5\1\0"s, "\4\0"s}}, ProxyError::OtherVersion},
             {"5, refused",
              {Socks5Proxy},
              known,
              {{"\5\1\0"s, "\5\0"s}, {"\5\1\0\1"s + address + port21, "\5\5\0\1\0\0\0\0\0\0"s}},
              ProxyError::Refused},
             {"http",
              {HttpProxy},
              unknown,
              {{"CONNECT photos.invalid:21 HTTP/1.1\r\nHost: photos.invalid:21\r\n\r\n",
                "HTTP/1.0 200 Yes\r\nVia: a\r\n\r\n"}}},
             {"http with login",
              loginHttp,
              known,
              {{"CONNECT 192.0.2.7:21 HTTP/1.1\r\nHost: 192.0.2.7:21\r\nAuthorization: Basic YW5uYTpzZWNyZXQ=\r\n"
                "Proxy-Authorization: Basic YW5uYTpzZWNyZXQ=\r\n\r\n",
                "HTTP/1.1 200 \r\n\r\n"}}},
             {"http, refused",
              {HttpProxy},
              known,
              {{"CONNECT 192.0.2.7:21 HTTP/1.1\r\nHost: 192.0.2.7:21\r\n\r\n", "HTTP/1.1 407 Login\r\n"}},
              ProxyError::Refused},
             {"no http",
              {HttpProxy},
              known,
              {{"CONNECT 192.0.2.7:21 HTTP/1.1\r\nHost: 192.0.2.7:21\r\n\r\n", "SSH-2.0"}},
              ProxyError::Refused},
             {"http without end",
              {HttpProxy},
              known,
              {{"CONNECT 192.0.2.7:21 HTTP/1.1\r\nHost: 192.0.2.7:21\r\n\r\n",
                "HTTP/1.1 200 " + std::string(20'000, 'x')}},
              ProxyError::Refused},
         }) {
        SCOPED_TRACE(each.name);
        TestProxy server{each.exchanges};
        ProxySettings proxy = each.proxy;
        proxy.host = "127.0.0.1";
        // The port is known only now, because the system chooses it when the server starts.
        proxy.port = server.peer.port();
        CProxySocket socket(proxy, Patience{60'000});
        EXPECT_EQ(bool(socket.Connect(each.host, 21)), each.error == ProxyError::None);
        EXPECT_EQ(socket.GetProxyError(), each.error);
        EXPECT_EQ(server.heard, server.expected());
        // After success the next five bytes must be the server's. After a failure the socket must
        // be closed; if it were still open, "hello" could turn up here.
        EXPECT_EQ(socket ? TestPeer::read(*socket.operator->(), 5) : "", each.error == ProxyError::None ? "hello" : "");
    }
}

TEST(ProxySocket, ProxiesWaitForCallers) {
    for (const ProxyKind kind : {Socks4Proxy, Socks5Proxy}) {
        // The address in these replies is 0, so ListenOnProxy must replace it by that of the
        // proxy, 127.0.0.1. 0x1389 is 5001.
        const std::string bound4 = "\0\x5A\x13\x89\0\0\0\0"s, bound5 = "\5\0\0\1\0\0\0\0\x13\x89"s; // port 5001
        // The last reply follows without another request, so ListenOnProxy must leave it unread
        // for Accept.
        TestProxy server{
            kind == Socks4Proxy
                ? std::vector<Exchange>{{"\4\2\0\0\xC0\0\2\7\0"s, bound4}, {"", granted4}}
                : std::vector<Exchange>{{"\5\1\0"s, "\5\0"s}, {"\5\2\0\1\xC0\0\2\7\0\0"s, bound5}, {"", granted5}}};
        CProxySocket socket({kind, "127.0.0.1", server.peer.port()});
        EXPECT_EQ(socket.ListenOnProxy(0xC0000207).valueOr({}), (SocketAddress{0x7F000001, 5001}));
        EXPECT_EQ(server.heard, server.expected());
        EXPECT_TRUE(socket.Accept());
        EXPECT_EQ(TestPeer::read(*socket.operator->(), 5), "hello");
    }
    // This kind is refused before any connection is tried, so nothing has to listen on port 1.
    EXPECT_FALSE(CProxySocket({HttpProxy, "127.0.0.1", 1}).ListenOnProxy(0xC0000207));
}

TEST(ProxySocket, NamesAreNoCommands) {
    TestProxy server;
    CProxySocket socket({HttpProxy, "127.0.0.1", server.peer.port()});
    // The second name would add a header line to the request, and the last is one byte longer than
    // the limit of 255.
    for (const std::string& name : {""s, "a\r\nX: y"s, "a b"s, "a\0b"s, std::string(256, 'a')})
        EXPECT_EQ(socket.Connect(name, 21).error().code, EINVAL);
    // The name "a" is usable, so this error comes from connecting to the proxy, whose own name
    // can't be resolved.
    EXPECT_EQ(CProxySocket({HttpProxy, "proxy.invalid", 1}).Connect("a", 21).error().code, EINVAL);
}

TEST(Base64, GoesBothWays) {
    // One, two and three bytes show both lengths of padding and none; the last pair has a zero
    // byte and the characters / and +.
    for (const auto& [bytes, text] : std::initializer_list<std::pair<std::string, std::string>>{
             {"", ""}, {"M", "TQ=="}, {"Ma", "TWE="}, {"Man", "TWFu"}, {"\xFF\xEF\0"s, "/+8A"}}) {
        EXPECT_EQ(Base64EncodeText(bytes), text);
        EXPECT_EQ(Base64Decode(text), bytes);
    }
    // Three bytes become four letters, so 90 give 120, with no line breaks between them.
    EXPECT_EQ(Base64EncodeText(std::string(90, 'x')).size(), 120U);
    EXPECT_EQ(Base64Decode(" TW\r\nFu "), "Man");
    EXPECT_FALSE(Base64Decode("TWF*"));
    // A fifth letter alone has too few bits for a byte.
    EXPECT_FALSE(Base64Decode("TWFuT"));
}
