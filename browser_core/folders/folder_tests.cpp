/*
 * Checks folders through the public Kpx calls while real files are written, renamed and deleted
 * below them. `told` gathers the notices as a code and, for items, a name: 200 is added, 201
 * removed, 202 changed, 203 preview, 204 folder changed, 205 forced scan finished, 206 reordered.
 * Since scans run on workers, toldUntil() and pumpUntil() wait for a notice or a state instead of
 * expecting it at once. Pausing scanner() holds scans back, so that a test can look at the folder
 * or change it in between.
 */
#include <sched.h>
#include <sys/mount.h>

#include "browser_core/folders/folder.h"
#include "browser_core/folders/test_host.h"

#include "platform/base/file.h"
#include "platform/base/message_queue.h"
#include "platform/base/random.h"
#include "platform/base/test_silent_disk.h"

namespace {
using testing::ElementsAre;

TEST_F(FolderHost, TellsEachDifferenceInOrder) {
    write("b.txt");
    write("c.txt");
    open();
    // The first scan is a forced one, so it ends with 205 and not with 204.
    EXPECT_THAT(toldUntil("205"), ElementsAre("200 b.txt", "200 c.txt", "206", "205"));
    write("a.txt");
    EXPECT_THAT(toldUntil("204"), ElementsAre("200 a.txt", "206", "204"));
    // The longer text changes the size, so the difference shows even if the file's time stays the
    // same.
    write("b.txt", "a longer text");
    EXPECT_THAT(toldUntil("204"), ElementsAre("202 b.txt", "206", "204"));
    std::filesystem::remove(place + "/c.txt");
    // The remaining items keep their order, so no 206 comes.
    EXPECT_THAT(toldUntil("204"), ElementsAre("201 c.txt", "204"));
    // Only the lowest three bits are compared; others may be set.
    EXPECT_EQ(KpxFolderGetChangeMask(folder) & 7u, uint32_t(KpxItemsRemoved));

    KpxContextFolderRescan(context, 0); // suspends scans, for example while files are being moved
    write("d.txt");
    // Gives the change time to be noticed, so that the silence below comes from the suspension and
    // not from a slow watch.
    Sleep(50);
    KpxCheckForEvents(0);
    EXPECT_TRUE(told.empty());
    KpxContextFolderRescan(context, 1);
    // The change that was held back is made up for as an ordinary one: 204, not 205.
    EXPECT_THAT(toldUntil("204"), ElementsAre("200 d.txt", "206", "204"));

    // A deleted folder counts as empty, not as out of reach, and its handle can still be used.
    std::filesystem::remove_all(place);
    pumpUntil([&] { return KpxFolderGetItemCount(folder) == 0; });
    EXPECT_EQ(KpxFolderGetNextItem(folder, nullptr), nullptr);
}

// A sound file beside a picture changes neither the size nor the time of the picture, yet its
// indicator must follow. The album holds only a link, so there the change happens in a folder
// other than the one that is open.
TEST_F(FolderHost, SignsOfAudioNotesFollowTheirFiles) {
    const std::string album = disk.path + "/album", picture = place + "/a.jpg";
    std::filesystem::create_directory(album);
    savePicture(picture, RGB(9, 99, 199), 20, 10);
    ASSERT_TRUE(KpxUtilCreateSingleLink(context, album.c_str(), picture.c_str()));
    for (const std::string& shown : {place, album}) {
        folder = KpxFolderOpenFromPath(context, shown.c_str());
        KpxFolderSetChangeScanning(folder, KpxScanRescan);
        KpxCheckForEvents(0);
        // Asking with KpxReadIndicators also starts the reading. Until it is done, the answer is
        // the previous one.
        const auto hasNote = [&] {
            KpxItemInfo info;
            KpxFolderGetItemInfo(folder, KpxFolderGetNextItem(folder, nullptr), &info, KpxReadIndicators);
            return info.hasAudio != 0;
        };
        EXPECT_FALSE(hasNote());
        for (const bool isThere : {true, false}) {
            // Without this wait, a reading that is still under way could see the new state by
            // itself, and the test would pass although no change was followed.
            for (int i = 0; i < 10; ++i, Sleep(5)) // until the indicators were read
                KpxCheckForEvents(0);
            isThere ? write("a.wav") : (void)std::filesystem::remove(place + "/a.wav");
            EXPECT_TRUE(pumpUntil([&] { return hasNote() == isThere; })) << shown << isThere;
        }
        KpxFolderClose(std::exchange(folder, nullptr), 0);
    }
}

TEST_F(FolderHost, FirstLookIntoAFarFolderHoldsUpNobody) {
    constexpr const char* table = "/proc/self/mountinfo";
    const std::string fake = disk.path + "/mounts"; // a fake mount table that lists the folder as a network disk
    std::ofstream(fake) << "36 35 0:50 / " << place << " rw - nfs server:/photos rw\n";
    // The own mount namespace and MS_PRIVATE keep the fake table from spreading to the rest of the
    // system.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount(fake.c_str(), table, nullptr, MS_BIND, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    write("a.txt");
    scanner().pause(true); // simulates a slow network disk
    open();
    // Opening returned without waiting for the paused scanner, so nothing can have been told yet.
    EXPECT_TRUE(told.empty());
    scanner().pause(false);
    EXPECT_THAT(toldUntil("205"), ElementsAre("200 a.txt", "206", "205"));

    // Commands see new pictures at once, by their names. Workers open them afterwards.
    for (const char* name : {"funny.jpg", "funny.gif"})
        ASSERT_TRUE(copyFile("photo_browser/viewer/fixtures/cells.gif", place + "/" + name));
    write("text.jpg");
    scanner().pause(true);
    // With the scanner paused, this can only succeed by reading in the calling thread. It doesn't
    // open the new pictures but goes by their names: text.jpg, which holds text, and funny.jpg,
    // which holds a GIF, both pass as bitmaps.
    EXPECT_TRUE(KpxFolderRescan(folder));
    const auto typeOf = [&](const char* name) { return KpxFolderGetImageType(folder, find(name)); };
    EXPECT_EQ(typeOf("text.jpg"), KpxBitmap);
    EXPECT_EQ(typeOf("funny.jpg"), KpxBitmap);
    EXPECT_EQ(typeOf("funny.gif"), KpxAnimatedGif);
    scanner().pause(false);
    // No file changes here. merge() itself asks for another scan as long as types are known by
    // name only.
    EXPECT_TRUE(pumpUntil([&] { return typeOf("text.jpg") == KpxNoImage; }));
    // Needs no wait of its own: a scan may open 20 such pictures, so both were opened in the same
    // one.
    EXPECT_EQ(typeOf("funny.jpg"), KpxAnimatedGif);
    KpxFolderSetFilter(folder, KpxBitmapFiles);
    EXPECT_TRUE(pumpUntil([&] { return names().size() == 2; }));
    // Goes by names again, so text.jpg would pass as a bitmap if the folder hadn't remembered
    // which files its filter hides.
    EXPECT_TRUE(KpxFolderRescan(folder));
    EXPECT_EQ(names().size(), 2u) << "text.jpg stays hidden";
    const KpxFolder copy = KpxFolderDuplicate(folder, true);
    // The copy must have taken over the hidden files along with the items, or its own reading by
    // names would show text.jpg.
    EXPECT_TRUE(KpxFolderRescan(copy));
    EXPECT_EQ(KpxFolderGetItemCount(copy), 2) << "also in copies, for example of slide shows";
    KpxFolderClose(copy, 0);
    KpxFolderSetFilter(folder, KpxAllClasses);
    for (const char* name : {"funny.jpg", "funny.gif", "text.jpg"})
        std::filesystem::remove(place + "/" + name);
    EXPECT_TRUE(pumpUntil([&] { return names() == std::vector<std::string>{"a.txt"}; }));

    // Albums on the own disk wait only for pictures that lie there, too, and not for those on local disks with NTFS.
    std::filesystem::create_directory_symlink(place, disk.path + "/way");
    std::filesystem::create_directory(disk.path + "/ntfs");
    // A fuseblk disk isn't in the kernel's own list of local formats, but its source is a local
    // device, so it mustn't count as far.
    std::ofstream(fake, std::ios::app) << "37 35 0:51 / " << disk.path << "/ntfs rw - fuseblk /dev/sdb1 rw\n";
    // The pictures lie directly on the network disk, on it by way of a symbolic link, on the NTFS
    // disk and on the own disk.
    for (const auto& [at, isAwaited] : {std::pair("/photos/a.jpg", true), std::pair("/way/a.jpg", true),
                                        std::pair("/ntfs/a.jpg", false), std::pair("/a.jpg", false)}) {
        const std::string picture = disk.path + at;
        savePicture(picture, RGB(9, 99, 199), 20, 10);
        std::string name;
        // The folder may get another name than the wanted one, as earlier rounds have already
        // created an album here; `name` receives the real one.
        ASSERT_TRUE(KpxUtilCreateNewFolder(context, disk.path.c_str(), &name, "album", KpxAlbum));
        const std::string album = disk.path + "/" + name;
        ASSERT_TRUE(KpxUtilCreateSingleLink(context, album.c_str(), picture.c_str()));
        scanner().pause(true);
        KpxFolderClose(std::exchange(folder, KpxFolderOpenFromPath(context, album.c_str())), 0);
        KpxFolderSetChangeScanning(folder, KpxScanRescan);
        KpxCheckForEvents(0);
        // The scanner is paused, so an album shows its picture now only if poll() has scanned it
        // in this thread.
        EXPECT_EQ(names().empty(), isAwaited) << picture;
        scanner().pause(false);
        EXPECT_TRUE(pumpUntil([&] { return names() == std::vector<std::string>{"a.jpg"}; })) << picture;
    }
    // The process stays in its mount namespace, so later tests would still read the fake table
    // without this.
    umount2(table, MNT_DETACH);
}

TEST_F(FolderHost, ASilentDiskHasLostNothing) {
    write("a.txt");
    open();
    const SilentDisk network(place);
    if (!network) GTEST_SKIP() << "only the administrator may mount";
    told.clear();
    KpxFolderForceRescan(folder);
    // The scan finds nothing, but merge() keeps the items of a disk that doesn't respond. So there
    // is no 201 for a.txt, while the forced scan still gets its 205.
    EXPECT_THAT(toldUntil("205"), ElementsAre("205"));
}

TEST_F(FolderHost, ADroppedReadingIsRepeatedThoughTheUserDoesNothing) {
    open();
    toldUntil("205");
    scanner().pause(true);
    KpxFolderForceRescan(folder);
    // Starts the scan, which then waits in the paused scanner.
    KpxCheckForEvents(0);
    // Even the same filter counts as changed, so finishScan() discards the running scan's result
    // and keeps its reasons. A second scan must follow to send the 205.
    KpxFolderSetFilter(folder, KpxFolderGetFilter(folder)); // as at the end of a search
    scanner().pause(false);
    // A program's message loop sleeps until a result wakes it.
    constexpr int longestWait = 5000;
    const auto isRead = [&] { return std::ranges::find(told, "205") != told.end(); };
    // Events are checked only after a call has arrived. A loop that polls by itself would hide a
    // missing wake-up. Five seconds without any call end the loop, and the test fails.
    while (!isRead() && MessageQueue::current().waitForCalls(longestWait)) {
        MessageQueue::current().serveCalls();
        KpxCheckForEvents(0);
    }
    EXPECT_TRUE(isRead());
}

TEST_F(FolderHost, AFilterHoldsThoughItsFirstReadingWasDropped) {
    savePicture(disk.path + "/linked.png", RGB(9, 99, 199), 20, 10);
    savePicture(place + "/own.png", RGB(9, 99, 199), 20, 10);
    write("a.txt");
    ASSERT_TRUE(KpxUtilCreateSingleLink(context, place.c_str(), (disk.path + "/linked.png").c_str()));
    open();
    toldUntil("205");
    EXPECT_EQ(names().size(), 3u);
    scanner().pause(true);
    KpxFolderSetFilter(folder, KpxOtherFiles);
    KpxCheckForEvents(0);
    // Drops the scan that was to apply the filter. startScan() has already cleared filterChanged,
    // so only the reasons that dropScan() puts into `waiting` tell the next scan that known files
    // must pass the filter anew.
    KpxFolderRescan(folder); // as after a command
    scanner().pause(false);
    EXPECT_TRUE(pumpUntil([&] { return names() == std::vector<std::string>{"a.txt"}; }));
}

TEST_F(FolderHost, OnlyReportsWhenAskedTo) {
    open(KpxScanReport);
    write("a.txt");
    EXPECT_THAT(toldUntil("204"), ElementsAre("204"));
    // In this mode a change is only reported; the items stay as they are until the host rescans.
    EXPECT_TRUE(names().empty());
    EXPECT_TRUE(KpxFolderRescan(folder));
    EXPECT_THAT(names(), ElementsAre("a.txt"));
}

// Compares the items with the output of find after random changes. The notifications must have reported the same
// changes.
TEST_F(FolderHost, FollowsWhateverHappens) {
    open();
    // A fixed seed, so that each run makes the same choices, though not with the same timing.
    Random random(7);
    std::map<std::string, int> versions;
    std::vector<std::string> mirror;
    // Only 30 names, so that files are often overwritten, replaced by renaming or followed by a
    // directory of the same name.
    const auto file = [&] { return place + "/" + std::to_string(random.next() % 30) + ".dat"; };
    for (int round = 0; round < 25; ++round) {
        // Makes 1 to 20 changes. Those that can't be done, such as renaming a missing file, simply
        // have no effect.
        for (int step = random.next() % 20; step >= 0; --step) {
            std::error_code ignored;
            switch (random.next() % 5) {
            case 0:
            case 1: std::ofstream(file()) << std::string(size_t(random.next() % 5000), 'x'); break;
            case 2: std::filesystem::remove_all(file(), ignored); break;
            case 3: std::filesystem::rename(file(), file(), ignored); break;
            case 4: std::filesystem::create_directory(file(), ignored); break;
            }
            // Checks after about a third of the changes, so that some scans meet a half-finished
            // round and others find several changes at once.
            if (random.next() % 3 == 0) KpxCheckForEvents(1);
        }
        // Directories get the size 0, as in KpxItemInfo, and times are whole seconds. LC_ALL=C
        // sorts by bytes, like the sorting of the strings below.
        const std::string expected = readByOthers("cd " + place +
                                                  " && find . -mindepth 1 -type d -printf '%f d 0 %Ts\n' -o -type f "
                                                  "-printf '%f f %s %Ts\n' | LC_ALL=C sort");
        std::string found;
        const bool agrees = pumpUntil([&] {
            std::vector<std::string> lines;
            KpxItemInfo info;
            for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
                KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons);
                const char kind = info.kind == KpxItemInfo::folder ? 'd' : 'f';
                lines.push_back(std::string(info.displayName) + " " + kind + " " + std::to_string(info.size) + " " +
                                std::to_string(toUnixTime(info.written)) + "\n");
            }
            std::ranges::sort(lines);
            found = std::accumulate(lines.begin(), lines.end(), std::string());
            return found == expected;
        });
        ASSERT_TRUE(agrees) << expected << "\nbut\n" << found;
        // Replays the notices on a list of names; substr(4) skips the code and the space. A lost
        // or doubled notice makes the list differ from the items for good, so later rounds would
        // show it, too.
        for (const std::string& event : std::exchange(told, {})) {
            if (event.starts_with("200")) mirror.push_back(event.substr(4));
            if (event.starts_with("201")) mirror.erase(std::ranges::find(mirror, event.substr(4)));
        }
        EXPECT_THAT(mirror, testing::UnorderedElementsAreArray(names()));
    }
}

