#include <gtest/gtest.h>

#include "photo_browser/base/history_list.h"

TEST(History, GoesBackAndForward) {
    const auto place = [](int number) { return ItemIdList(ItemId{ItemKind::Name, "folder" + std::to_string(number)}); };
    CHistoryList history;
    EXPECT_EQ(history.GoBack(0), nullptr);
    for (int i = 0; i < 16; ++i)
        history.Push(place(i));
    history.Push(place(15)); // the current one, so nothing changes
    EXPECT_EQ(history.GetBackCount(), 9);
    EXPECT_EQ(history.GetForwardCount(), 0);
    EXPECT_EQ(*history.GoBack(2), place(12));
    EXPECT_EQ(history.GetForwardCount(), 3);
    EXPECT_EQ(history.GoForward(3), nullptr);
    EXPECT_EQ(*history.GoForward(0), place(13));
    history.Push(place(99)); // drops the entries after the current one
    EXPECT_EQ(history.GetForwardCount(), 0);
    EXPECT_EQ(*history.GoBack(0), place(13));
    history.DropCurrent(); // this folder was deleted
    EXPECT_EQ(history.GetForwardCount(), 0);
    history.Push(place(0));
    EXPECT_EQ(*history.GoBack(0), place(12));
    history.Clear();
    history.DropCurrent();
    EXPECT_EQ(history.GetBackCount(), 0);
}
