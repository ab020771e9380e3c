/*
 * Tests the list and the file strip with real windows, simulated input and picture files in a
 * temporary folder. The dialog records the messages it receives as text, and the tests compare
 * that text and the colours on the screen. fill() creates the list with one coloured picture per
 * item, with or without a context for loading in the background.
 */
#include "photo_browser/previews/preview_list.h"

#include "browser_core/thumbnails/test_pictures.h"
#include "interface/own_messages.h"
#include "photo_browser/previews/mass_file_view.h"
#include "photo_browser/widgets/test_widgets.h"

#include <gtest/gtest.h>

namespace {
// Stands in for the parent: MSG_PREVIEW_LIST is recorded as "index:lParam", a choice in the strip
// as the file's path.
struct Dialog : WidgetGround {
    Dialog()
        : WidgetGround(500, 300) {}
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == MSG_PREVIEW_LIST) hear(std::to_string(wParam) + ":" + std::to_string(lParam));
        if (message == MSG_STRIP_FILE_CHOSEN) hear(reinterpret_cast<const CThumbItem*>(lParam)->path);
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

struct List : testing::Test {
    // The red part of the colour is 50 times the index, which tells the pictures apart for up to
    // six items.
    void fill(CPreviewList::Layout layout, KpxContext context, int count, uint32_t style = 0) {
        layout.width = 60, layout.height = 40, layout.checkBoxes = true;
        list.Create(dialog, 1, {0, 0, 400, 280}, WS_CHILD | WS_VISIBLE | style);
        list.Setup(layout, context);
        list.SetIconSpacing(90, 85);
        for (int i = 0; i < count; ++i) {
            const std::string path = disk.path + "/" + std::to_string(i) + ".jpg";
            savePicture(path, RGB(50 * i, 0, 200), 120, 80);
            list.AddFile(std::to_string(i), path);
        }
        memoryHost().pump();
    }
    COLORREF colorAt(int index) { // in the middle of the picture
        const RECT icon = list.GetItemRect(index, LVIR_ICON);
        // The picture is 40 high and ends at the bottom of the icon area, so 20 above that is its
        // middle.
        return pixelAt(list, (icon.left + icon.right) / 2, icon.bottom - 20);
    }

