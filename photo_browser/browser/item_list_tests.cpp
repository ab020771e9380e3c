// Tests of the item list in a browser.
#include <gmock/gmock.h>

#include <fstream>
#include <random>

#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/classes/test_objects.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
using testing::ElementsAre;

// Opens a temporary folder with five files and a subfolder in a real browser window in report
// mode. Tests act through simulated input and compare the list with the browser or the disk.
struct ItemList : testing::Test {
    ItemList() {
        std::filesystem::create_directories(place + "/b.folder");
        // Each file has the four bytes "text", so c.bmp and f.jpg are pictures by name only. Just
        // a.jpg is then replaced by a real one.
        for (const char* name : {"/a.jpg", "/c.bmp", "/d.txt", "/e", "/f.jpg"})
            std::ofstream(place + name) << "text";
        savePicture(place + "/a.jpg", RGB(200, 0, 0), 300, 200);
        // The browser is attached to this cache, so it must be set before start().
        GetApplicationState().cache = core.cache;
        context.SetDisplayAllFiles(0);
        start();
    }
    ~ItemList() override {
        desktop.translate = nullptr;
        // The browser must go before the cache is taken from the application state.
        browser.reset();
        GetApplicationState().cache = nullptr;
    }
    // Called again within a test, it replaces the browser as if the program had been restarted.
    // Without a section the columns get their defaults, otherwise the saved ones.
    void start(const std::string& section = {}) {
        browser = std::make_unique<CBrowserWnd>();
        ASSERT_TRUE(browser->Create(frame, 0, {0, 0, 1200, 600}) && browser->Attach(core.cache, context));
        if (section.empty())
            list().ResetColumns();
        else
            list().LoadColumns(section);
        browser->SetListMode(ReportMode);
        ASSERT_TRUE(browser->OpenPath(place, {}, false));
        desktop.pump();
        // The simulated keys go to the window with the focus, so the list needs it.
        SetForegroundWindow(frame);
        SetFocus(list());
    }

    CKpxItemListCtrl& list() { return browser->GetItemList(); }
    HWND header() { return list().GetHeader(); }
    // Returns -1 if no row has the name, which the tests also use to check that a file is gone.
    int rowOf(const std::string& name) {
        for (int i = 0; i < list().GetItemCount(); ++i)
            if (list().GetItemText(i, 0) == name) return i;
        return -1;
    }
    std::vector<std::string> names() {
        std::vector<std::string> all;
        for (int i = 0; i < list().GetItemCount(); ++i)
            all.push_back(list().GetItemText(i, 0));
        return all;
    }
    // The header's indices from left to right. They are the list's column indices too, so they can
    // be passed to GetItemText().
    std::vector<int> order() {
        std::vector<int> items(size_t(SendMessage(header(), HDM_GETITEMCOUNT)));
        SendMessage(header(), HDM_GETORDERARRAY, items.size(), LPARAM(items.data()));
        return items;
    }
    std::string captions() { // in the order from left to right
        std::string all;
        for (const int item : order()) {
            HDITEM caption;
            caption.mask = HDI_TEXT;
            SendMessage(header(), HDM_GETITEM, WPARAM(item), LPARAM(&caption));
            all += (all.empty() ? "" : " ") + caption.pszText;
        }
        return all;
    }
    // Finds the column by its caption, because indices change with the visible columns. "?" means
    // that there is no such column, unlike an empty cell.
    std::string textUnder(const std::string& name, const std::string& caption) {
        for (const int item : order()) {
            HDITEM each;
            each.mask = HDI_TEXT;
            SendMessage(header(), HDM_GETITEM, WPARAM(item), LPARAM(&each));
            if (each.pszText == caption) return list().GetItemText(rowOf(name), item);
        }
        return "?";
    }
    void chooseColumn(int column) { // in the context menu of the header
        // The menu keeps control until something is chosen, so the keys must be scheduled before
        // the click that opens it. The first press selects the first entry, hence column + 1
        // presses: two for ColumnSize.
        desktop.later([this, column] {
            for (int i = 0; i <= column; ++i)
                desktop.press(VK_DOWN);
            desktop.press(VK_RETURN);
        });
        desktop.click(header(), {20, 5}, 2);
    }
    void click(int row, unsigned keys = 0, int button = 1) {
        // Aims at the name itself, because a click on it can also start renaming.
        const RECT name = list().GetItemRect(row, LVIR_LABEL);
        desktop.click(list(), {name.left + 5, name.top + 5}, button, keys);
    }

