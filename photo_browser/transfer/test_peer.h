// A local server whose behaviour is defined by the test. It handles one connection after the other.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/socket.h"
#include "platform/base/thread.h"

class TestPeer {
public:
    using Talk = std::function<void(const Socket& caller, TestPeer& peer)>;

    explicit TestPeer(Talk talk)
        : listener(*Socket::listen({0x7F000001, 0}, {600'000, stop.get_token()}))
        , thread("peer", [this, talk = std::move(talk)](const std::stop_token&) {
            while (auto caller = listener.accept())
                talk(*caller, *this);
        }) {}
    ~TestPeer() { stop.request_stop(); }

    uint16_t port() const { return listener.ownAddress().port; }
    static std::string readLine(const Socket& caller) {
        std::string line;
        for (char letter = 0; caller.receive(&letter, 1).valueOr(0) == 1 && letter != '\n';)
            if (letter != '\r') line += letter;
        return line;
    }
    static std::string read(const Socket& caller, size_t count = SIZE_MAX) { // reads that many bytes, or until the end
        std::string bytes;
        for (char part[4096]; bytes.size() < count;) {
            const size_t came = caller.receive(part, std::min(sizeof part, count - bytes.size())).valueOr(0);
            if (came == 0) break;
            bytes.append(part, came);
        }
        return bytes;
    }

    static void skip(const Socket& caller) {
        std::string part(1 << 20, 0);
        while (caller.receive(part.data(), part.size()).valueOr(0) > 0) {
        }
    }

    std::stop_source stop;
    const Socket listener;

private:
    const Thread thread;
};

// A simple FTP server, which supports PASV and STOR. It replies to a command with the first rule whose beginning
// matches. The reply "" closes the connection.
struct TestFtpServer {
    using Rules = std::vector<std::pair<std::string, std::string>>;

    explicit TestFtpServer(Rules special = {}, std::string greeting = "220 Ready")
        : rules(std::move(special))
        , greeting(std::move(greeting)) {
        const Rules usual{{"USER", "331 Password"}, {"PASS", "230 In"}, {"TYPE", "200 Binary"}, {"MKD", "257 Made"},
                          {"CWD", "250 There"},     {"STOR", "150 Go"}, {"", "200 Fine"}};
        rules.insert(rules.end(), usual.begin(), usual.end());
    }
    // Waits for the end of the connection and returns all commands.
    const std::vector<std::string>& heard() const {
        ended.wait(60'000);
        return commands;
    }
    Rules rules;                    // the first that fits counts; may be changed between two connections
    std::vector<std::string> files; // contents of the received files
    std::string afterFile = "226 Stored";
    bool keepsFiles = true;
    size_t mostBytes = SIZE_MAX;           // for each file; then the data connection is closed
    std::string otherAddress = "10,0,0,5"; // the address in the reply to PASV, which clients must ignore

private:
    void talk(const Socket& caller) {
        answerAll(caller);
        ended.set();
    }

    void answerAll(const Socket& caller) {
        (void)caller.send(greeting + "\r\n");
        for (std::string line; !(line = TestPeer::readLine(caller)).empty();) {
            commands.push_back(line);
            const std::string answer = answerTo(line);
            if (answer.empty() || !caller.send(answer + "\r\n")) return;
            if (!line.starts_with("STOR") || answer[0] != '1') continue;
            const Socket file = *data->accept();
            if (keepsFiles)
                files.push_back(TestPeer::read(file, mostBytes));
            else
                TestPeer::skip(file);
            (void)caller.send(afterFile + "\r\n");
        }
    }

    std::string answerTo(const std::string& command) {
        for (const auto& [start, answer] : rules)
            if (command.starts_with(start) && (start != "" || command != "PASV")) return answer;
        data = std::make_unique<Socket>(*Socket::listen({0x7F000001, 0}));
        const int port = data->ownAddress().port;
        return "227 Passive (" + otherAddress + "," + std::to_string(port >> 8) + "," + std::to_string(port & 255) +
               ")";
    }

    const std::string greeting;
    std::vector<std::string> commands;
    mutable Event ended;
    std::unique_ptr<Socket> data;
    TestPeer peer{[this](const Socket& caller, TestPeer&) { talk(caller); }};

public:
    uint16_t port() const { return peer.port(); }
};
