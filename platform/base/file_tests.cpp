#include "platform/base/file.h"

#include <gmock/gmock.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/time.h"

using testing::ElementsAre;

namespace {
class FileTest : public testing::Test {
protected:
    std::string at(std::string_view name) const { return path::join(folder.path, name); }
    std::string content(std::string_view name) const { return readTextFile(at(name)).valueOr("missing"); }
    void put(std::string_view name, std::string_view text) { ASSERT_TRUE(replaceFile(at(name), text)); }
    std::vector<std::string> names(std::string_view masks = "*") const {
        std::vector<std::string> found;
        for (const FileInfo& file : listFolder(folder.path, masks).valueOr({}))
            found.push_back(file.name);
        return found;
    }
    TestFolder folder;
};

TEST_F(FileTest, ListsSortedWithMasksAndAnyBytes) {
    for (std::string_view name : {"b.JPG", "A.jpg", "c.png", "\xff\xfe.jpg", ".hidden"})
        put(name, "x");
    ASSERT_TRUE(createFolder(at("Album")));
    EXPECT_THAT(names("*.jpg;*.PNG"), ElementsAre("A.jpg", "b.JPG", "c.png", "\xff\xfe.jpg"));
    EXPECT_THAT(names("*.*"), ElementsAre(".hidden", "A.jpg", "Album", "b.JPG", "c.png", "\xff\xfe.jpg"));
    EXPECT_TRUE(fileInfo(at(".hidden"))->isHidden());
    EXPECT_TRUE(fileInfo(at("Album"))->isFolder());
    EXPECT_FALSE(listFolder(at("missing")));
}

TEST_F(FileTest, ReplacingKeepsModeAndLinks) {
    put("real.txt", "old");
    ASSERT_EQ(chmod(at("real.txt").c_str(), 0640), 0);
    ASSERT_EQ(symlink("real.txt", at("link.txt").c_str()), 0);
    put("link.txt", "new");
    struct stat status;
    ASSERT_EQ(lstat(at("link.txt").c_str(), &status), 0);
    EXPECT_TRUE(S_ISLNK(status.st_mode));
    ASSERT_EQ(stat(at("real.txt").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0640u);
    EXPECT_EQ(content("real.txt"), "new");
    EXPECT_THAT(names(), ElementsAre("link.txt", "real.txt")); // nothing temporary stays
}

TEST_F(FileTest, TheOldFileSurvivesEveryFailure) {
    put("a.txt", "old");
    {
        auto cancelled = ReplaceFile::open(at("a.txt"));
        ASSERT_TRUE(cancelled && cancelled->write("half"));
    }
    // The process dies between two writes.
    if (pid_t child = fork(); child == 0) {
        auto killed = ReplaceFile::open(at("a.txt"));
        (void)killed->write("half");
        _exit(0);
    } else {
        waitpid(child, nullptr, 0);
    }
    EXPECT_EQ(content("a.txt"), "old");
    EXPECT_FALSE(ReplaceFile::open(at("a.txt"), Existing::keep));
    EXPECT_FALSE(ReplaceFile::open(folder.path));
    EXPECT_FALSE(replaceFile(at("missing/a.txt"), "new"));

    // A limit on the size of files stands for the full disk: the write fails in the same place.
    rlimit before, small{1000, RLIM_INFINITY};
    getrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    auto full = replaceFile(at("a.txt"), std::string(5000, 'n'));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(full);
    EXPECT_EQ(content("a.txt"), "old");
}
} // namespace