TEST_F(FolderHost, MayBeClosedOrChangedInsideItsNotices) {
    for (const int code : {200, 201, 202, 204, 205, 206}) {
        write("stays.txt");
        write("changes.txt");
        write("goes.txt");
        open();
        toldUntil("205");
        write("comes.txt");
        write("changes.txt", std::string(size_t(code), 'x'));
        std::filesystem::remove(place + "/goes.txt");
        onNotice = [&](int32_t now) {
            // Notices about items and their order are sent while the merge is running, when
            // rescan() refuses. 204 and 205 follow after it, when a rescan is possible again.
            EXPECT_EQ(KpxFolderRescan(folder), now == 204 || now == 205);
            const int keys[] = {-KpxSortSize};
            if (std::exchange(onNotice, nullptr); now != code) return;
            KpxFolderSetSortOrder(folder, keys, 1);
            KpxFolderClose(folder, 1);
        };
        KpxFolderForceRescan(folder);
        // A closed folder reports a negative count.
        pumpUntil([&] { return KpxFolderGetItemCount(folder) < 0 || !onNotice; });
        onNotice = nullptr;
        KpxFolderClose(folder, 0);
        told.clear();
        // Lets the file be new again in the next round.
        std::filesystem::remove(place + "/comes.txt");
    }
}

