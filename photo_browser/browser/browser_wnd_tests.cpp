// Tests the browser pane with mouse and keyboard while its folder changes.
#include <fstream>
#include <random>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "browser_core/shell_commands.h"
#include "photo_browser/base/test_panes.h"
#include "photo_browser/browser/test_browser.h"
#include "photo_browser/browser/thumbnail_label.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/cmd_ui.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/text.h"

namespace {
namespace ids = KPX5Res_ids;
using testing::ElementsAre;

TEST_F(Browser, CellsFollowFolderWindowAndScrolling) {
    std::mt19937 random(3);
    // A fixed seed gives the same steps in each run, so a failure can be repeated.
    const auto upTo = [&](int limit) { return int(random() % unsigned(limit)); };
    expectCells("opening");
    for (int step = 0; step < 60; ++step) {
        // The numbers run from 10 to 49. Saving can thus replace a picture or add one from p40 on,
        // and deleting may find no file, which remove() accepts.
        const std::string file = place + "/p" + std::to_string(10 + upTo(40)) + ".jpg";
        std::string story;
        switch (upTo(5)) {
        case 0:
            story = "saving " + file;
            savePicture(file, RGB(200, upTo(255), 0), 60, 40);
            break;
        case 1:
            story = "deleting " + file;
            std::filesystem::remove(file);
            break;
        case 2:
            story = "scrolling";
            // Two notches down or one up, so over many steps the view tends to move down.
            desktop.wheel(browser.GetThumbnails(), {50, 50}, upTo(2) ? -240 : 120);
            desktop.advance(400);
            break;
        case 3:
            story = "sizing";
            // The width is 200 to 699 and the height 100 to 499, so both the number of columns and
            // that of visible rows change.
            MoveWindow(browser, 0, 0, 200 + upTo(500), 100 + upTo(400), true);
            break;
        case 4:
            story = "moving the focus";
            desktop.press(upTo(2) ? VK_NEXT : VK_UP);
            break;
        }
        // The expected count is taken from the disk, so the test needs no record of what was saved
        // and deleted. The folder "inside" counts as well.
        const auto files = std::distance(std::filesystem::directory_iterator(place), {});
        EXPECT_TRUE(pumpUntil([&] { return browser.CountItems().items == size_t(files); })) << story;
        settle(story);
        expectCells(story);
    }
}

TEST_F(Browser, ShowsPreviewsThatComeWhileSomethingElseIsPainted) {
    const HWND view = browser.GetThumbnails();
    const KpxItem item = browser.FindItemByDisplayName("p12.jpg");
    const RECT cell = GetBrowserItem(browser.GetFolder(), item)->cell->item.place;
    const POINT middle = {(cell.left + cell.right) / 2, (cell.top + cell.bottom) / 2};
    const COLORREF shown = desktop.pixel(view, middle);
    KpxFolderSetItemVisible(browser.GetFolder(), item, 0);
    // Painting directly overwrites the cell without making any part of the window invalid. The
    // foreign colour would stay until the cell is really painted again.
    FillSolidRect(CClientDC(view), cell, RGB(1, 2, 3));
    KpxFolderSetItemVisible(browser.GetFolder(), item, 1);
    // This small corner doesn't touch the middle of the cell. The old pixel returns only if making
    // the item visible has itself requested a repaint of the cell.
    const RECT elsewhere = {0, 0, 2, 2};
    InvalidateRect(view, &elsewhere);
    UpdateWindow(view);
    settle();
    EXPECT_EQ(desktop.pixel(view, middle), shown);
}

TEST_F(Browser, IsUsedWithTheKeyboard) {
    const int columns = browser.GetThumbnails().GetGrid().columns();
    ASSERT_GT(columns, 2);
    struct Case {
        int key;
        unsigned keys;
        std::string focus;
        size_t selected;
    };
    // The folder "inside" is at index 0 and p10 at 1, so the cell below p10 has index 1 + columns.
    // With 5 columns that is index 6, which is p15.
    const std::string below = "p" + std::to_string(10 + columns) + ".jpg";
    // Each row starts from the state that the previous one left, so they can't be reordered.
    // Shift+Up from the cell below to p10 selects columns + 1 items, and Ctrl+Space then takes out
    // p11. Ctrl+Right moves only the focus.
    const Case cases[] = {
        {VK_RIGHT, 0, "inside", 1},
        {VK_RIGHT, 0, "p10.jpg", 1},
        {VK_UP, 0, "p10.jpg", 1}, // there is no row above, so the focus stays
        {VK_DOWN, 0, below, 1},
        {VK_UP, MK_SHIFT, "p10.jpg", size_t(columns) + 1},
        {VK_RIGHT, MK_CONTROL, "p11.jpg", size_t(columns) + 1},
        {VK_SPACE, MK_CONTROL, "p11.jpg", size_t(columns)},
        {VK_END, 0, "p39.jpg", 1},
        {VK_HOME, MK_SHIFT, "inside", 31},
        {VK_ESCAPE, 0, "inside", 0},
        {'A', MK_CONTROL, "inside", 31},
        {'A', MK_CONTROL | MK_SHIFT, "inside", 31},
        {'I', MK_CONTROL, "inside", 0},
    };
    for (const Case& each : cases) {
        desktop.press(each.key, each.keys);
        EXPECT_EQ(focus(), each.focus) << each.key;
        EXPECT_EQ(selection().size(), each.selected) << each.key;
    }

    // Letters typed in quick succession form one beginning of a name: "p3" finds p30, and the "5"
    // continues it to "p35".
    desktop.type("p3");
    EXPECT_EQ(focus(), "p30.jpg");
    desktop.type("5");
    EXPECT_THAT(selection(), ElementsAre("p35.jpg"));
    // After this pause the next letter begins a new search; otherwise "i" would be appended to
    // "p35".
    desktop.advance(1500);
    desktop.type("i");
    EXPECT_THAT(selection(), ElementsAre("inside"));
    desktop.press(VK_RETURN);
    EXPECT_EQ(browser.GetFolderPath(), place + "/inside");
    desktop.press(VK_BACK);
    EXPECT_EQ(browser.GetFolderPath(), place);
    EXPECT_THAT(selection(), ElementsAre("inside")); // the folder that was left
    EXPECT_EQ(focus(), "inside");
}

TEST_F(Browser, AHeldKeyActsOnce) {
    const auto hold = [this](int key) {
        // Repeated key-downs without a release are what a held key sends.
        for (int i = 0; i < 4; ++i)
            desktop.holdKey(key);
        desktop.releaseKey(key);
    };
    click("p12.jpg");
    desktop.holdKey(VK_CONTROL);
    hold('I');
    desktop.releaseKey(VK_CONTROL);
    // One of 31 items was selected, so a single inversion leaves 30. Four inversions would lead
    // back to 1.
    EXPECT_EQ(selection().size(), 30u);
    click("inside");
    desktop.press(VK_F2);
    // The first Enter ends the editing. The repeats that follow it mustn't open the folder,
    // although it has the focus again.
    hold(VK_RETURN);
    EXPECT_EQ(browser.GetFolderPath(), place) << "Enter was for the name";
    // Four steps from "inside" pass p10, p11 and p12 and end at p13.
    hold(VK_RIGHT);
    EXPECT_EQ(focus(), "p13.jpg") << "arrows go on";
}

TEST_F(Browser, LeavesTheViewerToTheOneThatStays) {
    TestViewerPane viewer(frame);
    TestTreePane tree(frame);
    context.SetTreeAndViewer(&tree, &viewer);
    // Reads what the viewer was asked to show last, so an unwanted request of the inactive browser
    // would be noticed.
    const auto shown = [] { return path::fileName(askedOfPanes().shownFile); };
    click("p12.jpg");
    {
        CBrowserWnd other;
        ASSERT_TRUE(other.Create(frame, 0, GetClientRect(frame)) && other.Attach(core.cache, context));
        context.AddBrowser(&other);
        ASSERT_TRUE(other.OpenPath(place, "p14.jpg", false));
        EXPECT_EQ(shown(), "p12.jpg") << "commands apply to the other browser";
        other.ActivateBrowser();
        EXPECT_EQ(shown(), "p14.jpg");
        browser.ActivateBrowser();
        EXPECT_EQ(shown(), "p12.jpg");
        // The focus changes while this browser is inactive. The viewer isn't told now, but must
        // catch up when the browser is activated below.
        other.FocusFile(place + "/p15.jpg"); // as after another program has deleted p14.jpg
        EXPECT_EQ(shown(), "p12.jpg");
        other.ActivateBrowser();
        EXPECT_EQ(shown(), "p15.jpg");
        browser.ActivateBrowser();
        // The same for the folder: the tree keeps the active browser's folder until the other one
        // is activated.
        ASSERT_TRUE(other.OpenPath(place + "/inside", {}, true)); // as after its folder was deleted
        EXPECT_EQ(askedOfPanes().treeFolder, place) << "the tree shows the folder of the active browser";
        other.ActivateBrowser();
        EXPECT_EQ(askedOfPanes().treeFolder, place + "/inside");
        // Removes the active browser, so the remaining one must take over viewer and tree.
        // OnDestroy() removes this browser a second time, which the context has to accept.
        context.RemoveBrowser(&other);
        DestroyWindow(other);
    }
    EXPECT_EQ(shown(), "p12.jpg");
    EXPECT_EQ(askedOfPanes().treeFolder, place);
    // Both panes are local to the test, so the context has to let go of them before they are
    // destroyed.
    context.SetTreeAndViewer(nullptr, nullptr);
}

TEST_F(Browser, IsUsedWithTheMouse) {
    click("p11.jpg");
    click("p13.jpg", MK_SHIFT);
    EXPECT_THAT(selection(), ElementsAre("p11.jpg", "p12.jpg", "p13.jpg"));
    click("p12.jpg", MK_CONTROL);
    EXPECT_THAT(selection(), ElementsAre("p11.jpg", "p13.jpg"));
    click("p13.jpg");
    EXPECT_THAT(selection(), ElementsAre("p13.jpg"));
    // Takes separate keys for press and release, to check which of the two moments decides how the
    // selection changes.
    const auto pressAndRelease = [this](const std::string& name, unsigned keysBefore, unsigned keysAfter) {
        const RECT cell = GetBrowserItem(browser.GetFolder(), browser.FindItemByDisplayName(name))->cell->item.place;
        desktop.moveTo(browser.GetThumbnails(), {cell.left + 20, cell.top + 20});
        desktop.buttonDown(1, keysBefore);
        desktop.buttonUp(1, keysAfter);
    };
    // Ctrl is down only at the press, and still p11 is added to p13.
    pressAndRelease("p11.jpg", MK_CONTROL, 0);
    EXPECT_THAT(selection(), ElementsAre("p11.jpg", "p13.jpg"));
    // Ctrl comes only at the release. If it counted there, p12 would be toggled off again and
    // nothing would be selected.
    pressAndRelease("p12.jpg", 0, MK_CONTROL);
    EXPECT_THAT(selection(), ElementsAre("p12.jpg")) << "Ctrl+C would copy nothing";
    // Two pixels from the right edge lies the strip that the columns leave free, so no cell is
    // hit.
    const POINT besideCells{GetClientRect(browser.GetThumbnails()).right - 2, 5};
    desktop.click(browser.GetThumbnails(), besideCells, 1, MK_CONTROL);
    EXPECT_THAT(selection(), ElementsAre("p12.jpg")) << "a click that has just missed another picture";
    desktop.click(browser.GetThumbnails(), besideCells);
    EXPECT_TRUE(selection().empty());

    const auto* folder = GetBrowserItem(browser.GetFolder(), browser.FindItemByDisplayName("inside"))->cell;
    desktop.doubleClick(browser.GetThumbnails(), {folder->item.place.left + 20, folder->item.place.top + 20});
    EXPECT_EQ(browser.GetFolderPath(), place + "/inside");
}

TEST_F(Browser, TheFieldForANameStaysWithItsPicture) {
    click("p12.jpg");
    desktop.press(VK_F2);
    // The new file is sorted before p12 and pushes it on by one cell. In a grid with several
    // columns this always changes the left edge, either to the next column or to the start of the
    // next row.
    const int before = GetWindowRect(GetFocus()).left;
    savePicture(place + "/a new one.jpg", RGB(1, 2, 3), 40, 30);
    EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("a new one.jpg"); }));
    EXPECT_TRUE(browser.IsEditingLabel());
    EXPECT_NE(GetWindowRect(GetFocus()).left, before);
    const int top = GetWindowRect(GetFocus()).top;
    desktop.wheel(browser.GetThumbnails(), {50, 50}, -480);
    // The field's lower edge is above the view, so it has moved along with its picture instead of
    // staying over another one.
    EXPECT_LE(GetWindowRect(GetFocus()).bottom, GetWindowRect(browser.GetThumbnails()).top) << "out of sight";
    desktop.wheel(browser.GetThumbnails(), {50, 50}, 480);
    EXPECT_EQ(GetWindowRect(GetFocus()).top, top);
    desktop.press(VK_ESCAPE);

    browser.SetListMode(ReportMode);
    CKpxItemListCtrl& list = browser.GetItemList();
    // Compares the field with the row that has the focus, and also checks that this row is still
    // p12. A field over the right place but for another file would fail.
    const auto isOverItsName = [&] {
        desktop.pump();
        const int row = list.GetNextItem(-1, LVNI_FOCUSED);
        RECT name = list.GetItemRect(row, LVIR_LABEL);
        // A RECT is two points in memory, so both corners are converted from list to screen
        // coordinates at once.
        MapWindowPoints(list, nullptr, reinterpret_cast<POINT*>(&name), 2);
        return list.GetItemText(row, 0) == "p12.jpg" && GetWindowRect(GetFocus()).top == name.top;
    };
    desktop.press(VK_F2);
    desktop.type("typed");
    EXPECT_TRUE(isOverItsName());
    savePicture(place + "/another.jpg", RGB(1, 2, 3), 40, 30);
    EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("another.jpg"); }));
    EXPECT_TRUE(isOverItsName());
    desktop.wheel(list, {50, 50}, -120);
    EXPECT_TRUE(isOverItsName());
    // One notch has left the row visible, the second one takes it out at the top.
    desktop.wheel(list, {50, 50}, -120);
    EXPECT_LE(GetWindowRect(GetFocus()).bottom, GetWindowRect(list).top) << "not over the captions either";
    desktop.wheel(list, {50, 50}, 120);
    EXPECT_TRUE(isOverItsName());
    // The typed text has survived the new file and the scrolling. F2 selects only the name, so
    // typing has kept the ending.
    EXPECT_EQ(GetWindowText(GetFocus()), "typed.jpg");
    std::filesystem::remove(place + "/p12.jpg");
    EXPECT_TRUE(pumpUntil([&] { return !browser.FindItemByDisplayName("p12.jpg"); }));
    desktop.pump();
    EXPECT_FALSE(browser.IsEditingLabel());
}

