/*
 * Follows one file through its changes: requests share an object while it has enough pixels, and a
 * changed, damaged or missing file never yields the old picture.
 */
#include "photo_browser/base/reduced_photograph.h"

#include "browser_core/thumbnails/test_pictures.h"
#include "platform/base/test_folder.h"

#include <gtest/gtest.h>

TEST(ReducedPhotograph, IsReadOnceForEverybodyUntilItsFileChanges) {
    const TestFolder folder;
    const std::string path = folder.path + "/photograph.jpg";
    savePicture(path, RGB(200, 100, 50), 3200, 2400);
    auto first = ReducedPhotograph::Begin(path, {400, 400});
    ASSERT_TRUE(first);
    EXPECT_EQ(first->GetWholeSize(), (SIZE{3200, 2400}));
    ASSERT_TRUE(first->Wait());
    EXPECT_GE(KBLWidth(first->Get()), 400);
    EXPECT_LE(KBLWidth(first->Get()), 800);
    // Needs 300 x 225 pixels, which the first object's 400 x 300 cover.
    EXPECT_EQ(ReducedPhotograph::Begin(path, {300, 400}), first);
    EXPECT_NE(ReducedPhotograph::Begin(path, {1500, 1500}), first) << "has too few pixels";
    // 2000 is more than half of the width of 3200.
    EXPECT_FALSE(ReducedPhotograph::Begin(path, {2000, 2000})) << "the whole picture comes as quickly";

    // Orientation 6 is a quarter turn, so width and height change places although the pixels in
    // the file stay the same.
    ASSERT_EQ(std::system(("exiftool -q -overwrite_original -n -Orientation=6 '" + path + "'").c_str()), 0);
    const auto next = ReducedPhotograph::Begin(path, {400, 400});
    ASSERT_TRUE(next && next != first);
    EXPECT_EQ(next->GetWholeSize(), (SIZE{2400, 3200}));
    EXPECT_GT(KBLHeight(next->Wait()), KBLWidth(next->Get()));

    std::filesystem::resize_file(path, 700);
    const auto damaged = ReducedPhotograph::Begin(path, {400, 400});
    EXPECT_FALSE(damaged && damaged->Wait());
    EXPECT_FALSE(ReducedPhotograph::Begin(folder.path + "/missing.jpg", {400, 400}));
}
