// Links in albums while the program moves and renames their pictures, and searches that find such links.
#include "browser_core/folders/test_host.h"
#include "browser_core/folders/user_order.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/work_queue.h"
#include "platform/objects/shell_link.h"

namespace {
using testing::ElementsAre;

// Gives each test three pictures, the albums "shown" and "closed" with a link to each of them, and
// a search album below `finds`. Tests rename files through move() or renameLink() and then compare
// the links' targets, the stored orders or the items of the opened folder. `albums` and `finds`
// are declared last but are set before the constructor's body runs, since they only need `disk` of
// the base class.
struct AlbumEntries : FolderHost {
    AlbumEntries() {
        for (const char* name : {"a.jpg", "b.jpg", "c.jpg"})
            savePicture(at(name), RGB(9, 99, 199), 20, 10);
        std::filesystem::create_directory(albums);
        std::filesystem::create_directory(finds);
        const std::vector<std::string> pictures{at("a.jpg"), at("b.jpg"), at("c.jpg")};
        // `found` receives the name that the new folder really got, so later paths are built from
        // it and not from the name asked for.
        EXPECT_TRUE(KpxUtilCreateNewFolder(context, finds.c_str(), &found, "found", KpxSearchAlbum));
        EXPECT_TRUE(KpxUtilCreateMultipleLinks(context, (finds + "/" + found).c_str(), &pictures));
        for (const char* name : {"shown", "closed"}) {
            std::string album;
            EXPECT_TRUE(KpxUtilCreateNewFolder(context, albums.c_str(), &album, name, KpxAlbum));
            EXPECT_TRUE(KpxUtilCreateMultipleLinks(context, (albums + "/" + name).c_str(), &pictures));
            // Neither sorted by name nor in the order in which the links were made, so a lost
            // order shows up in the comparisons.
            UserOrder::write(albums + "/" + name, {"c.jpg.lnk", "a.jpg.lnk", "b.jpg.lnk"});
        }
    }
    // Runs before the destructor of the base class, so that links are no longer being updated when
    // the base class cleans up.
    ~AlbumEntries() override { WorkQueue::stopLasting(); }
    std::string at(const std::string& name) const { return place + "/" + name; }
    // The entry is given relative to `albums` and without ".lnk". The result is empty if the link
    // is missing or can't be resolved, which never equals an expected path.
    std::string targetIn(const std::string& entry) const {
        return resolveShellLink(albums + "/" + entry + ".lnk").value_or("");
    }
    // Returns before the links are updated, because that is done by a worker. The new paths must
    // exist on the disk first, as after a real move.
    void move(const std::string& from, const std::string& to) const {
        std::filesystem::rename(from, to);
        const std::vector<std::string> folders{albums, finds};
        const std::vector<MovedFile> moved{{from, to}};
        KpxUtilFollowInAlbums(&folders, &moved);
    }
    // The renaming is announced before it happens, so that the next scan can pair the old name
    // with the new one instead of seeing a removal and an unrelated addition.
    void renameLink(const std::string& from, const std::string& to) const { // in the album that is shown
        const std::string before = albums + "/shown/" + from + ".lnk", now = albums + "/shown/" + to + ".lnk";
        KpxUtilExpectRenaming(before.c_str(), now.c_str());
        ASSERT_TRUE(moveFile(before, now));
    }
    const std::string albums = disk.path + "/albums", finds = disk.path + "/finds";
    std::string found;
};

TEST_F(AlbumEntries, FollowTheirPicturesInTheirOldOrder) {
    folder = KpxFolderOpenFromPath(context, (albums + "/shown").c_str());
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortUser)}.data(), 1);
    KpxFolderSetChangeScanning(folder, KpxScanRescan);
    KpxCheckForEvents(0);
    ASSERT_THAT(names(), ElementsAre("c.jpg", "a.jpg", "b.jpg"));

    // Renamed without telling anybody, so the stored order still contains b.jpg.lnk, as expected
    // below.
    ASSERT_TRUE(moveFile(albums + "/closed/b.jpg.lnk", albums + "/closed/my best.lnk"));
    std::filesystem::create_directory_symlink(place, disk.path + "/link");
    move(disk.path + "/link/a.jpg", disk.path + "/link/z.jpg"); // another path than that in the albums
    move(at("z.jpg"), at("y.jpg"));                             // before the worker has updated the links
    move(place, disk.path + "/elsewhere");
    // c.jpg never changes its name, so its links can be polled at fixed paths. FollowJob takes the
    // folders in their given order: once the link below `finds` has changed, the last job is done
    // with all albums below `albums`, including their orders.
    const std::string result = "../finds/" + found + "/c.jpg";
    // Wait before pumping, so that the folder's next scan finds both renamings of the link.
    for (const std::string& entry : {std::string("closed/c.jpg"), std::string("shown/c.jpg"), result})
        while (targetIn(entry) != disk.path + "/elsewhere/c.jpg")
            Sleep(1);
    EXPECT_EQ(targetIn("closed/y.jpg"), disk.path + "/elsewhere/y.jpg");
    EXPECT_EQ(targetIn("closed/my best"), disk.path + "/elsewhere/b.jpg") << "the user's own name stays";
    EXPECT_THAT(UserOrder::read(albums + "/closed"), ElementsAre("c.jpg.lnk", "y.jpg.lnk", "b.jpg.lnk"));
    // The open folder sees a.jpg.lnk become z.jpg.lnk and then y.jpg.lnk in one go, and y.jpg must
    // still take the second place.
    EXPECT_TRUE(pumpUntil([&] { return names() == std::vector<std::string>{"c.jpg", "y.jpg", "b.jpg"}; }));
}

