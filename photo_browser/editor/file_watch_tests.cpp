/*
 * Checks that a FileWatch can tell a file that was written anew from one that was moved, was away
 * for a while or was replaced by another of the same name. The tests follow real files in a test
 * folder, rewrite, rename or delete them, and then ask the watch. A change is reported only when
 * two looks in a row find the same state, so they call HasChanged() once in advance and judge the
 * second answer.
 */
#include "photo_browser/editor/file_watch.h"

#include <filesystem>
#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
// A tick is thus 100 nanoseconds.
constexpr uint64_t second = 10'000'000; // ticks

TEST(FileWatch, KnowsAFileThatWasMovedToAStick) {
    const struct {
        const char* text;
        uint64_t later; // when another program has written it, in ticks after it was read
        // "keyword" is as long as "picture", so only its time gives it away; "longer text" has the
        // same time and differs only in size.
        bool isOther;
    } cases[] = {{"picture", 0, false}, {"keyword", 5 * second, true}, {"longer text", 0, true}};
    // An odd second and 7 ticks more, so that a stick can't store it exactly: rounding down loses
    // 1 second and 7 ticks.
    const uint64_t read = 130'000'000'000'000'000 + second + 7;
    const TestFolder disk;
    const std::string file = disk.path + "/a.jpg", moved = disk.path + "/moved.jpg";
    const auto write = [](const std::string& to, const std::string& text, uint64_t ticks) {
        ASSERT_TRUE(replaceFile(to, text));
        ASSERT_TRUE(setFileTimes(to, {ticks}));
    };
    for (const auto& [text, later, isOther] : cases) {
        write(file, "picture", read);
        FileWatch watch;
        watch.Follow(file);
        write(file, text, read + later);
        ASSERT_TRUE(deleteFile(file));
        write(moved, text, (read + later) / (2 * second) * 2 * second); // sticks store times in steps of two seconds
        watch.Rename(moved);
        EXPECT_EQ(watch.WasWritten(), isOther) << text;
        EXPECT_EQ(watch.IsOtherNow(), isOther) << text;
        watch.HasChanged(); // the file may still be being written
        EXPECT_EQ(watch.HasChanged(), isOther) << text;

        watch.Follow(moved);
        write(moved, text, read + later + second / 2);
        // Renaming to the same path returns at once. Otherwise this small difference in time could
        // be forgiven as the rounding of another disk.
        watch.Rename(moved);
        EXPECT_TRUE(watch.WasWritten()) << "it wasn't moved";
    }
}

TEST(FileWatch, KnowsAFileWhoseDiskComesBack) {
    const TestFolder disk;
    const std::string file = disk.path + "/a.jpg", away = disk.path + "/away.jpg";
    ASSERT_TRUE(replaceFile(file, "picture"));
    FileWatch watch;
    watch.Follow(file);
    const auto isReported = [&] {
        watch.HasChanged(); // the file may still be being written
        return watch.HasChanged();
    };
    std::filesystem::rename(file, away);
    EXPECT_FALSE(isReported());
    std::filesystem::rename(away, file);
    EXPECT_FALSE(isReported());
    EXPECT_FALSE(watch.IsOtherNow());
    // The known state has come back before, which ended the time of being gone; so a later change
    // counts again.
    ASSERT_TRUE(replaceFile(file, "another picture"));
    EXPECT_TRUE(isReported());
}

TEST(FileWatch, ReportsNoOtherFileOfTheSameName) {
    const TestFolder disk;
    const std::string file = disk.path + "/a.jpg";
    const struct {
        const char* what;
        // One look may fall between deleting and writing. The second miss in a row marks the file
        // as gone.
        int looks; // while the file is missing
        bool isRefused, isReported;
    } cases[] = {{"written anew", 1, false, true}, {"gone", 2, false, false}, {"refused", 0, true, false}};
    for (const auto& [what, looks, isRefused, isReported] : cases) {
        ASSERT_TRUE(replaceFile(file, "picture"));
        FileWatch watch;
        watch.Follow(file);
        ASSERT_TRUE(deleteFile(file));
        for (int i = 0; i < looks; ++i)
            EXPECT_FALSE(watch.HasChanged()) << what;
        ASSERT_TRUE(replaceFile(file, "another picture"));
        if (isRefused) watch.Refuse();
        watch.HasChanged(); // the file may still be being written
        EXPECT_EQ(watch.HasChanged(), isReported) << what;
        EXPECT_TRUE(watch.IsOtherNow()) << what << ": saving asks";
    }
}
} // namespace
