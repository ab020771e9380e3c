/*
 * Checks how a folder history moves, limits its length and forgets deleted folders. The first test
 * runs one history through a fixed sequence, so each expectation depends on the steps before it.
 * The second starts a new history for each case and writes what remains as a short text.
 */
#include <gtest/gtest.h>

#include "photo_browser/base/history_list.h"
#include "platform/base/test_folder.h"
#include "platform/shell/special_folders.h"

TEST(History, GoesBackAndForward) {
    const auto place = [](int number) { return ItemIdList(ItemId{ItemKind::Name, "folder" + std::to_string(number)}); };
    CHistoryList history;
    EXPECT_EQ(history.GoBack(0), nullptr);
    for (int i = 0; i < 16; ++i)
        history.Push(place(i));
    history.Push(place(15)); // the current one, so nothing changes
    // Sixteen places were pushed, but ten entries are kept: place 15 as the current one and places
    // 6 to 14 before it.
    EXPECT_EQ(history.GetBackCount(), 9);
    EXPECT_EQ(history.GetForwardCount(), 0);
    // Positions start at 0 next to the current entry: 0 is place 14, 1 is place 13 and 2 is place
    // 12.
    EXPECT_EQ(*history.GoBack(2), place(12));
    EXPECT_EQ(history.GetForwardCount(), 3);
    EXPECT_EQ(history.GoForward(3), nullptr);
    EXPECT_EQ(*history.GoForward(0), place(13));
    history.Push(place(99)); // drops the entries after the current one
    EXPECT_EQ(history.GetForwardCount(), 0);
    EXPECT_EQ(*history.GoBack(0), place(13));
    history.DropCurrent(); // this folder was deleted
    // Place 99, which came after the dropped entry, is gone too.
    EXPECT_EQ(history.GetForwardCount(), 0);
    history.Push(place(0));
    EXPECT_EQ(*history.GoBack(0), place(12));
    history.Clear();
    history.DropCurrent();
    EXPECT_EQ(history.GetBackCount(), 0);
}

TEST(History, DeletedFoldersLeaveNoGaps) {
    struct Case {
        const char* visited; // a letter for each folder; x and y are deleted
        int back;            // the current entry, counted from the end
        const char* left;    // with [] for the current entry
    };
    const TestFolder disk;
    for (const char* name : {"/a", "/b", "/c", "/x", "/y"})
        std::filesystem::create_directory(disk.path + name);
    // Equal neighbours merge once the folder between them is forgotten: "axbyaxac" with 5 starts
    // at b, becomes "abaac" and then "abac", hence "a[]ac".
    for (const Case& each : {Case{"abx", 1, "a[]"}, Case{"axa", 0, "[]"}, Case{"axa", 2, "[]"}, Case{"axyab", 0, "a[]"},
                             Case{"baxab", 0, "ba[]"}, Case{"axbyaxac", 5, "a[]ac"}}) {
        const auto place = [&](char name) { return *SHParseDisplayName(disk.path + "/" + name); };
        CHistoryList history;
        for (const char* name = each.visited; *name; ++name)
            history.Push(place(*name));
        // GoBack counts from 0, so one step back is GoBack(0).
        if (each.back > 0) history.GoBack(each.back - 1);
        for (const char* name : {"/x", "/y"})
            history.Forget(disk.path + name);
        std::string left = "[]";
        // Back names run from the nearest to the oldest, so each is inserted in front.
        for (int i = 0; i < history.GetBackCount(); ++i)
            left.insert(0, history.GetBackName(i));
        for (int i = 0; i < history.GetForwardCount(); ++i)
            left += history.GetForwardName(i);
        EXPECT_EQ(left, each.left) << each.visited << " " << each.back;
    }
}
