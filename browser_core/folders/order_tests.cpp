#include "browser_core/folders/test_host.h"

#include "browser_core/folders/user_order.h"
#include "browser_core/shell_commands.h"
#include "platform/base/file.h"
#include "platform/base/work_queue.h"

namespace {
using testing::ElementsAre;

TEST_F(FolderHost, SortsByEveryKey) {
    std::filesystem::create_directory(place + "/z folder");
    // The sizes are 5, 3 and 7 bytes, and the dates below rank img10.jpg, Img100, img2.txt, so
    // neither follows the order of creation.
    write("img10.jpg", "12345");
    write("img2.txt", "123");
    write("Img100", "1234567");
    ASSERT_TRUE(setFileTimes(place + "/img10.jpg", fromUnixTime(1000)));
    ASSERT_TRUE(setFileTimes(place + "/img2.txt", fromUnixTime(3000)));
    ASSERT_TRUE(setFileTimes(place + "/Img100", fromUnixTime(2000)));
    open();
    // By name "img10" precedes "img2"; the natural order compares 2, 10 and 100 by their number of
    // digits first. Img100 has no extension, so it is last in ascending and first in descending
    // order.
    struct {
        int key;
        std::vector<std::string> files;
    } cases[] = {
        {KpxSortName, {"img10.jpg", "Img100", "img2.txt"}},
        {KpxSortNatural, {"img2.txt", "img10.jpg", "Img100"}},
        {-KpxSortNatural, {"Img100", "img10.jpg", "img2.txt"}},
        {KpxSortSize, {"img2.txt", "img10.jpg", "Img100"}},
        {KpxSortExtension, {"img10.jpg", "img2.txt", "Img100"}},
        {-KpxSortExtension, {"Img100", "img2.txt", "img10.jpg"}},
        {KpxSortWritten, {"img10.jpg", "Img100", "img2.txt"}},
    };
    for (const auto& [key, files] : cases) {
        // Drops what opening the folder or the previous case reported, so that only this change of
        // the key is compared.
        told.clear();
        EXPECT_TRUE(KpxFolderSetSortOrder(folder, &key, 1));
        EXPECT_THAT(told, ElementsAre("206", "204"));
        auto expected = files;
        expected.insert(expected.begin(), "z folder"); // folders come first for every key
        EXPECT_EQ(names(), expected) << key;
    }
}

TEST_F(FolderHost, KeepsTheUsersOrder) {
    for (const char* name : {"a", "b", "c", "d", "x.jpg"})
        write(name);
    open();
    const KpxItem moved[] = {find("a"), find("b")};
    // Both go directly after c, one after the other: a gives c, a, b, d in effect, then b pushes a
    // back. No KpxSortUser was set before, so the move itself makes the user's order visible.
    KpxFolderSortMoveItemsAfter(folder, moved, 2, find("c"));
    EXPECT_THAT(names(), ElementsAre("c", "b", "a", "d", "x.jpg"));
    KpxFolderClose(folder, 0);
    EXPECT_EQ(*readTextFile(place + "/_@KpxSortData.kpx"), "[SortIndex]\r\nc\r\nb\r\na\r\nd\r\nx.jpg\r\n");

    // A filter hides b; its position is kept.
    open();
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    EXPECT_THAT(names(), ElementsAre("c", "b", "a", "d", "x.jpg"));
    KpxAdvFilter filter;
    filter.namePattern = "[!b]*";
    KpxFolderSetAdvFilter(folder, &filter);
    KpxFolderRescan(folder);
    const KpxItem first = find("x.jpg");
    // Null instead of an item to follow means the front.
    KpxFolderSortMoveItemsAfter(folder, &first, 1, nullptr);
    EXPECT_THAT(names(), ElementsAre("x.jpg", "c", "a", "d"));
    KpxFolderClose(folder, 0);
    // The hidden b was the second name in the file and still is; the visible names fill the places
    // around it.
    EXPECT_EQ(*readTextFile(place + "/_@KpxSortData.kpx"), "[SortIndex]\r\nx.jpg\r\nb\r\nc\r\na\r\nd\r\n");

    open();
    KpxFolderResetSortIndex(folder);
    EXPECT_FALSE(fileExists(place + "/_@KpxSortData.kpx"));
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    EXPECT_THAT(names(), ElementsAre("a", "b", "c", "d", "x.jpg"));
}

TEST_F(FolderHost, AnArrangementIsStoredAtOnceAndTakenOverByOtherWindows) {
    for (const char* name : {"a", "b", "c"})
        write(name);
    const auto stored = [&] { return readTextFile(place + "/_@KpxSortData.kpx").valueOr(""); };
    const auto moveToFront = [&](const char* name) {
        const KpxItem moved = find(name);
        KpxFolderSortMoveItemsAfter(folder, &moved, 1, nullptr);
    };
    open();
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    moveToFront("b");
    // Read while the folder is still open: the move stores the order, not the closing.
    EXPECT_EQ(stored(), "[SortIndex]\r\nb\r\na\r\nc\r\n");

    KpxFolder other = KpxFolderDuplicate(folder, true);
    KpxFolderRescan(other);
    // From here `folder` is the second window until the handles are swapped back. Its move stores
    // c, b, a, which the first window takes over when it scans.
    std::swap(folder, other);
    moveToFront("c");
    std::swap(folder, other);
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("c", "b", "a"));

