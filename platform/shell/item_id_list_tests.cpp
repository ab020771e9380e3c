/*
 * Tests that lists can be joined and taken apart again without loss, and that damaged or
 * impossible bytes are refused when a list is read back.
 */
#include "platform/base/bytes.h"
#include "platform/shell/item_id_list.h"

#include <gtest/gtest.h>

namespace {
ItemIdList name(std::string_view text) { return ItemIdList({ItemKind::Name, text}); }

std::optional<ItemIdList> fromBytes(std::string_view bytes) { return ItemIdList::fromBytes(asBytes(bytes)); }
} // namespace

TEST(ItemIdList, JoinsAndTakesApart) {
    // The byte \xE1 isn't valid UTF-8 here; names must survive as raw bytes.
    ItemIdList folder = name("Pictures") + name("2003"), place = folder + name("sk\xE1la.jpg");
    EXPECT_EQ(place.parent(), folder);
    EXPECT_EQ(place.last(), name("sk\xE1la.jpg"));
    EXPECT_EQ(place.first(1), name("Pictures"));
    EXPECT_EQ(place.first(9), place);
    EXPECT_EQ(place.below(name("Pictures")), name("2003") + name("sk\xE1la.jpg"));
    EXPECT_EQ(place.below(place), ItemIdList());
    EXPECT_EQ(place.below(ItemIdList()), place);
    EXPECT_EQ(folder.below(place), std::nullopt);
    EXPECT_EQ(place.below(name("Pic")), std::nullopt);
    EXPECT_TRUE(ItemIdList().isDesktop());
    EXPECT_TRUE(ItemIdList().parent().isDesktop());
    // Three elements, each with a head of 3 bytes, and the end of 2: 11 + 7 + 12 + 2 = 32.
    EXPECT_EQ(place.bytes().size(), 3 + 8 + 3 + 4 + 3 + 9 + 2u);
    EXPECT_EQ(ItemIdList::fromBytes(place.bytes()), place);
}

TEST(ItemIdList, RefusesDamagedBytes) {
    using namespace std::string_view_literals;
    EXPECT_TRUE(fromBytes("\0\0"sv));
    EXPECT_EQ(fromBytes("\4\0\1a\0\0rest"sv), name("a"));
    // Covers missing ends, sizes below the head or beyond the bytes, and impossible texts and
    // kinds. In "\5\0\1a\0\0" the size takes in a zero, which no text may contain.
    for (std::string_view damaged :
         {""sv, "\0"sv, "\4\0\1a"sv, "\4\0\1a\0"sv, "\5\0\1a\0\0"sv, "\1\0\0\0"sv, "\2\0\0\0"sv, "\xFF\xFF\1a\0\0"sv,
          "\3\0\1\0\0"sv, "\5\0\1..\0\0"sv, "\6\0\1a/b\0\0"sv, "\5\0\1a\0\0\0"sv, "\4\0\7a\0\0"sv, "\4\0\3a\0\0"sv})
        EXPECT_FALSE(fromBytes(damaged)) << testing::PrintToString(damaged);
}
