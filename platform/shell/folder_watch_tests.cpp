/*
 * Tests folder watches against real changes on disk: which kinds of change signal which watch,
 * what happens when the folder itself goes away and returns, and whether watches can come and go
 * while sub-folders do. Reports arrive from a background thread, so an expected one is awaited
 * with a generous limit. The first test checks for silence by making one more change elsewhere;
 * once that is reported, the earlier changes have been dealt with.
 */
#include "platform/shell/folder_watch.h"

#include <filesystem>
#include <functional>
#include <gtest/gtest.h>
#include <thread>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"

namespace {
constexpr int soon = 30'000;
constexpr UINT names = FILE_NOTIFY_CHANGE_FILE_NAME, folders = FILE_NOTIFY_CHANGE_DIR_NAME,
               writes = FILE_NOTIFY_CHANGE_LAST_WRITE;

void write(const std::string& file, const char* mode) {
    FILE* stream = fopen(file.c_str(), mode);
    ASSERT_TRUE(stream);
    fputs("text", stream);
    fclose(stream);
}

// Changes are reported in their order. When the watch has reported this one, it has reported all earlier ones.
class Mark {
public:
    // Works across watches because they share one inotify queue, which a single thread reads in
    // order. The event is rearmed first, since a reset after the write could erase the very report
    // awaited.
    void wait() {
        watch.rearm();
        // Each mark needs a new name: this watch hears of created files, so writing to an existing
        // one would go unnoticed.
        write(folder.path + "/" + std::to_string(++number), "w");
        EXPECT_TRUE(watch.changed().wait(soon));
    }

private:
    const TestFolder folder;
    FolderWatch watch = *FolderWatch::open(folder.path, names);
    int number = 0;
};
} // namespace

TEST(FolderWatch, HearsWhatItIsFor) {
    TestFolder folder;
    const std::string top = folder.path, inside = top + "/inside";
    ASSERT_TRUE(createFolder(inside));
    write(top + "/old.jpg", "w");
    write(inside + "/old.jpg", "w");
    // The cases run in this order on the same files: deleting new.jpg needs the renaming before
    // it, and creating third/fourth needs third.
    struct {
        const char* what;
        UINT heardBy;
        std::function<void()> change;
    } cases[] = {
        {"writing", writes, [&] { write(top + "/old.jpg", "a"); }},
        {"times", writes, [&] { ASSERT_TRUE(setFileTimes(top + "/old.jpg", FILETIME{130'000'000'000'000'000})); }},
        {"a new name", names, [&] { ASSERT_TRUE(moveFile(top + "/old.jpg", top + "/new.jpg")); }},
        {"deleting", names, [&] { ASSERT_TRUE(deleteFile(top + "/new.jpg")); }},
        {"a new folder", folders, [&] { ASSERT_TRUE(createFolder(top + "/second")); }},
        {"a folder in a folder", folders, [&] { ASSERT_TRUE(createFolder(inside + "/third")); }},
        {"a folder in a new folder", folders, [&] { ASSERT_TRUE(createFolder(top + "/second/third")); }},
        {"deleting below", names, [&] { ASSERT_TRUE(deleteFile(inside + "/old.jpg")); }},
        {"deep down", 0, [&] { ASSERT_TRUE(createFolder(inside + "/third/fourth")); }},
    };
    Mark mark;
    constexpr UINT kinds[] = {names, folders, writes, names | folders | writes};
    for (const auto& each : cases) {
        std::vector<FolderWatch> watches;
        for (UINT kind : kinds)
            watches.push_back(*FolderWatch::open(top, kind));
        // Sub-folders are found in the background, so the test waits until they are watched.
        auto isReady = [&](int watch) { return watches[size_t(watch)].changed().wait(0); };
        // The probe makes a folder and a file, which signal watches 0, 1 and 3 once `inside` is
        // covered. Watch 2 can't be awaited this way, as it isn't told of writes in sub-folders.
        for (int tries = 0; tries < 30'000 && !(isReady(0) && isReady(1) && isReady(3)); ++tries) {
            std::filesystem::create_directory(inside + "/probe");
            std::filesystem::remove(inside + "/probe");
            write(inside + "/probe", "w");
            std::filesystem::remove(inside + "/probe");
            Sleep(2);
        }
        // Lets the probe's last reports arrive before the reset, or they would count as the change
        // under test.
        mark.wait();
        for (FolderWatch& watch : watches)
            watch.rearm();
        each.change();
        // Changes while a file is written are reported later.
        EXPECT_TRUE(!each.heardBy || watches[3].changed().wait(soon)) << each.what;
        mark.wait();
        UINT heard = 0;
        for (int watch = 0; watch < 3; ++watch)
            heard |= watches[size_t(watch)].changed().wait(0) ? kinds[watch] : 0;
        EXPECT_EQ(heard, each.heardBy) << each.what;
        EXPECT_EQ(watches[3].changed().wait(0), each.heardBy != 0) << "stays signalled";
    }
}

TEST(FolderWatch, SurvivesTheFolder) {
    TestFolder folder;
    const std::string place = folder.path + "/album";
    EXPECT_FALSE(FolderWatch::open(place, names));
    ASSERT_TRUE(createFolder(place));
    auto watch = *FolderWatch::open(place, names);
    ASSERT_TRUE(moveFile(place, folder.path + "/other"));
    EXPECT_TRUE(watch.changed().wait(soon));
    // The path is missing now, so rearm() can't listen again and leaves the event reset.
    watch.rearm();
    EXPECT_FALSE(watch.changed().wait(50));
    ASSERT_TRUE(createFolder(place));
    watch.rearm();
    EXPECT_TRUE(watch.changed().wait(0)); // the folder exists again, with unknown contents
    // The watch listens again by now, so this only clears the event, and the next signal must come
    // from new.jpg.
    watch.rearm();
    write(place + "/new.jpg", "w");
    EXPECT_TRUE(watch.changed().wait(soon));
}

TEST(FolderWatch, ComesAndGoesWhileFoldersChange) {
    TestFolder folder;
    std::atomic<bool> done = false;
    std::thread changes([&] {
        // Step 0 creates folder 0 and step 4 removes it, so about four exist at a time and their
        // names are reused.
        for (int i = 0; !done; ++i) {
            std::filesystem::create_directory(folder.path + "/" + std::to_string(i % 7));
            std::filesystem::remove(folder.path + "/" + std::to_string((i + 3) % 7));
        }
    });
    std::vector<FolderWatch> watches;
    for (int i = 0; i < 500; ++i) {
        if (auto watch = FolderWatch::open(folder.path, folders)) watches.push_back(std::move(*watch));
        if (watches.size() > 5) watches.erase(watches.begin());
        if (i % 50 == 0) watches.clear(); // the last watch also ends the thread
    }
    done = true;
    changes.join();
}