TEST_F(Browser, PicturesKeepTheirEndingUnlessAnotherIsTyped) {
    click("p12.jpg");
    // Ctrl+A also selects the ending, so the typed text replaces the whole name and any ending in
    // the result was added by the browser.
    const auto rename = [this](const std::string& text) {
        desktop.press(VK_F2);
        desktop.press('A', MK_CONTROL);
        desktop.type(text);
        desktop.press(VK_RETURN);
    };
    // The last one also looks like a type of table.
    for (const char* text : {"Anna", "Anna 24.12.2026", "Walk 1.5", "Walk 1.123"}) {
        rename(text);
        EXPECT_TRUE(pumpUntil([&] { return lowerText(focus()) == lowerText(text) + ".jpg"; })) << focus();
    }
    // Here the typed ending is accepted, so ".jpg" isn't appended.
    rename("d.pdf");
    EXPECT_TRUE(std::filesystem::exists(place + "/d.pdf"));
}

TEST_F(Browser, RenamesInPlace) {
    click("p12.jpg");
    desktop.press(VK_F2);
    desktop.type("z lake");
    desktop.press('A', MK_CONTROL); // selects the text, not all items
    desktop.press(VK_ESCAPE);
    EXPECT_THAT(selection(), ElementsAre("p12.jpg"));
    desktop.press(VK_F2);
    desktop.type("z lake"); // only the name is replaced, not the extension
    desktop.press(VK_RETURN);
    // The count stays at 31, so the new name replaces the old item instead of adding a second one.
    EXPECT_TRUE(pumpUntil([&] { return focus() == "z lake.jpg" && browser.CountItems().items == 31; }));
    settle();
    EXPECT_THAT(selection(), ElementsAre("z lake.jpg"));
    EXPECT_TRUE(GetBrowserItem(browser.GetFolder(), browser.GetFocusedItem())->cell);

    // Asks before giving a file a name that hides it.
    desktop.press(VK_F2);
    desktop.type(".z lake");
    // The answer is queued before Enter is pressed, because the question appears while that key is
    // handled.
    desktop.later([this] { desktop.press(VK_ESCAPE); });
    desktop.press(VK_RETURN);
    desktop.pump();
    // The first Escape only answered the question. The name is still being edited and needs a
    // second one.
    desktop.press(VK_ESCAPE);
    EXPECT_EQ(focus(), "z lake.jpg");
    EXPECT_FALSE(std::filesystem::exists(place + "/.z lake.jpg"));

    // If the name already exists, shows a message and edits it again.
    desktop.press(VK_F2);
    desktop.type("p11");
    desktop.later([this] { desktop.press(VK_RETURN); }); // closes that message
    desktop.press(VK_RETURN);
    desktop.pump();
    // No step is left over, so the message did appear and received its Enter.
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_TRUE(browser.IsEditingLabel());
    desktop.press(VK_ESCAPE);
    EXPECT_FALSE(browser.IsEditingLabel());

    // If the file is deleted while its name is edited, the text mustn't be used for the next file.
    desktop.press(VK_F2);
    std::filesystem::remove(place + "/z lake.jpg");
    // The renamed picture has kept its place between p11 and p13, so p13 is the next one when it
    // goes.
    EXPECT_TRUE(pumpUntil([&] { return focus() == "p13.jpg"; }));
    EXPECT_FALSE(browser.IsEditingLabel());

    // If the file is deleted just before Enter, the name must neither be asked for again nor be given to the next file.
    desktop.press(VK_F2);
    desktop.type("z sea");
    // No messages are handled between this and Enter, so the browser doesn't know yet that the
    // file is gone.
    std::filesystem::remove(place + "/p13.jpg");
    // The function queues itself again until a window other than the frame is active. It is
    // captured by reference, so it has to exist until the messages have been handled.
    const std::function<void()> answer = [&] {
        // The message comes later, since the file is searched for in the background.
        if (GetActiveWindow() == HWND(frame)) return desktop.later(answer);
        desktop.press(VK_ESCAPE); // closes the message without trying again
    };
    desktop.later(answer);
    desktop.press(VK_RETURN);
    desktop.pump();
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_FALSE(browser.IsEditingLabel());
    // Brings p13 back, so that the later counts are right: only p12 is missing, which leaves 29
    // pictures and the folder.
    savePicture(place + "/p13.jpg", RGB(1, 2, 3), 60, 40);
    EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p13.jpg") != nullptr; }));
    settle();

    // A click on another picture completes the renaming, and the clicked picture stays selected.
    desktop.press(VK_F2);
    desktop.type("z boat");
    click("p39.jpg");
    EXPECT_TRUE(
        pumpUntil([&] { return browser.FindItemByDisplayName("z boat.jpg") && browser.CountItems().items == 30; }));
    EXPECT_THAT(selection(), ElementsAre("p39.jpg"));
    EXPECT_EQ(focus(), "p39.jpg");
    // Asking for the item before none gives the last one in the folder's current order.
    const auto last = [this] { return nameOf(KpxFolderGetPrevItem(browser.GetFolder(), nullptr)); };
    EXPECT_EQ(last(), "p39.jpg");
    SendMessage(browser, WM_COMMAND, ids::SortByName);
    EXPECT_EQ(last(), "z boat.jpg") << "the same order sorts again";

    // The renamed picture stays selected if others are added at once.
    for (const auto& [name, keys, count] : {std::tuple("z ship", MK_CONTROL, 2u), {"z raft", MK_SHIFT, 3u}}) {
        // The click with Ctrl or Shift ends the editing. Ctrl selects the renamed picture and p38,
        // which makes 2; Shift also takes p37 between them, which makes 3.
        click("p36.jpg");
        desktop.press(VK_F2);
        desktop.type(name);
        click("p38.jpg", keys);
        EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName(std::string(name) + ".jpg") != nullptr; }));
        settle();
        EXPECT_EQ(selection().size(), count) << name;
        EXPECT_TRUE(browser.IsSelected(browser.FindItemByDisplayName(std::string(name) + ".jpg"))) << name;
        // Gives the picture its old name for the next round, this time from outside the browser.
        std::filesystem::rename(place + "/" + name + ".jpg", place + "/p36.jpg");
        EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p36.jpg") != nullptr; }));
        settle();
    }
    // If it was left out of the selection, it stays so, also when the folder tree or another window renames it.
    browser.SelectAll();
    // Takes p36 out of the full selection but leaves the focus on it, so renaming it must not
    // change the number of selected items.
    click("p36.jpg", MK_CONTROL);
    const size_t others = selection().size();
    const auto renameElsewhere = [&](const std::string& from, const char* to) {
        // A duplicate of the folder does the renaming, so the browser learns of it only through a
        // notification, as with a change made by another window.
        const KpxFolder elsewhere = KpxFolderDuplicate(browser.GetFolder(), false);
        KpxFolderRescan(elsewhere);
        KpxItem same = nullptr;
        // Items of the duplicate are looked up by path, since the browser's own handle belongs to
        // another folder. The loop starts with null and would also end with it if no path matched.
        for (KpxItemInfo info; (same = KpxFolderGetNextItem(elsewhere, same));)
            if (KpxFolderGetItemInfo(elsewhere, same, &info, KpxSkipIcons) && info.path == place + "/" + from) break;
        EXPECT_TRUE(KpxFolderRenameItem(core.cache, elsewhere, same, to));
        KpxFolderClose(elsewhere, false);
        EXPECT_TRUE(pumpUntil([&] { return focus() == to; })) << focus();
        settle();
    };
    renameElsewhere("p36.jpg", "z barge.jpg");
    EXPECT_EQ(selection().size(), others);
    // The same if nothing is selected, but F2 selects what it names, unless the user goes on to another picture.
    browser.DeselectAll();
    renameElsewhere("z barge.jpg", "z canoe.jpg");
    EXPECT_THAT(selection(), ElementsAre());
    // Three ways to end the editing, each starting with nothing selected. Enter and a click beside
    // the cells select the renamed picture; a Ctrl+click on p39 selects only that one.
    const std::tuple<std::string, std::function<void()>, std::string> ends[] = {
        {"z ferry", [&] { desktop.press(VK_RETURN); }, "z ferry.jpg"},
        {"z punt",
         [&] {
             desktop.click(browser.GetThumbnails(), {GetClientRect(browser.GetThumbnails()).right - 2, 5});
         },
         "z punt.jpg"},
        {"z yacht", [&] { click("p39.jpg", MK_CONTROL); }, "p39.jpg"},
    };
    for (const auto& [name, end, selected] : ends) {
        browser.DeselectAll();
        desktop.press(VK_F2);
        desktop.type(name);
        end();
        EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName(name + ".jpg") != nullptr; })) << name;
        settle();
        EXPECT_THAT(selection(), ElementsAre(selected)) << name;
    }
    click("p39.jpg");

    // Renaming with the mouse: a click on the name of a selected item.
    const auto* cell = GetBrowserItem(browser.GetFolder(), browser.GetFocusedItem())->cell;
    // A point 10 above the cell's lower edge lies on the name and not on the picture.
    const POINT name{cell->item.place.left + 30, cell->item.place.bottom - 10};
    desktop.click(browser.GetThumbnails(), name);
    EXPECT_FALSE(browser.IsEditingLabel()); // waits, since a second click would open the item
    desktop.advance(1000);
    EXPECT_TRUE(browser.IsEditingLabel());
    desktop.press(VK_ESCAPE);

    // The name contains a character that can't be displayed. The extension must be kept nevertheless.
    std::filesystem::rename(place + "/p39.jpg", place + "/two\nlines.jpg");
    EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p39.jpg") == nullptr; }));
    settle();
    // Moves the focus to the last item, so that F2 has a defined target after the change on the
    // disk.
    desktop.press(VK_END);
    desktop.press(VK_F2);
    desktop.type("one line");
    desktop.press(VK_RETURN);
    EXPECT_TRUE(pumpUntil([&] { return focus() == "one line.jpg"; })) << focus();

    SendMessage(browser, WM_COMMAND, ids::ShowFileNames);
    // This step is queued before F2, since the dialog appears while that key is handled.
    desktop.later([this] { // if names aren't shown, a dialog asks for the new one
        desktop.type("two lines");
        desktop.press(VK_RETURN);
    });
    desktop.press(VK_F2);
    EXPECT_TRUE(pumpUntil([&] { return focus() == "two lines.jpg"; })) << focus();

    // The file is deleted while the dialog is open.
    desktop.later([this] {
        // Runs while the dialog is open, so the file vanishes after the dialog has been filled.
        // The step waits until the browser has moved its focus before it types.
        std::filesystem::remove(place + "/two lines.jpg");
        EXPECT_TRUE(pumpUntil([&] { return focus() != "two lines.jpg"; }));
        desktop.type("other");
    });
    desktop.later([this] { desktop.press(VK_RETURN); });
    desktop.later([this] { desktop.press(VK_RETURN); }); // closes the message that the file doesn't exist any more
    desktop.press(VK_F2);
    desktop.pump();
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_FALSE(std::filesystem::exists(place + "/other.jpg"));
}

