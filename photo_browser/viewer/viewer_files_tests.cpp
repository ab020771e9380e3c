// Tests which files the viewer shows, loads in advance and releases.
#include "imaging/core/formats.h"
#include "photo_browser/base/application.h"
#include "photo_browser/viewer/test_viewer.h"
#include "platform/base/file.h"
#include "platform/base/test_silent_disk.h"

namespace {
constexpr COLORREF red = RGB(200, 30, 30), green = RGB(30, 200, 30), blue = RGB(30, 30, 200), grey = RGB(90, 90, 90);

// Each picture has one colour, so the pixel in the middle tells which file is visible. The
// comparison allows a tolerance, since JPEG doesn't keep colours exactly.
struct ViewerFiles : ViewerTest {
    const std::string a = picture("a.jpg", red), b = picture("b.jpg", green), c = picture("c.jpg", blue),
                      d = picture("d.jpg", grey);
    bool shows(COLORREF color) { return isNear(middle(), color); }
    // Whether the file is shown immediately, without loading.
    bool showsAtOnce(const std::string& path, COLORREF color) {
        viewer.ShowFile(path);
        return viewer.GetShown() && shows(color);
    }
    // Also waits for files that are loaded in advance, unlike waiting for GetShown().
    void waitForLoader() {
        EXPECT_TRUE(pumpUntil([&] { return !viewer.IsLoading(); }));
    }
};

TEST_F(ViewerFiles, ThreeAreKeptAndTheOldestGoes) {
    for (const std::string& path : {a, b, c})
        show(path);
    // Showing a and b again makes c the oldest of the three, so d takes its place and c must be
    // loaded anew at the end.
    EXPECT_TRUE(showsAtOnce(a, red));
    EXPECT_TRUE(showsAtOnce(b, green));
    EXPECT_EQ(title(), "b.jpg");
    viewer.Prefetch(d);
    waitForLoader();
    EXPECT_TRUE(shows(green));
    EXPECT_TRUE(showsAtOnce(d, grey));
    EXPECT_TRUE(showsAtOnce(b, green));
    EXPECT_FALSE(showsAtOnce(c, blue));
}

TEST_F(ViewerFiles, WhoPagesOnSeesOnlyTheLast) {
    show(a);
    // No messages are handled between the calls, so each one arrives while the file before it is
    // still loading.
    for (const std::string& path : {b, c, d, b, c})
        viewer.ShowFile(path);
    EXPECT_TRUE(pumpUntil([&] { return viewer.GetShown(); }));
    EXPECT_TRUE(shows(blue));
    waitForLoader();
    EXPECT_TRUE(shows(blue));
    EXPECT_FALSE(showsAtOnce(d, grey)); // loading was cancelled
}

TEST_F(ViewerFiles, ChangedFilesAreReadAgain) {
    show(a);
    show(b);
    // The slot with the red version still exists under this name and must not be used for the new
    // content.
    picture("a.jpg", blue, 300);
    show(a);
    EXPECT_TRUE(shows(blue));
    picture("a.jpg", green, 310);
    show(a);
    EXPECT_TRUE(shows(green));

    const std::string copied = disk.path + "/copied.jpg"; // this file is incomplete at first
    // The file is completed once after another one was shown, and once while it is still the
    // current one.
    for (const bool isLeft : {true, false}) {
        ASSERT_TRUE(File::open(copied, FileMode::create)->write("\0\0\0"));
        viewer.ShowFile(copied);
        desktop.pump();
        if (isLeft) show(b);
        picture("copied.jpg", blue);
        show(copied);
        EXPECT_TRUE(pumpUntil([&] { return shows(blue); })) << isLeft;
        // Leaves the file, so that the next round doesn't start with it as the current one.
        show(b);
    }
}

TEST_F(ViewerFiles, ASilentDiskLeavesThePictureThatIsHere) {
    show(a);
    std::optional<SilentDisk> network(disk.path);
    if (!*network) GTEST_SKIP() << "only the administrator may mount";
    // Changing pages and resizing must work with what is in memory and not wait for the disk.
    viewer.ShowInfoPage();
    viewer.ShowImagePage();
    MoveWindow(viewer, 0, 0, 220, 180, true);
    desktop.pump();
    EXPECT_TRUE(shows(red));
    viewer.ShowFile(b);
    // The call must return and leave the window responsive although the file can't be read.
    desktop.pump();
    EXPECT_FALSE(shows(green));
    viewer.ShowInfoPage();
    viewer.ShowImagePage();
    network.reset();
    show(b);
    EXPECT_TRUE(shows(green)) << "it answers again";
}

TEST_F(ViewerFiles, PausesAreCountedAndTheLastWishCounts) {
    show(a);
    viewer.PauseLoading(true);
    viewer.PauseLoading(true);
    viewer.ShowFile(b);
    viewer.ShowFile(c);
    // One of two pauses is still in effect, so the red picture stays and neither request is
    // carried out.
    viewer.PauseLoading(false);
    waitForLoader();
    EXPECT_TRUE(shows(red));
    // Ends the last pause. Only c is loaded, since it replaced b as the pending path.
    viewer.PauseLoading(false);
    EXPECT_TRUE(pumpUntil([&] { return viewer.GetShown() && shows(blue); }));
    viewer.PauseLoading(true);
    // An empty path replaces the request as well, so the viewer is empty after the pause.
    viewer.ShowFile("");
    viewer.PauseLoading(false);
    EXPECT_FALSE(viewer.GetShown());
}

TEST_F(ViewerFiles, ForgottenFilesLeaveNothing) {
    show(b);
    show(a);
    std::filesystem::remove(a);
    std::filesystem::remove(b);
    // This file is only held in a slot, so the visible picture must not change.
    viewer.ForgetFile(b);
    EXPECT_TRUE(shows(red));
    viewer.ForgetFile(a);
    desktop.pump();
    EXPECT_FALSE(viewer.GetShown());
    EXPECT_EQ(title(), "");
    // The file is deleted, so it could appear at once only if its slot had survived.
    EXPECT_FALSE(showsAtOnce(b, green));
}

TEST_F(ViewerFiles, WhatCannotBeShownLeavesAnEmptyViewer) {
    const std::string text = disk.path + "/text.txt", damaged = disk.path + "/damaged.jpg";
    ASSERT_TRUE(File::open(text, FileMode::create)->write("text"));
    ASSERT_TRUE(File::open(damaged, FileMode::create)->write("\xFF\xD8\xFF\xE0 and nothing more"));
    // Stands for five cases: an unsuitable type, damaged content, a missing file, a folder and the
    // root. The red picture is shown before each, so that anything left of it would be noticed.
    for (const std::string& path : {text, damaged, disk.path + "/missing.jpg", disk.path, std::string("/")}) {
        show(a);
        viewer.ShowFile(path);
        waitForLoader();
        desktop.pump();
        EXPECT_EQ(desktop.pixel(viewer, {5, 5}), GetSysColor(COLOR_WINDOW)) << path;
        EXPECT_FALSE(shows(red)) << path;
        EXPECT_NE(title(), "a.jpg") << path;
    }
    // The last path was the root, for which no file is current, so the general caption appears.
    EXPECT_EQ(title(), "Viewer");

    std::filesystem::create_directory(disk.path + "/inside");
    // showNow() finds the folder through this global cache. It is reset at the end, because the
    // core is destroyed with the test.
    GetApplicationState().cache = core.cache;
    const KpxFolder folder = KpxFolderOpenFromPath(core.cache, disk.path.c_str());
    KpxFolderSetChangeScanning(folder, KpxScanReport); // as on a server, which doesn't tell what other computers change
    KpxFolderRescan(folder);
    const int known = KpxFolderGetItemCount(folder);
    std::filesystem::remove(b);
    // All of these exist, whether they can be shown or not, so none may cause the folder to be
    // read again.
    for (const std::string& path : {damaged, disk.path + "/inside", c, d})
        show(path);
    EXPECT_EQ(KpxFolderGetItemCount(folder), known);
    // The file is missing but its folder still counts it, so the attempt to show it must start a
    // new scan.
    viewer.ShowFile(b);
    EXPECT_TRUE(pumpUntil([&] { return KpxFolderGetItemCount(folder) != known; })) << "the folder is read again";
    KpxFolderClose(folder, false);
    GetApplicationState().cache = nullptr;
}

TEST_F(ViewerFiles, LargerWindowsGetMoreOfThePicture) {
    const auto width = [&] { return KBLWidth(viewer.GetShown()->GetLoaded().image); };
    const std::string next = picture("next.jpg", blue, 2400, 1600);
    show(picture("large.jpg", red, 2400, 1600));
    viewer.Prefetch(next);
    waitForLoader();
    // The window is 200 wide at first, so the picture of 2400 is loaded at a reduced size.
    EXPECT_LE(width(), GetClientRect(viewer).right);
    MoveWindow(frame, 0, 0, 900, 700, true);
    MoveWindow(viewer, 0, 0, 900, 700, true);
    UpdateWindow(viewer);
    EXPECT_TRUE(isNear(desktop.pixel(viewer, {2, 350}), red)); // the smaller version fills the area meanwhile
    // At 900 x 700 the width is the limit: 2400 x 1600 becomes 900 x 600.
    EXPECT_TRUE(pumpUntil([&] { return width() == 900; }));
    EXPECT_TRUE(shows(red));
    // This file was loaded in advance for the small window, so it has to be refined as well.
    viewer.ShowFile(next);
    EXPECT_TRUE(pumpUntil([&] { return viewer.GetShown() && width() == 900; }));
    EXPECT_TRUE(shows(blue));

    // Other formats are loaded for the whole screen, but a second one may be larger.
    for (const bool isLoaded : {true, false}) {
        MoveWindow(viewer, 0, 0, 900, 700, true);
        const std::string path = disk.path + (isLoaded ? "/loaded.png" : "/loading.png");
        savePicture(path, green, 2400, 1600, pngFormat);
        // The window grows once after loading is complete and once while it is still going on.
        // Both must end with a width of 1800.
        isLoaded ? show(path) : viewer.ShowFile(path);
        MoveWindow(frame, 0, 0, 1800, 1400, true);
        MoveWindow(viewer, 0, 0, 1800, 1400, true);
        EXPECT_TRUE(pumpUntil([&] { return viewer.GetShown() && width() == 1800; })) << isLoaded;
    }
}
} // namespace
