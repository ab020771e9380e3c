#include "photo_browser/transfer/ftp_upload.h"

#include <fmt/ranges.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "photo_browser/transfer/test_peer.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/objects/shell_link.h"

using Problem = CFTPClient::CFTPErrorException;
using Rules = TestFtpServer::Rules;

namespace {
struct Upload : testing::Test, UploadWatcher {
    const TestFolder folder;
    std::vector<std::string> asked;
    std::vector<UploadAnswer> answers;
    int done = 0, skipped = 0;
    std::stop_source stop;
    std::shared_ptr<UploadTarget> remembered = std::make_shared<UploadTarget>();

    void ShowLine(const std::string&) override {}
    void ShowProgress(int) override {}
    UploadAnswer Ask(UploadQuestion question, const std::string& file) override {
        asked.push_back(question == UploadQuestion::NotSent ? file.substr(folder.path.size() + 1) : file + "?");
        const UploadAnswer answer = answers.empty() ? UploadAnswer::Skip : answers.front();
        if (!answers.empty()) answers.erase(answers.begin());
        return answer;
    }
    void ShowSkipped() override { ++skipped; }
    void ShowFirstDone() override { ++done; }

    void write(const std::string& name, const std::string& content = "x") const {
        std::filesystem::create_directories(std::filesystem::path(folder.path + "/" + name).parent_path());
        EXPECT_TRUE(replaceFile(folder.path + "/" + name, content));
    }
    std::vector<FtpUploadEntry> collect(const std::vector<std::string>& names, FolderContent content,
                                        const std::string& base = "") const {
        std::vector<std::string> paths;
        for (const std::string& name : names)
            paths.push_back(folder.path + "/" + name);
        return CollectUpload(paths, folder.path + base, content);
    }
    int send(const TestFtpServer& server, const std::vector<FtpUploadEntry>& entries, const std::string& target = "") {
        const UploadOrder order{
            {.host = "127.0.0.1", .port = server.port(), .user = "anna"}, target, entries, {}, remembered};
        try {
            RunFtpUpload(order, *this, Patience{60'000, stop.get_token()});
            return 0;
        } catch (const Problem& problem) {
            return problem.code;
        }
    }
    // Returns the commands, except those of the login and those that precede each file.
    static std::string heard(const TestFtpServer& server) {
        std::string all;
        for (const std::string& command : server.heard())
            if (command.find("PASV") && command.find("TYPE") && command.find("SIZE") && command.find("USER") &&
                command.find("PASS"))
                all += command + "|";
        return all;
    }
};

std::string listed(const std::vector<FtpUploadEntry>& entries) {
    std::string all;
    for (const FtpUploadEntry& each : entries)
        all += fmt::format("{}{}:{} ", each.remoteName, each.kind >= FtpUploadEntry::Folder ? "/" : "", each.size);
    return all;
}
} // namespace

TEST_F(Upload, ListsFoldersBeforeTheirContent) {
    write("b/two.jpg", "22");
    write("b/c/three.jpg", "333");
    write("b/c/three.jpg.exifbak", "where it was taken");
    write("b/.htaccess", "4444");
    for (const char* name : {".Trash-1000/files/four.jpg", ".trashed-1799999999-five.jpg", "_@KpxSortData.kpx",
                             "_@KpxAlbumData.kpx", "desktop.ini"})
        write(std::string("b/") + name, "thrown away, or names such files");
    write("a.jpg", "1");
    std::filesystem::create_directory_symlink(folder.path, folder.path + "/b/c/around");
    std::filesystem::create_symlink("three.jpg", folder.path + "/b/c/linked.jpg");
    EXPECT_EQ(listed(collect({"a.jpg", "b/.", "gone.jpg"}, FolderContent::Without)), "a.jpg:1 b/:0 ");
    EXPECT_EQ(listed(collect({"b", "a.jpg"}, FolderContent::With)),
              "b/:0 b/.htaccess:4 b/c/:0 b/c/around:0 b/c/linked.jpg:0 b/c/three.jpg:3 b/two.jpg:2 a.jpg:1 ");
    // Like search results: the files are outside of the base folder and have equal names.
    write("d/a.jpg");
    EXPECT_EQ(listed(collect({"a.jpg", "d/a.jpg", "b/two.jpg"}, FolderContent::Without, "/other")),
              "a.jpg:1 a (2).jpg:1 two.jpg:2 ");
}

TEST_F(Upload, MakesFoldersAndSendsFiles) {
    write("b/two.jpg", "22");
    write("a.jpg", "1");
    for (const char* name : {"/c.jpg.lnk", "/Sunset.lnk", "/Sunset.jpg.lnk"})
        EXPECT_TRUE(createShellLink(folder.path + name, {folder.path + "/a.jpg", ""}));
    TestFtpServer server(Rules{{"MKD", "550 Exists"}});
    const auto entries = collect({"b", "c.jpg.lnk", "a.jpg", "Sunset.lnk", "Sunset.jpg.lnk"}, FolderContent::With);
    EXPECT_EQ(listed(entries), "b/:0 b/two.jpg:2 c.jpg:1 a.jpg:1 Sunset.jpg:1 Sunset (2).jpg:1 ");
    std::filesystem::remove(folder.path + "/a.jpg");
    write("a.jpg", "1");
    EXPECT_EQ(send(server, entries, "www\\photos/2026"), 0);
    EXPECT_EQ(heard(server), "MKD www|MKD www/photos|MKD www/photos/2026|CWD www/photos/2026|MKD b|STOR b/two.jpg|"
                             "STOR c.jpg|STOR a.jpg|STOR Sunset.jpg|STOR Sunset (2).jpg|QUIT|");
    EXPECT_EQ(server.files, (std::vector<std::string>{"22", "1", "1", "1", "1"}));
    EXPECT_EQ(done, 6);
    EXPECT_TRUE(asked.empty());

    const TestFtpServer closed(Rules{{"CWD", "550 No"}});
    EXPECT_EQ(send(closed, entries, "/www/"), Problem::Failed);
    EXPECT_EQ(heard(closed), "MKD /www|CWD /www|");
}

TEST_F(Upload, OnlyTheUsersOwnLinksSendWhatTheyLeadTo) {
    write("private.txt", "secret");
    write("gallery/index.html", "page");
    EXPECT_TRUE(createShellLink(folder.path + "/gallery/a.txt.lnk", {folder.path + "/private.txt", ""}));
    EXPECT_TRUE(createShellLink(folder.path + "/gallery/b.desktop", {folder.path + "/private.txt", ""}));
    std::filesystem::create_symlink("../private.txt", folder.path + "/gallery/c.txt");
    std::filesystem::create_directory_symlink("..", folder.path + "/gallery/d");
    const std::string gallery = folder.path + "/gallery";
    const std::vector<std::string> content{gallery + "/a.txt.lnk", gallery + "/b.desktop", gallery + "/c.txt"};
    struct Case {
        const char* what;
        std::vector<std::string> paths;
        FollowedLinks links;
        const char* heard;
        int secrets, skipped;
    };
    const char* const plain = "STOR a.txt.lnk|STOR b.desktop|QUIT|";
    const char* const followed = "STOR a.txt|STOR b.txt|STOR c.txt|QUIT|";
    const char* const plainFolder = "MKD gallery|STOR gallery/a.txt.lnk|STOR gallery/b.desktop|"
                                    "STOR gallery/index.html|QUIT|";
    const char* const album = "MKD gallery|STOR gallery/a.txt|STOR gallery/b.txt|STOR gallery/c.txt|"
                              "STOR gallery/index.html|QUIT|";
    for (const Case& each : std::initializer_list<Case>{
             {"all files of a folder", content, {FollowedLinks::Ignored, {"", "/other"}, {}}, plain, 0, 1},
             {"selected files", content, {}, followed, 3, 0},
             {"a selected folder", {gallery}, {}, plainFolder, 0, 2},
             {"all files of an album", content, {FollowedLinks::Ignored, {folder.path + "/"}, {}}, followed, 3, 0},
             {"a selected album", {gallery}, {FollowedLinks::Chosen, {gallery}, {}}, album, 3, 1},
             {"all files of an album elsewhere", content, {FollowedLinks::Ignored, {}, {gallery}}, followed, 3, 0},
             {"a selected album elsewhere", {gallery}, {FollowedLinks::Chosen, {}, {gallery}}, album, 3, 1},
             {"a folder in an album elsewhere",
              {gallery},
              {FollowedLinks::Chosen, {}, {folder.path}},
              plainFolder,
              0,
              2},
         }) {
        SCOPED_TRACE(each.what);
        const TestFtpServer server;
        skipped = 0;
        EXPECT_EQ(send(server, CollectUpload(each.paths, "", FolderContent::With, each.links)), 0);
        EXPECT_EQ(heard(server), each.heard);
        EXPECT_EQ(std::ranges::count(server.files, "secret"), each.secrets);
        EXPECT_EQ(skipped, each.skipped);
    }
}

TEST_F(Upload, LinksNeverTellWhereAMissingPictureWas) {
    write("a.jpg");
    write("b.jpg");
    write("page.desktop", "[Desktop Entry]\nType=Link\nURL=https://photos.example/\n");
    for (const std::string name : {"a.jpg", "b.jpg", "gone.jpg"})
        EXPECT_TRUE(createShellLink(folder.path + "/" + name + ".lnk", {folder.path + "/" + name, ""}));
    EXPECT_TRUE(createShellLink(folder.path + "/folder.lnk", {folder.path, ""})); // isn't sent, either
    const auto entries =
        collect({"gone.jpg.lnk", "a.jpg.lnk", "b.jpg.lnk", "folder.lnk", "page.desktop"}, FolderContent::With);
    std::filesystem::remove(folder.path + "/a.jpg");
    const TestFtpServer server;
    EXPECT_EQ(send(server, entries), 0);
    EXPECT_EQ(heard(server), "STOR b.jpg|STOR page.desktop|QUIT|");
    EXPECT_EQ(skipped, 3);
    const auto ofAll =
        CollectUpload({folder.path + "/gone.jpg.lnk"}, "", FolderContent::With, {FollowedLinks::Ignored, {}, {}});
    EXPECT_EQ(ofAll[0].kind, FtpUploadEntry::UnsentLink) << "also if links aren't followed";
}

TEST_F(Upload, AsksAboutWhatCannotBeSent) {
    for (const char* name : {"1.jpg", "2.jpg", "3.jpg", "4.jpg"})
        write(name);
    const auto entries = collect({"1.jpg", "2.jpg", "3.jpg", "4.jpg"}, FolderContent::With);
    std::filesystem::remove(folder.path + "/2.jpg"); // deleted files are skipped without a question
    const TestFtpServer server(Rules{{"STOR 1", "553 No"}, {"STOR 3", "553 No"}});
    answers = {UploadAnswer::Retry, UploadAnswer::Skip, UploadAnswer::Stop};
    EXPECT_EQ(send(server, entries), Problem::Cancelled);
    EXPECT_EQ(asked, (std::vector<std::string>{"1.jpg", "1.jpg", "3.jpg"}));
    EXPECT_EQ(done, 2);
    EXPECT_EQ(skipped, 2);
}

TEST_F(Upload, AsksOnceBeforeItReplacesFilesOfOthers) {
    for (const char* name : {"1.jpg", "2.jpg", "3.jpg"})
        write(name);
    const auto entries = collect({"1.jpg", "2.jpg", "3.jpg"}, FolderContent::With);
    const Rules areThere{{"SIZE 1", "550 None"}, {"SIZE", "213 5"}};
    const TestFtpServer first(areThere);
    answers = {UploadAnswer::Stop};
    EXPECT_EQ(send(first, entries), Problem::Cancelled);
    EXPECT_EQ(fmt::format("{}", fmt::join(first.heard(), "|")),
              "USER anna|PASS |TYPE I|SIZE 1.jpg|PASV|STOR 1.jpg|SIZE 2.jpg")
        << "many servers tell sizes only in binary mode";

    const TestFtpServer breaking(Rules{{"SIZE", "550 None"}, {"STOR 2", ""}});
    EXPECT_EQ(send(breaking, entries), Problem::NoAnswer);
    const TestFtpServer second(areThere); // has a part of the second file now
    answers = {UploadAnswer::Replace};
    EXPECT_EQ(send(second, entries), 0);
    EXPECT_EQ(heard(second), "STOR 1.jpg|STOR 2.jpg|STOR 3.jpg|QUIT|");
    EXPECT_EQ(asked, (std::vector<std::string>{"2.jpg?", "3.jpg?"}));

    remembered = std::make_shared<UploadTarget>();
    answers = {UploadAnswer::Replace};
    const TestFtpServer third(areThere);
    EXPECT_EQ(send(third, entries), 0);
    EXPECT_EQ(asked.size(), 3U);
}

TEST_F(Upload, AFolderThatWasClosedIsAskedAbout) {
    write("b/two.jpg", "22");
    auto entries = collect({"b"}, FolderContent::Without);
    entries[0].kind = FtpUploadEntry::ClosedFolder; // as if it could be read again now
    const TestFtpServer server;
    EXPECT_EQ(send(server, entries), 0);
    EXPECT_EQ(heard(server), "MKD b|STOR b/two.jpg|QUIT|");
    EXPECT_EQ(done, 1);

    std::filesystem::remove_all(folder.path + "/b");
    write("b", "no folder");
    const TestFtpServer other;
    EXPECT_EQ(send(other, entries), 0);
    EXPECT_EQ(asked, std::vector<std::string>{"b/"});
}

TEST_F(Upload, EndsWhenItIsCancelled) {
    write("1.jpg", std::string(30'000'000, 'x'));
    const TestFtpServer server(Rules{{"STOR", "150 Go"}});
    const Thread user("user", [this](const std::stop_token&) {
        Sleep(100);
        stop.request_stop();
    });
    const TestPeer silent([](const Socket& caller, TestPeer&) { TestPeer::read(caller); });
    UploadOrder order{{.host = "127.0.0.1", .port = silent.port()}, "", {}};
    EXPECT_THROW(RunFtpUpload(order, *this, Patience{60'000, stop.get_token()}), Problem);
    EXPECT_EQ(send(server, collect({"1.jpg"}, FolderContent::With)), Problem::Cancelled);
}
