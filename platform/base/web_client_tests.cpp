/*
 * Runs the web client against a small HTTP server on a thread of the same process. Each test
 * starts a Server with a fixed answer, sends requests to it without a proxy, and checks what the
 * receiver got or which error code came back. The server records what it hears, and the receiver
 * can refuse after a chosen number of bytes, so both ends of a transfer can be checked.
 */
#include <gtest/gtest.h>

#include <cerrno>

#include "platform/base/thread.h"
#include "platform/base/web_client.h"

namespace {
// Gives the same answer to each request. Without an answer it keeps the connection open and sends nothing.
struct Server {
    explicit Server(std::string answer)
        : thread("server", [this, answer = std::move(answer)](const std::stop_token&) {
            while (const auto caller = listener.accept()) {
                // While no request has come, rfind() gives npos and find() from there fails too,
                // so reading goes on until a blank line follows the last "GET ".
                while (heard.find("\r\n\r\n", heard.rfind("GET ")) == std::string::npos) {
                    char bytes[1000];
                    const size_t count = caller->receive(bytes, sizeof bytes).valueOr(0);
                    if (count == 0) break; // the client has closed the connection without a request
                    heard.append(bytes, count);
                }
                if (answer.empty()) (void)caller->waitForData();
                (void)caller->send(answer);
            }
        }) {}
    ~Server() { stop.request_stop(); }
    std::string url() const { return "http://127.0.0.1:" + std::to_string(listener.ownAddress().port) + "/a?b"; }

    // The order of these members matters: the thread uses the others, so it must be constructed
    // last and destroyed first.
    std::stop_source stop;
    // Port 0 lets the system choose a free port, which url() then asks for.
    const Socket listener = *Socket::listen({0x7F000001, 0}, {10'000, stop.get_token()});
    std::string heard;
    const Thread thread;
};

struct Received : WebReceiver {
    bool OnAnswer(const WebAnswer& given) override {
        answer = given;
        return wanted > 0;
    }
    bool OnBytes(std::string_view more) override {
        bytes += more;
        // With `wanted` = 5, the five bytes of "bytes" already end the request, since 5 < 5 is
        // false; with 6 it goes on.
        return bytes.size() < wanted;
    }
    explicit Received(size_t wanted = SIZE_MAX)
        : wanted(wanted) {}
    const size_t wanted;
    WebAnswer answer;
    std::string bytes;
};

int codeOf(const Result<void>& result) { return result ? 0 : result.error().code; }
} // namespace

TEST(WebClient, GivesWhatTheServerSays) {
    const Server server("HTTP/1.1 203 Not Quite\r\nContent-Type: Image/PNG; x=y\r\ncontent-length:  5\r\n"
                        "Connection: close\r\n\r\nbytes");
    const auto client = openWebClient();
    ASSERT_TRUE(client) << client.error().text;
    Received received;
    ASSERT_TRUE((*client)->get({.url = server.url(),
                                .accept = "image/png",
                                .referer = "http://x/\r\nEvil: 1",
                                .agent = "me",
                                .way = WebRequest::Direct},
                               received));
    const WebAnswer& answer = received.answer;
    EXPECT_EQ(answer.code, 203);
    EXPECT_EQ(answer.reason + "|" + answer.contentType + "|" + received.bytes, "Not Quite|Image/PNG; x=y|bytes");
    EXPECT_EQ(answer.length, 5U);
    EXPECT_EQ(server.heard.find("GET /a?b HTTP/1.1\r\n"), 0U) << server.heard;
    // The two headers follow each other directly, which shows that the Referer was left out
    // because of its line break.
    EXPECT_NE(server.heard.find("\r\nAccept: image/png\r\nUser-Agent: me\r\n"), std::string::npos) << server.heard;
}

TEST(WebClient, UnpacksWhatNobodyWantedPacked) {
    constexpr char packed[] = "\x1f\x8b\x08\0\0\0\0\0\x02\x03\x4b\xaa\x2c\x49\x2d\x06\0\xce\x43\x99\xb1\x05\0\0";
    // sizeof also counts the null that ends the literal, and it doesn't stop at the nulls inside
    // the data as strlen() would.
    const Server server("HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nConnection: close\r\n\r\n" +
                        std::string(packed, sizeof packed));
    Received received;
    EXPECT_TRUE((*openWebClient())->get({.url = server.url(), .way = WebRequest::Direct}, received));
    EXPECT_EQ(received.bytes, "bytes");
}

TEST(WebClient, TellsWhenAnAnswerIsNotWhole) {
    struct Case {
        const char* answer;
        size_t wanted;
        int code;
    };
    // The first two answers break off: 5 of 9 promised bytes, and chunks without the final empty
    // one. The 204 has no content, yet OnAnswer() must still be called and can refuse. Without a
    // length, the closed connection is a valid end, so the case with 6 wanted bytes succeeds.
    for (const Case& each : std::initializer_list<Case>{
             {"HTTP/1.1 200 OK\r\nContent-Length: 9\r\nConnection: close\r\n\r\nbytes", SIZE_MAX, -1},
             {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\nConnection: close\r\n\r\n5\r\nbytes\r\n", SIZE_MAX, -1},
             {"nonsense\r\n\r\n", SIZE_MAX, -1},
             {"HTTP/1.1 204 Empty\r\nConnection: close\r\n\r\n", 0, ECANCELED},
             {"HTTP/1.1 200 OK\r\nConnection: close\r\n\r\nbytes", 5, ECANCELED},
             {"HTTP/1.1 200 OK\r\nConnection: close\r\n\r\nbytes", 6, 0},
             {"", SIZE_MAX, ETIMEDOUT},
         }) {
        const Server server(each.answer);
        Received received(each.wanted);
        // Only the silent server gets the short patience of 200 ms; the others get a minute, so
        // that a slow machine doesn't cause a timeout.
        const auto result =
            (*openWebClient())
                ->get({.url = server.url(), .way = WebRequest::Direct, .patience = {*each.answer ? 60'000 : 200}},
                      received);
        EXPECT_EQ(codeOf(result), each.code) << each.answer;
    }
}

TEST(WebClient, CanBeStoppedWhileItWaits) {
    const Server silent("");
    std::stop_source wish;
    const Thread user("user", [&](const std::stop_token&) {
        Sleep(50);
        wish.request_stop();
    });
    Received received;
    // The patience is far longer than the 50 ms until the wish, so a result of ECANCELED shows
    // that the token ended the wait.
    const WebRequest request{.url = silent.url(), .way = WebRequest::Direct, .patience = {60'000, wish.get_token()}};
    EXPECT_EQ(codeOf((*openWebClient())->get(request, received)), ECANCELED);
}
