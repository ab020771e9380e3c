/*
 * Checks the settings store against real files in a test folder. Several stores on one file, or
 * forked processes, play the part of programs running at the same time, and a newly opened store
 * shows what really reached the file. Further tests cover batches, damaged and unreadable files,
 * permissions and refused writes. The prepared files are written as text, so they depend on the
 * form that SettingsTree reads.
 */
#include "platform/base/settings_store.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

using testing::ElementsAre;
using enum SettingsRoot;

namespace {
class SettingsStoreTest : public testing::Test {
protected:
    // Declared first, because the paths below are built from it.
    TestFolder folder;
    std::string file = folder.path + "/settings.txt", initial = folder.path + "/initial.txt";
    // The length is given because a plain literal would end at the zero byte. With ž as two bytes
    // of UTF-8, 13 also takes in the literal's closing zero.
    std::string awkward{"\"a\\\n\r\0]=#\xFFž", 13};
};

TEST_F(SettingsStoreTest, KeepsEveryKindOfValue) {
    SettingsStore store(file, initial);
    EXPECT_EQ(store.number(user, "A\\B", "x"), std::nullopt);
    // The extra backslashes are dropped, so this is the key A\B. -7 becomes 4294967289, which
    // needs all 32 bits.
    ASSERT_TRUE(store.setNumber(user, "\\A\\\\B\\", "Number", uint32_t(-7)));
    ASSERT_TRUE(store.setText(user, "A\\B", "Text", "with \"quotes\", \\ and\nline ends"));
    ASSERT_TRUE(store.setBinary(user, "A\\B\\C d", awkward, awkward));
    ASSERT_TRUE(store.setNumber(machine, "A", "Number", 5));

    SettingsStore later(file, initial);
    EXPECT_EQ(later.number(user, "a\\b", "NUMBER"), uint32_t(-7));
    EXPECT_EQ(later.text(user, "a\\b", "text"), "with \"quotes\", \\ and\nline ends");
    EXPECT_EQ(later.binary(user, "A\\b\\c D", awkward), awkward);
    // The text begins with w, i, t and h, which are the bytes 77 69 74 68, read lowest first.
    EXPECT_EQ(later.number(user, "a\\b", "text"), 0x68746977u); // the text's bytes as a number
    EXPECT_THAT(later.subkeys(user, "a"), ElementsAre("B"));
    EXPECT_THAT(later.subkeys(user, "A\\B"), ElementsAre("C d"));
    EXPECT_THAT(later.valueNames(user, "a\\B"), ElementsAre("Number", "Text"));

    ASSERT_TRUE(later.deleteTree(user, "A"));
    EXPECT_FALSE(later.deleteTree(user, "A"));
    // The first store learns of the deletion from the changed file alone.
    EXPECT_FALSE(store.hasKey(user, "A\\B\\C d"));
    EXPECT_EQ(store.number(machine, "A", "Number"), 5u);
}

TEST_F(SettingsStoreTest, RunningProgramsDontUndoEachOther) {
    constexpr int programs = 4, values = 25;
    for (int program = 0; program < programs; ++program) {
        if (fork() != 0) continue;
        // Opened after the fork, so that each process has its own state and mutex.
        SettingsStore store(file, initial);
        // The processes make 100 writes to one file. If one wrote back an old state, some program
        // would end up with fewer than its 25 values.
        for (int i = 0; i < values; ++i)
            if (!store.setNumber(user, "Program" + std::to_string(program), std::to_string(i), uint32_t(i))) _exit(1);
        // Skips the exit handlers that the child has inherited from the test program.
        _exit(0);
    }
    for (int program = 0, status; program < programs; ++program) {
        ASSERT_GT(wait(&status), 0);
        EXPECT_EQ(status, 0);
    }
    SettingsStore store(file, initial);
    for (int program = 0; program < programs; ++program)
        EXPECT_EQ(store.valueNames(user, "Program" + std::to_string(program)).size(), size_t(values));
}

TEST_F(SettingsStoreTest, BatchesMergeWithWhatOthersWrote) {
    SettingsStore store(file, initial), other(file, initial);
    {
        SettingsStore::Batch batch(store);
        ASSERT_TRUE(store.setNumber(user, "A", "mine", 1));
        EXPECT_EQ(other.number(user, "A", "mine"), std::nullopt);
        ASSERT_TRUE(other.setNumber(user, "A", "theirs", 2));
        // The other store has changed the file, so this read loads it and repeats the pending
        // change on top.
        EXPECT_EQ(store.number(user, "A", "mine"), 1u);
        EXPECT_EQ(store.number(user, "A", "theirs"), 2u);
    }
    EXPECT_EQ(other.number(user, "A", "mine"), 1u);
    EXPECT_EQ(other.number(user, "A", "theirs"), 2u);
}

TEST_F(SettingsStoreTest, AsksTheInitialSettingsAndSurvivesDamage) {
    ASSERT_TRUE(replaceFile(initial, "[user\\A]\n\"x\"=3\n"));
    // The last quote isn't closed, so the whole file is refused, including the intact line for y.
    ASSERT_TRUE(replaceFile(file, "[user\\A]\n\"y\"=4\n\"x"));
    SettingsStore store(file, initial);
    EXPECT_EQ(store.number(user, "a", "y"), std::nullopt);
    EXPECT_EQ(store.number(user, "a", "x"), 3u);
    EXPECT_FALSE(store.takeNotice().empty());
    // The damaged content has been copied by now, so the file may be replaced.
    ASSERT_TRUE(store.setNumber(user, "A", "x", 5));
    EXPECT_EQ(store.number(user, "a", "x"), 5u);
    EXPECT_TRUE(store.takeNotice().empty());
    EXPECT_TRUE(readTextFile(file + ".damaged").valueOr("").ends_with("\"x"));
    ASSERT_TRUE(store.deleteValue(user, "A", "x"));
    // With the store's own value gone, the initial one shows again.
    EXPECT_EQ(store.number(user, "a", "x"), 3u);
}

TEST_F(SettingsStoreTest, DamagedSettingsStayUntilThereIsACopy) {
    constexpr std::string_view damaged = "[user\\A]\n\"y\"=4\n\"x";
    ASSERT_TRUE(replaceFile(file, damaged));
    ASSERT_TRUE(createFolder(file + ".damaged")); // a folder that prevents the copy
    SettingsStore store(file, initial);
    EXPECT_EQ(store.number(user, "A", "x"), std::nullopt);
    EXPECT_FALSE(store.takeNotice().empty());
    // The write tries once more to load and copy the file, fails, and leaves it as it was.
    EXPECT_FALSE(store.setNumber(user, "A", "x", 5));
    EXPECT_FALSE(store.takeNotice().empty()) << "that it wasn't saved";
    EXPECT_EQ(readTextFile(file).valueOr(""), damaged);
    ASSERT_TRUE(removeFolder(file + ".damaged"));
    // Works although the damaged file hasn't changed, since a store that couldn't read it tries
    // again with each write.
    EXPECT_TRUE(store.setNumber(user, "A", "x", 5));
    EXPECT_EQ(readTextFile(file + ".damaged").valueOr(""), damaged);
}

TEST_F(SettingsStoreTest, NobodyElseReadsTheSettings) {
    namespace fs = std::filesystem;
    const fs::perms owners = fs::perms::owner_read | fs::perms::owner_write;
    SettingsStore store(file, initial);
    ASSERT_TRUE(store.setNumber(user, "A", "x", 1));
    EXPECT_EQ(fs::status(file).permissions(), owners);
    fs::permissions(file, fs::perms::all); // as older versions created it
    ASSERT_TRUE(store.setNumber(user, "A", "x", 2));
    // The write puts a new private file in place of the old one, so the wide permissions go with
    // the old one.
    EXPECT_EQ(fs::status(file).permissions(), owners);
}

TEST_F(SettingsStoreTest, ARefusedWriteLeavesTheOldValue) {
    SettingsStore store(folder.path + "/missing/settings.txt", initial);
    EXPECT_FALSE(store.setNumber(user, "A", "x", 1));
    EXPECT_THAT(store.takeNotice(), testing::EndsWith(strerror(ENOENT)));
    // The change had already been made in memory, and the refusal takes it back.
    EXPECT_EQ(store.number(user, "A", "x"), std::nullopt);

    // Writing to a file that exists but can't be read would lose its content. A file that is too large takes the place
    // of a bad disk.
    ASSERT_TRUE(replaceFile(file, "[user\\A]\n"));
    ASSERT_TRUE(File::open(file, FileMode::readWrite)->setSize(uint64_t(65) << 20));
    SettingsStore blocked(file, initial);
    EXPECT_FALSE(blocked.setNumber(user, "A", "x", 1));
    // The unchanged size of 65 MiB shows that the file wasn't replaced.
    EXPECT_EQ(fileInfo(file)->size, uint64_t(65) << 20);
}
} // namespace