TEST_F(Browser, KeysFollowWhatCommandsSelect) {
    // An ordinary child window holds the focus before each command. If the thumbnails have it
    // afterwards, the command must have moved it.
    CWnd tree; // has the focus before each command
    ASSERT_TRUE(tree.Create(frame, 0, {}, WS_CHILD | WS_VISIBLE));
    const auto command = [this](UINT id) { SendMessage(browser, WM_COMMAND, id); };
    CToolBar* toolbar = nullptr;
    // The enumeration goes on while the callback returns true, that is, until the first toolbar is
    // found.
    EnumChildWindows(browser, [&](HWND child) { return !(toolbar = objectOf<CToolBar>(child)); });
    // The order matters: the deletion applies to the q.jpg that the step before it has selected,
    // and going up comes last because it leaves the folder.
    const std::pair<const char*, std::function<void()>> commands[] = {
        {"all", [&] { command(ids::SelectAll); }},
        {"the others", [&] { command(ids::InvertSelection); }},
        {"by name",
         [&] {
             desktop.later([&] { desktop.type("p1*"); });
             desktop.later([&] { desktop.press(VK_RETURN); });
             command(ids::SelectByName);
         }},
        {"what comes",
         [&] { browser.SelectWhatComes([&] { std::filesystem::copy(place + "/p12.jpg", place + "/q.jpg"); }); }},
        {"the next after some went",
         [&] {
             desktop.later(agree);
             command(ids::DeleteForGood);
         }},
        {"the folder that was left, by a click on the toolbar",
         [&] {
             // The position comes from the button itself, so the test doesn't depend on how the
             // toolbar is arranged.
             const RECT up = toolbar->GetItemRect(toolbar->CommandToIndex(ids::GoUp));
             desktop.click(*toolbar, {up.left + 5, up.top + 5});
         }},
    };
    for (const auto& [what, select] : commands) {
        SetFocus(tree);
        select();
        EXPECT_EQ(GetFocus(), HWND(browser.GetThumbnails())) << what;
    }
    SetFocus(tree);
    command(ids::SortDownwards);
    EXPECT_EQ(GetFocus(), HWND(tree)) << "nothing was selected";

    const Ground editor;
    SetForegroundWindow(frame);
    // The browser now shows the parent folder, so r.jpg is copied there. The other window comes to
    // the front during the work, and selecting the new file must not take the activation back.
    browser.SelectWhatComes([&] {
        std::filesystem::copy(place + "/p12.jpg", disk.path + "/r.jpg");
        SetForegroundWindow(editor);
    });
    EXPECT_THAT(selection(), ElementsAre("r.jpg"));
    EXPECT_EQ(GetActiveWindow(), HWND(editor)) << "the user has gone on there while files were copied";
}

