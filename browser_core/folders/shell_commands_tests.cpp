/*
 * Tests renaming, drag data and context menus through the public folder functions, and the
 * renumbering of menu entries on its own. Most tests write files, open the folder and wait with
 * toldUntil() for its first events before they act. Calls that wait for the user, such as menus
 * and messages, block the test, so their key presses are queued beforehand with
 * memoryHost().later().
 */
#include "browser_core/shell_commands.h"

#include "browser_core/folders/menu_ids.h"
#include "browser_core/folders/test_host.h"
#include "platform/base/memory_block.h"
#include "platform/base/message_queue.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/test_window.h"

namespace {
using testing::ElementsAre;

TEST_F(FolderHost, ARenamedItemKeepsItsPlace) {
    for (const char* name : {"a", "b", "c", "taken"})
        write(name);
    open();
    toldUntil("205");
    const KpxItem item = find("b");
    // An empty name, the folder itself, its parent, a path into another folder, and a name in use.
    // None of them may leave an event behind, as the exact list below shows.
    for (const char* refused : {"", ".", "..", "x/y", "taken"})
        EXPECT_FALSE(KpxFolderRenameItem(context, folder, item, refused)) << refused;
    EXPECT_TRUE(KpxFolderRenameItem(context, folder, item, "z"));
    EXPECT_THAT(toldUntil("205"), ElementsAre("200 z renamed", "201 b renamed", "206", "205"));
    // By name, "z" would be last, but it stays where "b" was.
    EXPECT_THAT(names(), ElementsAre("a", "z", "c", "taken"));
    // A new file causes sorting, which now moves "z" from the second place to the last.
    write("d");
    EXPECT_THAT(toldUntil("204"), ElementsAre("200 d", "206", "204"));
    EXPECT_THAT(names(), ElementsAre("a", "c", "d", "taken", "z"));
}

TEST_F(FolderHost, AnEarlierLookAtTheDiskDoesNotSpoilARenaming) {
    write("a");
    open();
    toldUntil("205");
    // This scan still sees "a". Its outdated result is waiting when the renaming starts and must
    // not hide it.
    KpxFolderForceRescan(folder);
    KpxCheckForEvents(0);
    Sleep(50); // the scan finishes, but its result is merged only at the next KpxCheckForEvents()
    told.clear();
    EXPECT_TRUE(KpxFolderRenameItem(context, folder, find("a"), "z"));
    EXPECT_THAT(toldUntil("206"), testing::Contains("200 z renamed"));
}

TEST_F(FolderHost, ALookAtTheDiskDuringARenamingWaits) {
    // With a parent window, messages are processed during the renaming.
    const TestWindow frame("frame", {100, 100, 700, 600});
    KpxContextSetParentWindow(context, frame);
    write("a");
    open();
    toldUntil("205");
    // Posted first, since the renaming blocks. It runs in the message loop of the renaming, waits
    // until "z" is on the disk, and then asks for events ten times before the call can return.
    MessageQueue::current().postCall([&] {
        EXPECT_TRUE(pumpUntil([&] { return std::filesystem::exists(place + "/z"); }));
        for (int i = 0; i < 10; ++i, Sleep(10))
            KpxCheckForEvents(0);
    });
    EXPECT_TRUE(KpxFolderRenameItem(context, folder, find("a"), "z"));
    EXPECT_THAT(toldUntil("206"), testing::Contains("200 z renamed"));
    // The context must not keep the window, which is destroyed at the end of the test.
    KpxContextSetParentWindow(context, nullptr);
}

bool isRenaming = false, isExplained = false;
// Queues itself again until a dialog is open or isRenaming is false, since the message appears at
// an unknown time during the renaming.
void closeMessage() {
    isExplained = GetModalDialog();
    if (isExplained)
        memoryHost().press(VK_ESCAPE);
    else if (isRenaming)
        memoryHost().later(closeMessage);
}

TEST_F(FolderHost, ARefusedNameIsExplainedForAlbumsToo) {
    const TestWindow frame("frame", {100, 100, 700, 600});
    KpxContextSetParentWindow(context, frame);
    std::string album;
    ASSERT_TRUE(KpxUtilCreateNewFolder(context, place.c_str(), &album, "summer", KpxAlbum));
    open();
    toldUntil("205");
    // Must be set before closeMessage() is queued: if that found neither a dialog nor this flag,
    // it would give up, and the message would stay open.
    isRenaming = true;
    memoryHost().later(closeMessage);
    // 300 characters are more than the 255 bytes that file systems usually allow for a name.
    EXPECT_FALSE(KpxFolderRenameItem(context, folder, find("summer"), std::string(300, 'x').c_str()));
    EXPECT_TRUE(isExplained);
    isRenaming = false;
    KpxContextSetParentWindow(context, nullptr);
}

TEST_F(FolderHost, FilesGoOutAsDrops) {
    write("a");
    write("b");
    open();
    const KpxItem items[] = {find("b"), find("a")};
    DWORD effects = 0;
    const HGLOBAL block = KpxFolderGenerateDROPFILES(folder, items, 2, &effects, 0);
    EXPECT_THAT(GetDropFiles(block), ElementsAre(place + "/b", place + "/a"));
    // The header takes 20 bytes and the end of the list one. Each path adds 3 to the folder's
    // length, for "/b" and its terminating null: a folder of 10 characters gives 21 + 2 * 13 = 47.
    EXPECT_EQ(GlobalSize(block), 21 + 2 * (place.size() + 3));
    // Copy, move and link: 1 + 2 + 4.
    EXPECT_EQ(effects, 7u);
    GlobalFree(block);
    EXPECT_EQ(KpxFolderGenerateDROPFILES(folder, nullptr, 0, &effects, 0), nullptr);
    EXPECT_EQ(effects, 0u);
}

TEST_F(FolderHost, TheDesktopsCommandsStandInTheHostsMenu) {
    MemoryHost& desktop = memoryHost();
    const TestWindow frame("frame", {100, 100, 700, 600});
    KpxContextSetParentWindow(context, frame);
    write("a.txt");
    open();
    const KpxItem item = find("a.txt");
    const POINT place{200, 200};
    const auto choose = [&](std::initializer_list<int> keys, int* command) {
        const HMENU menu = CreatePopupMenu();
        AppendMenu(menu, MF_STRING, 20'000, "&Rename");
        AppendMenu(menu, MF_STRING, 20'001, "&Mark");
        // The keys must be queued before the menu opens, since the call below returns only after
        // it has closed.
        for (const int key : keys)
            desktop.later([&desktop, key] { desktop.press(key); });
        const HRESULT result = KpxFolderDoContextMenu(folder, &item, 1, menu, &place, 2, command);
        // The desktop's entries are added to the host's menu, but the host's own must keep their
        // places and IDs.
        EXPECT_GT(GetMenuItemCount(menu), 2);
        EXPECT_EQ(GetMenuItemID(menu, 1), 20'001u);
        DestroyMenu(menu);
        return result;
    };
    int command = 0;
    EXPECT_EQ(choose({'M'}, &command), S_OK);
    EXPECT_EQ(command, 20'001);
    EXPECT_EQ(choose({VK_ESCAPE}, &command), S_FALSE);
    EXPECT_EQ(command, -1);
    // Without a place for the command, the host couldn't learn what was chosen, so the call fails.
    EXPECT_EQ(choose({'M'}, nullptr), E_FAIL);
}

TEST(MenuIds, TheHostsNumbersComeBack) {
    const HMENU menu = CreatePopupMenu(), inner = CreatePopupMenu();
    AppendMenu(menu, MF_STRING, 2, "second"); // 2 is also the temporary ID of another entry
    AppendMenu(inner, MF_STRING, 40'000, "inner");
    AppendMenu(menu, MF_POPUP, uintptr_t(inner), "more");
    AppendMenu(menu, MF_STRING, 1, "first");
    {
        const MenuIds ids(menu);
        // The three commands have the temporary IDs 1 to 3, with the inner menu numbered where it
        // stands: "second" is 1, "inner" 2 and "first" 3. The entry "more" takes none.
        EXPECT_EQ(ids.nextFree(), 4u);
        EXPECT_EQ(ids.ownId(2), 40'000u);
        InsertMenu(menu, 0, MF_BYPOSITION, ids.nextFree(), "the desktop's");
    }
    // The end of the block gave the host's entries their numbers back. The inserted entry keeps
    // its 4 and moves the others down by one place.
    EXPECT_EQ(GetMenuItemID(menu, 0), 4u);
    EXPECT_EQ(GetMenuItemID(menu, 1), 2u);
    EXPECT_EQ(GetMenuItemID(inner, 0), 40'000u);
    EXPECT_EQ(GetMenuItemID(menu, 3), 1u);
    DestroyMenu(menu);
}
} // namespace
