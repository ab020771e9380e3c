/*
 * Checks that a copy cancelled on a silent disk deletes nothing which the next copy writes to the
 * same folder.
 */
#include "photo_browser/publishing/gallery_folder.h"

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/test_silent_disk.h"
#include "platform/base/thread.h"

// A cancelled copy deletes its files, but perhaps much later.
TEST(GalleryFolder, ACancelledCopyDeletesNothingOfTheNext) {
    const TestFolder disk;
    const std::string first = disk.path + "/first", second = disk.path + "/second", target = disk.path + "/target";
    for (const std::string& folder : {first + "/pages/network", second})
        ASSERT_TRUE(createFolders(folder));
    // Each file holds the path of its own gallery, so its text tells later which copy wrote it.
    for (const std::string& gallery : {first, second})
        for (const char* name : {"/index.html", "/pages.html"})
            ASSERT_TRUE(replaceFile(gallery + name, gallery));
    std::optional<SilentDisk> network(first + "/pages/network");
    if (!*network) GTEST_SKIP() << "only the administrator may mount";

    Thread cancelled("first", [&](const std::stop_token& stop) { (void)CGalleryFolder::Copy(first, target, stop); });
    // This subfolder shows that the first copy has begun, so the cancel comes in the middle of it.
    while (!folderExists(target + "/pages"))
        Sleep(1);
    cancelled.askToEnd();
    Result<void> copied;
    Thread next("second", [&](const std::stop_token& stop) { copied = CGalleryFolder::Copy(second, target, stop); });
    (void)next.hasEnded(200);
    // Until here the second copy had 200 ms to run into the first one; now the silent disk goes
    // away and both threads can end.
    network.reset();
    cancelled.join();
    next.join();
    EXPECT_TRUE(copied);
    EXPECT_EQ(readTextFile(target + "/index.html").valueOr({}), second);
}
