/*
 * Runs the volume code against real mounts in a mount namespace of its own. One test mounts and
 * unmounts a tmpfs and compares the messages that a window gets. The other mounts a FUSE file
 * system whose server never replies, and checks that parsing, listing and watching folders go on
 * without it. Both register a TestWindow, collect what its callback sees and pump the messages
 * themselves, because nothing arrives otherwise. Without the right to mount, they are skipped.
 */
#include "platform/shell/volume_notices.h"

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include <algorithm>

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/folder_watch.h"
#include "platform/shell/shell_folder.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"
#include "platform/windows/test_window.h"

namespace {
// Creates a mount namespace for this process, which disappears with it.
bool canMount() { return unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0; }
} // namespace

TEST(VolumeNotices, TellOfArrivalAndRemoval) {
    if (!canMount()) GTEST_SKIP() << "only the administrator may mount";
    ASSERT_TRUE(createFolders("/mnt"));
    ASSERT_EQ(mount("none", "/mnt", "tmpfs", 0, nullptr), 0); // hides what may be mounted there
    // The blank appears as "\040" in the mount table, so this also covers the unescaping in
    // readMounts().
    const std::string place = "/mnt/EOS DIGITAL";
    ASSERT_TRUE(createFolder(place));

    std::vector<std::string> heard;
    TestWindow window("window", {0, 0, 100, 100});
    window.answer = [&](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
        if (message != WM_DEVICECHANGE) return std::nullopt;
        // Null for DBT_DEVNODES_CHANGED, whose lParam is 0, so it is read only after wParam has
        // shown one of the other events.
        auto* volume = reinterpret_cast<DEV_BROADCAST_VOLUME*>(lParam);
        heard.push_back(wParam == DBT_DEVICEARRIVAL          ? "came " + volume->path
                        : wParam == DBT_DEVICEREMOVECOMPLETE ? "went " + volume->path
                                                             : "changed");
        return 0;
    };
    // Counts all messages since the start, not just new ones. Gives up after about 60 seconds
    // (6000 times 10 ms) without failing; the comparison at the end does that.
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
    EXPECT_EQ(SHParseDisplayName(place + "/DCIM")->count(), 3u); // the computer, the volume and the folder
    bool isListed = false;
    // The device "none" has no label, so mountedVolumes() falls back to the folder's name.
    for (const Volume& volume : mountedVolumes())
        isListed |= volume.path == place && volume.name == "EOS DIGITAL";
    EXPECT_TRUE(isListed);
    ASSERT_EQ(umount(place.c_str()), 0);
    waitFor(4);
    EXPECT_EQ(heard, (std::vector<std::string>{"came " + place, "changed", "went " + place, "changed"}));
    UnregisterDeviceNotification(window);
    // The namespace outlasts this test, so the tmpfs over /mnt is removed here.
    umount("/mnt");
}

TEST(Volumes, OneThatDoesNotAnswerHoldsUpNobody) {
    // Nobody reads requests from this descriptor, so they stay unanswered until it is closed. With
    // O_CLOEXEC, no started program can keep it open beyond that.
    const int server = open("/dev/fuse", O_RDWR | O_CLOEXEC);
    if (server < 0 || !canMount()) GTEST_SKIP() << "only the administrator may mount";
    TestFolder home;
    const char* const before = std::getenv("HOME");
    // Copied before setenv(), which may invalidate what getenv() returned.
    const std::string formerHome = before ? before : "", away = home.path + "/away";
    setenv("HOME", home.path.c_str(), 1);
    ASSERT_TRUE(createFolder(away) && createFolder(home.path + "/here"));
    // The links are made before the mount, while their target can still be accessed. The entry
    // leads to link/summer and the link to away/photos, so two steps are needed to find the silent
    // disk.
    std::filesystem::create_directory_symlink("away/photos", home.path + "/link");
    ASSERT_TRUE(createShellLink(home.path + "/entry.lnk", {home.path + "/link/summer", ""})); // as in an album
    // The octal mode 40000 stands for a folder. With the subtype, the mount table says
    // "fuse.sshfs", which isServedByProgram() recognizes.
    const std::string options = "fd=" + std::to_string(server) + ",rootmode=40000,user_id=0,group_id=0,subtype=sshfs";
    ASSERT_EQ(mount("server", away.c_str(), "fuse", 0, options.c_str()), 0);
    std::string late;
    TestWindow window("window", {0, 0, 100, 100});
    window.answer = [&](UINT message, WPARAM event, LPARAM record) -> std::optional<LRESULT> {
        const auto* volume = reinterpret_cast<DEV_BROADCAST_VOLUME*>(record);
        // DBT_DEVTYP_NET tells a late answer from an ordinary mount. The record may be null for
        // other events, so it is read last.
        if (message == WM_DEVICECHANGE && event == DBT_DEVICEARRIVAL && volume->dbcv_devicetype == DBT_DEVTYP_NET)
            late = volume->path;
        return std::nullopt;
    };
    ASSERT_TRUE(RegisterDeviceNotification(window));
    // A file system whose server never answers. Everyone who accesses it waits until `rescue` closes the server.
    Thread rescue("rescue", [&](std::stop_token stop) {
        for (int tries = 0; tries < 600 && !stop.stop_requested(); ++tries)
            Sleep(100);
        // Reached after about 60 seconds. Closing the server fails the waiting requests, so a
        // blocked test reports an error instead of hanging.
        if (!stop.stop_requested()) close(server);
    });
    auto watch = FolderWatch::open(home.path, FILE_NOTIFY_CHANGE_FILE_NAME); // reads the sub-folders meanwhile
    const auto items = (*openShellFolder(ItemIdList()))->EnumObjects(SHCONTF_FOLDERS);
    EXPECT_FALSE(SHParseDisplayName(away + "/photos"));
    EXPECT_FALSE(openShellFolder(ItemIdList({ItemKind::Name, "away"})));
    watch->rearm();
    // Had a call above waited for the server, only the end of this thread would have released it.
    EXPECT_FALSE(rescue.hasEnded());
    // Shows that the listing works at all, and that only the entries leading to the silent disk
    // are left out.
    EXPECT_NE(std::ranges::find(*items, "here", &ShellItem::name), items->end());
    for (const char* silent : {"away", "link", "entry.lnk"})
        EXPECT_EQ(std::ranges::find(*items, silent, &ShellItem::name), items->end()) << silent;
    // The thread must have ended before the server is closed below, since it uses the same
    // descriptor.
    rescue.askToEnd();
    rescue.join();
    EXPECT_EQ(late, "");
    close(server); // an error also ends the waiting
    // Questions::ask() counts a failed statvfs() as an answer, too, and reports it because
    // unanswered() had already given up on this mount.
    for (int tries = 0; tries < 6000 && late.empty(); ++tries) {
        Sleep(10);
        memoryHost().pump();
    }
    EXPECT_EQ(late, away);
    UnregisterDeviceNotification(window);
    // MNT_DETACH removes the mount from the folder tree even if something still uses it.
    umount2(away.c_str(), MNT_DETACH);
    setenv("HOME", formerHome.c_str(), 1);
}