TEST_F(FolderHost, VisibleItemsHavePreviews) {
    savePicture(place + "/a.jpg", RGB(200, 0, 0));
    savePicture(place + "/b.jpg", RGB(0, 200, 0));
    write("c.mp3");
    // A format that can't be opened, but whose file contains a preview.
    std::filesystem::copy("imaging/drawings/fixtures/embedded_previews_fuzz/display.cdr", place + "/d.cdr");
    open();
    toldUntil("205");
    const auto previewOf = [&](const char* name) {
        KpxItemInfo info;
        KpxFolderGetItemInfo(folder, find(name), &info, KpxSkipIcons);
        return info.preview;
    };
    // cacheOnly and nothing stored: the item stays hidden, without a notification.
    KpxFolderSetItemVisible2(folder, find("b.jpg"), 1, 1);
    KpxFolderSetItemVisible(folder, find("a.jpg"), 1);
    KpxFolderSetItemVisible(folder, find("c.mp3"), 1);
    EXPECT_TRUE(pumpUntil([&] { return told.size() == 2; }));
    // c.mp3 can have no preview but gets its notice, since a request is made for it, too. The vain
    // search for b.jpg is silent.
    EXPECT_THAT(told, testing::UnorderedElementsAre("203 a.jpg", "203 c.mp3"));
    EXPECT_TRUE(isNear(colorOf(previewOf("a.jpg")), RGB(200, 0, 0)));
    EXPECT_EQ(previewOf("b.jpg"), 0);
    EXPECT_EQ(previewOf("c.mp3"), 0);

    // A second request without cacheOnly, while the first one is searching the cache file.
    told.clear();
    KpxFolderSetItemVisible2(folder, find("b.jpg"), 1, 1);
    // The item already counts as visible, so this call only clears isCacheOnly. takePreview() then
    // requests a full preview when the search has found nothing.
    KpxFolderSetItemVisible(folder, find("b.jpg"), 1);
    toldUntil("203 b.jpg");
    EXPECT_TRUE(isNear(colorOf(previewOf("b.jpg")), RGB(0, 200, 0)));

    // Nobody asks for a.jpg again: a visible item gets a new preview by itself when its file
    // changes.
    savePicture(place + "/a.jpg", RGB(0, 0, 200), 640, 480);
    EXPECT_TRUE(pumpUntil([&] { return isNear(colorOf(previewOf("a.jpg")), RGB(0, 0, 200)); }));
    KpxFolderSetItemVisible(folder, find("a.jpg"), 0);
    EXPECT_EQ(previewOf("a.jpg"), 0);
    KpxFolderSetItemVisible(folder, find("d.cdr"), 1);
    toldUntil("203 d.cdr");
    EXPECT_NE(previewOf("d.cdr"), 0);
}