    moveToFront("a");
    std::swap(folder, other);
    // The stored order is a, c, b by now, while this window still shows c, b, a. The move must
    // start from the stored one and give b, a, c; its own view would give b, c, a and lose the
    // other window's move.
    moveToFront("b"); // this window hasn't been told yet
    std::swap(folder, other);
    KpxUtilExpectRenaming((place + "/b").c_str(), (place + "/x").c_str());
    std::filesystem::rename(place + "/b", place + "/x");
    // This window sees the new name, but must leave the entry "b" in the file.
    KpxFolderRescan(other);
    KpxFolderClose(other, 0);
    EXPECT_EQ(stored(), "[SortIndex]\r\nb\r\na\r\nc\r\n") << "the new name is entered by who renames";

    // The stored b, a, c becomes x, z, c when read again, although the first window hasn't scanned
    // since b was renamed.
    EXPECT_TRUE(KpxFolderRenameItem(context, folder, find("a"), "z"));
    KpxFolderClose(folder, 0);
    open();
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    EXPECT_THAT(names(), ElementsAre("x", "z", "c")) << "also before the new name is entered";
}

TEST_F(FolderHost, TellsIfAnOrderCannotBeStored) {
    write("a");
    write("b");
    open();
    const KpxItem last = find("b");
    // The same move succeeds first, so the later failure can only come from storing.
    EXPECT_TRUE(KpxFolderSortMoveItemsAfter(folder, &last, 1, nullptr));
    // Frees the name for the directory below.
    UserOrder::remove(place);
    std::filesystem::create_directories(place + "/_@KpxSortData.kpx/inside"); // no file can replace it
    EXPECT_FALSE(KpxFolderSortMoveItemsAfter(folder, &last, 1, nullptr));
}

