#include "browser_core/thumbnails/cache_file.h"

#include <gmock/gmock.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>

#include "browser_core/thumbnails/test_commands.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"

namespace {
using testing::HasSubstr;

// The system-wide lock only works between processes with a common data folder.
struct SharedData {
    SharedData() {
        if (getenv("SUITE_DATA")) return;
        setenv("SUITE_DATA", folder.emplace().path.c_str(), 1);
    }
    std::optional<TestFolder> folder;
} sharedData;

std::vector<uint8_t> blockOf(int number, size_t size = 500) {
    std::vector<uint8_t> block(size, uint8_t(number));
    std::memcpy(block.data(), &number, sizeof number);
    return block;
}
FileStamp stampOf(int number) { return {.size = uint64_t(1000 + number), .written = {uint64_t(number) * 77'777}}; }
std::string nameOf(int number) { return "/photos/" + std::to_string(number) + ".jpg"; }

struct CacheFileTest : testing::Test {
    TestFolder folder;
    const std::string path = folder.path + "/cache.dat";
    std::shared_ptr<CacheFile> cache;

    void open(int capacity) { cache = CacheFile::openOrCreate(path, {.capacity = capacity}); }
    bool insert(int number, size_t size = 500) {
        return cache->insert(nameOf(number), stampOf(number), blockOf(number, size));
    }
    std::vector<uint8_t> lookup(int number) { return cache->lookup(nameOf(number), stampOf(number)); }
    CacheHeader header() { return OpenCache::open(path)->header; }

    std::string readByOthers() { return ::readByOthers("python3 browser_core/thumbnails/read_cache.py " + path); }
};

TEST_F(CacheFileTest, FindsWhatIsUnchangedAndDropsWhatWasUsedLongestAgo) {
    open(5);
    for (int i = 0; i < 5; ++i) {
        ASSERT_TRUE(insert(i));
        Sleep(110); // stamps are in tenths of a second
    }
    EXPECT_EQ(lookup(0), blockOf(0)); // makes it the most recently used one
    EXPECT_TRUE(cache->lookup(nameOf(1), stampOf(2)).empty());
    ASSERT_TRUE(insert(5));
    EXPECT_TRUE(lookup(1).empty());
    for (int i : {0, 2, 3, 4, 5})
        EXPECT_EQ(lookup(i), blockOf(i)) << i;
    EXPECT_EQ(header().used, 5u);
    EXPECT_EQ(header().deadBytes, 500u);
}

TEST_F(CacheFileTest, GrowsInStepsAndShrinksWhenMostIsDead) {
    open(4);
    for (int i = 0; i < 40; ++i)
        ASSERT_TRUE(insert(i, 1000));
    EXPECT_EQ(*File::open(path)->size(), header().size + 4 * bytesPerSlot + cacheGrowth);
    ASSERT_TRUE(cache->compact(false));
    EXPECT_EQ(*File::open(path)->size(), header().size + 4 * bytesPerSlot + 4000);
    for (int i = 36; i < 40; ++i)
        EXPECT_EQ(lookup(i), blockOf(i, 1000));
    EXPECT_FALSE(cache->compact(false));
}

TEST_F(CacheFileTest, KeepsTheOldFormAsItIs) {
    open(6);
    // In the old version, the header is 20 bytes shorter and all offsets are smaller.
    CacheHeader old = header();
    old.size = old.indexOffset = CacheHeader::oldSize;
    old.version = 0;
    old.tableOffset -= 20;
    old.dataEnd -= 20;
    std::string text(reinterpret_cast<const char*>(&old), CacheHeader::oldSize);
    for (int i = 0; i < 6; ++i)
        text.append("\0\0\0\x80", 4);
    text.append(6 * sizeof(CacheRecord), '\0');
    ASSERT_TRUE(replaceFile(path, text));
    open(100);
    EXPECT_EQ(cache->settings()->capacity, 6);
    EXPECT_EQ(cache->settings()->width, 92);
    ASSERT_TRUE(insert(1));
    ASSERT_TRUE(insert(2));
    EXPECT_EQ(*File::open(path)->size(), text.size() + cacheGrowth); // the file isn't enlarged for each preview
    EXPECT_EQ(lookup(1), blockOf(1));
    EXPECT_THAT(readByOthers(), HasSubstr("used 2"));
}

TEST_F(CacheFileTest, StaysBelowTheReachOfItsOffsets) {
    open(10);
    for (int i = 0; i < 4; ++i)
        ASSERT_TRUE(insert(i));
    { // a sparse file whose data nearly reach the maximum size
        OpenCache opened = *OpenCache::open(path);
        ASSERT_TRUE(File::open(path, FileMode::readWrite)->setSize(0xFFFFFF00));
        opened.header.dataEnd = 0xFFFFFF00 - 100;
        ASSERT_TRUE(opened.writeHeader());
    }
    ASSERT_TRUE(insert(4));
    EXPECT_LT(header().dataEnd, 10'000u);
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(lookup(i), blockOf(i)) << i;
}

TEST_F(CacheFileTest, KnowsPicturesByTheirWholeName) {
    open(8);
    const std::string folder = "/photos/" + std::string(40, 'x');
    ASSERT_TRUE(cache->insert(folder + "1.jpg", stampOf(1), blockOf(1)));
    EXPECT_TRUE(cache->lookup(folder + "2.jpg", stampOf(1)).empty());
    EXPECT_EQ(cache->lookup(folder + "1.jpg", stampOf(1)), blockOf(1));
}

TEST_F(CacheFileTest, OnceReplacedStoresNothingMore) {
    open(8);
    ASSERT_TRUE(insert(1));
    const auto old = std::exchange(cache, nullptr);
    old->remove();
    open(8);
    EXPECT_FALSE(old->insert(nameOf(2), stampOf(2), blockOf(2)));
    EXPECT_EQ(header().used, 0u);
    EXPECT_TRUE(insert(3));
    EXPECT_TRUE(old->lookup(nameOf(3), stampOf(3)).empty());
}

TEST_F(CacheFileTest, BelievesNothingThatDoesNotFit) {
    struct Damage {
        size_t offset;
        uint32_t value;
        bool wholeFile; // false: only one record is damaged
    };
    const size_t record = 92 + 8 * 4;
    for (const Damage& damage :
         {Damage{4, 1, true}, Damage{28, 0x7FFFFFFF, true}, Damage{28, 0, true}, Damage{44, 0xFFFFFFF0, true},
          Damage{40, 0, true}, Damage{72, 0, true}, Damage{76, 30000, true}, Damage{record, 12, false},
          Damage{record, 0xFFFFFFF0, false}, Damage{record + 4, 0xFFFFFFF0, false}}) {
        (void)deleteFile(path);
        open(8);
        ASSERT_TRUE(insert(1));
        ASSERT_TRUE(insert(2));
        auto file = File::open(path, FileMode::readWrite);
        ASSERT_TRUE(file->seek(int64_t(damage.offset)) && file->write(&damage.value, 4) && file->close());
        EXPECT_TRUE(lookup(1).empty()) << damage.offset;
        EXPECT_EQ(lookup(2).empty(), damage.wholeFile) << damage.offset;
        open(8);
        EXPECT_EQ(header().used, damage.wholeFile ? 0u : 2u) << damage.offset;
        EXPECT_TRUE(insert(3));
    }
}

// Runs in the child processes of the next test.
TEST(CacheWorker, DISABLED_InsertsAndLooksUp) {
    const char* path = getenv("SUITE_CACHE_WORKER");
    ASSERT_TRUE(path);
    const auto cache = CacheFile::openOrCreate(path, {});
    for (int i = 0;; ++i) {
        const int number = i * 31 % 200;
        const auto found = cache->lookup(nameOf(number), stampOf(number));
        if (found.empty())
            cache->insert(nameOf(number), stampOf(number), blockOf(number, size_t(2000 + number)));
        else if (found != blockOf(number, size_t(2000 + number)))
            _exit(3);
        if (i % 97 == 0) cache->compact(true);
    }
}

TEST_F(CacheFileTest, SurvivesProcessesThatDie) {
    open(64);
    setenv("SUITE_CACHE_WORKER", path.c_str(), 1);
    const auto start = [] {
        const pid_t child = fork();
        if (child == 0) {
            for (const char* name : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"})
                unsetenv(name); // otherwise the child would run only its share of the tests, perhaps none
            execl("/proc/self/exe", "worker", "--gtest_filter=CacheWorker.*", "--gtest_also_run_disabled_tests",
                  nullptr);
            _exit(2);
        }
        return child;
    };
    const pid_t steady = start();
    for (int round = 0; round < 12; ++round) {
        const pid_t victim = start();
        Sleep(uint32_t(60 + round * 7));
        kill(victim, SIGKILL);
        waitpid(victim, nullptr, 0);
        for (int i = 0; i < 50; ++i) {
            const auto found = lookup(i);
            EXPECT_TRUE(found.empty() || found == blockOf(i, size_t(2000 + i))) << i;
        }
    }
    int status = 0;
    EXPECT_EQ(waitpid(steady, &status, WNOHANG), 0) << "found a wrong preview: " << status;
    kill(steady, SIGKILL);
    waitpid(steady, nullptr, 0);
    unsetenv("SUITE_CACHE_WORKER");
    readByOthers();
    EXPECT_TRUE(insert(1000));
}
} // namespace
