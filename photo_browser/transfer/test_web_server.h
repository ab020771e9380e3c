// A local web server with the given pages.
#pragma once

#include <map>
#include <mutex>

#include "photo_browser/transfer/test_peer.h"

// Handles one request per connection: talk() records it, looks up its path in the pages and
// replies, with 404 if there is none. The requests are written by the peer's thread and read by
// the test, hence the lock.
class TestWebServer {
public:
    struct Page {
        std::string body;
        std::string type = "text/html";
        std::string status = "200 OK";
        std::string headers = {}; // each ends with a line break
        // A positive number announces more than is sent, so the client sees a transfer that breaks
        // off.
        size_t missingBytes = 0;  // difference between Content-Length and the sent bytes
    };

    explicit TestWebServer(std::map<std::string, Page> pages)
        : pages(std::move(pages)) {}

    // The login is inserted as it is, so it must bring its own @, as in "anna:secret@".
    std::string url(const std::string& object, const std::string& login = {}) const {
        return "http://" + login + "127.0.0.1:" + std::to_string(peer.port()) + object;
    }
    // Returns the complete requests in the order of their arrival.
    std::vector<std::string> heard() const {
        const std::lock_guard guard(lock);
        return requests;
    }
    // Returns the requested paths, sorted.
    std::string asked() const {
        std::vector<std::string> objects;
        for (const std::string& request : heard())
            objects.push_back(request.substr(4, request.find(' ', 4) - 4));
        std::ranges::sort(objects);
        std::string all;
        for (const std::string& object : objects)
            all += object + " ";
        return all;
    }

private:
    void talk(const Socket& caller) {
        std::string request;
        for (std::string line; !(line = TestPeer::readLine(caller)).empty();)
            request += line + "\n";
        // A connection that closes without a request isn't recorded.
        if (request.empty()) return;
        {
            const std::lock_guard guard(lock);
            // Recorded before the reply is sent, so a test that has got the reply also finds its
            // request.
            requests.push_back(request);
        }
        static const Page missing{.status = "404 Not Found"};
        const auto found = pages.find(request.substr(4, request.find(' ', 4) - 4));
        const Page& page = found != pages.end() ? found->second : missing;
        (void)caller.send("HTTP/1.1 " + page.status + "\r\nContent-Type: " + page.type +
                          "\r\nContent-Length: " + std::to_string(page.body.size() + page.missingBytes) +
                          "\r\nConnection: close\r\n" + page.headers + "\r\n");
        (void)caller.send(page.body);
    }

    const std::map<std::string, Page> pages;
    mutable std::mutex lock;
    std::vector<std::string> requests;
    // Must stay the last member: its thread calls talk(), which uses the members above.
    TestPeer peer{[this](const Socket& caller, TestPeer&) { talk(caller); }};
};
