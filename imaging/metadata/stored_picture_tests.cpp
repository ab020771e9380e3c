/*
 * Tests reading, finding and storing of embedded pictures with a photograph whose file is 640 x
 * 480 but which is displayed as 480 x 640. It covers reduced sizes, truncated files, and the way
 * through PNG and back with and without opacity.
 */
#include "imaging/metadata/stored_picture.h"

#include "imaging/metadata/test_photograph.h"

TEST(StoredPictures, StandAsTheCameraWasHeldInTheSizeThatIsNeeded) {
    const Photograph photo; // 640 x 480 pixels, from a camera that was held sideways
    const KblStoredPicture whole = KblReadStoredPicture(photo.bytes(), {});
    ASSERT_TRUE(whole.colors);
    EXPECT_EQ(whole.colors->width, 480);
    EXPECT_EQ(whole.colors->height, 640);
    EXPECT_FALSE(whole.opacity);
    // A quarter of the full size, 120 x 160, would meet these limits.
    const KblStoredPicture small = KblReadStoredPicture(photo.bytes(), {100, 100});
    ASSERT_TRUE(small.colors);
    EXPECT_GE(small.colors->width, 100);
    EXPECT_LT(small.colors->width, 200);
    EXPECT_GT(small.colors->height, small.colors->width);
    // Fails if the sides aren't exchanged before decoding: 240 x 180 would then do for the file,
    // but is only 180 wide when upright.
    const KblStoredPicture wide = KblReadStoredPicture(photo.bytes(), {200, 100});
    ASSERT_TRUE(wide.colors);
    EXPECT_GE(wide.colors->width, 200);

    EXPECT_TRUE(KblFindPhotograph(photo.bytes()));
    Bytes damaged = photo.bytes();
    // The start marker remains, so that the search for the end marker has to refuse the file.
    damaged.resize(damaged.size() * 2 / 3);
    EXPECT_FALSE(KblFindPhotograph(damaged)) << "others would refuse what has no end";
    damaged.resize(40);
    EXPECT_FALSE(KblReadStoredPicture(damaged, {}).colors);
    EXPECT_FALSE(KblReadStoredPicture({}, {}).colors);

    const std::vector<uint8_t> stored = KblStorePicture(photo.picture.get());
    const KblStoredPicture back = KblReadStoredPicture(stored, {10, 10});
    ASSERT_TRUE(back.colors);
    EXPECT_EQ(back.colors->width, 640) << "only photographs have smaller forms";
    const ReadLock original(photo.picture.get());
    for (int y = 0; y < 480; y += 100)
        EXPECT_TRUE(std::equal(back.colors->row(y), back.colors->row(y) + 640 * 3, original.pixels().row(y))) << y;
    EXPECT_TRUE(KblStorePicture(0).empty());

    const OwnedImage withAlpha = createImage(gradient(10, 10));
    // 255 and 254 lie on both sides of the limit in isOpaque; a single row with 254 must keep the
    // mask.
    for (const int least : {255, 254}) {
        OwnedImage alpha = createImage(10, 10, 8);
        for (int y = 0; y < 10; ++y)
            std::fill_n(WriteLock(alpha.get()).pixels().row(y), 10, uint8_t(y == 5 ? least : 255));
        WriteLock(withAlpha.get())->alphaImage = std::move(alpha);
        EXPECT_EQ(bool(KblReadStoredPicture(KblStorePicture(withAlpha.get()), {}).opacity), least < 255) << least;
    }
}