TEST_F(FolderHost, TheUsersOrderBeginsAsTheFolderIsSeen) {
    std::filesystem::create_directory(place + "/inside");
    for (const char* name : {"a", "b", "c"})
        write(name);
    open();
    const auto sortBy = [&](int key) { KpxFolderSetSortOrder(folder, &key, 1); };
    // No user's order is stored yet, so each time it starts from the visible order.
    for (const int before : {-KpxSortName, int(KpxSortName), -KpxSortName}) {
        sortBy(before);
        const auto seen = names();
        // Carries the sign over. The user's order can't be reversed, so a negative key must show
        // the same as a positive one.
        sortBy(before < 0 ? -KpxSortUser : int(KpxSortUser));
        EXPECT_EQ(names(), seen) << before;
    }
    const KpxItem moved[] = {find("inside"), find("a")};
    // The files begin as c, b, a from the last round. Moving a after c gives c, a, b, and "inside"
    // stays in front although it was moved after a file.
    KpxFolderSortMoveItemsAfter(folder, moved, 2, find("c"));
    EXPECT_THAT(names(), ElementsAre("inside", "c", "a", "b")) << "folders stay before files";
    write("d");
    KpxFolderRescan(folder);
    // A new file has no place yet and comes before the arranged files, but after the folder.
    EXPECT_THAT(names(), ElementsAre("inside", "d", "c", "a", "b"));

    const KpxFolder copy = KpxFolderDuplicate(folder, true);
    KpxFolderAdvise(copy, nullptr);
    KpxFolderRescan(copy);
    // Closes the original and goes on with the copy, which must know the place of d by itself.
    KpxFolderClose(std::exchange(folder, copy), 0);
    EXPECT_THAT(names(), ElementsAre("inside", "d", "c", "a", "b"));

    // A folder that fills while it is shown, like an album that a search is filling.
    KpxFolderClose(folder, 0);
    folder = KpxFolderOpenFromPath(context, (place + "/inside").c_str());
    sortBy(-KpxSortUser);
    for (const char* name : {"inside/b", "inside/c", "inside/a"}) {
        write(name);
        KpxFolderRescan(folder);
    }
    // Nobody has arranged anything here. Putting each new file in front would give a, c, b, so
    // files that arrive in an unchanged order must be sorted in instead.
    EXPECT_THAT(names(), ElementsAre("a", "b", "c"));
}

TEST_F(FolderHost, FilesThatGetNewNamesTogetherKeepTheirPlaces) {
    const std::vector<std::string> albums;
    const auto rename = [&](const std::string& from, const std::string& to) {
        KpxUtilExpectRenaming((place + "/" + from).c_str(), (place + "/" + to).c_str());
        std::filesystem::rename(place + "/" + from, place + "/" + to);
        const std::vector<MovedFile> moved{{place + "/" + from, place + "/" + to}};
        KpxUtilFollowInAlbums(&albums, &moved);
    };
    for (const char* name : {"a", "b", "c", "d"})
        write(name);
    open();
    const KpxItem last = find("d");
    KpxFolderSortMoveItemsAfter(folder, &last, 1, nullptr);
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    // The order before is d, a, b, c. The file d gets two names in a row before the next scan, so
    // the steps must be joined: d becomes z, a becomes y.
    rename("a", "y");
    rename("d", "x");
    rename("x", "z");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("z", "y", "b", "c"));
    KpxFolderClose(folder, 0);
    folder = nullptr;

    // The stored z, y, b, c has to become f, y, e, c without an open folder that could follow the
    // names.
    rename("b", "e"); // while no folder object shows them
    rename("z", "f");
    WorkQueue::stopLasting();
    open();
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    EXPECT_THAT(names(), ElementsAre("f", "y", "e", "c"));
}

TEST_F(FolderHost, AnOrderWithNewNamesIsUnderstoodBeforeTheFolderIsReadAgain) {
    for (const char* name : {"a", "b", "c"})
        write(name);
    open();
    const KpxItem last = find("c");
    KpxFolderSortMoveItemsAfter(folder, &last, 1, nullptr);
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    KpxUtilExpectRenaming((place + "/b").c_str(), (place + "/x").c_str());
    // Enters the new name in the file while the disk still has b. The stored c, a, x must be
    // recognized as c, a, b, since the renaming was announced.
    UserOrder::rename(place, {{"b", "x"}});
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("c", "a", "b"));
    std::filesystem::rename(place + "/b", place + "/x");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("c", "a", "x"));

    write("b"); // another file, which has no place yet
    KpxFolderClose(folder, 0);
    open();
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    EXPECT_THAT(names(), ElementsAre("b", "c", "a", "x"));
}

