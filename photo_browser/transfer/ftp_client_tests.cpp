/*
 * Runs the client against a TestFtpServer and compares the commands heard, the files received and
 * the resulting problem code. Rules set the server's replies to single commands, so that cases can
 * provoke refusals and broken replies. The first tests cover the logon and the greeting, those
 * with the FtpTransfer fixture whole sessions with a file. Log collects what the client reports,
 * to check the progress and that no password is shown.
 */
#include "photo_browser/transfer/ftp_client.h"

#include <fmt/ranges.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "photo_browser/transfer/test_peer.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

using Problem = CFTPClient::CFTPErrorException;
using Rules = TestFtpServer::Rules;

namespace {
struct Log : CFTPClient::Callback {
    std::vector<std::string> lines;
    std::vector<int> progress;
    void ShowLine(const std::string& line) override { lines.push_back(line); }
    void ShowProgress(int percent) override { progress.push_back(percent); }
};

// Returns 0 if the work succeeds, which is no Code. Exceptions of other types pass through and let
// the test fail.
int problemOf(const std::function<void()>& work) {
    try {
        work();
        return 0;
    } catch (const Problem& problem) {
        return problem.code;
    }
}

// With a firewall, the client connects to the proxy's address, which is then that of the test
// server. "photos.example" only appears in commands.
FtpLogonRequest requestFor(const TestFtpServer& server, FirewallKind firewall = NoFirewall) {
    const bool isDirect = firewall == NoFirewall;
    return {.proxy = {NoProxy, "127.0.0.1", isDirect ? uint16_t(0) : server.port(), "fire", "wall"},
            .firewall = firewall,
            .host = isDirect ? "127.0.0.1" : "photos.example",
            .port = isDirect ? server.port() : uint16_t(21),
            .user = "anna",
            .password = "secret",
            .account = "acc"};
}
} // namespace

TEST(FtpClient, LogsOnThroughEveryFirewall) {
    struct Case {
        FirewallKind kind;
        TestFtpServer::Rules answers;
        std::string commands; // the commands that the client must send
        int problem = 0;
    };
    // As the reply to SITE, this makes the logon go on with USER. "200 Fine" in that place counts
    // as a refusal by the firewall.
    const std::string all = "331 More";
    // A rule can name a command with its argument: refusing "PASS wall" concerns the firewall's
    // password and must give ProxyLogin, refusing "PASS secret" the server's and must give
    // LoginRefused.
    for (const Case& each : std::initializer_list<Case>{
             {NoFirewall, {}, "USER anna|PASS secret"},
             {NoFirewall, {{"USER", "230 In"}}, "USER anna"},
             {NoFirewall, {{"PASS", "332 Account"}, {"ACCT", "230 In"}}, "USER anna|PASS secret|ACCT acc"},
             {NoFirewall,
              {{"PASS", "332 Account"}, {"ACCT", "332 Account"}},
              "USER anna|PASS secret|ACCT acc",
              Problem::LoginRefused},
             {NoFirewall, {{"PASS", "530 No"}}, "USER anna|PASS secret", Problem::LoginRefused},
             {SiteFirewall, {{"SITE", all}}, "USER fire|PASS wall|SITE photos.example:21|USER anna|PASS secret"},
             {SiteFirewall, {{"SITE", "200 Fine"}}, "USER fire|PASS wall|SITE photos.example:21", Problem::ProxyLogin},
             {UserAfterLogon, {}, "USER fire|PASS wall|USER anna@photos.example:21|PASS secret"},
             {OpenFirewall, {}, "OPEN photos.example:21|USER anna|PASS secret"},
             {TransparentFirewall, {}, "USER fire|PASS wall|USER anna|PASS secret"},
             {TransparentFirewall, {{"PASS wall", "530 No"}}, "USER fire|PASS wall", Problem::ProxyLogin},
             {TransparentFirewall,
              {{"PASS secret", "530 No"}},
              "USER fire|PASS wall|USER anna|PASS secret",
              Problem::LoginRefused},
             {UserWithoutLogon, {}, "USER anna@photos.example:21|PASS secret"},
             {FirewallUserAtHost, {}, "USER fire@photos.example:21|PASS wall|USER anna|PASS secret"},
             {UserAtHostThenHis, {}, "USER anna@photos.example:21 fire|PASS secret"},
             {UserAtHostThenHis, {{"USER", "230 In"}}, "USER anna@photos.example:21 fire", Problem::ProxyLogin},
             {UserAtHisNameAtHost, {}, "USER anna@fire@photos.example:21|PASS secret@wall"},
         }) {
        SCOPED_TRACE(each.commands);
        const TestFtpServer server(each.answers);
        Log log;
        EXPECT_EQ(problemOf([&] { CFTPClient(log).Logon(requestFor(server, each.kind)); }), each.problem);
        EXPECT_EQ(fmt::format("{}", fmt::join(server.heard(), "|")), each.commands);
        // Both passwords are looked for, as the firewall's is sent too, in one case joined with
        // the server's as "secret@wall".
        for (const std::string& line : log.lines)
            EXPECT_TRUE(line.find("secret") == line.npos && line.find("wall") == line.npos) << line;
    }
}

