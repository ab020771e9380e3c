#include "photo_browser/transfer/ftp_upload_dialog.h"

#include <gmock/gmock.h>

#include "KPX5Res_upload_ids.h"
#include "Platform_pictures_ids.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/transfer/remembered_passwords.h"
#include "photo_browser/transfer/test_dialog.h"
#include "photo_browser/transfer/test_peer.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/replace_file.h"

using namespace KPX5Res_ids;
using Rules = TestFtpServer::Rules;

namespace {
struct UploadDialog : DialogTest {
    std::unique_ptr<CFtpUploadDialog> dialog;

    void write(const std::string& name, size_t size = 100) const {
        (void)createFolders(path::parent(folder.path + "/" + name));
        ASSERT_TRUE(replaceFile(folder.path + "/" + name, std::string(size, 'x')));
    }
    void open(const std::vector<std::string>& names, FollowedLinks::Own links = FollowedLinks::Chosen) {
        std::vector<std::string> paths;
        for (const std::string& name : names)
            paths.push_back(folder.path + "/" + name);
        dialog = std::make_unique<CFtpUploadDialog>(ground, paths, folder.path, FolderContent::Without,
                                                    FollowedLinks{links, {}, {}});
        ASSERT_TRUE(dialog->Create(ground));
        window = *dialog;
        ShowWindow(window, SW_SHOW);
        EXPECT_TRUE(waitUntil([&] { return isEnabled(Upload); }));
    }
    void enterServer(const TestFtpServer& server) { enter(ServerField, "127.0.0.1:" + std::to_string(server.port())); }
};
} // namespace

TEST_F(UploadDialog, SendsAFolderAndRemembersTheServer) {
    write("a/1.jpg");
    write("a/2.jpg", 200);
    write("b.jpg");
    open({"a", "b.jpg"});
    EXPECT_EQ(text(UploadSummary), "2 left (100 bytes)");
    click(UploadContent);
    EXPECT_TRUE(waitUntil([&] { return isEnabled(Upload); }));
    EXPECT_EQ(text(UploadSummary), "4 left (400 bytes)");

    const TestFtpServer server;
    enter(ServerField, "ftp://anna:secret@127.0.0.1:" + std::to_string(server.port()) + "/www");
    click(RememberPassword);
    click(Upload);
    EXPECT_FALSE(isEnabled(ServerField) || isEnabled(UploadContent) || isEnabled(Upload));
    EXPECT_TRUE(waitUntil([&] { return text(UploadSummary) == "Everything is on the server"; }));
    EXPECT_EQ(server.heard().size(), 16U);
    EXPECT_EQ(SendMessage(control(UploadList), LB_GETCOUNT), 0);
    EXPECT_NE(text(UploadLog).find("PASS *****\n"), std::string::npos);
    EXPECT_EQ(text(UploadLog).find("secret"), std::string::npos);

    EXPECT_EQ(SettingsReadString(ftpSection, "cHost"), "127.0.0.1");
    EXPECT_EQ(readTextFile(configFolder() + "/settings.txt").valueOr({}).find("secret"), std::string::npos);
    EXPECT_TRUE(waitUntil([&] { return LoadPassword(serverPassword) == "secret"; })); // stored in the background
    open({"b.jpg"});
    EXPECT_TRUE(waitUntil([&] { return text(PasswordField) == "secret"; }));
    EXPECT_EQ(text(PortField), std::to_string(server.port()));
    const auto passwordAt = [&](const char* host) {
        SetFocus(control(ServerField));
        enter(ServerField, host);
        SetFocus(control(FolderField));
        return text(PasswordField);
    };
    EXPECT_EQ(passwordAt("other.example"), ""); // the password belongs to another server
    EXPECT_EQ(passwordAt("127.0.0.1"), "secret");
    enter(PasswordField, "typed");
    EXPECT_EQ(passwordAt("other.example"), "typed");
    passwordAt("localhost");
    click(RememberPassword);
    click(Upload);
    EXPECT_EQ(SettingsReadString(ftpSection, "cHost"), "localhost");
    SettingsWriteString(ftpSection, "cHost", "127.0.0.1");
    EXPECT_TRUE(waitUntil([&] { return LoadPassword(serverPassword).empty(); })) << "that of the former server";
}

