// Tests of searches and filters in a browser, and of leaving the results.
#include <fstream>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_search_ids.h"
#include "photo_browser/base/favorites.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_panes.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/test_browser.h"
#include "photo_browser/files/file_actions.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/same_content.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/test_window.h"

namespace ids = KPX5Res_ids;

namespace {
// Drives searches and filters as the user would, through commands, dialogs and keys. A command
// that opens a dialog or message returns only after that has closed, so each answer is queued
// first with `press` or `desktop.later`. The tests then move the desktop's time on until the
// browser's timer notices that the search has ended.
struct BrowserSearching : Browser {
    BrowserSearching() {
        std::filesystem::create_directory(results);
        context.SetSearchResultsFolder(results);
    }
    // The settings outlive a test, so what the dialogs stored is removed here. Otherwise the next
    // test would start with these entries.
    ~BrowserSearching() override {
        for (const char* section : {"Dialogs\\Search", "History"})
            SettingsDeleteKeyTree(section);
    }

    // Finds the dialog through the focus, so it is of use only in a queued step that runs while
    // the dialog has the keys.
    static HWND dialog() { return GetTopLevel(GetFocus()); }
    void command(UINT id) { SendMessage(browser, WM_COMMAND, id); }
    // Must be called before the action that asks the question. The button is captured by value
    // because the step runs after this function has returned.
    void press(int button) {
        desktop.later([button] { SendMessage(dialog(), WM_COMMAND, WPARAM(button)); });
    }
    // Queues the input before sending the command, since SearchFiles comes back only when its
    // dialog is closed. After it the browser already shows the folder for the results, while the
    // search may still run.
    void search(const std::string& name) {
        desktop.later([name] {
            SetWindowText(GetFocus(), name); // the field for the file name
            SendMessage(dialog(), WM_COMMAND, IDOK);
        });
        command(ids::SearchFiles);
    }
    std::vector<std::string> names() const {
        std::vector<std::string> all;
        // A null item starts the walk, and a null result ends it, so an empty folder gives an
        // empty list.
        for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(browser.GetFolder(), item));)
            all.push_back(nameOf(item));
        return all;
    }

    // Initialised after the base class, which provides `disk`, and before the constructor's body,
    // which creates the folder.
    const std::string results = disk.path + "/results";
};

TEST_F(BrowserSearching, ShowsWhatItFindsAndAsksWhetherThatMayGo) {
    browser.SetFormatFilter(KpxAllClasses, {});
    struct Case {
        int button;
        bool stays;
    };
    // The order of the cases matters. IDYES throws notes.txt into the trash, where it would still
    // be found by the check that IDNO has thrown nothing away.
    for (const Case& each : {Case{IDNO, true}, Case{IDYES, false}}) {
        browser.OpenPath(place, {}, false);
        // The question mark stands for one character, so this finds the ten files p10.jpg to
        // p19.jpg.
        search("p1?.jpg");
        EXPECT_TRUE(browser.IsSearching());
        const std::string found = browser.GetFolderPath();
        EXPECT_EQ(path::parent(found), results);
        browser.SelectWhatComes([&] { // as if a card were put in meanwhile
            // Both conditions are needed: the end of the search is noticed by a timer, for which
            // the time is moved on, and the list fills as the folder is read.
            EXPECT_TRUE(
                pumpUntil([&] { return desktop.advance(500), !browser.IsSearching() && names().size() == 10; }));
        });
        EXPECT_TRUE(selection().empty()) << "the next Delete would take them";
        EXPECT_EQ(names().front(), "p10.jpg");
        EXPECT_EQ(GetWindowText(browser.GetThumbnails()), GetAppText(ids::NothingHere)) << "once all are deleted";

        command(ids::SelectAll);
        // Copied before the results are left but pasted after that. With IDYES the folder is gone
        // by then, so the clipboard must lead to the pictures and not to the links in the results.
        command(ids::CopyItems);
        // The temporary stream closes the file at the end of this statement, so it is complete
        // before the folder is left.
        std::ofstream(found + "/notes.txt") << "the user's own";
        press(each.button);
        browser.OpenPath(place, {}, false);
        // Lies beside the folder with the results, not in it, so deleting them can't take the
        // copies along.
        const std::string copies = found + " copied";
        std::filesystem::create_directory(copies);
        EXPECT_TRUE(PasteFilesToPath(context, browser, copies, PasteAs::Files));
        // Comparing the content shows that the picture itself was copied and not the small link
        // file.
        EXPECT_TRUE(haveSameContent(copies + "/p10.jpg", place + "/p10.jpg"));
        EXPECT_EQ(browser.GetFolderPath(), place);
        EXPECT_EQ(folderExists(found), each.stays);
        EXPECT_TRUE(fileExists(place + "/p10.jpg"));
        // The pattern leaves room for a changed name in the trash. The result is tested before use
        // because the trash folder may not exist when nothing has been thrown away.
        const auto thrownAway = listFolder(userDataFolder() + "/Trash/files", "notes*.txt");
        EXPECT_EQ(thrownAway && !thrownAway->empty(), !each.stays);
    }
    // No file has this name, so the search ends with an empty folder. No answer is queued for
    // leaving it, as no question may come.
    search("boat");
    EXPECT_TRUE(pumpUntil([&] { return desktop.advance(500), !browser.IsSearching(); }));
    EXPECT_EQ(GetWindowText(browser.GetThumbnails()), GetAppText(ids::NothingFound));
    const std::string empty = browser.GetFolderPath();
    browser.OpenPath(place, {}, false);
    EXPECT_FALSE(folderExists(empty)) << "nobody needs to be asked";
}

