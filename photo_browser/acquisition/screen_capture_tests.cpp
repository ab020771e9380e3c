/*
 * Runs the capturing against a simulated desktop: the fixture minimises a test window, puts a
 * small picture on the clipboard and sends the message that stands for the key. Files then appear
 * in a temporary folder, where the tests compare names and contents. Since a question or a name
 * dialog keeps press() from returning, whatever answers it has to be queued beforehand.
 */
#include "photo_browser/acquisition/screen_capture.h"

#include <gmock/gmock.h>

#include "KPX5Res_screen_capture_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_program.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/classes/test_objects.h"
#include "platform/objects/clipboard.h"
#include "platform/shell/screen_grab.h"
#include "platform/windows/dialogs/dialog.h"

using testing::ElementsAre;

namespace {
struct Capture : testing::Test {
    // Runs before the members are destroyed, so capturing that a failed assertion has left active
    // ends while the window still exists.
    ~Capture() override {
        if (CScreenCapture::GetActive()) CScreenCapture::GetActive()->StopHotKey();
    }
    // Overrides the folder, the editor and the format of the given settings; naming, start and
    // step stay as the test has set them.
    void start(CaptureSettings settings) {
        settings.folder = disk.path;
        settings.opensEditor = false;
        settings.format = {.format = pngFormat};
        ASSERT_TRUE(CScreenCapture::Start(ground, settings));
    }
    // Simulates the Print Screen key.
    static void press() {
        const OwnedImage picture(KBLCreateImage(40, 30, 24));
        ASSERT_TRUE(KBLCopyImageToClipboard(nullptr, picture.get(), CF_DIB, 1));
        // SendMessage() returns only once the picture has been handled, so the result can be
        // checked right after press().
        SendMessage(*CScreenCapture::GetActive(), GetPrintScreenMessage());
    }
    static void later(int key) {
        memoryHost().later([key] { memoryHost().press(key); });
    }
    std::vector<std::string> names() const {
        std::vector<std::string> all;
        for (const FileInfo& each : listFolder(disk.path).valueOr({}))
            all.push_back(each.name);
        return all;
    }

    MemoryHost& desktop = memoryHost();
    const TestProgram program;
    const TestFolder disk;
    const Ground ground;
};
} // namespace

TEST_F(Capture, NumbersFilesAndReplacesNoneUnasked) {
    ASSERT_TRUE(replaceFile(disk.path + "/P012.png", "mine"));
    // The numbers go 7, 12, 17. 12 is used up although its file is kept, and 22 is what stopping
    // stores for the next start.
    start({.prefix = "P", .asksName = false, .start = 7, .step = 5});
    EXPECT_TRUE(IsIconic(ground));
    press();
    later(VK_RETURN); // "No" is the default, so P012 isn't replaced
    press();
    EXPECT_THAT(names(), ElementsAre("P007.png", "P012.png", "P017.png"));
    EXPECT_EQ(readTextFile(disk.path + "/P012.png").valueOr({}), "mine");
    EXPECT_EQ(KBLWidth(OwnedImage(KBLLoadImage(nullptr, (disk.path + "/P007.png").c_str(), nullptr)).get()), 40);
    CScreenCapture::GetActive()->StopHotKey();
    EXPECT_FALSE(CScreenCapture::GetActive() || IsIconic(ground));
    EXPECT_EQ(SettingsReadInt("Dialogs\\ScreenCapture", "Start", 0), 22);

    start({.prefix = "P", .asksName = false, .start = 12});
    // This companion file has to vanish when its picture is replaced; the names compared below
    // don't include it.
    ASSERT_TRUE(replaceFile(disk.path + "/P012.png.exif", "about mine"));
    desktop.later([&] { desktop.press('Y', MK_ALT); });
    press();
    EXPECT_NE(readTextFile(disk.path + "/P012.png").valueOr({}), "mine");
    EXPECT_THAT(names(), ElementsAre("P007.png", "P012.png", "P017.png")) << "what told of the old one has gone, too";
    CScreenCapture::GetActive()->StopHotKey();

    start({.prefix = "P", .asksName = false, .start = 12});
    later(VK_ESCAPE); // Escape ends the capturing
    press();
    EXPECT_FALSE(CScreenCapture::GetActive());
    EXPECT_EQ(names().size(), 3U);
}

TEST_F(Capture, AsksForOneNameAtATime) {
    start({});
    desktop.later([&] {
        const HWND dialog = GetModalDialog();
        EXPECT_FALSE(IsWindowEnabled(ground));
        const Ground pane;
        SetActiveWindow(pane);
        ShowWindow(dialog, SW_MINIMIZE); // as "Show desktop" does
        press();                         // takes no other picture while the dialog is open
        EXPECT_FALSE(IsIconic(dialog));
        EXPECT_EQ(GetActiveWindow(), dialog);
        desktop.type("tower");
    });
    later(VK_RETURN);
    press();
    EXPECT_THAT(names(), ElementsAre("tower.png"));
    // Unlike in the question about replacing, Escape here drops just this picture, and the
    // capturing goes on.
    later(VK_ESCAPE);
    press();
    EXPECT_EQ(names().size(), 1U);
    EXPECT_TRUE(CScreenCapture::GetActive());
    // Stopping while the dialog is open must also enable the main window again.
    desktop.later([] { CScreenCapture::GetActive()->StopHotKey(); });
    press();
    EXPECT_TRUE(IsWindowEnabled(ground));
}

TEST_F(Capture, SaysWhatCouldntBeSaved) {
    start({.prefix = "missing/P", .asksName = false});
    std::string told;
    desktop.later([&] {
        // told stays empty unless something waits for the user during press(), so it proves that
        // the failure was reported.
        told = "told";
        desktop.press(VK_RETURN);
    });
    press();
    EXPECT_EQ(told, "told");
    EXPECT_TRUE(names().empty());
}

TEST_F(Capture, FormatsWithFewColoursGetThem) {
    // Only the format is stored, so Load() has to derive the 8 bits from it.
    SettingsWriteInt("Dialogs\\ScreenCapture", "Format", gifFormat);
    CaptureSettings settings;
    settings.Load();
    EXPECT_EQ(settings.depth, 8);
    EXPECT_TRUE(settings.opensEditor && settings.asksName);
}