// As when a picture is renamed and then turned: nothing should move away below the pointer.
TEST_F(FolderHost, RenamedFilesStayUntilSomethingElseSorts) {
    const struct {
        int key;
        // The orders expected after each of the four steps: a gets the name z, z gets new
        // contents, c gets an old date, everything is refreshed.
        std::vector<std::string> renamed, changed, dated, refreshed;
    } cases[] = {
        {KpxSortName, {"z", "b", "c"}, {"z", "b", "c"}, {"z", "b", "c"}, {"b", "c", "z"}},
        {-KpxSortNatural, {"c", "b", "z"}, {"c", "b", "z"}, {"c", "b", "z"}, {"z", "c", "b"}},
        {KpxSortSize, {"z", "b", "c"}, {"b", "c", "z"}, {"b", "c", "z"}, {"b", "c", "z"}},
        {KpxSortWritten, {"z", "b", "c"}, {"z", "b", "c"}, {"c", "b", "z"}, {"c", "b", "z"}},
    };
    for (const auto& each : cases) {
        // The sizes are 1, 2 and 3 bytes, so the ascending keys begin with a, b, c.
        for (const char* name : {"a", "b", "c"})
            write(name, std::string(size_t(*name - 'a' + 1), 'x'));
        open();
        KpxFolderSetSortOrder(folder, &each.key, 1);
        EXPECT_TRUE(KpxFolderRenameItem(context, folder, find("a"), "z"));
        KpxFolderRescan(folder);
        EXPECT_EQ(names(), each.renamed) << each.key;
        // As from a camera whose clock is ahead. Changed contents then bring an earlier date.
        ASSERT_TRUE(setFileTimes(place + "/z", {currentFileTime().ticks + 36'000'000'000}));
        KpxFolderRescan(folder);
        // 16 bytes make z the largest file, so only the order by size moves it. By date it stays,
        // although its new date is later than those of b and c.
        write("z", "changed contents");
        KpxFolderRescan(folder);
        EXPECT_EQ(names(), each.changed) << each.key;
        // Now c is the oldest, which sorts the case by date to c, b, z. The other keys don't
        // depend on it, so the renamed file still keeps its place there.
        ASSERT_TRUE(setFileTimes(place + "/c", fromUnixTime(1000))); // a copy gets the date of its original last
        KpxFolderRescan(folder);
        EXPECT_EQ(names(), each.dated) << each.key;
        told.clear();
        // A refresh sorts even if no file changed, so here z goes where its new name belongs.
        KpxFolderRefreshAll(context);
        KpxFolderRescan(folder);
        EXPECT_EQ(names(), each.refreshed) << each.key;
        EXPECT_THAT(told, ElementsAre("206")) << each.key;
        write("y");
        KpxFolderRescan(folder);
        // The condition is true for the other keys, so only the order by name is checked.
        EXPECT_TRUE(std::ranges::is_sorted(names()) || each.key != KpxSortName) << "a new file sorts all";
        // The next case needs an empty folder; a was renamed to z, so it isn't listed.
        for (const char* name : {"b", "c", "y", "z"})
            std::filesystem::remove(place + "/" + name);
        KpxFolderClose(std::exchange(folder, nullptr), 0);
    }
}

TEST_F(FolderHost, ARefreshSortsWhatItsOwnScanFinds) {
    for (const char* name : {"a", "b", "c"})
        write(name);
    open();
    told.clear();
    KpxFolderRefreshAll(context);
    KpxFolderRescan(folder); // as after a command
    // Without the refresh z would keep the first place of a, as in the test above. The refresh is
    // still due, so its scan must sort z to the end.
    EXPECT_TRUE(KpxFolderRenameItem(context, folder, find("a"), "z"));
    toldUntil("205");
    EXPECT_THAT(names(), ElementsAre("b", "c", "z"));
}

// As in the editor, which goes through the pictures of the browser's folder.
TEST_F(FolderHost, ACopyFollowsTheOrderThatTheUserSees) {
    for (const char* name : {"a", "b", "c", "d"})
        write(name);
    open();
    const auto rename = [&](const char* from, const char* to) {
        EXPECT_TRUE(KpxFolderRenameItem(context, folder, find(from), to));
    };
    KpxFolder copy = nullptr;
    // names() reads `folder`, so the copy takes its place for a moment.
    const auto inCopy = [&] {
        std::swap(folder, copy);
        const auto result = names();
        std::swap(folder, copy);
        return result;
    };
    rename("b", "y");
    KpxFolderRescan(folder);
    rename("c", "x"); // not seen yet when the folder is copied
    copy = KpxFolderDuplicate(folder, true);
    KpxFolderAdvise(copy, nullptr);
    KpxFolderSetChangeScanning(copy, KpxScanOff);
    KpxFolderRescan(copy);
    // Sorting by name would give a, d, x, y. The copy must also place x, which the original hadn't
    // seen when it was copied.
    EXPECT_THAT(inCopy(), ElementsAre("a", "y", "x", "d"));
    KpxFolderRescan(folder);
    // The file a gets two names in a row. The copy isn't told to scan here, so it has to follow
    // the original; this takes a while, hence the waiting.
    for (const auto& [from, to] : {std::pair("a", "w"), std::pair("w", "v"), std::pair("y", "u")}) {
        rename(from, to);
        EXPECT_TRUE(pumpUntil([&] { return find(to) && inCopy() == names(); })) << to;
    }
    EXPECT_THAT(inCopy(), ElementsAre("v", "u", "x", "d"));
    KpxFolderClose(copy, 0);

    // An order that was chosen, but not changed, isn't stored.
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    std::filesystem::remove(place + "/u");
    KpxFolderRescan(folder);
    // Copied while u is missing: the copy must still know its place between v and x, as no file
    // holds this order. The new e has no place and comes first.
    copy = KpxFolderDuplicate(folder, true);
    write("u"); // as if restored from the trash
    write("e");
    KpxFolderRescan(copy);
    EXPECT_THAT(inCopy(), ElementsAre("e", "v", "u", "x", "d"));
    KpxFolderClose(copy, 0);
}

TEST_F(FolderHost, FilesThatTakeEachOthersNamesKeepTheirPlaces) {
    for (const char* name : {"1", "2", "3", "4"})
        write(name, std::string(size_t(*name - '0'), 'x'));
    open();
    const KpxItem last = find("4"), second = find("2");
    // Moving 4 to the front gives 4, 1, 2, 3; moving 2 after 3 then gives 4, 1, 3, 2.
    KpxFolderSortMoveItemsAfter(folder, &last, 1, nullptr);
    KpxFolderSortMoveItemsAfter(folder, &second, 1, find("3"));
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    ASSERT_THAT(names(), ElementsAre("4", "1", "3", "2"));
    const auto rename = [&](const std::string& from, const std::string& to) {
        KpxUtilExpectRenaming((place + "/" + from).c_str(), (place + "/" + to).c_str());
        std::filesystem::rename(place + "/" + from, place + "/" + to);
    };
    // Every number goes down by one. Starting with the lowest keeps each new name free: 1 becomes
    // 0, then 2 becomes 1. The order 4, 1, 3, 2 turns into 3, 0, 2, 1.
    for (const char* name : {"1", "2", "3", "4"})
        rename(name, std::string(1, char(*name - 1)));
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("3", "0", "2", "1"));
    // Upwards the highest must go first, for the same reason.
    for (const char* name : {"3", "2", "1", "0"})
        rename(name, std::string(1, char(*name + 1)));
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("4", "1", "3", "2"));
    // Exchanges 1 and 2 by way of 0. The folder has the same names as before, so only the
    // announced renamings tell that the files changed places.
    rename("1", "0");
    rename("2", "1");
    rename("0", "2");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("4", "2", "3", "1")) << "only known names";
}