// Otherwise a floating browser could be closed under them, and its command would go on without it.
TEST_F(BrowserSearching, MessagesAboutMissingFoldersBelongToTheBrowser) {
    const TestWindow viewer("viewer", {0, 0, 100, 100}); // passes keys on to the browser
    context.SetAlbumsFolder(disk.path + "/albums");
    for (const UINT id : {ids::MakeAlbum, ids::SearchFiles}) {
        // Both folders go in each round, so that either command meets a missing one and has to
        // report it.
        std::filesystem::remove_all(results);
        std::filesystem::remove_all(disk.path + "/albums");
        SetFocus(viewer);
        HWND owner = nullptr;
        // Capturing by reference is possible because the step runs within `command` below, while
        // the variables of this round still exist.
        desktop.later([&] {
            // For an owned window GetParent returns the owner. It is read while the message is
            // still open, since the Return that follows closes it.
            owner = GetTopLevel(GetParent(GetActiveWindow()));
            desktop.press(VK_RETURN);
            // After its message the search goes on to its dialog, which is cancelled by a further
            // step.
            if (id == ids::SearchFiles) press(IDCANCEL);
        });
        command(id);
        EXPECT_EQ(owner, HWND(frame)) << id;
        desktop.press(VK_ESCAPE);
    }
}

// "Select all" and "Copy to folder" would otherwise miss some.
TEST_F(BrowserSearching, EndsWhenAllResultsAreShown) {
    search("p??.jpg");
    const std::string found = browser.GetFolderPath();
    // Counts the links on the disk and handles no messages meanwhile. So all 30 results exist
    // before the browser can notice that the search is over.
    while (listFolder(found, "*.lnk")->size() < 30)
        Sleep(1);
    KpxFolderForceRescan(browser.GetFolder()); // as with F5
    KpxFolderRescan(browser.GetFolder());      // drops the reading that runs already
    KpxCheckForEvents(0);
    Sleep(20); // the requested one has ended by now, and lacks the last result
    // Stands for a result that came after the last reading of the folder. If the browser trusted
    // that reading, it would report the end with 30 items instead of 31.
    std::filesystem::copy_file(found + "/p10.jpg.lnk", found + "/last.jpg.lnk");
    PostMessage(browser, WM_TIMER, 1); // after messages of earlier readings
    EXPECT_TRUE(pumpUntil([&] { return desktop.advance(1), !browser.IsSearching(); }));
    EXPECT_EQ(names().size(), 31U);
    press(IDYES);
    browser.OpenPath(place, {}, false);
}

