// Tests scanning with the test device of the SANE library.
#include <gmock/gmock.h>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_scanning_ids.h"
#include "browser_core/utilities.h"
#include "imaging/core/formats.h"
#include "photo_browser/acquisition/save_formats.h"
#include "photo_browser/acquisition/scan_session.h"
#include "photo_browser/base/scanning.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/browser/test_browser.h"
#include "platform/base/memory_block.h"
#include "platform/base/replace_file.h"
#include "platform/windows/dialogs/dialog.h"

using namespace KPX5Res_ids;

namespace {
// Sets up two simulated colour scanners with small pages: 80 by 100 mm at 20 dpi gives about 63 by
// 79 pixels. The environment variable must be set before the library reads its configuration.
struct Scanners : Browser {
    Scanners() {
        EXPECT_TRUE(createFolders(disk.path + "/sane"));
        EXPECT_TRUE(replaceFile(disk.path + "/sane/dll.conf", "test\n"));
        EXPECT_TRUE(replaceFile(disk.path + "/sane/test.conf",
                                "number_of_devices 2\nmode Color\ndepth 8\nresolution 20\nbr_x 80\nbr_y 100\n"));
        setenv("SANE_CONFIG_DIR", (disk.path + "/sane").c_str(), 1);
    }
    // Waits for the dialog that contains this control.
    void whenShown(int control, const std::function<void(HWND dialog)>& act) {
        // Looks again on each turn of the desktop until the control is in the front window, then
        // acts once. Call it before the command that opens a modal dialog, since that command
        // returns only when the dialog has closed.
        desktop.later([=, this] {
            const HWND front = GetForegroundWindow();
            GetDlgItem(front, control) ? act(front) : whenShown(control, act);
        });
    }
    void pressReturnAt(int control) {
        whenShown(control, [this](HWND) { desktop.press(VK_RETURN); });
    }
    template <typename Condition>
    bool comesTrue(Condition condition) {
        // The condition runs many times, so anything it does besides testing is repeated, too.
        return pumpUntil([&] {
            desktop.pump();
            return condition();
        });
    }
    HWND scanner() const { // returns the scanner's dialog
        // Returns null as well when another window, such as a question, covers the dialog. isReady
        // is then false even if the scan has ended.
        const HWND front = GetForegroundWindow();
        return GetDlgItem(front, ScanModeList) ? front : nullptr;
    }
    // The feeder contains ten sheets.
    enum Source { Flatbed, Feeder };
    // The values of Source are used as indexes in the list, so their order must match it.
    void choose(Source source) { SendMessage(GetDlgItem(scanner(), ScanSourceList), CB_SETCURSEL, source); }
    // The tests take an enabled OK button as the sign that no scan is running.
    bool isReady() const { return scanner() && IsWindowEnabled(GetDlgItem(scanner(), IDOK)); }
    std::vector<std::string> scans() const {
        std::vector<std::string> names;
        // An empty file doesn't count, so waiting for a number of scans also waits until each has
        // content.
        for (const FileInfo& each : listFolder(place, "Scan*").valueOr({}))
            if (each.size > 0) names.push_back(each.name);
        return names;
    }
};
} // namespace