TEST_F(UploadDialog, OnlyAnonymousLoginsSendAPasswordThatNobodyTyped) {
    write("1.jpg");
    const auto isSent = [&] { return text(UploadSummary) == "Everything is on the server"; };
    const struct {
        const char *user, *typed, *heard;
    } cases[] = {
        {"anonymous", "", "PASS anonymous@example.com"}, {"anna", "secret", "PASS secret"}, {"anna", "", "PASS "}};
    for (const auto& [user, typed, heard] : cases) {
        open({"1.jpg"});
        const TestFtpServer server;
        enterServer(server);
        enter(UserField, user);
        SetFocus(control(PasswordField));
        desktop.type(typed);
        click(Upload);
        EXPECT_TRUE(waitUntil(isSent));
        EXPECT_THAT(server.heard(), testing::Contains(heard));
    }

    open({"1.jpg"});
    const TestFtpServer refusing(Rules{{"PASS", "530 No"}}), server;
    enterServer(refusing);
    enter(PasswordField, "wrong");
    desktop.later([&] { desktop.press(VK_RETURN); });
    click(Upload);
    EXPECT_TRUE(waitUntil([&] { return isEnabled(Upload); }));
    enterServer(server);
    desktop.type("secret");
    click(Upload);
    EXPECT_TRUE(waitUntil(isSent));
    EXPECT_THAT(server.heard(), testing::Contains("PASS secret")) << "typing replaces the refused password";
}

TEST_F(UploadDialog, TellsThatFoldersArriveEmpty) {
    write("a/1.jpg");
    write("b.jpg");
    open({"a", "b.jpg"});
    const TestFtpServer server;
    enterServer(server);
    click(Upload);
    EXPECT_TRUE(waitUntil([&] { return isEnabled(Upload); }));
    EXPECT_THAT(text(UploadSummary), testing::StartsWith("The folders were made without their contents."));
    EXPECT_FALSE(dialog->IsComplete());

    click(UploadContent);
    EXPECT_TRUE(waitUntil([&] { return isEnabled(Upload); }));
    click(Upload);
    EXPECT_TRUE(waitUntil([&] { return text(UploadSummary) == "Everything is on the server"; }));
    EXPECT_EQ(server.files.size(), 3U) << "b.jpg was sent again";
    EXPECT_TRUE(dialog->IsComplete());

    open({"b.jpg"}, FollowedLinks::Ignored); // nothing was selected
    const TestFtpServer other;
    enterServer(other);
    click(Upload);
    EXPECT_TRUE(waitUntil([&] { return text(UploadSummary).ends_with("Folders go only if they are selected."); }));
}

TEST_F(UploadDialog, AddressesGoIntoTheirFields) {
    struct Case {
        const char *typed, *fields;
    };
    open({});
    for (const Case& each : std::initializer_list<Case>{
             {"ftp://anna:secret@photos.example:2121/www", "photos.example|2121|anna|secret|/www"},
             {"ftp://anna@mail.example:p%40w@photos.example/my%20pictures",
              "photos.example|21|anna@mail.example|p@w|/my pictures"},
             {" photos.example ", "photos.example|21|user|pw|folder"},
             {"photos.example:2121", "photos.example|2121|user|pw|folder"},
             {"bob@photos.example", "photos.example|21|bob||folder"},
             {"sftp://anna:secret@photos.example", "sftp://anna:secret@photos.example|21|user|pw|folder"},
         }) {
        enter(ServerField, each.typed);
        enter(PortField, "21");
        enter(UserField, "user");
        enter(PasswordField, "pw");
        enter(FolderField, "folder");
        SetFocus(control(ServerField));
        SetFocus(control(UserField));
        EXPECT_EQ(text(ServerField) + "|" + text(PortField) + "|" + text(UserField) + "|" + text(PasswordField) + "|" +
                      text(FolderField),
                  each.fields);
    }
    desktop.later([&] { desktop.press(VK_RETURN); }); // closes the message that the protocol isn't supported
    click(Upload);
    EXPECT_TRUE(isEnabled(Upload));
    EXPECT_EQ(SettingsReadString(ftpSection, "cHost").find("secret"), std::string::npos);
}