// As after its permissions were changed, which changes neither size nor time.
TEST_F(FolderHost, WhatCouldNotBeReadIsAPictureAfterARefresh) {
    const std::string path = place + "/a.jpg";
    savePicture(path, RGB(200, 0, 0));
    const std::string picture = readTextFile(path).valueOr({});
    // Equal length and a fixed time give both contents the same stamp, so an ordinary scan would
    // keep the known type.
    const auto writeAtSameTime = [&](const std::string& contents) {
        write("a.jpg", contents);
        ASSERT_TRUE(setFileTimes(path, fromUnixTime(1000)));
    };
    writeAtSameTime(std::string(picture.size(), 'x'));
    open();
    toldUntil("205");
    EXPECT_EQ(KpxFolderGetImageType(folder, find("a.jpg")), KpxNoImage);
    writeAtSameTime(picture);
    // A forced scan leaves files of unknown type out of the known ones and thus opens them again.
    KpxFolderRefreshAll(context);
    EXPECT_TRUE(pumpUntil([&] { return KpxFolderGetImageType(folder, find("a.jpg")) == KpxBitmap; }));
}

TEST_F(FolderHost, StaleHandlesFindNothing) {
    write("a.txt");
    open();
    // Kept beyond the end of its item, after which lookups with it must fail.
    const KpxItem item = find("a.txt");
    const KpxFolder other = KpxFolderDuplicate(folder, 1);
    EXPECT_EQ(KpxFolderGetItemUserData(other, item), nullptr);
    KpxFolderSetItemUserData(folder, item, this);
    EXPECT_EQ(KpxFolderGetItemUserData(folder, item), this);
    std::filesystem::remove(place + "/a.txt");
    KpxFolderRescan(folder);
    KpxItemInfo info;
    EXPECT_FALSE(KpxFolderGetItemInfo(folder, item, &info, 0));
    EXPECT_EQ(KpxFolderGetNextItem(folder, item), nullptr); // must not start again at the first item
    KpxFolderClose(other, 0);
    // A closed folder answers with -1, which differs from the 0 of an empty one.
    EXPECT_EQ(KpxFolderGetItemCount(other), -1);
    EXPECT_EQ(KpxFolderOpenFromPath(context, (place + "/missing").c_str()), nullptr);
}

