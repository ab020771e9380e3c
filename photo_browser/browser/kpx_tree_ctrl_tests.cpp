// Tests of the folder tree beside a browser.
#include <gmock/gmock.h>

#include "KPX5Res_folders_ids.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "interface/own_messages.h"
#include "photo_browser/base/empty_panes.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "platform/base/path.h"
#include "platform/base/test_silent_disk.h"
#include "platform/classes/test_objects.h"

namespace {
namespace ids = KPX5Res_ids;
using testing::ElementsAre;
using testing::IsEmpty;

// Records the folders that it is asked to show.
struct TestBrowser : BrowserPane {
    explicit TestBrowser(HWND parent)
        : ground(CreateEmptyPane(PaneKind::Browser, parent)) {}
    // Closes the folder that a test puts into the member, so the test hands over its reference and
    // must not close it itself.
    ~TestBrowser() override { KpxFolderClose(folder, 0); }
    HWND PaneWindow() const override { return ground->PaneWindow(); }
    KpxFolder GetFolder() const override { return folder; }
    std::string GetFolderPath() const override { return {}; }
    std::string GetFolderDisplayName() const override { return {}; }
    bool OpenPath(const std::string&, const std::string&, bool) override { return false; }
    // Notes only the last part of the path, so expectations can compare short names such as "c".
    // The wanted folder isn't taken over: GetFolder goes on returning what the test has set.
    bool OpenDuplicate(KpxFolder wanted, const std::string&, bool) override {
        KpxItemInfo info;
        KpxFolderGetItemInfo(wanted, nullptr, &info, KpxSkipIcons);
        asked.push_back(path::fileName(info.path));
        return true;
    }
    bool FocusFile(const std::string&) override { return false; }
    void CopyViewFrom(BrowserPane*, KpxFolder) override {}
    bool IsEditingLabel() const override { return false; }
    void PrintFolder() override {}

    std::unique_ptr<Pane> ground;
    KpxFolder folder = nullptr;
    std::vector<std::string> asked;
};

// Notes the virtual key of each WM_KEYDOWN that gets as far as the frame and lets it pass. F2 is
// 0x71 and is stored as 'q', which no letter key yields, since those have the codes of capitals.
struct Frame : Ground {
    bool PreTranslateMessage(MSG& message) override {
        if (message.message == WM_KEYDOWN) keys += char(message.wParam);
        return false;
    }
    std::string keys;
};

// Puts the tree and the browser into separate top-level windows, on real folders. The constructor
// ends with the tree in the foreground, holding the keys, and with nothing asked of the browser,
// so each test starts from "pictures" with its branch open.
struct FolderTree : testing::Test {
    FolderTree() {
        for (const char* name : {"/pictures/a/deep/deeper", "/pictures/c", "/pictures/d", "/albums/one"})
            std::filesystem::create_directories(disk.path + name);
        context.SetMyPicturesFolder(place);
        context.SetAlbumsFolder(disk.path + "/albums");
        context.ClearChanges();
        context.AddBrowser(&browser);
        // Lets the application see each message before it is dispatched, as its own message loop
        // would. Without this, PreTranslateMessage of the tree and the frame would have no part in
        // the tests.
        desktop.translate = [this](MSG& message) { return application.PreTranslateMessage(message); };
        MoveWindow(other, 500, 0, 400, 300, false);
        EXPECT_TRUE(tree.Create(frame, 0, {0, 0, 300, 300}));
        EXPECT_TRUE(tree.Attach(core.cache, context));
        context.SetTreeAndViewer(&tree, nullptr);
        EXPECT_TRUE(tree.SetNavigatorMode(PictureFolders));
        desktop.pump();
        SetForegroundWindow(frame);
        SetFocus(tree);
        EXPECT_THAT(browser.asked, IsEmpty());
    }
    ~FolderTree() override {
        // The function holds a pointer to this fixture, while the desktop is only referred to here
        // and outlives it.
        desktop.translate = nullptr;
        // Destroyed explicitly, while the context still exists, to check that the tree withdraws
        // from it and leaves no stale pointer behind.
        DestroyWindow(tree);
        EXPECT_EQ(context.GetTree(), nullptr);
    }