TEST_F(Scanners, PagesGetNumbersThatAreFree) {
    ASSERT_TRUE(replaceFile(place + "/Scan002.jpg", "mine"));
    pressReturnAt(ScanFolderField);
    SendMessage(browser, WM_COMMAND, ScanPictures);
    ASSERT_TRUE(comesTrue([&] { return isReady(); }));
    EXPECT_TRUE(TwainAcquireActive);
    choose(Feeder);
    desktop.press(VK_RETURN);
    // Ten sheets and the file that was there before make 11. The pages skip the taken number: 001,
    // then 003 to 011.
    ASSERT_TRUE(comesTrue([&] { return isReady() && scans().size() == 11; })) << scans().size();
    EXPECT_EQ(GetDlgItemText(scanner(), ScanState), "Pages scanned: 10");
    EXPECT_EQ(readTextFile(place + "/Scan002.jpg").valueOr({}), "mine");
    EXPECT_EQ(scans().back(), "Scan011.jpg");
    tagKblFileInfo info{};
    EXPECT_TRUE(KBLGetInfoFile((place + "/Scan011.jpg").c_str(), &info));
    EXPECT_EQ((SIZE{info.xDpi, info.yDpi}), (SIZE{20, 20})) << "it is printed at its own size";
    desktop.press(VK_ESCAPE);
    EXPECT_TRUE(comesTrue([&] { return !TwainAcquireActive; }));

    constexpr const char* options = "Preferences\\FormatOptions";
    // The fax format would reduce the pages to one bit per pixel. A choice made earlier for other
    // documents must not affect scans, which the check of bpp below verifies.
    SettingsWriteInt(options, "TIFformat", SaveFormat::fax); // chosen for letters before
    SettingsWriteInt("Preferences", "LastFormatScan", 2);
    SettingsWriteInt(options, "JPGquality", 30);
    // The stored 30 must not come back as the quality; 75 is expected instead.
    EXPECT_EQ(LoadJpegQuality(), 75);
    pressReturnAt(ScanFolderField);
    SendMessage(browser, WM_COMMAND, ScanPictures);
    ASSERT_TRUE(comesTrue([&] { return isReady(); }));
    desktop.press(VK_RETURN);
    // The feeder isn't chosen again, so ten more pages (11 + 10 = 21) arrive only if the dialog
    // has remembered it.
    ASSERT_TRUE(comesTrue([&] { return isReady() && scans().size() == 21; })) << scans().size();
    // Numbers are counted for each extension: Scan001.tif is free although Scan001.jpg exists.
    EXPECT_TRUE(KBLGetInfoFile((place + "/Scan001.tif").c_str(), &info));
    EXPECT_GT(info.bpp, 1);
    desktop.press(VK_ESCAPE);
    EXPECT_TRUE(comesTrue([&] { return !TwainAcquireActive; }));

    whenShown(ScanFolderField, [&](HWND dialog) {
        // Posted, not sent: a sent click would return only after the options dialog has closed,
        // and the step that operates that dialog would never be scheduled.
        PostMessage(GetDlgItem(dialog, ScanFormatOptions), BM_CLICK);
        whenShown(SaveFax, [&](HWND options) {
            desktop.click(GetDlgItem(options, SaveFax), {8, 8});
            desktop.press(VK_RETURN);
            pressReturnAt(ScanFolderField);
        });
    });
    SendMessage(browser, WM_COMMAND, ScanPictures);
    ASSERT_TRUE(comesTrue([&] { return isReady(); }));
    desktop.press(VK_RETURN);
    // 21 files from before and ten new pages.
    ASSERT_TRUE(comesTrue([&] { return isReady() && scans().size() == 31; })) << scans().size();
    EXPECT_TRUE(KBLGetInfoFile((place + "/" + scans().back()).c_str(), &info));
    EXPECT_EQ(info.bpp, 1) << "it was just chosen";
    desktop.press(VK_ESCAPE);
    EXPECT_TRUE(comesTrue([&] { return !TwainAcquireActive; }));
    // Removes the formats and choices made here, so that they don't influence other tests.
    SettingsDeleteKeyTree("Preferences");
}

TEST_F(Scanners, LeaveTheKeysToTheWindowThatIsUsed) {
    pressReturnAt(ScanFolderField);
    SendMessage(browser, WM_COMMAND, ScanPictures);
    ASSERT_TRUE(comesTrue([&] { return isReady(); }));
    const HWND dialog = scanner();
    choose(Flatbed);
    desktop.press(VK_RETURN);
    // Moves to the main window while the page is being scanned. The end of the scan must not bring
    // the dialog back to the front.
    SetForegroundWindow(frame);
    // isReady can't be used here, because it wants the dialog in front; the handle saved above is
    // asked instead.
    EXPECT_TRUE(comesTrue([&] { return IsWindowEnabled(GetDlgItem(dialog, IDOK)) && scans().size() == 1; }));
    EXPECT_EQ(GetForegroundWindow(), frame);
    SetForegroundWindow(dialog);
    desktop.press(VK_ESCAPE);
    EXPECT_TRUE(comesTrue([&] { return !TwainAcquireActive; }));
}