TEST_F(FolderHost, KnowsWhereItsItemsAre) {
    std::filesystem::create_directory(place + "/inside");
    write("inside/deep.txt");
    open();
    const KpxItem inside = find("inside");
    const auto list = KpxFolderGetITEMIDLIST(folder, inside);
    const auto parsed = KpxFolderGetPIDLFromPath((place + "/inside").c_str(), nullptr);
    ASSERT_TRUE(list && parsed);
    // The list made from the item and the one parsed from its path must name the same place.
    EXPECT_TRUE(KpxFolderComparePIDL(&*list, &*parsed));
    // The part of the list below the folder is enough to find the item again.
    const auto child = KpxFolderOffsetPILDAsFolderChild(folder, &*list);
    ASSERT_TRUE(child);
    EXPECT_EQ(KpxFolderFindItem(folder, &*child), inside);
    const auto own = KpxFolderGetITEMIDLIST(folder, nullptr);
    // Relative to itself, the folder leaves an empty list, which is that of the desktop.
    EXPECT_TRUE(KpxFolderOffsetPILDAsFolderChild(folder, &*own)->isDesktop());
    const KpxFolder below = KpxFolderOpenFromItem(folder, inside, 0);
    EXPECT_TRUE(KpxFolderRescan(below));
    EXPECT_EQ(KpxFolderGetItemCount(below), 1);
    // A parent doesn't lie below its own subfolder, so there is no relative list.
    EXPECT_FALSE(KpxFolderOffsetPILDAsFolderChild(below, &*own));
    KpxFolderClose(below, 0);
    KpxItemInfo info;
    // Without an item, the call describes the folder itself.
    EXPECT_TRUE(KpxFolderGetItemInfo(folder, nullptr, &info, 0));
    EXPECT_EQ(info.path, place);
}
} // namespace
