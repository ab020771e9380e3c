/*
 * Tests the functions that create folders, albums and links, and the search that fills an album,
 * against real files. The tests build their files below the fixture's directories and call the
 * exported functions, then compare the listing from names() or the files on disk. Contents and
 * notifications arrive only while events are pumped, so tests that depend on a later change wait
 * with toldUntil() or pumpUntil() before they look.
 */
#include <sys/resource.h>

#include <csignal>

#include "browser_core/folders/test_host.h"
#include "platform/base/file.h"
#include "platform/objects/shell_link.h"

namespace {
using testing::ElementsAre;
using testing::UnorderedElementsAre;

TEST_F(FolderHost, MakesFoldersWithFreeNames) {
    open();
    told.clear();
    std::string name;
    // The same name is requested three times. Each call finds the earlier folders, so it adds the
    // next free number and returns the resulting name, not the path.
    for (const char* expected : {"Photos", "Photos (1)", "Photos (2)"}) {
        ASSERT_TRUE(KpxUtilCreateNewFolder(context, place.c_str(), &name, "Photos", KpxPlainFolder));
        EXPECT_EQ(name, expected);
    }
    // Refused requests must leave nothing behind: the listing at the end contains neither "a" nor
    // a fourth "Photos".
    EXPECT_FALSE(KpxUtilCreateNewFolder(context, place.c_str(), &name, "a/b", KpxPlainFolder));
    EXPECT_FALSE(KpxUtilCreateNewFolder(context, place.c_str(), &name, "Photos", 3));
    EXPECT_TRUE(KpxUtilCreateDirectoryRecursive(context, (place + "/x/y/z").c_str()));
    // The root exists already, which counts as success.
    EXPECT_TRUE(KpxUtilCreateDirectoryRecursive(context, "/"));
    toldUntil("205");
    EXPECT_THAT(names(), ElementsAre("Photos", "Photos (1)", "Photos (2)", "x"));
}

TEST_F(FolderHost, AnAlbumIsMadeWholeOrNotAtAll) {
    // By default, this signal ends the process when a write exceeds the limit. If it is ignored,
    // the write fails with an error instead, which the function can handle.
    signal(SIGXFSZ, SIG_IGN);
    rlimit all;
    getrlimit(RLIMIT_FSIZE, &all);
    for (const rlim_t room : {10, 1000}) { // too little for any file, and too little for the icon only
        // Only the soft limit is lowered. Lowering the hard one, too, would keep an unprivileged
        // process from raising it again.
        const rlimit little{room, all.rlim_max};
        std::string album;
        setrlimit(RLIMIT_FSIZE, &little);
        EXPECT_FALSE(KpxUtilCreateNewFolder(context, place.c_str(), &album, "Album", KpxAlbum));
        setrlimit(RLIMIT_FSIZE, &all);
        EXPECT_FALSE(folderExists(place + "/Album"));
    }
}

TEST_F(FolderHost, LinksToPicturesAndLooksBehindThem) {
    savePicture(disk.path + "/holiday.jpg", RGB(9, 99, 199));
    std::string album;
    ASSERT_TRUE(KpxUtilCreateNewFolder(context, place.c_str(), &album, "Album", KpxAlbum));
    // The same target twice, so that the second link in the album needs another name: "holiday
    // (1).jpg".
    const std::vector<std::string> targets(2, disk.path + "/holiday.jpg");
    EXPECT_TRUE(KpxUtilCreateMultipleLinks(context, (place + "/Album").c_str(), &targets));
    EXPECT_TRUE(KpxUtilCreateSingleLink(context, place.c_str(), targets[0].c_str()));
    EXPECT_TRUE(KpxUtilCreateSingleLink(context, place.c_str(), targets[0].c_str()));
    EXPECT_TRUE(KpxUtilCreateSingleLink(context, place.c_str(), (place + "/Album").c_str()));
    ASSERT_TRUE(setFileAttributes(place + "/Album/desktop.ini", 0)); // as on disks that don't store attributes
    open();
    EXPECT_THAT(names(),
                ElementsAre("Album", "Shortcut to Album", "Shortcut (1) to holiday.jpg", "Shortcut to holiday.jpg"));
    EXPECT_TRUE(KpxFolderIsAlbum(folder, find("Album")));
    EXPECT_FALSE(KpxFolderIsAlbum(folder, nullptr));

    // The item belongs to the outer folder, which therefore stays open until the inner one has
    // been opened.
    const KpxFolder inside = KpxFolderOpenFromItem(folder, find("Album"), 1);
    KpxFolderClose(folder, 0);
    folder = inside;
    told.clear();
    toldUntil("205");
    EXPECT_TRUE(KpxFolderIsAlbum(folder, nullptr));
    EXPECT_THAT(names(), ElementsAre("holiday.jpg", "holiday (1).jpg")); // the album's own data files aren't listed
    KpxItemInfo info;
    KpxFolderGetItemInfo(folder, find("holiday.jpg"), &info, KpxSkipIcons);
    EXPECT_EQ(info.targetPath, targets[0]);
    EXPECT_TRUE(info.isShortcut);
    EXPECT_EQ(KpxFolderGetImageType(folder, find("holiday.jpg")), KpxBitmap);

    // Changes of the targets of links are reported, too.
    savePicture(targets[0], RGB(9, 99, 199), 500, 500);
    // Both links lead to the rewritten picture, so a single change on disk gives one 202 for each
    // of them.
    EXPECT_THAT(toldUntil("204"), UnorderedElementsAre("202 holiday (1).jpg", "202 holiday.jpg", "206", "204"));

    // A link to a link must lead to the target itself.
    EXPECT_TRUE(KpxUtilCreateSingleLink(context, disk.path.c_str(), (place + "/Album/holiday.jpg.lnk").c_str()));
    EXPECT_EQ(readShellLink(disk.path + "/Shortcut to holiday.jpg.lnk")->target, targets[0]);
}

TEST_F(FolderHost, SearchesFillAnAlbumThatIsShown) {
    std::filesystem::create_directories(place + "/a/b");
    // Leads back to the top. A search that followed it would meet the same pictures again.
    std::filesystem::create_directory_symlink(place, place + "/a/circle");
    for (const char* name : {"/1.jpg", "/a/2.jpg", "/a/b/1.jpg"})
        savePicture(place + name, RGB(0, 0, 0), 10, 10);
    write("a/text.txt");
    std::filesystem::create_directory(place + "/.hidden");
    // Hidden files and data files of the suite.
    for (const char* name : {"/.hidden/3.jpg", "/.4.jpg", "/a/_@KpxPicture.jpg"})
        savePicture(place + name, RGB(0, 0, 0), 10, 10);
    std::string album;
    ASSERT_TRUE(KpxUtilCreateNewFolder(context, place.c_str(), &album, "Search", KpxSearchAlbum));
    EXPECT_THAT(album, testing::MatchesRegex("Search [0-9]+-[0-9]+-[0-9]+ [0-9]+-[0-9]+"));
    const std::string target = place + "/" + album;
    folder = KpxFolderOpenFromPath(context, target.c_str());
    KpxFolderAdvise(folder, notify);
    KpxFolderSetChangeScanning(folder, KpxScanRescan);

    const auto start = KpxFolderGetPIDLFromPath(place.c_str(), nullptr);
    // The criteria only point to the list and the path. Both must outlive the later searches,
    // which reuse this object.
    KpxSearchCriteria criteria{.places = &*start, .count = 1, .targetFolder = target.c_str(), .subFolders = 1};
    criteria.filter.namePattern = "*.jpg";
    const KpxSearch search = KpxSearchStart(&criteria);
    ASSERT_TRUE(search);
    EXPECT_TRUE(pumpUntil([&] { return !KpxSearchStillRunning(search); }));
    // The end of the search isn't enough: the folder must still notice the new links.
    EXPECT_TRUE(pumpUntil([&] { return names().size() == 3; }));
    EXPECT_THAT(names(), UnorderedElementsAre("1.jpg", "1 (1).jpg", "2.jpg"));
    EXPECT_THAT(*readTextFile(target + "/_@KpxAlbumData.kpx"), testing::HasSubstr("SearchResultMode=1"));
    KpxSearchStop(search);
    EXPECT_THAT(*readTextFile(target + "/_@KpxAlbumData.kpx"), testing::HasSubstr("SearchResultMode=0"));

    const auto resultsFor = [&](const KpxAdvFilter& filter) {
        criteria.filter = filter;
        const KpxSearch next = KpxSearchStart(&criteria);
        EXPECT_TRUE(pumpUntil([&] { return !KpxSearchStillRunning(next); }));
        KpxSearchStop(next);
        // The three links of the first search stay in the album and are subtracted. With the
        // folder "b" there are four, which gives 1.
        return listFolder(target, "*.lnk")->size() - 3;
    };
    EXPECT_EQ(resultsFor({.namePattern = "b", .sizeCondition = 2, .sizeLimit = 1 << 20}), 0U) << "a folder";
    EXPECT_EQ(resultsFor({.namePattern = "b"}), 1U);
}
} // namespace