    MemoryHost& desktop = memoryHost();
    // The order of the members matters: `place` needs `disk`, and since destruction runs
    // backwards, the browser ends before the frame, context, core and folder it uses.
    TestFolder disk;
    const std::string place = disk.path + "/x.y";
    TestProgram program;
    CoreWithCache core;
    CAppContext context;
    struct Frame : CWnd {
        Frame() { Create({.x = 0, .y = 0, .cx = 1200, .cy = 600, .style = WS_VISIBLE}); }
    } frame;
    std::unique_ptr<CBrowserWnd> browser;
};

// Performs 300 random steps by mouse, keyboard and direct calls and checks after each that list
// and browser agree on selection and focus for every row.
TEST_F(ItemList, ShowsTheSelectionOfTheBrowserAndChangesIt) {
    // The fixed seed repeats the same steps in each run, so the step number in a failure message
    // can be found again.
    std::mt19937 random(7);
    const auto any = [&](int count) { return int(random() % unsigned(count)); };
    const int rows = list().GetItemCount();
    // The five files and the subfolder.
    ASSERT_EQ(rows, 6);
    for (int step = 0; step < 300; ++step) {
        constexpr int keys[] = {VK_DOWN, VK_UP, VK_HOME, VK_END, VK_SPACE};
        constexpr unsigned held[] = {0, MK_CONTROL, MK_SHIFT};
        const int action = any(6);
        switch (action) {
        // Two of the six numbers lead here, so clicks on rows are about a third of the steps.
        case 0:
        case 1: click(any(rows), held[any(3)]); break;
        case 2: desktop.press(keys[any(5)], held[any(3)]); break;
        case 3: any(2) ? browser->InvertSelection() : browser->SelectAll(); break;
        case 4: browser->ClickItem(KpxItem(list().GetItemData(any(rows))), any(2), any(2)); break;
        // Clicks into the empty area far below the six rows.
        case 5: desktop.click(list(), {20, 400}); break;
        }
        desktop.advance(1000); // prevents double clicks and renaming
        for (int i = 0; i < rows; ++i) {
            const auto item = KpxItem(list().GetItemData(i));
            ASSERT_EQ(list().GetItemState(i, LVIS_SELECTED) != 0, browser->IsSelected(item)) << step << " " << action;
            ASSERT_EQ(list().GetItemState(i, LVIS_FOCUSED) != 0, browser->GetFocusedItem() == item)
                << step << " " << action;
        }
    }
}

TEST_F(ItemList, FollowsTheFolder) {
    EXPECT_THAT(names(), ElementsAre("b.folder", "a.jpg", "c.bmp", "d.txt", "e", "f.jpg"));
    // The selection must stay with the file: c.bmp moves from row 2 to row 1 when a.jpg
    // disappears.
    click(rowOf("c.bmp"));
    std::ofstream(place + "/d.jpg") << "text";
    std::filesystem::remove(place + "/a.jpg");
    const std::vector<std::string> expected{"b.folder", "c.bmp", "d.jpg", "d.txt", "e", "f.jpg"};
    // Changes on the disk are reported with a delay, so the test waits for them.
    EXPECT_TRUE(pumpUntil([&] { return names() == expected; })) << testing::PrintToString(names());
    EXPECT_EQ(list().GetSelectedItems(), std::vector{1});

    // In thumbnail mode the list stays empty even after a folder is opened; switching back has to
    // fill it with the current items.
    browser->SetListMode(ThumbnailMode);
    browser->OpenPath(place + "/b.folder", {}, false);
    browser->OpenPath(place, {}, false);
    EXPECT_EQ(list().GetItemCount(), 0);
    browser->SetListMode(PlainListMode);
    EXPECT_EQ(names(), expected);
}

// Both columns are hidden by default and shown only after the rows exist, so this also checks that
// their texts are requested again.
TEST_F(ItemList, TellsOfEachItemWhatItsColumnsWant) {
    chooseColumn(ColumnMemory);
    chooseColumn(ColumnType);
    struct Case {
        const char *name, *caption;
        std::string text;
    };
    // The picture takes 300 * 200 * 3 = 180000 bytes, which is 175.8 kB and rounded 176. f.jpg has
    // no pixels because it contains only text, and "e" has no extension.
    const Case cases[] = {
        {"a.jpg", "Kind", "JPG"},
        {"a.jpg", "Folder", place + "/"},
        {"a.jpg", "Pixels", "300 x 200 x 24"},
        {"a.jpg", "Size in memory", "176 kB"},
        {"e", "Kind", ""},
        {"b.folder", "Kind", ""},
        {"b.folder", "Size", ""},
        {"f.jpg", "Pixels", ""},
        {"d.txt", "Size", "4 bytes"},
    };
    // The picture's data arrive later than the other texts, so the test waits for one of them
    // first.
    EXPECT_TRUE(pumpUntil([&] {
        desktop.pump();
        return !textUnder("a.jpg", "Size in memory").empty();
    }));
    for (const Case& each : cases)
        EXPECT_EQ(textUnder(each.name, each.caption), each.text) << each.name << " " << each.caption;
    // These texts vary with the system and the time of the run, so it is only checked that there
    // are some.
    EXPECT_NE(textUnder("b.folder", "Type"), "");
    EXPECT_NE(textUnder("b.folder", "Changed"), "");
}

