/*
 * Tests the listener by sending device messages straight to its window, so no real disk is needed.
 * One test checks which previews are forgotten, the other that open folders are scanned again.
 * Both need memoryHost() before the window can be created.
 */
#include "browser_core/folders/test_host.h"
#include "browser_core/library/volume_listener.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "platform/desktop/memory_host.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volume_notices.h"
#include "platform/windows/window.h"

#include <gtest/gtest.h>

namespace {
TEST(VolumeListener, ForgetsThePreviewsOfADiskThatGoes) {
    const FileStamp stamp{1, {1}};
    const HIMAGE image = KBLCreateImage(4, 4, 24);
    RecentPreviews& recent = RecentPreviews::shared();
    for (const char* path : {"/media/card/a.jpg", "/media/card 2/a.jpg"})
        recent.store(path, stamp, image);
    KBLDeleteImage(image);
    VolumeListener listener;
    listener.startWithDesktop();
    // There is no host yet, so the call did nothing and may be repeated below.
    EXPECT_FALSE(listener.handle());
    memoryHost();
    listener.startWithDesktop();
    ASSERT_TRUE(listener.handle());
    DEV_BROADCAST_VOLUME volume;
    volume.path = "/media/card";
    SendMessage(listener.handle(), WM_DEVICECHANGE, DBT_DEVICEREMOVECOMPLETE, LPARAM(&volume));
    EXPECT_FALSE(recent.contains("/media/card/a.jpg"));
    // This path begins with the same characters but is another directory, so comparing mere
    // prefixes would fail here.
    EXPECT_TRUE(recent.contains("/media/card 2/a.jpg"));
}

TEST_F(FolderHost, TheComputerAndTheFolderAroundItShowADiskThatComes) {
    memoryHost();
    VolumeListener listener;
    listener.startWithDesktop();
    const ItemIdList computer = *SHGetSpecialFolderLocation(CSIDL_DRIVES);
    for (const bool isComputer : {true, false}) {
        open();
        if (isComputer) {
            KpxFolderClose(folder, 0);
            folder = KpxFolderOpenFromPIDL(context, &computer);
            KpxFolderAdvise(folder, notify);
            KpxFolderSetChangeScanning(folder, KpxScanRescan);
        }
        toldUntil("205");
        // The disk lies directly in the directory that open() shows, so its arrival concerns that
        // folder as well as the computer.
        DEV_BROADCAST_VOLUME volume{DBT_DEVTYP_NET, place + "/disk"};
        SendMessage(listener.handle(), WM_DEVICECHANGE, DBT_DEVICEARRIVAL, LPARAM(&volume));
        toldUntil("205");
        KpxFolderClose(std::exchange(folder, nullptr), 0);
    }
}
} // namespace