TEST_F(Scanners, PagesWaitForAnotherFolder) {
    const std::string gone = place + "/gone";
    // Scheduled first, because the command below blocks until the folder dialog has closed.
    desktop.later([&] {
        SetDlgItemText(GetForegroundWindow(), ScanFolderField, "gone"); // a subfolder of the proposed folder
        desktop.press(VK_RETURN);
    });
    SendMessage(browser, WM_COMMAND, ScanPictures);
    ASSERT_TRUE(comesTrue([&] { return isReady(); }));
    // The session has already accepted the folder, so its loss is noticed only when a page is
    // saved.
    ASSERT_TRUE(removeFolder(gone));
    const HWND scanning = scanner();
    const auto scan = [&](const std::vector<int>& keys) { // for the question and the dialog that chooses a folder
        size_t pressed = 0;
        // Retrying leads from the question to the folder dialog, and cancelling that leads back to
        // the question. The two therefore take turns, and each key answers the next one.
        bool isQuestion = true;
        const std::function<void()> answer = [&] {
            const HWND front = GetForegroundWindow();
            if (front != scanning && GetDlgItem(front, isQuestion ? IDRETRY : IDOK)) {
                EXPECT_EQ(GetParent(front), scanning);
                isQuestion = !isQuestion;
                desktop.press(keys[pressed++]);
            }
            // Goes on until all keys are used; the wait below also ends only then.
            if (pressed < keys.size()) desktop.later(answer);
        };
        desktop.later(answer);
        desktop.press(VK_RETURN);
        EXPECT_TRUE(comesTrue([&] { return isReady() && pressed == keys.size(); })) << pressed;
    };
    choose(Flatbed);
    // Escape at the question drops the page and leaves the session open.
    scan({VK_ESCAPE});
    EXPECT_EQ(scans().size(), 0u) << "the user didn't want this page";
    choose(Feeder);
    // Cancels the choice of a folder, then accepts the proposed one, which is the nearest existing parent.
    scan({VK_RETURN, VK_ESCAPE, VK_RETURN, VK_RETURN});
    EXPECT_EQ(GetDlgItemText(scanner(), ScanState), "Pages scanned: 10"); // the feeder has counted the dropped one, too
    // One dropped page and nine from the feeder make the ten that were counted, so nine files
    // exist.
    EXPECT_TRUE(comesTrue([&] { return scans().size() == 9; })) << scans().size();
    desktop.press(VK_ESCAPE);
    EXPECT_TRUE(comesTrue([&] { return !TwainAcquireActive; }));
}

TEST_F(Scanners, AlbumsAndSearchResultsGetNoScans) {
    // Gives the dialog a known folder to propose when the current one is an album.
    context.SetMyPicturesFolder(place);
    for (const int kind : {KpxAlbum, KpxSearchAlbum}) {
        std::string name;
        ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, disk.path.c_str(), &name, "album", kind));
        ASSERT_TRUE(browser.OpenPath(disk.path + "/" + name, {}, false));
        std::string proposed;
        whenShown(ScanFolderField, [&](HWND dialog) {
            proposed = GetDlgItemText(dialog, ScanFolderField);
            // Cancelling lets the command return without starting a scan, so the next kind of
            // album can be tried.
            desktop.press(VK_ESCAPE);
        });
        SendMessage(browser, WM_COMMAND, ScanPictures);
        EXPECT_EQ(proposed, place);
    }
}

TEST_F(Scanners, AnEditorGetsOnePage) {
    struct Receiver : Ground {
        HGLOBAL page = nullptr;
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            // The message hands over the page, so the receiver has to free it, which happens at
            // the end of this part.
            if (message == MSG_IMAGE_SCANNED) page = HGLOBAL(lParam);
            return CWnd::WindowProc(message, wParam, lParam);
        }
    } receiver;
    pressReturnAt(ScannerChoice); // chooses the first of two scanners
    ScanIntoWindow(receiver);
    EXPECT_TRUE(comesTrue([&] {
        if (scanner()) desktop.press(VK_RETURN); // also while the scanner is being opened, and during the scan
        return receiver.page && !TwainAcquireActive;
    }));
    GlobalFree(receiver.page);

    // The window can be destroyed during a scan.
    auto shortLived = std::make_unique<Ground>();
    pressReturnAt(ScannerChoice);
    ScanIntoWindow(*shortLived);
    ASSERT_TRUE(comesTrue([&] { return isReady(); }));
    desktop.press(VK_RETURN);
    // The session must end by itself when its receiver disappears, even in the middle of a page.
    shortLived = nullptr;
    EXPECT_TRUE(comesTrue([&] { return !TwainAcquireActive; }));
}