TEST_F(ItemList, SortsByItsCaptions) {
    // `column` is an index among the visible columns: 0 is the name, 2 the extension, 3 the time
    // of change and 4 the pixels.
    struct Case {
        int before, column, after;
    };
    // The last case clicks on the pixels, which can't be sorted, so the order must stay. From the
    // size, the name column begins with the natural order.
    const Case cases[] = {
        {KpxSortName, 0, -KpxSortName},       {-KpxSortName, 0, KpxSortName},     {KpxSortNatural, 0, -KpxSortNatural},
        {-KpxSortNatural, 0, KpxSortNatural}, {KpxSortSize, 0, KpxSortNatural},   {-KpxSortWritten, 3, KpxSortWritten},
        {KpxSortWritten, 3, -KpxSortWritten}, {KpxSortName, 2, KpxSortExtension}, {KpxSortName, 4, KpxSortName},
    };
    for (const Case& each : cases) {
        browser->SetSortOrder(each.before);
        RECT caption;
        SendMessage(header(), HDM_GETITEMRECT, WPARAM(each.column), LPARAM(&caption));
        // 20 to the right of the edge, to stay away from the divider that changes the width.
        desktop.click(header(), {caption.left + 20, 5});
        EXPECT_EQ(browser->GetSortOrder(), each.after) << each.before << " " << each.column;
    }
    browser->SetSortOrder(-KpxSortName);
    EXPECT_THAT(names(), testing::Contains("f.jpg").Times(1));
    EXPECT_LT(rowOf("f.jpg"), rowOf("a.jpg"));
}

TEST_F(ItemList, ColumnsKeepTheirPlaceAndWidth) {
    EXPECT_EQ(captions(), "Name Size Kind Changed Pixels Folder");
    // Index 1 is the size column. Its width must survive hiding and showing it again.
    list().SetColumnWidth(1, 123);
    chooseColumn(ColumnSize);
    EXPECT_EQ(captions(), "Name Kind Changed Pixels Folder");
    chooseColumn(ColumnSize);
    EXPECT_EQ(captions(), "Name Size Kind Changed Pixels Folder");
    EXPECT_EQ(list().GetColumnWidth(1), 123);

    // With an order changed by the user, a column that is shown again follows its predecessor.
    const int own[] = {5, 1, 0, 2, 3, 4};
    SendMessage(header(), HDM_SETORDERARRAY, 6, LPARAM(own));
    chooseColumn(ColumnExtension);
    // The extension has just been hidden, so the nearest visible predecessor of the type is the
    // size, and the type appears behind that.
    chooseColumn(ColumnType);
    EXPECT_EQ(captions(), "Folder Size Type Name Changed Pixels");
    list().SetColumnWidth(0, 234);
    list().SaveColumns("List");
    // A new browser reads the section that the previous one has saved.
    start("List");
    EXPECT_EQ(captions(), "Folder Size Type Name Changed Pixels");
    EXPECT_EQ(list().GetColumnWidth(0), 234);
    EXPECT_EQ(list().GetColumnWidth(1), 123);

    // The name now fills places 1 and 3 and the size is missing, so the whole stored order is
    // dropped in favour of that of ListColumn.
    SettingsWriteInt("List", "ColumnOrder_1", 0); // invalid: the name is in the order twice
    // Raised to the lower limit, so the column gets the width 0.
    SettingsWriteInt("List", "BrwCol_FileSize_Width", -5);
    // Has no effect, as the name is shown whatever the settings say.
    SettingsWriteDword("List", "BrwCol_Name_Visible", 0);
    start("List");
    EXPECT_EQ(captions(), "Name Size Type Changed Pixels Folder");
    EXPECT_EQ(list().GetColumnWidth(1), 0);
    // Also hides the type, which isn't among the usual columns, and shows the extension again.
    list().ResetColumns();
    EXPECT_EQ(captions(), "Name Size Kind Changed Pixels Folder");
}