    HTREEITEM find(const std::string& name) { return tree.FindItemByPath(place + "/" + name); }
    std::string selected() const { return tree.GetItemText(tree.GetSelectedItem()); }
    // Empties the record as it returns it, so an expectation covers only the requests since the
    // last call. A bare call drops those of the preparations.
    std::vector<std::string> asked() { return std::exchange(browser.asked, {}); }
    // Walks over the rows that no collapsed parent hides, from top to bottom. "deep" is therefore
    // missing until "a" is expanded, even if the tree already has an item for it.
    std::vector<std::string> shown() const {
        std::vector<std::string> all;
        for (HTREEITEM item = tree.GetRootItem(); item; item = tree.GetNextItem(item, TVGN_NEXTVISIBLE))
            all.push_back(tree.GetItemText(item));
        return all;
    }
    // Reads the flag by which the arrow is drawn, not the child items, so it can also be tested on
    // a branch that was never expanded.
    int hasArrow(HTREEITEM item) const {
        TVITEM wanted{TVIF_CHILDREN, item};
        tree.GetItem(wanted);
        return wanted.cChildren;
    }
    // Hits the label and not just the row, because the tree treats clicks beside a name
    // differently. Button 2 opens the menu.
    void click(HTREEITEM item, int button = 1) {
        const RECT name = tree.GetItemRect(item, TVIR_LABEL);
        desktop.click(tree, {name.left + 5, name.top + 5}, button);
    }
    // As a browser does when it shows another folder.
    bool showInBrowser(const std::string& path) {
        // tell is false because a browser that already shows the folder must not be asked for it
        // again.
        const KpxFolder folder = KpxFolderOpenFromPath(core.cache, path.c_str());
        const bool isFound = tree.SelectFolder(folder, false);
        KpxFolderClose(folder, 0);
        return isFound;
    }
    bool exists(const std::string& name) const { return std::filesystem::exists(place + "/" + name); }

