/*
 * Runs real downloads against small servers on this computer and checks the error text, the
 * content and the final address. Download::run() starts an order, waits for its `ended` callback
 * and returns the error, which is empty on success. A test usually sends several orders through
 * one Download, so the reuse of a thread after Reset() is covered as well. The cases deal with
 * types and sizes, redirects, logins, endless answers and cancellation.
 */
#include "photo_browser/transfer/get_web_file_thread.h"

#include <gtest/gtest.h>

#include "photo_browser/transfer/test_web_server.h"

using Page = TestWebServer::Page;

namespace {
struct Download {
    CGetWebFileThread thread;
    std::string received, url;

    std::string run(WebFileOrder order, bool isCancelled = false) {
        // The callbacks below refer to this variable and to the members, so run() must wait for
        // the end before it returns.
        Event ended;
        // Cleared so that a failed download can't show the content of the one before.
        received = url = {};
        order.way = WebRequest::Direct;
        if (order.accept.empty()) order.accept = "text/*, image/gif";
        order.use = [&](const WebFile& file) -> Result<void> {
            // Has to be read inside the callback, because the file is deleted right after it.
            received = readTextFile(file.path).valueOr("?");
            url = file.url;
            return {};
        };
        order.ended = [&] { ended.set(); };
        // Has no effect before the first download; later it makes Start() possible again.
        thread.Reset();
        EXPECT_TRUE(thread.Start(std::move(order)));
        if (isCancelled) {
            // Gives the thread time to send its request, so that the cancellation meets a waiting
            // transfer.
            Sleep(100);
            thread.Cancel();
        }
        EXPECT_TRUE(ended.wait(60'000));
        // The final status is already set here, since Run() publishes it before it calls `ended`.
        const CGetWebFileThread::State state = thread.GetStatus();
        EXPECT_EQ(state.status, state.error.empty() ? CGetWebFileThread::Finished : CGetWebFileThread::Failed);
        return state.error;
    }
};

std::string header(const std::string& name, const std::string& value) { return name + ": " + value + "\r\n"; }
} // namespace

TEST(GetWebFileThread, TakesWhatWasOrdered) {
    const std::string picture(1500, 'x');
    const TestWebServer server({{"/a.gif", {picture, "image/gif"}},
                                {"/a.png", {picture, "image/png"}},
                                {"/cut.gif", {.body = picture, .type = "image/gif", .missingBytes = 1}},
                                {"/page", {"short", "Text/HTML; charset=utf-8"}},
                                {"/cut", {.body = "short", .missingBytes = 1}},
                                {"/my%20%C3%A4.gif", {picture, "image/gif"}}});
    struct Case {
        std::string url, error;
        uint64_t minimumSize = 0, maximumSize = 0;
    };
    Download download;
    // The picture has 1500 bytes, so 1500 as both limits shows that they are inclusive, while 1501
    // as minimum and 1499 as maximum just fail. The page has 5 bytes and passes a minimum of 1501,
    // because the limits of the order don't apply to pages. The address with a space and "ä" must
    // reach the server in its encoded form.
    for (const Case& each : std::initializer_list<Case>{
             {server.url("/a.gif"), ""},
             {server.url("/a.gif"), "", 1500, 1500},
             {server.url("/a.gif"), "Bad size.", 1501},
             {server.url("/a.gif"), "Bad size.", 0, 1499},
             {server.url("/a.png"), "Bad type."},
             {server.url("/page"), "", 1501},
             {server.url("/my \xC3\xA4.gif"), ""},
             {server.url("/none"), "Query error (404 Not Found)"},
             {"mailto:a@b", "Cannot parse url."},
             {"ftp://127.0.0.1/a.gif", "Unsupported protocol."},
         }) {
        EXPECT_EQ(download.run({.url = each.url, .minimumSize = each.minimumSize, .maximumSize = each.maximumSize}),
                  each.error)
            << each.url;
        // The order's callback fills `received`, so it must have run exactly when there was no
        // error.
        EXPECT_EQ(download.received.empty(), !each.error.empty()) << each.url;
    }
    // An answer that ends too early must fail without the callback seeing the partial file.
    for (const char* cut : {"/cut.gif", "/cut"}) {
        EXPECT_NE(download.run({.url = server.url(cut)}), "");
        EXPECT_EQ(download.received, "");
    }
    // The first address has to be in the domain too, not just the targets of redirects.
    EXPECT_EQ(download.run({.url = server.url("/a.gif"), .domain = "example.org"}), "Bad URL.");
}

TEST(GetWebFileThread, FollowsRedirectsToTheirEnd) {
    const auto to = [](const std::string& target) {
        return Page{.body = "moved", .status = "302 Found", .headers = header("Location", target)};
    };
    // Covers a relative path with a fragment, an absolute path, a redirect to itself and a target
    // outside the web.
    std::map<std::string, Page> pages{{"/d/start", to("../e/next?x#part")},
                                      {"/e/next?x", to("/end")},
                                      {"/end", {"here"}},
                                      {"/loop", to("loop")},
                                      {"/file", to("file:///etc/passwd")}};
    // Builds a chain from "/0" over "/20" to "/end". Starting at "/1" takes 20 redirects, which is
    // just allowed; starting at "/0" takes 21.
    for (int i = 0; i < 21; ++i)
        pages["/" + std::to_string(i)] = to(i < 20 ? std::to_string(i + 1) : "end");
    const TestWebServer server(pages);
    Download download;
    EXPECT_EQ(download.run({.url = server.url("/d/start")}), "");
    EXPECT_EQ(download.received, "here");
    EXPECT_EQ(download.url, server.url("/end"));
    EXPECT_EQ(download.run({.url = server.url("/1")}), "");
    EXPECT_EQ(download.run({.url = server.url("/0")}), "Too many redirects.");
    EXPECT_EQ(download.run({.url = server.url("/loop")}), "Too many redirects.");
    EXPECT_EQ(download.run({.url = server.url("/file")}), "Cannot parse url.");
}

TEST(GetWebFileThread, LogsInOnlyWhereItIsMeant) {
    // Refuses even the right login, so the tests look at the requests that were heard instead of
    // the result.
    const Page closed{.status = "401 Closed", .headers = header("WWW-Authenticate", "Basic realm=\"x\"")};
    const TestWebServer other({{"/", closed}});
    const TestWebServer server(
        {{"/", closed}, {"/away", {.status = "301 Moved", .headers = header("Location", other.url("/"))}}});
    const auto wasLoggedIn = [](const TestWebServer& at) {
        bool isThere = false;
        for (const std::string& request : at.heard()) {
            isThere |= request.find("\nAuthorization: Basic YW5uYTpzZWNyZXQ=\n") != std::string::npos; // anna:secret
            // The password must not appear in plain text anywhere in a request.
            EXPECT_EQ(request.find("secret"), std::string::npos) << request; // for example in the referer
        }
        return isThere;
    };
    Download download;
    const WebLogin login{"anna", "secret", server.url("/")};
    // Once the login comes from the order and once from the address. "/away" doesn't ask for a
    // login, and `other`, which does, isn't the server it is meant for, so neither may hear it.
    EXPECT_EQ(download.run({.url = server.url("/away"), .login = login}), "Query error (401 Closed)");
    EXPECT_EQ(download.run({.url = server.url("/away", "anna:secret@")}), "Query error (401 Closed)");
    EXPECT_FALSE(wasLoggedIn(server) || wasLoggedIn(other));
    // Replaces the 4 letters of "http", which gives the same server and port with encryption.
    const std::string secure = "https" + server.url("/").substr(4);
    download.run({.url = server.url("/"), .login = {"anna", "secret", secure}});
    EXPECT_FALSE(wasLoggedIn(server)) << "everybody could read it";
    download.run({.url = server.url("/"), .login = login});
    EXPECT_TRUE(wasLoggedIn(server));
    // The escapes stand for "anna" and "secret", so this also checks that a login in the address
    // is decoded.
    download.run({.url = other.url("/", "%61nna:secre%74@")});
    EXPECT_TRUE(wasLoggedIn(other));
}

TEST(GetWebFileThread, StopsAnEndlessAnswer) {
    // Announces no length, so only the count of received bytes can stop it. As the type is a page,
    // that happens beyond 32 MiB. The loop ends when sending fails because the client has hung up.
    const TestPeer endless([](const Socket& caller, TestPeer&) {
        TestPeer::readLine(caller);
        if (!caller.send("HTTP/1.1 200 OK\r\nContent-Type: text/html\r\n\r\n")) return;
        while (caller.send(std::string(1 << 20, ' '))) {
        }
    });
    const std::string url = "http://127.0.0.1:" + std::to_string(endless.port()) + "/";
    Download download;
    EXPECT_EQ(download.run({.url = url}), "Bad size.");

    // Never answers, so the cancellation has to interrupt the waiting client.
    const TestPeer silent([](const Socket& caller, TestPeer&) { TestPeer::read(caller); });
    const std::string silentUrl = "http://127.0.0.1:" + std::to_string(silent.port()) + "/";
    EXPECT_EQ(download.run({.url = silentUrl}, true), "User canceled.");
}