TEST(FtpClient, AnswersMayBeLongButNotEndless) {
    // One is a single line of 100,000 characters without an end, the other 3,000 lines without a
    // closing one. Both must give NoAnswer.
    std::string endless = "220-", manyLines = "220-Hello\r\n";
    endless.resize(100'000, 'x');
    for (int i = 0; i < 3'000; ++i)
        manyLines += "more\r\n";
    // The first greeting is closed by "220 Ready"; 221, the indented 220 and "220-" don't end it.
    // Greetings without a complete 2xx code are refusals before any command is sent.
    for (const auto& [greeting, problem] : std::initializer_list<std::pair<std::string, int>>{
             {"220-Hello\r\n221 not yet\r\n  220 nor now\r\n220-still\r\n220 Ready", 0},
             {"421 Too many", Problem::LoginRefused},
             {"2", Problem::LoginRefused},
             {"hello", Problem::LoginRefused},
             {endless, Problem::NoAnswer},
             {manyLines, Problem::NoAnswer}}) {
        const TestFtpServer server({}, greeting);
        Log log;
        EXPECT_EQ(problemOf([&] { CFTPClient(log, Patience{60'000}).Logon(requestFor(server)); }), problem)
            << greeting.substr(0, 40);
    }
    const TestFtpServer gone(Rules{{"USER", ""}});
    Log log;
    EXPECT_EQ(problemOf([&] { CFTPClient(log).Logon(requestFor(gone)); }), Problem::NoAnswer);
    FtpLogonRequest request = requestFor(gone);
    // The domain "invalid" is reserved and never resolves.
    request.host = "photos.invalid";
    EXPECT_EQ(problemOf([&] { CFTPClient(log).Logon(request); }), Problem::HostUnknown);
    // Outside the known kinds, so connect() throws before it opens a connection.
    request.firewall = FirewallKind(9);
    EXPECT_EQ(problemOf([&] { CFTPClient(log).Logon(request); }), Problem::Failed);
}

struct FtpTransfer : testing::Test {
    const TestFolder folder;
    const std::string path = folder.path + "/a.jpg";
    std::string content = std::string(3'000'000, 'x');
    Log log;

    // Writes the file anew each time, so tests can change `content` between calls. If Transfer()
    // throws, QUIT isn't sent.
    int send(TestFtpServer& server, const std::string& name = "a.jpg") {
        EXPECT_TRUE(replaceFile(path, content));
        return problemOf([&] {
            CFTPClient client(log, Patience{60'000});
            client.Logon(requestFor(server));
            client.Transfer(name, path);
            client.Quit();
        });
    }
};

TEST_F(FtpTransfer, SendsFilesWhole) {
    TestFtpServer server;
    // The file needs at least 12 parts of up to 262,144 bytes. The ending shows whether the last
    // one arrives.
    content += "end";
    EXPECT_EQ(send(server), 0);
    EXPECT_EQ(fmt::format("{}", fmt::join(server.heard(), "|")), "USER anna|PASS secret|TYPE I|PASV|STOR a.jpg|QUIT");
    EXPECT_TRUE(server.files == std::vector{content});
    EXPECT_TRUE(std::ranges::is_sorted(log.progress));
    EXPECT_THAT(log.progress, testing::Contains(100));

    // An empty file must still be created on the server, though sendFile() finishes without
    // sending any part.
    content.clear();
    TestFtpServer other;
    EXPECT_EQ(send(other), 0);
    EXPECT_EQ(other.files, std::vector<std::string>{""});
}

TEST_F(FtpTransfer, OnlyWhatArrivedWholeCounts) {
    struct Case {
        TestFtpServer::Rules answers;
        std::string afterFile = "226 Stored";
        size_t mostBytes = SIZE_MAX;
        int problem = Problem::FileFailed;
        size_t size = 20'000'000;
    };
    // In the first two cases the server reports success but takes only part of the file, so the
    // client must notice the loss itself. With 451 and 552, the reply decides. A PASV reply
    // without a usable port gives Failed instead of FileFailed: no parentheses, only five numbers,
    // a number above 255, or the parentheses reversed.
    for (const Case& each : std::initializer_list<Case>{
             {{}, "226 Stored", 10'000},
             // Everything was already sent when the connection is closed.
             {{}, "226 Stored", 10, Problem::FileFailed, 50'000},
             {{}, "451 Disk"},
             {{}, "552 Full"},
             {{{"STOR", "553 Name"}}},
             {{{"PASV", "227 (127,0,0,1,0,1)"}}}, // nothing listens on this port
             {{{"TYPE", "500 What"}}, "", 0, Problem::Failed},
             {{{"PASV", "227 Passive 1,2,3,4,5,6"}}, "", 0, Problem::Failed},
             {{{"PASV", "227 (1,2,3,4,5)"}}, "", 0, Problem::Failed},
             {{{"PASV", "227 (1,2,3,4,256,6)"}}, "", 0, Problem::Failed},
             {{{"PASV", "227 )("}}, "", 0, Problem::Failed},
             {{{"PASV", ""}}, "", 0, Problem::NoAnswer},
         }) {
        TestFtpServer server(each.answers);
        server.afterFile = each.afterFile;
        server.mostBytes = each.mostBytes;
        content.resize(each.size);
        EXPECT_EQ(send(server), each.problem) << each.afterFile << (each.answers.empty() ? "" : each.answers[0].second);
    }
}

TEST_F(FtpTransfer, NamesAreNoCommands) {
    for (const std::string& name : {std::string("a\r\nDELE b"), std::string("a\nb"), std::string("a\0b", 3)}) {
        TestFtpServer server;
        EXPECT_EQ(send(server, name), Problem::FileFailed);
        // PASV is still heard, as the name is checked only when STOR is about to be sent. No part
        // of the name may reach the server.
        EXPECT_EQ(fmt::format("{}", fmt::join(server.heard(), "|")), "USER anna|PASS secret|TYPE I|PASV");
    }
}
