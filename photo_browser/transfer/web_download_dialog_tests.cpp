/*
 * Drives the download dialog through its controls, as a user would, against servers on the local
 * machine. The fixture opens the dialog, finds its window and destroys it if a test leaves it
 * open. The tests cover how an address is taken apart, a complete download with the settings and
 * password kept for the next dialog, closing during a connection, and the choice of a proxy.
 * Downloads go on while messages are handled, so their results are awaited with waitUntil.
 */
#include "photo_browser/transfer/web_download_dialog.h"

#include "KPX5Res_web_download_ids.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/transfer/test_dialog.h"
#include "photo_browser/transfer/test_web_server.h"
#include "photo_browser/transfer/web_proxy_dialog.h"
#include "platform/base/places.h"
#include "platform/shell/passwords.h"

using namespace KPX5Res_ids;
using Page = TestWebServer::Page;

namespace {
struct DownloadDialog : DialogTest {
    // 1 is the stored value for a direct connection, so the proxy of the system doesn't matter.
    DownloadDialog() { SettingsWriteInt("Dialogs\\Webdown", "iProxy", 1); }
    ~DownloadDialog() override {
        if (IsWindow(window)) DestroyWindow(window);
    }
    void open() {
        DownloadPictures(ground, folder.path);
        // DownloadPictures returns no handle but sets the focus to the address field. The loop
        // climbs from there to the first window that isn't a child, which is the dialog.
        window = GetParent(GetFocus());
        while (GetWindowLong(window, GWL_STYLE) & WS_CHILD)
            window = GetParent(window);
    }
    std::string domains() const {
        std::string all;
        for (int i = 0; i < SendMessage(control(WebDomain), CB_GETCOUNT); ++i) {
            std::string domain;
            // The text is received in a std::string here, not in a character buffer.
            SendMessage(control(WebDomain), CB_GETLBTEXT, WPARAM(i), LPARAM(&domain));
            all += domain + " ";
        }
        return all;
    }
};
} // namespace

TEST_F(DownloadDialog, TakesAnAddressApart) {
    open();
    EXPECT_EQ(text(WebFolder), folder.path);
    EXPECT_FALSE(isEnabled(WebUser) || isEnabled(WebMinimum) || isEnabled(WebDomain));
    enter(WebAddress, "anna:secret@www.Photos.example/a b");
    // The address is taken apart only when its field loses the focus.
    SetFocus(control(WebFolder));
    EXPECT_EQ(text(WebAddress), "http://www.Photos.example/a b");
    EXPECT_EQ(text(WebUser) + "|" + text(WebPasswordField), "anna|secret");
    EXPECT_EQ(domains(), "www.Photos.example Photos.example ");
    EXPECT_TRUE(isEnabled(WebUser) && isEnabled(WebDomain));
    click(LimitWebSize);
    EXPECT_TRUE(isEnabled(WebMinimum));
}

TEST_F(DownloadDialog, FetchesPicturesAndRemembersWhatWasSet) {
    const TestWebServer site({{"/", {R"(<img src="a.jpg"><img src="b.gif">)"}},
                              {"/a.jpg", {std::string(20'000, 'x'), "image/jpeg"}},
                              {"/b.gif", {std::string(20'000, 'x'), "image/gif"}}});
    open();
    enter(WebAddress, site.url("/", "anna:secret@"));
    enter(WebFolder, "new");
    // GIFs are kept by default, so this click turns them off, and just one of the two pictures is
    // saved.
    click(KeepGifs);
    click(RememberWebPassword);
    // Index 2 mirrors the site, hence the server's name in the path below.
    SendMessage(control(WebArrangement), CB_SETCURSEL, 2);
    click(StartDownload);
    EXPECT_FALSE(isEnabled(WebAddress) || isEnabled(WebUser) || isEnabled(StartDownload));
    EXPECT_TRUE(isEnabled(BrowseWebFolder));
    EXPECT_TRUE(waitUntil([&] { return text(WebSummary) == "Finished. Pictures saved: 1"; })) << text(WebSummary);
    EXPECT_TRUE(fileExists(folder.path + "/new/127.0.0.1/a.jpg"));
    EXPECT_TRUE(isEnabled(WebAddress));

    enter(WebAddress, site.url("/none"));
    click(StartDownload);
    // The field is enabled again only when the download is over.
    EXPECT_TRUE(waitUntil([&] { return isEnabled(WebAddress); }));
    EXPECT_EQ(text(WebSummary), "The page can't be fetched: Query error (404 Not Found)");

    click(IDCANCEL);
    EXPECT_FALSE(IsWindow(window));
    EXPECT_EQ(readTextFile(configFolder() + "/settings.txt").valueOr({}).find("secret"), std::string::npos);
    open();
    // The password is loaded in the background, so it may appear after the dialog has opened.
    EXPECT_TRUE(waitUntil([&] { return text(WebPasswordField) == "secret"; }));
    EXPECT_EQ(text(WebAddress), site.url("/none"));
    // A password that was loaded belongs to its server and disappears with it, whereas a typed one
    // stays when the server changes.
    enter(WebAddress, "http://other.example/");
    SetFocus(control(WebFolder));
    EXPECT_EQ(text(WebPasswordField), "");
    enter(WebPasswordField, "typed");
    enter(WebAddress, "http://third.example/");
    // The focus is in the folder field, so it has to enter the address field before it can leave
    // it.
    SetFocus(control(WebAddress));
    SetFocus(control(WebFolder));
    EXPECT_EQ(text(WebPasswordField), "typed");
    EXPECT_FALSE(IsDlgButtonChecked(window, KeepGifs));
    EXPECT_EQ(SendMessage(control(WebArrangement), CB_GETCURSEL), 2);
}

TEST_F(DownloadDialog, MayBeClosedWhileItWaits) {
    // Reads the request but sends no answer, so that the download is still running when the dialog
    // is closed.
    const TestPeer silent([](const Socket& caller, TestPeer&) { TestPeer::read(caller); });
    open();
    enter(WebAddress, "127.0.0.1:" + std::to_string(silent.port()));
    click(StartDownload);
    EXPECT_TRUE(waitUntil([&] {
        return objectOf<CListCtrl>(control(WebSlots))
            ->GetItemText(0, 0)
            .starts_with("1: connecting to http://127.0.0.1:");
    }));
    click(IDCANCEL);
    EXPECT_FALSE(IsWindow(window));
}

TEST_F(DownloadDialog, TheWayToServersIsChosen) {
    open();
    const auto isOn = [](int id) { return IsWindowEnabled(GetDlgItem(GetForegroundWindow(), id)); };
    // Queued before the click, because the click returns only after the modal dialog has been
    // closed.
    desktop.later([&] {
        EXPECT_FALSE(isOn(WebProxyHost));
        SendMessage(GetDlgItem(GetForegroundWindow(), WebProxyOwn), BM_CLICK);
        EXPECT_TRUE(isOn(WebProxyHost));
        SetDlgItemText(GetForegroundWindow(), WebProxyHost, "proxy.example");
        desktop.press(VK_RETURN);
    });
    click(WebProxy);
    const WebWay way = LoadWebWay("Dialogs\\Webdown");
    EXPECT_EQ(way.way, WebRequest::ThroughProxy);
    // The port wasn't changed, so it is the default.
    EXPECT_EQ(way.proxy, "proxy.example:3128");
}
