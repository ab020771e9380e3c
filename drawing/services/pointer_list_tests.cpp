/*
 * Builds one small list and checks its order after adding, swapping, blinding and removing.
 * textOf() reads it in both directions, so a wrong link in either shows up as a difference.
 */
#include "drawing/services/pointer_list.h"

#include <gtest/gtest.h>

#include <string>

namespace {
char letters[] = "abcdef";

std::string textOf(dsDList* list) {
    std::string forwards, backwards;
    void* data = nullptr;
    for (auto* item = dsDListFirst(list, &data); item; item = dsDListNext(item, &data))
        forwards += *static_cast<char*>(data);
    for (auto* item = dsDListLast(list, &data); item; item = dsDListPrev(item, &data))
        backwards.insert(0, 1, *static_cast<char*>(data));
    EXPECT_EQ(forwards, backwards);
    // Walking off an end writes null, also in an empty list.
    EXPECT_EQ(data, nullptr);
    return forwards;
}

TEST(PointerLists, AddSwapAndRetire) {
    dsDList* list = dsDListCreate();
    EXPECT_EQ(textOf(list), "");
    // The five additions give c, ac, acd, abcd and abced in turn.
    dsDListItem* c = dsDListAdd(list, nullptr, false, &letters[2]);
    dsDListItem* a = dsDListAdd(list, nullptr, true, &letters[0]);
    dsDListItem* d = dsDListAdd(list, nullptr, false, &letters[3]);
    dsDListItem* b = dsDListAdd(list, c, false, &letters[1]);
    dsDListAdd(list, c, true, &letters[4]);
    EXPECT_EQ(textOf(list), "abced");
    // Covers neighbours passed in reverse order; the next swap covers the two ends of the list.
    dsDListSwap(list, b, a);
    EXPECT_EQ(textOf(list), "baced");
    dsDListSwap(list, b, d);
    EXPECT_EQ(textOf(list), "daceb");

    void* data = nullptr;
    // A blinded item keeps its links, so the walk can go on from it.
    for (auto* item = dsDListFirst(list, &data); item; item = dsDListNext(item, &data))
        if (item == d || item == c || item == b) dsDListBlind(item);
    EXPECT_EQ(textOf(list), "ae");
    dsDListConsolidateBlindness(list);
    EXPECT_EQ(textOf(list), "ae");
    EXPECT_EQ(dsDListRemove(list, a), &letters[0]);
    EXPECT_EQ(dsDListRemove(list, nullptr), nullptr);
    EXPECT_EQ(textOf(list), "e");
    dsDListDelete(list);
    dsDListDelete(nullptr);
}
} // namespace