// The moved albums aren't below the user's own folders, but lie in one called "albums" or "albums
// (1)" like the user's. They are found from the old place of the pictures in the first case, where
// the albums move later, and from the new place in the others.
TEST_F(AlbumEntries, FollowInOtherCollectionsToo) {
    const std::string old = disk.path + "/old disk", now = disk.path + "/new";
    const struct {
        const char* album;
        std::vector<std::vector<MovedFile>> steps; // each moves its folders together
    } cases[] = {{"/albums (1)/best", {{{"/2001", "/2001"}}, {{"/albums", "/albums (1)"}}}},
                 {"/albums (1)/best", {{{"/albums", "/albums (1)"}}, {{"/2001", "/2001"}}}},
                 {"/albums (1)/best", {{{"/2001", "/2001"}, {"/albums", "/albums (1)"}}}},
                 {"/albums/best", {{{"", ""}}}}};
    for (const auto& [album, steps] : cases) {
        std::filesystem::remove_all(now);
        std::filesystem::create_directory(now);
        std::filesystem::create_directories(old + "/2001");
        savePicture(old + "/2001/a.jpg", RGB(9, 99, 199), 20, 10);
        std::string name;
        ASSERT_TRUE(KpxUtilCreateNewFolder(context, (old + "/albums").c_str(), &name, "best", KpxAlbum));
        ASSERT_TRUE(KpxUtilCreateSingleLink(context, (old + "/albums/best").c_str(), (old + "/2001/a.jpg").c_str()));
        // A copy, because the loop below replaces the short paths by whole ones, which are then
        // passed on as the moved files.
        for (std::vector<MovedFile> step : steps) {
            for (auto& [from, to] : step)
                std::filesystem::rename(from = old + from, to = now + to);
            const std::vector<std::string> own{albums, finds};
            KpxUtilFollowInAlbums(&own, &step);
            // Serves as a wait: a job that hasn't started is dropped, and FollowJob::drop() does
            // the work as well. Without it, the next step could move the albums while their links
            // are being written.
            WorkQueue::stopLasting();
        }
        EXPECT_EQ(resolveShellLink(now + album + "/a.jpg.lnk"), now + "/2001/a.jpg") << steps.size();
    }
}

