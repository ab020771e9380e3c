/*
 * Drives the tip on a simulated desktop whose pointer and clock the tests move, over a list window
 * and a folder with a red and a blue picture. The fixture scans the folder, takes its two items
 * and creates the tip with a cell layout. The tests then move the pointer, report it through
 * Track() and advance the time, since the tip depends on all three. They check visibility,
 * position, the colour in the middle and which items still hold a preview.
 */
#include <gtest/gtest.h>

#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/browser/picture_tip_wnd.h"
#include "platform/classes/test_objects.h"

namespace {

struct PictureTip : testing::Test {
    PictureTip() {
        savePicture(disk.path + "/a.jpg", RGB(200, 0, 0));
        savePicture(disk.path + "/b.jpg", RGB(0, 0, 200));
        folder = KpxFolderOpenFromPath(context, disk.path.c_str());
        KpxFolderRescan(folder);
        first = KpxFolderGetNextItem(folder, nullptr);
        second = KpxFolderGetNextItem(folder, first);
        EXPECT_TRUE(tip.Create(list));
        tip.SetCellLayout(CreateCellLayout(FlatCells, false));
    }
    ~PictureTip() override {
        // Clears the tip's folder and item while both are still open, since the tip itself is
        // destroyed only after this body has run.
        tip.Hide();
        KpxFolderClose(folder, 0);
        KpxContextClose(context);
    }
    void rest(POINT at, KpxItem item) {
        desktop.moveTo(list, at);
        tip.Track(folder, item);
        // The preview needs real time, so it is awaited before the simulated clock moves on. The
        // 600 ms then let the tip appear; 300 are expected to be too few.
        EXPECT_TRUE(pumpUntil([&] { return hasPreview(item); }));
        desktop.advance(600);
    }
    bool hasPreview(KpxItem item) const {
        KpxItemInfo info;
        return KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && info.preview;
    }
    RECT place() const {
        RECT rect = GetWindowRect(tip);
        // Maps both corners from the screen to the list, so that the result can be compared with
        // the positions given to moveTo().
        MapWindowPoints(nullptr, list, reinterpret_cast<POINT*>(&rect), 2);
        return rect;
    }
    COLORREF shown() { return desktop.pixel(tip, {GetClientRect(tip).right / 2, GetClientRect(tip).bottom / 2}); }

    MemoryHost& desktop = memoryHost();
    TestFolder disk;
    TestProgram program;
    RunningCore core;
    KpxContext context = KpxContextCreate(nullptr, 10);
    KpxFolder folder = nullptr;
    KpxItem first = nullptr, second = nullptr;
    Ground list;
    CPictureTipWnd tip;
};

TEST_F(PictureTip, AppearsWhereThePointerRests) {
    desktop.moveTo(list, {50, 40});
    tip.Track(folder, first);
    desktop.advance(300);
    EXPECT_FALSE(IsWindowVisible(tip));
    rest({50, 40}, first);
    EXPECT_TRUE(IsWindowVisible(tip));
    EXPECT_TRUE(isNear(shown(), RGB(200, 0, 0)));
    EXPECT_EQ(place().left, 50);
    EXPECT_GT(place().top, 40);

    // If the next item already has a preview, it is shown immediately, and the preview of the first one is released.
    KpxFolderSetItemVisible(folder, second, 1);
    EXPECT_TRUE(pumpUntil([&] { return hasPreview(second); }));
    desktop.moveTo(list, {390, 290});
    tip.Track(folder, second);
    desktop.pump();
    EXPECT_TRUE(isNear(shown(), RGB(0, 0, 200)));
    EXPECT_FALSE(hasPreview(first));
    EXPECT_EQ(place().right, 390); // placed to the left of the pointer at the list's right edge
    EXPECT_LT(place().bottom, 290);

    const RECT wide = GetWindowRect(list);
    MoveWindow(list, wide.left, wide.top, 100, int(wide.height()), true);
    desktop.moveTo(list, {60, 40});
    // With only 100 pixels of width, the tip is expected at the list's left edge and not at a
    // negative position.
    tip.Track(folder, second);
    EXPECT_EQ(place().left, 0);

    desktop.moveTo(nullptr, {900, 700});
    // No Track() follows, so the tip must notice by itself that the pointer has left the list.
    desktop.advance(100);
    EXPECT_FALSE(IsWindowVisible(tip));
    EXPECT_FALSE(hasPreview(second));
}

TEST_F(PictureTip, GoesWithItsItemAndWhenADialogOpens) {
    rest({50, 40}, first);
    tip.OnItemRemoved(second);
    EXPECT_TRUE(IsWindowVisible(tip));
    tip.OnItemRemoved(first);
    EXPECT_FALSE(IsWindowVisible(tip));
    rest({50, 40}, first);
    ASSERT_TRUE(IsWindowVisible(tip));
    // A modal dialog disables its owner in the same way.
    EnableWindow(list, false);
    desktop.advance(100);
    EXPECT_FALSE(IsWindowVisible(tip));
}

} // namespace