TEST(UserOrder, NamesEachFileOnceAfterRenaming) {
    const TestFolder disk;
    // In the second case all names change at once. Applying the pairs one by one would rename a to
    // b and then on to c. In the third case x isn't in the order, so nothing changes.
    const struct {
        std::unordered_map<std::string, std::string> newNames;
        std::vector<std::string> expected;
    } cases[] = {
        {{{"c", "a"}}, {"b", "a"}}, // the previous file "a" was deleted
        {{{"a", "b"}, {"b", "c"}, {"c", "a"}}, {"b", "c", "a"}},
        {{{"x", "a"}}, {"a", "b", "c"}}, // the new name was entered already
    };
    for (const auto& [newNames, expected] : cases) {
        // Writing keeps stored names that the new list lacks, so names from the previous case
        // would remain.
        UserOrder::remove(disk.path);
        UserOrder::write(disk.path, {"a", "b", "c"});
        UserOrder::rename(disk.path, newNames);
        EXPECT_EQ(UserOrder::read(disk.path), expected);
    }
}

TEST_F(FolderHost, WhatComesBackFromTheTrashHasItsPlaceAgain) {
    for (const char* name : {"a", "b", "c"})
        write(name);
    open();
    const KpxItem last = find("c");
    // Gives a, c, b, which differs from the order by name, so a returning c can't land there by
    // chance.
    KpxFolderSortMoveItemsAfter(folder, &last, 1, find("a"));
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    std::filesystem::remove(place + "/c");
    KpxFolderRescan(folder);
    write("c");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("a", "c", "b"));

    std::filesystem::remove(place + "/c");
    KpxFolderClose(folder, 0);
    open();
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    write("c");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("a", "c", "b")) << "also if the folder was opened in between";

    std::filesystem::remove(place + "/a");
    KpxFolderRescan(folder);
    // The order is a, c, b with a missing. The former b takes over the name, but must stay behind
    // c and not inherit the first place.
    KpxUtilExpectRenaming((place + "/b").c_str(), (place + "/a").c_str());
    std::filesystem::rename(place + "/b", place + "/a");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("c", "a")) << "another file stays where it was, whatever its new name";

    // The order is read before the first scan. "b" isn't missing then, so its place isn't free for the former "b".
    write("b");
    KpxFolderRescan(folder);
    const KpxItem first = find("b");
    KpxFolderSortMoveItemsAfter(folder, &first, 1, nullptr);
    KpxFolderClose(folder, 0);
    folder = KpxFolderOpenFromPath(context, place.c_str());
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    KpxFolderRescan(folder);
    std::filesystem::remove(place + "/a");
    KpxFolderRescan(folder);
    // The order is b, c, a, so the returning file belongs at the end; a file without a place would
    // come first.
    write("a");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("b", "c", "a"));
}