// Lets the tip appear over a file three times and checks that the header, a key and scrolling each
// hide it.
TEST_F(ItemList, TheTipRestsWithThePointer) {
    const HWND tip = GetDlgItem(list(), 1);
    const RECT name = list().GetItemRect(rowOf("a.jpg"), LVIR_LABEL);
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"beside the files",
         [&] {
             // The list gets no mouse movements over its header, so this depends on OnSetCursor().
             desktop.moveTo(header(), {30, 5});
         }},
        {"a key", [&] { desktop.press(VK_DOWN); }},
        {"the scroll bar", [&] { SendMessage(list(), WM_VSCROLL, SB_LINEDOWN); }},
    };
    int x = name.left;
    for (const auto& [what, end] : ends) {
        // Moves one pixel further each time, so that every round has a real movement. The tip must
        // not appear at once, only after some time.
        desktop.moveTo(list(), {++x, name.top + 5});
        EXPECT_FALSE(IsWindowVisible(tip)) << what;
        EXPECT_TRUE(pumpUntil([&] {
            desktop.advance(100);
            return IsWindowVisible(tip);
        })) << what;
        end();
        EXPECT_FALSE(IsWindowVisible(tip)) << what;
    }
}

TEST_F(ItemList, RenamesFilesAndKeepsTheirEnding) {
    click(rowOf("f.jpg"));
    // Enough time passes that the click can't form a double click with a later one.
    desktop.advance(1000);
    EXPECT_TRUE(list().BeginRename(browser->GetFocusedItem()));
    // Only the part before the extension is selected, so this makes "a.jpg".
    desktop.type("a");                                   // this name already exists
    // The message about the existing name waits for an answer while Return is still being handled,
    // so the second Return must be scheduled beforehand.
    desktop.later([this] { desktop.press(VK_RETURN); }); // closes the message
    desktop.press(VK_RETURN);
    desktop.press(VK_ESCAPE);
    EXPECT_GE(rowOf("f.jpg"), 0);
    // The item already has the focus and the selection, so after a pause this click starts the
    // renaming as a slow second click does.
    click(rowOf("f.jpg")); // a click on the name of the selected item
    desktop.advance(1000);
    EXPECT_TRUE(list().IsEditingLabel());
    desktop.type("g");
    desktop.press(VK_RETURN);
    EXPECT_TRUE(pumpUntil([&] { return rowOf("g.jpg") >= 0 && rowOf("f.jpg") < 0; }));
    EXPECT_TRUE(std::filesystem::exists(place + "/g.jpg"));

    EXPECT_TRUE(list().BeginRename(browser->GetFocusedItem()));
    desktop.type("typed");
    // The focus moves to a.jpg during the editing. The typed name must then reach neither file.
    browser->SetFocusItem(browser->FindItemByDisplayName("a.jpg"), MoveFocus);
    desktop.press(VK_RETURN);
    desktop.pump();
    EXPECT_TRUE(std::filesystem::exists(place + "/a.jpg") && std::filesystem::exists(place + "/g.jpg"));

    // The focused item is a.jpg now. Clicking on the header ends the editing and keeps the text,
    // so the file becomes h.jpg.
    EXPECT_TRUE(list().BeginRename(browser->GetFocusedItem()));
    desktop.type("h");
    desktop.click(header(), {20, 5});
    EXPECT_FALSE(list().IsEditingLabel());
    EXPECT_TRUE(std::filesystem::exists(place + "/h.jpg"));
}

TEST_F(ItemList, ColoursRowsByType) {
    const auto ground = [&](const std::string& name) {
        RedrawWindow(list(), nullptr, true, true);
        desktop.pump();
        // The pixel near the right end of the row lies beside the icon and the text, so it has the
        // colour of the background.
        const RECT row = list().GetItemRect(rowOf(name));
        return desktop.pixel(list(), {row.right - 2, row.top + 2});
    };
    const COLORREF window = GetSysColor(COLOR_WINDOW);
    list().SetRowColouring(true);
    // The colour for bitmaps. d.txt is no picture and keeps the window's colour.
    EXPECT_EQ(ground("a.jpg"), RGB(252, 220, 220));
    EXPECT_EQ(ground("d.txt"), window);
    // Must redraw the rows without the colours.
    list().SetRowColouring(false);
    EXPECT_EQ(ground("a.jpg"), window);
}
} // namespace
