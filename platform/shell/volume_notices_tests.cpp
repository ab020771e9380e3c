#include "platform/shell/volume_notices.h"

#include <sched.h>
#include <sys/mount.h>

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"
#include "platform/windows/test_window.h"

TEST(VolumeNotices, TellOfArrivalAndRemoval) {
    // Mounts of our own, which nobody else sees and which go with this process.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    ASSERT_TRUE(createFolders("/mnt"));
    ASSERT_EQ(mount("none", "/mnt", "tmpfs", 0, nullptr), 0); // covers what may be there
    const std::string place = "/mnt/EOS DIGITAL";
    ASSERT_TRUE(createFolder(place));

    std::vector<std::string> heard;
    TestWindow window("window", {0, 0, 100, 100});
    window.answer = [&](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
        if (message != WM_DEVICECHANGE) return std::nullopt;
        auto* volume = reinterpret_cast<DEV_BROADCAST_VOLUME*>(lParam);
        heard.push_back(wParam == DBT_DEVICEARRIVAL          ? "came " + volume->path
                        : wParam == DBT_DEVICEREMOVECOMPLETE ? "went " + volume->path
                                                             : "changed");
        return 0;
    };
    auto waitFor = [&](size_t count) {
        for (int tries = 0; tries < 6000 && heard.size() < count; ++tries) {
            Sleep(10);
            memoryHost().pump();
        }
    };
    ASSERT_TRUE(RegisterDeviceNotification(window));
    ASSERT_EQ(mount("none", place.c_str(), "tmpfs", 0, nullptr), 0);
    waitFor(2);
    ASSERT_TRUE(createFolders(place + "/DCIM"));
    EXPECT_EQ(SHParseDisplayName(place + "/DCIM")->count(), 3u); // computer, volume, folder
    bool isListed = false;
    for (const Volume& volume : mountedVolumes())
        isListed |= volume.path == place && volume.name == "EOS DIGITAL";
    EXPECT_TRUE(isListed);
    ASSERT_EQ(umount(place.c_str()), 0);
    waitFor(4);
    EXPECT_EQ(heard, (std::vector<std::string>{"came " + place, "changed", "went " + place, "changed"}));
    UnregisterDeviceNotification(window);
    umount("/mnt");
}