// The moves are reported through a link to the whole disk folder. Looking above them,
// otherCollections() therefore finds same/albums, which isn't equal to the user's own path and is
// only recognized by its real path.
TEST_F(AlbumEntries, AreChangedOnceIfTwoPathsLeadToTheirAlbum) {
    const std::string same = disk.path + "/same";
    std::filesystem::create_directory_symlink(disk.path, same);
    std::vector<MovedFile> moved;
    // The last name goes first, so that each new name is free: c becomes d, then b becomes c, then
    // a becomes b.
    for (const auto& [from, to] : {std::pair{"c", "d"}, {"b", "c"}, {"a", "b"}}) {
        moved.push_back({at(from) + ".jpg", at(to) + ".jpg"});
        moved.back().from.replace(0, disk.path.size(), same);
        moved.back().to.replace(0, disk.path.size(), same);
        ASSERT_TRUE(moveFile(moved.back().from, moved.back().to));
    }
    const std::vector<std::string> own{albums, finds};
    KpxUtilFollowInAlbums(&own, &moved);
    WorkQueue::stopLasting();
    // Targets are compared instead of entry names, since these depend on the order in which the
    // links are read: if b.jpg.lnk still exists when a.jpg.lnk is to get that name, it becomes "b
    // (1).jpg.lnk". The old order c, a, b must now lead to d, b, c.
    std::vector<std::string> targets;
    for (const std::string& entry : UserOrder::read(albums + "/closed"))
        targets.push_back(path::fileName(readShellLink(albums + "/closed/" + entry)->target));
    EXPECT_THAT(targets, ElementsAre("d.jpg", "b.jpg", "c.jpg"));
}

TEST_F(AlbumEntries, GoAlsoIfAnotherPictureHadTheSameName) {
    const std::string album = albums + "/shown";
    folder = KpxFolderOpenFromPath(context, album.c_str());
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortName)}.data(), 1);
    // Leaves a remembered renaming from a.jpg to z.jpg, and the worker adds one for the link.
    // Neither may keep the later a.jpg in the list once it is gone, although z.jpg exists.
    KpxUtilExpectRenaming(at("a.jpg").c_str(), at("z.jpg").c_str());
    move(at("a.jpg"), at("z.jpg"));
    WorkQueue::stopLasting();
    savePicture(at("a.jpg"), RGB(199, 99, 9), 300, 200);
    const auto add = [&] { return KpxUtilCreateSingleLink(context, album.c_str(), at("a.jpg").c_str()); };
    ASSERT_TRUE(add());
    KpxFolderRescan(folder);
    ASSERT_THAT(names(), ElementsAre("a.jpg", "b.jpg", "c.jpg", "z.jpg"));

    std::filesystem::remove(album + "/a.jpg.lnk");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("b.jpg", "c.jpg", "z.jpg"));

    ASSERT_TRUE(add());
    KpxFolderSetFilter(folder, KpxBitmapFiles);
    KpxFolderRescan(folder);
    ASSERT_THAT(names(), ElementsAre("a.jpg", "b.jpg", "c.jpg", "z.jpg"));
    // This time the link stays on the disk and only its picture goes, while the filter asks for
    // bitmaps.
    std::filesystem::remove(at("a.jpg"));
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("b.jpg", "c.jpg", "z.jpg"));
}

TEST_F(AlbumEntries, AreSortedIfSomeArriveWhileOthersAreRenamed) {
    const std::string album = albums + "/shown/", late = disk.path + "/late";
    ASSERT_TRUE(moveFile(album + "a.jpg.lnk", late));
    folder = KpxFolderOpenFromPath(context, album.c_str());
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortName)}.data(), 1);
    KpxFolderRescan(folder);
    ASSERT_THAT(names(), ElementsAre("b.jpg", "c.jpg"));
    const KpxItem old = find("b.jpg");
    std::string behind;
    // The removed item is still valid here, so its neighbour can be asked for. By name alone,
    // c.jpg would follow b.jpg; d.jpg does so only if it was put in the old one's place before the
    // folder is sorted.
    onNotice = [&](int32_t code) {
        if (code == KpxItemRemoved) behind = nameOf(KpxFolderGetNextItem(folder, old));
    };
    KpxFolderAdvise(folder, notify);
    renameLink("b.jpg", "d.jpg");
    ASSERT_TRUE(moveFile(late, album + "a.jpg.lnk"));
    KpxFolderRescan(folder);
    EXPECT_EQ(behind, "d.jpg") << "the browser selects this one in place of the old one";
    EXPECT_THAT(names(), ElementsAre("a.jpg", "c.jpg", "d.jpg"));
}