// Walks through inside, place and the results, and checks that a deleted folder of results can't
// be reached with back or forward.
TEST_F(BrowserSearching, DeletedResultsLeaveTheHistory) {
    const std::string inside = place + "/inside";
    browser.OpenPath(inside, {}, false);
    browser.OpenPath(place, {}, false);
    // A search without hits, so its folder vanishes on leaving without a question and no answer
    // has to be queued.
    const auto findNothing = [&] {
        search("boat");
        EXPECT_TRUE(pumpUntil([&] { return desktop.advance(500), !browser.IsSearching(); }));
    };
    findNothing();
    browser.OpenPath(place, {}, false); // as for a click on the former folder
    EXPECT_EQ(browser.GetHistory().GetForwardCount(), 0);
    // The history was inside, place, results. With the results gone, the two visits to place must
    // count as one, so a single step back leads to inside.
    browser.GoBack();
    EXPECT_EQ(browser.GetFolderPath(), inside);

    // Returns to place, from where the same is tried with the back command instead of a newly
    // opened folder.
    browser.GoForward();
    findNothing();
    browser.GoBack();
    EXPECT_EQ(browser.GetFolderPath(), place);
    EXPECT_EQ(browser.GetHistory().GetForwardCount(), 0);

    // The second search leaves the first one's empty folder, which is deleted. Going back
    // therefore can't return to it and leads to its parent instead, then to place.
    findNothing();
    findNothing();
    browser.GoBack();
    EXPECT_EQ(browser.GetFolderPath(), results) << "where the second search began";
    browser.GoBack();
    EXPECT_EQ(browser.GetFolderPath(), place);
}

// The list shows links, but a new name must go to the file that the link leads to.
TEST_F(BrowserSearching, WhatWasFoundIsRenamedItself) {
    search("p10.jpg");
    EXPECT_TRUE(pumpUntil([&] { return desktop.advance(500), !browser.IsSearching() && names().size() == 1; }));
    // Puts the focus on the only item, since F2 renames what has the focus.
    desktop.press(VK_HOME);
    desktop.press(VK_F2);
    // Typed without an extension; the file is expected to keep its own and become garden.jpg.
    desktop.type("garden");
    desktop.press(VK_RETURN);
    EXPECT_TRUE(pumpUntil([&] { return focus() == "garden.jpg"; })) << focus();
    EXPECT_TRUE(fileExists(place + "/garden.jpg"));
    EXPECT_FALSE(fileExists(place + "/p10.jpg"));
    press(IDYES);
    browser.OpenPath(place, {}, false);
}

// Copies in the folder of the results would be thrown away with them.
TEST_F(BrowserSearching, CopiesOfWhatWasFoundGoToPictures) {
    // The pictures in `place` lie one level deeper, so p10.jpg can be in this folder only if the
    // command has put it there.
    context.SetMyPicturesFolder(disk.path);
    search("p10.jpg");
    EXPECT_TRUE(pumpUntil([&] { return desktop.advance(500), !browser.IsSearching() && names().size() == 1; }));
    command(ids::SelectAll);
    // Confirms the folder that the dialog proposes, which is what this test is about.
    press(IDOK);
    command(ids::CopyToFolder);
    EXPECT_TRUE(fileExists(disk.path + "/p10.jpg"));
    press(IDYES);
    browser.OpenPath(place, {}, false);
}

// Tries all four answers to the question that comes when a running search is left. Two of them
// stay in the results and two leave, of which one deletes them.
TEST_F(BrowserSearching, IsLeftOnlyWithTheUsersWord) {
    struct Case {
        int button;
        bool isLeft, resultsStay;
    };
    TestTreePane tree(frame);
    context.SetTreeAndViewer(&tree, nullptr);
    // Opened once for all cases and closed at the end of the test.
    const KpxFolder clicked = KpxFolderOpenFromPath(GetApplicationState().cache, place.c_str());
    // The browser notices the end of a search only with its timer, so each one still counts as running.
    for (const Case& each : {Case{IDCANCEL, false, true}, Case{ids::GoOnSearching, false, true},
                             Case{ids::KeepResults, true, true}, Case{ids::DeleteResults, true, false}}) {
        browser.OpenPath(place, {}, false);
        search("p10.jpg");
        const std::string found = browser.GetFolderPath();
        desktop.moveTo(browser.GetThumbnails(), {5, 5});
        EXPECT_EQ(desktop.cursor, int(StockCursor::AppStarting));
        press(each.button);
        // A click gives the tree the focus and marks the clicked folder there, before the browser
        // can refuse to leave.
        SetFocus(tree.PaneWindow());
        askedOfPanes().treeFolder.clear();
        context.ShowFolderInBrowser(clicked); // as for a click in the tree
        EXPECT_EQ(browser.GetFolderPath(), each.isLeft ? place : found) << each.button;
        // If the browser stays, the tree must be led back to the folder with the results. If it
        // leaves, the tree already shows the right one.
        EXPECT_EQ(askedOfPanes().treeFolder, each.isLeft ? "" : found) << each.button;
        EXPECT_EQ(folderExists(found), each.resultsStay) << each.button;
        EXPECT_EQ(browser.IsSearching(), !each.isLeft) << each.button;
        if (each.isLeft) continue;
        // The same answer must also hold the browser back when the history is used instead of the
        // tree.
        press(each.button);
        browser.GoBack();
        EXPECT_EQ(browser.GetFolderPath(), found);
        // Ending the search by command asks too. Keeping the results then stops it without
        // changing the folder.
        press(ids::KeepResults);
        command(EndSearchOrSelectNone);
        EXPECT_FALSE(browser.IsSearching());
        EXPECT_EQ(browser.GetFolderPath(), found);
        // No answer is queued here: the user has already decided to keep these results, so leaving
        // them asks nothing.
        browser.GoBack();
        EXPECT_EQ(browser.GetFolderPath(), place) << "the history hadn't moved either";
    }
    KpxFolderClose(clicked, false);
    // The context has only a pointer to the tree, which is destroyed at the end of this function.
    context.SetTreeAndViewer(nullptr, nullptr);
}