TEST_F(Browser, SelectedPicturesLookQuietWhileKeysAreForAFolder) {
    TestTreePane tree(frame);
    context.SetTreeAndViewer(&tree, nullptr);
    click("p10.jpg");
    const CKpxPrvListCtrl& view = browser.GetThumbnails();
    const RECT cell = GetBrowserItem(browser.GetFolder(), browser.GetFocusedItem())->cell->item.place;
    // Each call sets up one combination of focus and flag and compares the colour of the selected
    // cell.
    const auto expect = [&](Color color, HWND focus, bool keysAreForPictures) {
        SetFocus(focus);
        tree.keysAreForPictures = keysAreForPictures;
        // Sent by hand, since the colour is expected to follow the flag without a change of the
        // selection.
        SendMessage(view, WM_IDLEUPDATECMDUI);
        desktop.pump();
        // Near the lower left corner the pixel shows the cell's background instead of the picture.
        EXPECT_EQ(desktop.pixel(view, {cell.left + 5, cell.bottom - 5}), themeColor(color));
    };
    // With the focus elsewhere the flag alone decides. The last call shows that focus in the
    // browser outweighs it: its colour is Highlight although the flag is false.
    expect(Color::Highlight, tree.PaneWindow(), true);
    expect(Color::SelectionQuiet, tree.PaneWindow(), false);
    expect(Color::SelectionQuiet, frame, false); // for example a question whether to delete the folder
    expect(Color::Highlight, frame, true);
    expect(Color::SelectionQuiet, tree.PaneWindow(), false);
    expect(Color::Highlight, browser, false);
    context.SetTreeAndViewer(nullptr, nullptr);
}