    // The order of these members matters: place reads disk.path, and browser takes its parent from
    // other. They are destroyed in reverse, so browser closes its folder while core still exists.
    MemoryHost& desktop = memoryHost();
    TestFolder disk;
    const std::string place = disk.path + "/pictures";
    TestProgram program;
    CWinApp application;
    CoreWithCache core;
    CAppContext context;
    Ground other;
    Frame frame;
    TestBrowser browser{other};
    CKpxTreeCtrl tree;
};

// A folder whose disk stops answering disappears from the tree, but the browser stays where it is.
// This differs from a deleted folder, after which the selection moves up and the browser follows,
// as BranchesFollowTheDisk checks.
TEST_F(FolderTree, StaysWhereADiskFallsSilent) {
    click(find("c"));
    EXPECT_THAT(asked(), ElementsAre("c"));
    // The mount lasts until the end of the test, so the folder has to be selected before it.
    const SilentDisk network(place + "/c");
    if (!network) GTEST_SKIP() << "only the administrator may mount";
    KpxFolderRefreshAll(core.cache);
    EXPECT_TRUE(pumpUntil([&] {
        desktop.pump();
        return shown() == std::vector<std::string>{"pictures", "a", "d"};
    }));
    EXPECT_THAT(asked(), IsEmpty()) << "the browser isn't led into the folder around it";
}

// Checks both directions: a folder that comes from the browser is selected without a request back,
// while a click or key in the tree makes exactly one request.
TEST_F(FolderTree, FollowsAndLeadsTheBrowserWithoutEcho) {
    EXPECT_THAT(shown(), ElementsAre("pictures", "a", "c", "d"));
    EXPECT_TRUE(showInBrowser(place + "/a/deep"));
    EXPECT_EQ(selected(), "deep");
    EXPECT_THAT(shown(), ElementsAre("pictures", "a", "deep", "c", "d"));
    EXPECT_THAT(asked(), IsEmpty());

    click(find("c"));
    EXPECT_THAT(asked(), ElementsAre("c"));
    desktop.press(VK_HOME);
    EXPECT_THAT(asked(), ElementsAre("pictures"));

    // If the browser's folder isn't in the tree, nothing is selected, so that one click leads back.
    EXPECT_FALSE(showInBrowser(disk.path + "/albums"));
    EXPECT_EQ(tree.GetSelectedItem(), nullptr);
    click(tree.GetRootItem());
    EXPECT_THAT(asked(), ElementsAre("pictures"));

    // Nothing is pumped between creating the folder and asking for it, so the tree has to find it
    // even though no message about the change has been handled yet.
    std::filesystem::create_directory(place + "/d/quite new");
    EXPECT_TRUE(showInBrowser(place + "/d/quite new"));
}

TEST_F(FolderTree, BranchesFollowTheDisk) {
    EXPECT_TRUE(hasArrow(find("a")));
    EXPECT_FALSE(hasArrow(find("c")));
    std::filesystem::create_directories(place + "/b");
    std::filesystem::create_directories(place + "/c/below"); // in a branch that was never expanded
    std::filesystem::remove(place + "/d");
    const std::vector<std::string> expected{"pictures", "a", "b", "c"};
    // Waits for the arrow as well as the rows: "below" is inside the collapsed "c" and never shows
    // up in the list of rows.
    EXPECT_TRUE(pumpUntil([&] { return shown() == expected && hasArrow(find("c")); }));

    desktop.press(VK_HOME);
    // From "pictures", Down selects "a", the first Right expands it, the second goes to "deep" and
    // the third expands that. The selection is then two levels inside the folder that is removed
    // next.
    for (const int key : {VK_DOWN, VK_RIGHT, VK_RIGHT, VK_RIGHT})
        desktop.press(key);
    EXPECT_THAT(shown(), ElementsAre("pictures", "a", "deep", "deeper", "b", "c"));
    asked();
    std::filesystem::remove_all(place + "/a");
    // Three items are left: "pictures", "b" and "c".
    EXPECT_TRUE(pumpUntil([&] { return tree.GetCount() == 3; }));
    EXPECT_EQ(selected(), "pictures") << "up, and not into a folder beside it";
    // Only the last request counts, since the folders are removed from the inside out and the
    // selection may climb in steps.
    EXPECT_EQ(asked().back(), "pictures");
}

TEST_F(FolderTree, RenamesInPlace) {
    struct Case {
        const char *name, *typed;
        int key;
        const char* result;
    };
    // The cases share one tree and each starts with "c" selected, so the only one that succeeds
    // has to be the last. The others fail by Escape, a slash in the name, a name that means the
    // parent folder, and the name of a neighbour.
    const Case cases[] = {
        {"c", "Autumn", VK_ESCAPE, "c"}, {"c", "x/y", VK_RETURN, "c"}, {"c", "..", VK_RETURN, "c"},
        {"c", "d", VK_RETURN, "c"},      {"c", "b", VK_RETURN, "b"},
    };
    click(find("c"));
    for (const Case& each : cases) {
        asked();
        desktop.press(VK_F2);
        ASSERT_TRUE(tree.IsEditingLabel()) << each.typed;
        desktop.type(each.typed);
        desktop.later([&] { desktop.press(VK_RETURN); }); // closes the message if there is one
        desktop.press(each.key);
        desktop.pump();
        EXPECT_FALSE(tree.IsEditingLabel());
        EXPECT_EQ(selected(), each.result) << each.typed;
        // When "d" is typed for "c", both folders have to survive.
        EXPECT_TRUE(exists(each.result) && exists("d"));
    }
    // The record is emptied at the start of each round, so this covers only the successful
    // renaming: the browser is led to the new name once.
    EXPECT_THAT(asked(), ElementsAre("b"));
    EXPECT_THAT(shown(), ElementsAre("pictures", "a", "b", "d"));
    EXPECT_THAT(frame.keys, testing::Not(testing::HasSubstr(std::string(1, char(VK_F2)))));
}

// Marking "d" as a drop target stands for an open menu or a drag: commands and GetSelectedPath
// turn to it, while "c" stays selected. Renaming "d" must then neither select it nor lead the
// browser there.
TEST_F(FolderTree, CommandsWorkOnTheMarkedFolder) {
    click(find("c"));
    asked();
    tree.SelectDropTarget(find("d"));
    EXPECT_EQ(tree.GetSelectedPath(), place + "/d");
    SendMessage(tree, WM_COMMAND, ids::RenameFolder);
    desktop.type("e");
    desktop.press(VK_RETURN);
    EXPECT_TRUE(exists("e"));
    EXPECT_EQ(selected(), "c");
    EXPECT_THAT(asked(), IsEmpty());

    tree.SelectDropTarget(nullptr);
    // F6 makes a folder inside the selected one and starts editing its name at once, so the typed
    // text decides what it is called.
    desktop.press(VK_F6);
    ASSERT_TRUE(tree.IsEditingLabel());
    desktop.type("new");
    desktop.press(VK_RETURN);
    EXPECT_TRUE(exists("c/new"));

    // The root has no path for commands and can't be renamed, so F2 must not open an edit field.
    click(tree.GetRootItem());
    EXPECT_EQ(tree.GetSelectedPath(), "");
    desktop.press(VK_F2);
    EXPECT_FALSE(tree.IsEditingLabel());
}

TEST_F(FolderTree, OnlyAClickOnAFolderTakesTheKeys) {
    CWnd pane;
    ASSERT_TRUE(pane.Create(frame, 0, {300, 0, 400, 300}, WS_CHILD | WS_VISIBLE, ""));
    EXPECT_TRUE(showInBrowser(place + "/c"));
    // Tries each owner of the keys with the folder that is already selected and with another one,
    // since a right click changes the selection only briefly or not at all.
    for (const HWND owner : {HWND(pane), HWND(tree)})
        for (const char* name : {"c", "d"}) {
            SetFocus(owner);
            // Queued beforehand, because the click returns only when the menu has closed. If the
            // step is still waiting afterwards, no menu was open.
            desktop.later([&] { desktop.press(VK_ESCAPE); });
            click(find(name), 2);
            EXPECT_FALSE(desktop.stepsLeft()) << "the menu was open";
            EXPECT_EQ(GetFocus(), owner) << name;
        }
    SetFocus(pane);
    // Measured once while "a" is collapsed. The arrow is therefore clicked twice: if "a" stayed
    // open, "deep" would push "c" down and the drag would start on the wrong row.
    const RECT a = tree.GetItemRect(find("a"), TVIR_LABEL), c = tree.GetItemRect(find("c"), TVIR_LABEL);
    const size_t rows = shown().size();
    desktop.click(tree, {a.left - 30, a.top + 5});
    EXPECT_NE(shown().size(), rows) << "the arrow was hit";
    EXPECT_EQ(GetFocus(), HWND(pane)) << "arrow";
    desktop.click(tree, {a.left - 30, a.top + 5});
    desktop.click(tree, {150, 290});
    EXPECT_EQ(GetFocus(), HWND(pane)) << "beside the folders";
    desktop.drag(tree, {c.left + 5, c.top + 5}, {c.left + 5, 290});
    EXPECT_EQ(GetFocus(), HWND(pane)) << "drag";
    click(find("d"));
    EXPECT_EQ(GetFocus(), HWND(tree));
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    // The position -1, -1 is how Windows marks a menu opened by the keyboard. The keys belong to
    // the tree in that case and stay there.
    SendMessage(tree, WM_CONTEXTMENU, WPARAM(HWND(tree)), MAKELPARAM(-1, -1)); // as by the keyboard
    EXPECT_EQ(GetFocus(), HWND(tree));

    // At a height of 50 the four rows don't fit, so selecting "d" scrolls the tree. After
    // scrolling back to the top, the same folder comes again, and since it is already selected,
    // the position must stay 0.
    MoveWindow(tree, 0, 0, 300, 50, true);
    EXPECT_TRUE(showInBrowser(place + "/d"));
    SendMessage(tree, WM_VSCROLL, SB_TOP);
    EXPECT_TRUE(showInBrowser(place + "/d"));
    EXPECT_EQ(GetScrollPos(tree, SB_VERT), 0) << "the browser that has the keys again doesn't scroll it";
}

// After "a/deep" is deleted, the selection moves up to "a", and another Delete would hit that. The
// keys therefore go to the browser after a deletion, but stay in the tree after a cancelled one.
TEST_F(FolderTree, ASecondDeleteSparesTheFolderAbove) {
    click(find("a"));
    desktop.press(VK_RIGHT);
    click(find("a/deep"));
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    desktop.press(VK_DELETE);
    EXPECT_TRUE(exists("a/deep"));
    EXPECT_EQ(GetFocus(), HWND(tree)) << "cancelled";
    desktop.later([&] { desktop.press(VK_RETURN); });
    desktop.press(VK_DELETE);
    EXPECT_FALSE(exists("a/deep"));
    EXPECT_EQ(GetFocus(), browser.PaneWindow());

    click(find("c"));
    const Ground editor;
    desktop.pump();
    SetForegroundWindow(editor); // as if the user had gone on there during a long deletion
    EXPECT_FALSE(tree.GiveKeysToBrowser());
    EXPECT_EQ(GetActiveWindow(), HWND(editor));
    // The keys couldn't be given away while the other window was active. Back in the tree, the
    // next Delete has to go to the browser after all, and "c" survives although it is selected.
    SetFocus(tree);
    desktop.press(VK_DELETE);
    EXPECT_EQ(GetFocus(), browser.PaneWindow());
    EXPECT_TRUE(exists("c"));
}

TEST_F(FolderTree, GivesItsShortcutsToTheBrowserWhenPicturesWereUsedSince) {
    // Sets the flag anew for each key, because a selection in the tree clears it, and returns the
    // window that has the focus afterwards.
    const auto press = [&](int key) {
        tree.keysAreForPictures = true; // as after a picture was selected
        desktop.press(key);
        return GetFocus();
    };
    click(find("a"));
    EXPECT_EQ(press(VK_CONTROL), HWND(tree)) << "the browser's window would get the next key without Ctrl";
    // The browser is in another top-level window here, so arrow keys stay with the tree, and
    // moving the selection makes the following keys the tree's own again.
    EXPECT_EQ(press(VK_DOWN), HWND(tree));
    EXPECT_EQ(selected(), "c");
    EXPECT_FALSE(tree.keysAreForPictures);
    EXPECT_EQ(press(VK_DELETE), browser.PaneWindow());

    // This browser is in the tree's own frame, and here even Down is handed over, as the last key
    // of the test shows.
    TestBrowser beside(frame);
    context.AddBrowser(&beside);
    context.SetActiveBrowser(&beside, nullptr);
    click(find("d"));
    EXPECT_EQ(press(VK_MENU), HWND(tree));
    EXPECT_EQ(press(VK_F2), beside.PaneWindow());
    // While a name is being edited, the flag must not divert keys: Return ends the editing and the
    // focus comes back to the tree.
    tree.BeginRename(find("d"));
    desktop.type("e");
    EXPECT_EQ(press(VK_RETURN), HWND(tree));
    EXPECT_TRUE(exists("c") && exists("e"));
    EXPECT_EQ(press(VK_DOWN), beside.PaneWindow());
    // The context holds a pointer to this local object, which is gone before the fixture is.
    context.RemoveBrowser(&beside);
}

TEST_F(FolderTree, IsBuiltAnewWhenItsFolderChanges) {
    // Calls the given setter, notifies the tree as the program would, and returns the name of the
    // root item after that.
    const auto change = [&](auto set, const char* folder) {
        (context.*set)(disk.path + folder);
        SendMessage(tree, MSG_CONTEXT_CHANGED);
        context.ClearChanges();
        return shown().front();
    };
    // The tree shows the picture folders at this point, so another albums folder leaves it alone,
    // whereas the next line replaces the root.
    EXPECT_EQ(change(&CAppContext::SetAlbumsFolder, "/pictures/a"), "pictures");
    EXPECT_EQ(change(&CAppContext::SetMyPicturesFolder, "/albums"), "albums");
    SendMessage(tree, WM_COMMAND, ids::ShowAlbumFolders);
    EXPECT_THAT(shown(), ElementsAre("a", "deep"));
    tree.SaveState("Tree");
    EXPECT_TRUE(tree.SetNavigatorMode(NoFolders));
    EXPECT_THAT(shown(), IsEmpty());
    tree.LoadState("Tree");
    // This is the mode that the command above set before SaveState. NoFolders, chosen in between,
    // is overwritten.
    EXPECT_EQ(tree.GetNavigatorMode(), 2);

    // The picture folder is "/albums" by now, so "one" lies below the new root. A change of mode
    // has to select what the browser shows, without asking for it again.
    browser.folder = KpxFolderOpenFromPath(core.cache, (disk.path + "/albums/one").c_str());
    EXPECT_TRUE(tree.SetNavigatorMode(PictureFolders));
    EXPECT_EQ(selected(), "one");
    EXPECT_THAT(asked(), IsEmpty());
}
} // namespace