TEST_F(BrowserSearching, FiltersWhatIsShown) {
    // Clears the bit for folders and leaves the other low bits set, so the list shows only files
    // that match the pattern.
    browser.SetFormatFilter(255 & ~KpxFolders, "*.jpg;");
    // Of the 30 pictures, "p2" leaves the ten from p20.jpg to p29.jpg.
    desktop.later([] {
        SetWindowText(GetFocus(), "p2");
        SendMessage(dialog(), WM_COMMAND, IDOK);
    });
    command(ids::FilterOrClear);
    EXPECT_TRUE(pumpUntil([&] { return names().size() == 10; }));
    browser.OpenPath(place + "/inside", {}, false);
    browser.OpenPath(place, {}, false);
    EXPECT_EQ(names().size(), 10U) << "it holds for every folder";
    browser.OpenPath(place + "/inside", {}, false);
    EXPECT_EQ(GetWindowText(browser.GetThumbnails()), GetAppText(ids::NothingPassesFilter));
    // While a filter is set, the same command clears it without a dialog, so no input is queued.
    // The text then names the formats as the reason for the empty list.
    command(ids::FilterOrClear);
    EXPECT_EQ(GetWindowText(browser.GetThumbnails()), GetAppText(ids::NoChosenFormatHere));
    browser.OpenPath(place, {}, false);
    EXPECT_TRUE(pumpUntil([&] { return names().size() == 30; })) << "the formats of the preferences stay";
    const CStatusBar* status = nullptr;
    // The callback returns false once it has found the status bar, which ends the enumeration and
    // keeps the pointer.
    EnumChildWindows(browser, [&](HWND child) { return !(status = objectOf<CStatusBar>(child)); });
    ASSERT_TRUE(status);
    EXPECT_EQ(status->GetPanes()[0].text, GetAppText(ids::FormatsAreChosen));
}

TEST_F(BrowserSearching, FavouritesOpenByTheirNumber) {
    const HWND keys = GetFocus();
    SetFocus(GetWindow(browser, GW_CHILD)); // as the button has them
    press(IDOK);
    command(ids::ShowFavourites);
    EXPECT_EQ(GetFocus(), keys);
    ASSERT_EQ(CFavoritesList::shared().size(), 1U);
    CFavoritesList::shared().append({"gone", disk.path + "/gone"});
    // Moves away from `place` first, so that opening the first favourite makes a visible
    // difference.
    browser.OpenPath(results, {}, false);
    command(FirstFavorite);
    EXPECT_EQ(browser.GetFolderPath(), place);
    desktop.later([this] { desktop.press(VK_RETURN); }); // closes the message that the folder doesn't exist
    command(FirstFavorite + 1);
    // No step left means that the message did appear and took the Return.
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_EQ(browser.GetFolderPath(), place);
    // The list is shared by the whole program and also stored, so both are emptied for later
    // tests.
    CFavoritesList::shared().RemoveAll();
    SaveFavorites();
}
} // namespace