TEST_F(Browser, SelectsByName) {
    // Queues the pattern and the answer before the key, since the key opens the dialog that both
    // are meant for.
    const auto ask = [&](int key, const std::string& pattern, int answer = VK_RETURN) {
        desktop.later([&] { desktop.type(pattern); });
        desktop.later([&] { desktop.press(answer); });
        desktop.press(key);
        desktop.pump();
        EXPECT_FALSE(desktop.stepsLeft());
    };
    click("p11.jpg");
    // The question mark stands for exactly one character, so of all names only those with a 0
    // after the first digit fit.
    ask(VK_DIVIDE, "p?0.*");
    EXPECT_THAT(selection(), ElementsAre("p10.jpg", "p20.jpg", "p30.jpg"));
    ask(VK_ADD, "in*");
    // Takes p20 out again. The next call is cancelled and must leave the selection of three items
    // unchanged.
    ask(VK_SUBTRACT, "p2*");
    ask(VK_DIVIDE, "p3*", VK_ESCAPE);
    EXPECT_THAT(selection(), ElementsAre("inside", "p10.jpg", "p30.jpg"));
    // Both "p2*" and the cancelled "p3*" would give 10 items. That p25 can be taken out below
    // shows that "p2*" was proposed, so a cancelled pattern isn't remembered.
    ask(VK_DIVIDE, ""); // the last pattern is proposed
    EXPECT_EQ(selection().size(), 10u);
    // Without wildcards a pattern fits any part of a name, and upper and lower case are the same:
    // "25.J" finds p25.jpg.
    ask(VK_SUBTRACT, "25.J"); // a part of a name
    EXPECT_EQ(selection().size(), 9u);
    // Scrolls far up first, so that p38 has to be brought into sight by the selection.
    desktop.wheel(browser.GetThumbnails(), {50, 50}, 4800);
    ask(VK_DIVIDE, "38");
    EXPECT_EQ(focus(), "p38.jpg") << "Enter would open another one";
    EXPECT_TRUE(GetBrowserItem(browser.GetFolder(), browser.GetFocusedItem())->cell) << "it is in sight";
    // Fits p10 to p19. Shift+Right then selects only p10 and p11, so the focus and the start of
    // the range were both at p10.
    ask(VK_DIVIDE, "p1");
    desktop.press(VK_RIGHT, MK_SHIFT);
    EXPECT_THAT(selection(), ElementsAre("p10.jpg", "p11.jpg")) << "the range begins at the one with the focus";
}