    // The order of these members matters: the list is destroyed first, and with it the loader,
    // before Core closes the context that the loader uses.
    TestFolder disk;
    struct Core : RunningCore {
        KpxContext cache = KpxContextCreate(nullptr, 10);
        ~Core() { KpxContextClose(cache); }
    } core;
    Dialog dialog;
    CPreviewList list;
};

TEST_F(List, MarksAllSelectedItemsWithOneOfThem) {
    fill({}, nullptr, 4);
    const auto clickMark = [&](int index) {
        const RECT icon = list.GetItemRect(index, LVIR_ICON);
        // This is the corner of the picture. The check box reaches 6 pixels to the right of it and
        // 11 below, so the click hits the box.
        memoryHost().click(list, {icon.left, icon.bottom - 40});
        return takeHeard();
    };
    EXPECT_EQ(clickMark(1), "1:1");
    EXPECT_EQ(list.GetSelectedItem(), 1) << "the only selected one";
    list.SetItemState(3, LVIS_SELECTED, LVIS_SELECTED);
    list.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    // Item 1 is still selected from the first click and was already marked, but it is reported
    // like the others.
    EXPECT_EQ(clickMark(3), "0:0 1:0 3:0 3:1");
    EXPECT_EQ(list.CountMarked(), 3);
    EXPECT_EQ(clickMark(2), "2:1");
    // Item 2 wasn't selected, so the selection moves to it and the three other marks stay.
    EXPECT_EQ(list.GetSelectedItems(), std::vector<int>{2});
    EXPECT_EQ(list.CountMarked(), 4);

    list.SetItemMark(2, 0);
    EXPECT_EQ(list.GetItemMark(2), 0);
    EXPECT_EQ(list.GetItemMark(9), 0);
    SetFocus(list);
    memoryHost().translate = [&](MSG& message) { return list.PreTranslateMessage(message); };
    memoryHost().press(VK_SPACE);
    EXPECT_EQ(list.GetItemMark(2), 1);
    memoryHost().press('A', MK_CONTROL);
    EXPECT_EQ(list.GetSelectedCount(), 4);
    memoryHost().translate = nullptr;
}

TEST_F(List, KeepsASingleChoiceWhenClickedBesideTheItems) {
    fill({}, nullptr, 2, LVS_SINGLESEL);
    list.SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
    for (const int button : {1, 3}) {
        // Two cells of 90 x 85 leave this point free.
        memoryHost().click(list, {300, 250}, button);
        EXPECT_EQ(list.GetSelectedItem(), 1) << button;
    }
    const RECT first = list.GetItemRect(0, LVIR_ICON);
    memoryHost().click(list, {(first.left + first.right) / 2, first.bottom - 20});
    EXPECT_EQ(list.GetSelectedItems(), std::vector<int>{0});
}

TEST_F(List, ShowsPreviewsAsTheyCome) {
    fill({}, core.cache, 3);
    const COLORREF waiting = colorAt(1);
    EXPECT_FALSE(isNear(waiting, RGB(50, 0, 200))) << "nothing is loaded before it is asked for";
    list.StartLoading();
    // Previews arrive asynchronously, so each colour is awaited while messages are processed.
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(pumpUntil([&] { return memoryHost().pump(), isNear(colorAt(i), RGB(50 * i, 0, 200)); })) << i;
    EXPECT_LE(KBLWidth(list.GetItemRecord(0)->image), 60);
    list.AddFile("again", list.GetItemRecord(2)->path);
    memoryHost().pump();
    EXPECT_TRUE(isNear(colorAt(3), RGB(100, 0, 200))) << "a known one at once";
}

TEST_F(List, KeepsWhatItIsGiven) {
    fill({.style = CPreviewList::Style::Tiles}, nullptr, 1);
    int object = 0;
    EXPECT_EQ(list.InsertItem("none", 0), -1) << "neither image nor path";
    EXPECT_EQ(list.InsertItem("own", KBLCreateImage(600, 200, 24), {}, false, 5, &object), 1);
    // 600 x 200 is reduced to fit into 60 x 40, which makes the width 60.
    EXPECT_EQ(KBLWidth(list.GetItemRecord(1)->image), 60);
    EXPECT_EQ(list.GetItemObject(1), &object);
    EXPECT_EQ(list.GetItemMark(1), 5);
    EXPECT_EQ(list.GetItemRecord(2), nullptr);
    list.DeleteItem(0);
    EXPECT_EQ(list.GetItemRecord(0)->text, "own");
    list.DeleteAllItems();
    // Item "own" had the mark 5, so a count of 0 shows that its entry is gone as well.
    EXPECT_EQ(list.CountMarked(), 0);
}

TEST_F(List, TheStripTakesFilesOutUntilTheDialogEnds) {
    // The second file is never created; the strip must still list it and pass the choice on to it.
    std::vector<std::string> paths{disk.path + "/a.jpg", disk.path + "/gone.jpg"};
    savePicture(paths[0], RGB(200, 0, 0), 120, 80);
    CMassFileView view;
    view.strip.SetFiles(core.cache, paths);
    view.Create(dialog, {0, 0, 89, 280});
    EXPECT_TRUE(pumpUntil([&] { return memoryHost().pump(), isNear(pixelAt(view.strip, 33, 33), RGB(200, 0, 0)); }));
    // The button spans 242 to 268 in a panel 280 high, so this click hits its middle.
    memoryHost().click(view, {40, 255});
    EXPECT_EQ(takeHeard(), paths[1]);
    memoryHost().click(view, {40, 255});
    EXPECT_EQ(takeHeard(), "");
    EXPECT_EQ(view.strip.GetCount(), 0);
}
} // namespace
