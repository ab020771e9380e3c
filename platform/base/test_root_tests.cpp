/*
 * Checks that the home and card folders of the test root start empty, writable and distinct, while
 * the system, the project and the folders above them refuse new files.
 */
#include "platform/base/test_root.h"

#include <filesystem>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"

TEST(TestRoot, HoldsNothingThatCouldBeLost) {
    if (!isInTestRoot()) return;
    EXPECT_EQ(homeFolder(), testRootHome);
    for (const std::string folder : {testRootHome, testRootCard}) {
        EXPECT_TRUE(listFolder(folder).valueOr({{}}).empty()) << folder;
        EXPECT_TRUE(replaceFile(folder + "/file", "text")) << folder;
    }
    EXPECT_FALSE(std::filesystem::equivalent(testRootHome, testRootCard));
    // Existence is checked first, since writing into a missing folder would fail as well and prove
    // nothing.
    for (const std::string& folder : {std::filesystem::current_path().string(), suiteFolder(), std::string("/usr")}) {
        EXPECT_TRUE(folderExists(folder)) << folder;
        EXPECT_FALSE(replaceFile(folder + "/file", "text")) << folder;
    }
    for (const std::string folder : {"/", "/home", "/etc", "/media"})
        EXPECT_FALSE(replaceFile(folder + "/file", "text")) << folder;
}