TEST_F(AlbumEntries, StayForOneScanThatFindsNeitherName) {
    folder = KpxFolderOpenFromPath(context, (albums + "/shown").c_str());
    KpxFolderSetSortOrder(folder, std::array{int(KpxSortName)}.data(), 1);
    KpxFolderRescan(folder);
    KpxFolderAdvise(folder, notify);
    renameLink("b.jpg", "d.jpg");
    // Matches a.jpg and c.jpg but not d.jpg, so the scan finds neither the old name nor the new
    // one.
    const KpxAdvFilter withoutNewName{.namePattern = "[abc].jpg*"};
    KpxFolderSetAdvFilter(folder, &withoutNewName);
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("a.jpg", "b.jpg", "c.jpg"));
    KpxFolderSetAdvFilter(folder, nullptr);
    KpxFolderRescan(folder);
    // d.jpg has taken the position of b.jpg and isn't sorted behind c.jpg, as no other item
    // arrived. In the test above, a new item causes the sorting.
    EXPECT_THAT(names(), ElementsAre("a.jpg", "d.jpg", "c.jpg"));
    EXPECT_THAT(told, testing::Contains(std::to_string(KpxItemRemoved) + " b.jpg renamed"));

    // Names with a dot in front are never shown, so the new name doesn't turn up in later scans
    // either. The item outlasts the first scan and goes with the second.
    renameLink("c.jpg", ".c.jpg");
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("a.jpg", "d.jpg", "c.jpg"));
    KpxFolderRescan(folder);
    EXPECT_THAT(names(), ElementsAre("a.jpg", "d.jpg"));
}

TEST_F(AlbumEntries, AreNoFindsBesideTheirPictures) {
    std::string results;
    ASSERT_TRUE(KpxUtilCreateNewFolder(context, disk.path.c_str(), &results, "results", KpxPlainFolder));
    const auto start = KpxFolderGetPIDLFromPath(disk.path.c_str(), nullptr);
    for (const char* name : {"first", "second"}) { // the second search must not find the results of the first one
        std::string album;
        const std::string parent = disk.path + "/results";
        ASSERT_TRUE(KpxUtilCreateNewFolder(context, parent.c_str(), &album, name, KpxSearchAlbum));
        const std::string target = parent + "/" + album;
        // `places` points to `start`, which therefore lives outside the loop. The search covers
        // the whole disk folder, including the albums and the results of the first search.
        KpxSearchCriteria criteria{.places = &*start, .count = 1, .targetFolder = target.c_str(), .subFolders = 1};
        // Also matches links such as a.jpg.lnk, so the name alone doesn't keep them out of the
        // results.
        criteria.filter.namePattern = "*.jpg*";
        const KpxSearch search = KpxSearchStart(&criteria);
        EXPECT_TRUE(pumpUntil([&] { return !KpxSearchStillRunning(search); }));
        KpxSearchStop(search);
        std::vector<std::string> found;
        for (const FileInfo& file : listFolder(target, "*.lnk").valueOr({}))
            found.push_back(readShellLink(target + "/" + file.name)->target);
        // Fails on duplicates, too: a link that was found in an album would add a fourth entry.
        EXPECT_THAT(found, testing::UnorderedElementsAre(at("a.jpg"), at("b.jpg"), at("c.jpg"))) << name;
    }
}
} // namespace