// No previews are requested until the wheel has stopped.
TEST_F(Browser, ScrollsWithWhatIsThere) {
    const auto pending = [&] {
        KpxItemInfo info;
        int count = 0;
        for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(browser.GetFolder(), item));)
            count += KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons) && info.previewPending;
        return count;
    };
    // With the threads paused, requested previews stay pending and can be counted.
    KpxThreadPause(1);
    desktop.wheel(browser.GetThumbnails(), {50, 50}, -480);
    EXPECT_GT(GetScrollPos(browser.GetThumbnails(), SB_VERT), 0);
    EXPECT_EQ(pending(), 0);
    desktop.advance(400);
    EXPECT_GT(pending(), 0);
    // The threads must run again before settle(), since the requested previews can't be finished
    // without them.
    KpxThreadPause(0);
    settle();
}

TEST_F(Browser, CommandsFollowPlaceOrderAndMode) {
    // Records what the browser answers instead of changing a menu or button. A command that sets
    // neither value counts as enabled and not checked.
    struct Look : CCmdUI {
        using CCmdUI::CCmdUI;
        void Enable(bool on) override { enabled = on; }
        void SetCheck(int check) override { checked = check; }
        void SetText(std::string_view) override {}
        bool enabled = true, checked = false;
    };
    const auto look = [&](UINT id) {
        Look found(id);
        found.DoUpdate(browser);
        return std::string(found.enabled ? "on" : "off") + (found.checked ? " checked" : "");
    };
    const auto run = [&](UINT id) {
        SendMessage(browser, WM_COMMAND, id);
        desktop.pump();
    };
    EXPECT_EQ(look(ids::GoBack), "off");
    EXPECT_EQ(look(ids::DeleteItems), "off"); // nothing is selected
    browser.OpenPath(place + "/inside", {}, false);
    EXPECT_EQ(look(ids::GoBack), "on");
    run(ids::GoBack);
    EXPECT_EQ(browser.GetFolderPath(), place);
    EXPECT_EQ(look(ids::GoForward), "on");

    EXPECT_EQ(look(ids::SortNaturally), "on checked");
    run(ids::SortDownwards);
    // The last item is p10 and not "inside", so the folder stays in front when the order is
    // reversed.
    EXPECT_EQ(nameOf(KpxFolderGetPrevItem(browser.GetFolder(), nullptr)), "p10.jpg");
    run(ids::SortBySize);
    // A new key keeps the direction, so the value is negative.
    EXPECT_EQ(browser.GetSortOrder(), -KpxSortSize);
    run(ids::SortByHand);
    EXPECT_EQ(look(ids::SortUpwards), "off");
    EXPECT_EQ(look(ids::ForgetOwnOrder), "on");
    // Queued before the command that asks. Enter chooses "no" here, so the order made by hand must
    // still be in use.
    desktop.later([&] { desktop.press(VK_RETURN); });
    run(ids::ForgetOwnOrder);
    EXPECT_EQ(look(ids::SortByHand), "on checked") << "Enter, pressed twice in the menu, answers no";
    // After the order by hand the keys begin again, and the descending direction chosen earlier is
    // still kept.
    run(ids::NextSortKey);
    EXPECT_EQ(browser.GetSortOrder(), -KpxSortNatural);

    EXPECT_EQ(look(ids::ShowThumbnails), "on checked");
    EXPECT_EQ(look(ids::ShowFileNames), "on checked");
    // ThumbnailMode is the last mode, so the next one is IconMode at 0.
    run(ids::NextListMode);
    EXPECT_EQ(look(ids::ShowIcons), "on checked");
    // The setting for names keeps its value but can't be changed outside the thumbnails.
    EXPECT_EQ(look(ids::ShowFileNames), "off checked");
}