TEST_F(UploadDialog, AsksAndGoesOnAfterAFailure) {
    write("1.jpg");
    write("2.jpg");
    write("3.jpg");
    open({"1.jpg", "2.jpg", "3.jpg"});
    TestFtpServer server(Rules{{"STOR 3", ""}, {"STOR 1", "553 No"}});
    enterServer(server);
    desktop.later([&] { desktop.press('S', MK_ALT); }); // skips the first file
    desktop.later([&] { desktop.press(VK_RETURN); });
    click(Upload);
    EXPECT_TRUE(waitUntil([&] { return isEnabled(Upload); }));
    EXPECT_EQ(text(UploadSummary), "1 left (100 bytes)");

    server.rules.erase(server.rules.begin());
    click(Upload);
    EXPECT_TRUE(waitUntil([&] { return text(UploadSummary) == "Skipped: 1. Everything else is on the server"; }));
    EXPECT_EQ(server.files.size(), 2U);
}

TEST_F(UploadDialog, AnotherFolderIsChosenWhereFilesWouldBeReplaced) {
    write("1.jpg");
    write("2.jpg");
    open({"1.jpg", "2.jpg"});
    const TestFtpServer server(Rules{{"SIZE 2", "213 100"}}), other(Rules{{"SIZE", "213 100"}});
    enterServer(server);
    desktop.later([&] { desktop.press(VK_RETURN); });
    click(Upload);
    EXPECT_TRUE(waitUntil([&] { return isEnabled(Upload); }));
    EXPECT_EQ(server.files.size(), 1U);
    EXPECT_EQ(GetFocus(), control(FolderField));

    enterServer(other);
    enter(FolderField, "other");
    desktop.later([&] { // files of another folder are asked about again
        EXPECT_THAT(GetDlgItemText(GetActiveWindow(), Platform_ids::QuestionSign), testing::HasSubstr("other/1.jpg"));
        desktop.press('Y', MK_ALT);
    });
    click(Upload);
    EXPECT_TRUE(waitUntil([&] { return text(UploadSummary) == "Everything is on the server"; }));
    EXPECT_EQ(other.files.size(), 2U) << "none is left in the first folder only";
}

TEST_F(UploadDialog, MayBeClosedWhileItWaits) {
    write("1.jpg");
    for (const bool isSilent : {true, false}) {
        open({"1.jpg"});
        const TestPeer peer([&](const Socket& caller, TestPeer&) {
            if (!isSilent) (void)caller.send("220 Ready\r\n");
            TestPeer::read(caller);
        });
        enter(ServerField, "127.0.0.1:" + std::to_string(peer.port()));
        click(Upload);
        EXPECT_TRUE(waitUntil([&] { return !text(UploadLog).empty(); }));
        click(IDCANCEL);
        dialog = nullptr;
    }
}

TEST_F(UploadDialog, TheWayToTheServerIsChosen) {
    open({});
    const auto isOn = [](int id) { return IsWindowEnabled(GetDlgItem(GetForegroundWindow(), id)); };
    const auto goDown = [&](int steps) {
        for (int i = 0; i < steps; ++i)
            desktop.later([&] { desktop.press(VK_DOWN); });
    };
    desktop.later([&] { EXPECT_FALSE(isOn(ProxyHost) || isOn(ProxyUser)); });
    goDown(2);
    desktop.later([&] { EXPECT_TRUE(isOn(ProxyHost) && !isOn(ProxyUser)); }); // SOCKS4 has no login
    goDown(2);
    desktop.later([&] {
        EXPECT_TRUE(isOn(ProxyHost) && isOn(ProxyUser));
        SetDlgItemText(GetForegroundWindow(), ProxyHost, "proxy.example");
        SetDlgItemText(GetForegroundWindow(), ProxyUser, "fire");
        desktop.press(VK_RETURN);
    });
    click(UploadConnection);
    const FtpWay way = LoadFtpWay();
    EXPECT_EQ(way.proxy.kind, Socks5Proxy);
    EXPECT_EQ(way.firewall, NoFirewall);
    EXPECT_EQ(way.proxy.host + way.proxy.user, "proxy.examplefire");
}