// As on a shared disk, where the small file with the order arrives first.
TEST_F(FolderHost, AnOrderWaitsForPicturesFromAnotherComputer) {
    for (const char* name : {"a", "c"})
        write(name);
    ASSERT_TRUE(UserOrder::write(place, {"c", "b", "a", "d"}));
    open();
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    const KpxItem last = find("a");
    // The stored order is c, b, a, d, but b and d aren't there yet. They keep the second and
    // fourth place while a and c exchange theirs, so the full order is a, b, c, d once they
    // arrive.
    KpxFolderSortMoveItemsAfter(folder, &last, 1, nullptr);
    EXPECT_THAT(names(), ElementsAre("a", "c"));
    write("b");
    write("d");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("a", "b", "c", "d"));

    std::vector<std::string> all;
    // More names of missing files than the order keeps, followed by d, which exists.
    for (int i = 0; i < 10'005; ++i)
        all.push_back(std::to_string(i));
    all.push_back("d");
    UserOrder::remove(place);
    ASSERT_TRUE(UserOrder::write(place, all) && UserOrder::write(place, {"a"}));
    const std::vector<std::string> kept = UserOrder::read(place);
    // With d and a at the end, 9,999 of the 10,005 numbers are left. Although d comes after all of
    // them, it isn't dropped.
    ASSERT_EQ(kept.size(), 10'001u);
    EXPECT_THAT(std::vector(kept.end() - 2, kept.end()), ElementsAre("d", "a")) << "what exists stays";
}
} // namespace