TEST_F(Browser, WhatIsLookedAtStaysInSightWhenPanesAreArranged) {
    const CKpxPrvListCtrl& view = browser.GetThumbnails();
    const RECT place = GetWindowRect(browser);
    // An item has a cell only while it is in sight, which makes this a test of visibility.
    const auto shows = [&](const char* name) {
        return GetBrowserItem(browser.GetFolder(), browser.FindItemByDisplayName(name))->cell != nullptr;
    };
    desktop.wheel(view, {50, 50}, -480);
    desktop.advance(400);
    const int position = view.GetPosition(), top = view.GetGrid().firstVisible(position);
    ASSERT_GT(top, 0);
    // Index 0 is the folder, so the picture with index top + 1 is meant, the second one in sight.
    // If top is 8, this is p18.
    const std::string first = "p" + std::to_string(10 + top) + ".jpg";
    for (const int width : {250, 900, 250}) {
        MoveWindow(browser, 0, 0, width, place.height(), true);
        EXPECT_TRUE(shows(first.c_str())) << width;
    }
    desktop.press(VK_END);
    // A width of 0 leaves no room for even one column, and the last picture has to be in sight
    // again once the window is 200 wide.
    for (const int width : {900, 0, 200}) {
        MoveWindow(browser, 0, 0, width, place.height(), true);
        EXPECT_TRUE(shows("p39.jpg")) << width;
    }
    desktop.press(VK_HOME);
    desktop.press(VK_DOWN);
    desktop.press(VK_DOWN);
    MoveWindow(browser, 0, 0, 200, 200, true);
    EXPECT_TRUE(shows(focus().c_str())) << focus();
    desktop.press(VK_END);
    browser.SetShowFilenames(false);
    EXPECT_TRUE(shows("p39.jpg"));
    for (const int mode : {ReportMode, IconMode, PlainListMode}) {
        browser.SetListMode(mode);
        // SetListMode() has handed the focus to the list, so it can be found there.
        const auto& list = *objectOf<CKpxItemListCtrl>(GetFocus());
        const RECT name = list.GetItemRect(list.GetItemCount() - 1, LVIR_LABEL), client = GetClientRect(list);
        // The last name has to be fully visible in height, but only its beginning in width, since
        // a long one may go beyond the edge.
        EXPECT_TRUE(name.left < client.right && name.bottom <= client.bottom) << mode;
    }
}

TEST_F(Browser, FoldersLookAsTheyWereLeft) {
    desktop.press(VK_END);
    click("p38.jpg", MK_CONTROL);
    // The position is read after the click with Ctrl, so it is the one the folder is left with.
    const int position = GetScrollPos(browser.GetThumbnails(), SB_VERT);
    ASSERT_GT(position, 0);
    browser.OpenPath(place + "/inside", {}, false);
    desktop.press(VK_LEFT, MK_ALT);
    EXPECT_THAT(selection(), ElementsAre("p38.jpg", "p39.jpg"));
    EXPECT_EQ(focus(), "p38.jpg");
    EXPECT_EQ(GetScrollPos(browser.GetThumbnails(), SB_VERT), position);
}

TEST_F(Browser, LeavesAFolderThatVanishes) {
    std::filesystem::create_directories(place + "/inside/deeper");
    ASSERT_TRUE(browser.OpenPath(place + "/inside/deeper", {}, false));
    // The parent is deleted as well, so going up by one step isn't enough; the browser has to
    // reach the nearest folder that still exists.
    std::filesystem::remove_all(place + "/inside");
    EXPECT_TRUE(pumpUntil([&] {
        desktop.pump();
        return browser.GetFolderPath() == place;
    })) << browser.GetFolderPath();
    EXPECT_EQ(browser.GetHistory().GetBackCount(), 0) << "the way back doesn't lead there either";

    // The list names a volume that isn't mounted and a folder on it. The computer must be shown
    // then, since "/media" exists but isn't a part of this list.
    const ItemId card[] = {{ItemKind::Computer}, {ItemKind::Volume, "/media/unplugged"}, {ItemKind::Name, "DCIM"}};
    ASSERT_TRUE(browser.OpenPidl(ItemIdList(card[0]) + ItemIdList(card[1]) + ItemIdList(card[2]), {}, false));
    // Opening reports success although the folder is missing; the browser leaves it only when
    // messages are handled.
    desktop.pump();
    EXPECT_EQ(browser.GetFolderPidl(), ItemIdList(card[0])) << "\"/media\" is a folder of the system";
    browser.GoBack();
    EXPECT_EQ(browser.GetFolderPath(), place);

    // Here the volume "/" exists and only the last folder is missing, so its parent is shown and
    // not the computer.
    const ItemId inMnt[] = {{ItemKind::Volume, "/"}, {ItemKind::Name, "mnt"}, {ItemKind::Name, "deleted"}};
    const ItemIdList mnt = ItemIdList(card[0]) + ItemIdList(inMnt[0]) + ItemIdList(inMnt[1]);
    ASSERT_TRUE(browser.OpenPidl(mnt + ItemIdList(inMnt[2]), {}, false));
    desktop.pump();
    EXPECT_EQ(browser.GetFolderPidl(), mnt) << "its disk is present";
}

TEST_F(Browser, GoingBackSkipsFoldersThatWereRenamedOrDeleted) {
    const std::string first = place + "/inside", second = place + "/second", renamed = place + "/renamed";
    std::filesystem::create_directory(second);
    for (const std::string& visited : {first, second, place})
        browser.OpenPath(visited, {}, false);
    settle();
    std::filesystem::rename(second, renamed);
    // The history holds place, first, second and place again. The step back from the last one has
    // to pass over second, whose name no longer exists.
    browser.GoBack();
    desktop.pump();
    EXPECT_EQ(browser.GetFolderPath(), first);
    browser.GoBack();
    settle();
    click("p11.jpg");
    std::filesystem::remove_all(first);
    // Neither first nor second exists any more, and the only entry left ahead is the folder
    // already shown. Staying there must not disturb the selection.
    browser.GoForward();
    desktop.pump();
    EXPECT_EQ(browser.GetFolderPath(), place);
    EXPECT_THAT(selection(), ElementsAre("p11.jpg")) << "there was no other folder to go to";
}

TEST_F(Browser, GoingBackForgetsNoFolderWhoseDiskIsAwayForAMoment) {
    const std::string disk = place + "/disk", away = place + "/away";
    std::filesystem::create_directory(disk);
    for (const std::string& visited : {disk, place + "/inside", place})
        browser.OpenPath(visited, {}, false);
    settle();
    // The folder is missing during the first step back, which only goes to its neighbour. It is
    // back before the second step, which finds it only if its entry wasn't removed in between.
    std::filesystem::rename(disk, away);
    browser.GoBack();
    EXPECT_EQ(browser.GetFolderPath(), place + "/inside");
    std::filesystem::rename(away, disk);
    browser.GoBack();
    EXPECT_EQ(browser.GetFolderPath(), disk);
}

