/*
 * Checks with a small disk mounted over the cache folder that bytes stay readable whether they
 * went to a file or were kept in memory.
 */
#include "drawing/painting/set_aside.h"

#include <sched.h>
#include <sys/mount.h>

#include <gtest/gtest.h>

#include "platform/base/file.h"

TEST(SetAside, LeavesRoomOnTheDiskForSaving) {
    const std::string disk = cacheFolder();
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount("none", disk.c_str(), "tmpfs", 0, "size=257m") != 0)
        GTEST_SKIP() << "only the administrator may mount";
    const std::vector<uint8_t> photograph(2 << 20, 7);
    const SetAside first(photograph), second(photograph);
    // 257 MiB minus 2 MiB is less than the 256 MiB to be kept free, so the second one stays in
    // memory.
    EXPECT_EQ(diskSpace(disk)->free, 255u << 20) << "only the first one is there";
    EXPECT_EQ(*first.get(), photograph);
    EXPECT_EQ(*second.get(), photograph);
    EXPECT_EQ(umount2(disk.c_str(), MNT_DETACH), 0);
}
