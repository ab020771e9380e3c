// For tests: a browser pane with a folder that contains thirty pictures and a subfolder.
#pragma once

#include <gmock/gmock.h>

#include "browser_core/previews.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/classes/test_objects.h"
#include "platform/windows/dialogs/dialog.h"

// Each test starts with the list focused and its previews loaded. The order of setting up matters:
// the pictures exist before the folder is opened, and the cache is known to the application before
// the browser is attached.
struct Browser : testing::Test {
    Browser() {
        std::filesystem::create_directories(place + "/inside");
        // All numbers have two digits, so the names p10 to p39 have the same order by text and by
        // number. The red part runs from 60 to 234 and thus stays within a byte.
        for (int i = 10; i < 40; ++i)
            savePicture(place + "/p" + std::to_string(i) + ".jpg", RGB(i * 6, 80, 160), 60, 40);
        GetApplicationState().cache = core.cache;
        MoveWindow(frame, 0, 0, 700, 500, true);
        EXPECT_TRUE(browser.Create(frame, 0, GetClientRect(frame)));
        EXPECT_TRUE(browser.Attach(core.cache, context));
        context.AddBrowser(&browser);
        browser.SetListMode(ThumbnailMode);
        EXPECT_TRUE(browser.OpenPath(place, {}, false));
        // Lets the application see messages first, as in its own message loop, so that keyboard
        // shortcuts can be tested.
        desktop.translate = [this](MSG& message) { return application.PreTranslateMessage(message); };
        SetForegroundWindow(frame);
        SetFocus(browser);
        settle();
    }
    ~Browser() override {
        // The function refers to this fixture, so the desktop mustn't keep it any longer.
        desktop.translate = nullptr;
        // While the context, the core and the cache still exist.
        DestroyWindow(browser);
        GetApplicationState().cache = nullptr;
    }

    // The text names the preceding step in the message of a failure.
    void settle(const std::string& after = "opening") {
        EXPECT_TRUE(pumpUntil([&] { return previewsAreInStep(); })) << after;
        desktop.pump();
    }
    // Waits until the dialog is open, since pictures are changed on other threads.
    void whenThere(int control, const std::function<void()>& action) {
        // Queues itself again until the active window has the control. The captures are copies,
        // since whenThere() returns long before the action runs.
        desktop.later([=, this] {
            if (GetDlgItem(GetActiveWindow(), control)) return action();
            Sleep(1);
            whenThere(control, action);
        });
    }
    std::string nameOf(KpxItem item) const {
        KpxItemInfo info;
        // For a missing item, "none" makes a failed comparison readable.
        return KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons) ? info.displayName : "none";
    }
    std::string focus() const { return nameOf(browser.GetFocusedItem()); }
    std::vector<std::string> selection() const {
        std::vector<std::string> names;
        for (KpxItem item = nullptr; (item = browser.GetNextSelected(item));)
            names.push_back(nameOf(item));
        return names;
    }
    // Whether exactly those pictures have a preview that have a cell.
    bool previewsAreInStep() const {
        KpxItemInfo info;
        for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(browser.GetFolder(), item));) {
            KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons);
            const BrowserItem* const record = GetBrowserItem(browser.GetFolder(), item);
            // An item without a record isn't ready yet, so settle() goes on waiting.
            if (!record) return false;
            // The subfolder may have a cell, but no preview is expected for it.
            const bool wanted = record->cell && info.kind == KpxItemInfo::file;
            // A pending preview also counts as out of step, even if the item already has one.
            if (wanted != (info.preview != 0) || info.previewPending) return false;
        }
        return true;
    }
    // Checks that the cells contain the visible items without gaps, each at its position in the grid.
    void expectCells(const std::string& after) const {
        const ThumbnailGrid& grid = browser.GetThumbnails().GetGrid();
        const auto& cells = browser.GetThumbnails().GetCells();
        const int position = GetScrollPos(browser.GetThumbnails(), SB_VERT);
        int index = 0, shown = 0;
        // Advances only with visible items, so a missing, surplus or misplaced cell shows up as a
        // different name or place.
        const auto* cell = cells.GetFirst();
        // The index also counts items outside the window, since grid positions depend on them. At
        // the end it is the number of all items.
        for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(browser.GetFolder(), item)); ++index) {
            const RECT expected = grid.place(index, position);
            // Partly visible cells count. In a window 400 high, a cell starting at 399 is visible,
            // and one starting at 400 or ending at 0 isn't.
            const bool isVisible = expected.bottom > 0 && expected.top < grid.window.cy;
            if (!isVisible) continue;
            ++shown;
            ASSERT_TRUE(cell) << after;
            EXPECT_EQ(nameOf(cell->item.item), nameOf(item)) << after;
            EXPECT_EQ(cell->item.place, expected) << after;
            cell = cells.GetNext(cell);
        }
        // Finds cells left over after the last visible item, which the loop doesn't reach.
        EXPECT_EQ(size_t(shown), cells.size()) << after;
        EXPECT_EQ(grid.items, index) << after;
    }
    // Presses "OK" or "Yes" in the open question, since Enter may press "Cancel" or "No".
    static void agree() {
        const HWND question = GetActiveWindow();
        SendMessage(question, WM_COMMAND, GetDlgItem(question, IDYES) ? IDYES : IDOK);
    }
    void click(const std::string& name, unsigned keys = 0) {
        const KpxItem item = browser.FindItemByDisplayName(name);
        // Only items with a cell can be clicked, so a test must scroll to others first.
        const auto* cell = GetBrowserItem(browser.GetFolder(), item)->cell;
        ASSERT_TRUE(cell) << name;
        // The cell's place already takes the scroll position into account, so it serves directly
        // as a position in the window.
        desktop.click(browser.GetThumbnails(), {cell->item.place.left + 20, cell->item.place.top + 20}, 1, keys);
    }

    MemoryHost& desktop = memoryHost();
    TestFolder disk;
    // Uses disk and must therefore be declared after it.
    const std::string place = disk.path + "/pictures";
    TestProgram program;
    CWinApp application;
    CoreWithCache core;
    CAppContext context;
    Ground frame;
    // Declared last, so it is destroyed before the frame, context and core that it uses.
    CBrowserWnd browser;
};