TEST_F(Browser, PicturesFollowOneAnother) {
    // The text file has the same name as a picture up to the ending, so sorted by name it comes
    // next to p11.jpg and the steps have to pass over it.
    std::ofstream(place + "/p11.txt") << "no picture";
    SendMessage(browser, WM_COMMAND, ids::SortByName);
    // Depending on the setting for formats, the file either appears as item 32 or stays filtered
    // out.
    EXPECT_TRUE(pumpUntil([&] { return browser.CountItems().items == 32 || context.GetDisplayAllFiles() == 1; }));
    const std::pair<PictureStep, const char*> steps[] = {
        {PictureStep::First, "p10.jpg"}, // skips the folder
        {PictureStep::Next, "p11.jpg"},     {PictureStep::Next, "p12.jpg"},
        {PictureStep::Previous, "p11.jpg"}, {PictureStep::Last, "p39.jpg"},
    };
    for (const auto& [step, name] : steps) {
        EXPECT_TRUE(browser.FocusPicture(step));
        EXPECT_EQ(focus(), name);
    }
    EXPECT_FALSE(browser.FocusPicture(PictureStep::Next));
    EXPECT_EQ(focus(), "p39.jpg");

    const KpxItem shown = browser.GetFocusedItem();
    browser.SelectAll();
    // The shown picture is part of the selection, so false leaves the others selected. True
    // reduces the selection to the shown one in any case.
    browser.SelectShown(false);
    EXPECT_GT(browser.CountItems().selected, 1u);
    browser.SelectShown(true);
    EXPECT_EQ(browser.GetSelection(), std::vector{shown}) << "Delete in full screen would take others";
    browser.SelectAll();
    // The focus stays on the picture, but it is no longer selected. SelectShown(false) then has to
    // replace the selection by it.
    browser.DeselectItem(shown, true);
    browser.SelectShown(false);
    EXPECT_EQ(browser.GetSelection(), std::vector{shown}) << "Delete in the viewer would take others";
    browser.ClickItem(browser.FindItemByDisplayName("inside"), false, false);
    browser.SelectShown(false);
    EXPECT_TRUE(selection().empty()) << "Delete after the last picture would take a folder";
}

TEST_F(Browser, ReopensWhereItWas) {
    browser.SetShowFilenames(false);
    browser.SetSortOrder(-KpxSortWritten);
    // Saved before the browser goes on to "inside", so the second one must open the earlier folder
    // from the settings.
    browser.SaveState("Test");
    browser.OpenPath(place + "/inside", {}, false);
    CBrowserWnd next;
    ASSERT_TRUE(next.Create(frame, 0, GetClientRect(frame)) && next.Attach(core.cache, context));
    next.LoadState("Test");
    // LoadState() only posts the command that opens the folder, so messages have to be handled
    // before the path can be compared.
    desktop.pump();
    EXPECT_EQ(next.GetFolderPath(), place);
    EXPECT_EQ(next.GetListMode(), ThumbnailMode);
    EXPECT_EQ(next.GetSortOrder(), -KpxSortWritten);
    EXPECT_FALSE(next.GetThumbnails().GetGrid().cell.hasNames);
}

TEST_F(Browser, KeepsNumberedPicturesInOrderUntilAnotherIsChosen) {
    // By characters "Bild 10" comes before "Bild 2", since 1 is less than 2; the natural order
    // compares the numbers. The first item thus shows which order applies.
    for (const char* name : {"Bild 10.jpg", "Bild 2.jpg"})
        savePicture(place + "/inside/" + name, RGB(80, 80, 160), 60, 40);
    browser.OpenPath(place + "/inside", {}, false);
    const auto first = [&] { return nameOf(KpxFolderGetNextItem(browser.GetFolder(), nullptr)); };
    EXPECT_EQ(first(), "Bild 2.jpg") << "the first browser has no settings";
    // Nothing is stored in this section, so the defaults must give the natural order too.
    browser.LoadState("New");
    EXPECT_EQ(first(), "Bild 2.jpg");
    browser.SetSortOrder(KpxSortName);
    CBrowserWnd next;
    ASSERT_TRUE(next.Create(frame, 0, GetClientRect(frame)) && next.Attach(core.cache, context));
    // Without a wanted folder the one of the other browser is opened, after its view settings have
    // been taken over.
    next.CopyViewFrom(&browser, nullptr);
    EXPECT_EQ(next.GetSortOrder(), KpxSortName) << "both show the same pictures";
}

TEST_F(Browser, ShortensNamesInFrontOfTheirEnding) {
    const CClientDC dc(nullptr);
    // The font has to be selected before measuring, because the widths depend on it.
    const Selected font(dc, GetInterfaceFont());
    EXPECT_EQ(ShortenLabel(dc, "a.jpg", 100), "a.jpg");
    const std::string cut = ShortenLabel(dc, "Morning over the northern ridge.jpeg", 120);
    EXPECT_THAT(cut, testing::AllOf(testing::StartsWith("Morning"), testing::EndsWith("...jpeg")));
    SIZE size;
    GetTextExtentPoint(dc, cut, &size);
    EXPECT_LT(size.cx, 120);
    // Not even the shortened ending fits into 10 pixels, so nothing is drawn rather than a part
    // that can't be read.
    EXPECT_EQ(ShortenLabel(dc, "Morning over the northern ridge.jpeg", 10), "");
}

TEST_F(Browser, AFilterLetsItsPicturesThrough) {
    // "*5*" fits p15, p25 and p35. The empty pattern brings back all 31 items, and "p1*" leaves
    // p10 to p19 without the folder.
    for (const auto& [pattern, count] : {std::pair{"*5*", 3u}, {"", 31u}, {"p1*", 10u}}) {
        browser.SetFilter({.name = pattern});
        settle(pattern);
        EXPECT_EQ(browser.CountItems().items, count) << pattern;
        expectCells(pattern);
    }
}

} // namespace
