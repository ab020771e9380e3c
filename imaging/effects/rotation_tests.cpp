/*
 * Tests rotation with pictures whose turned pixels can be predicted. Quarter turns are checked
 * pixel by pixel in several depths, other angles by canvas size, corner colour and one point
 * inside. The last test follows an image with a display angle: setting the angle, requesting the
 * rotated copy twice, examining its mask and returning to 0.
 */
#include "imaging/effects/rotation.h"

#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/test_pictures.h"
#include "imaging/effects/transparency.h"

TEST(Rotation, QuarterTurnsKeepEveryPixel) {
    for (const int depth : {1, 4, 8, 24}) {
        // At 1 and 4 bits, 37 pixels don't fill whole bytes, so errors in the handling of row ends
        // become visible.
        const Pixels pixels = newPixels(37, 22, depth);
        Random random(9);
        for (size_t i = 0; i < pixels->byteCount(); ++i)
            pixels->bits[i] = uint8_t(random.next() >> 2);
        const OwnedImage image = createImage(pixels);
        // -90 must equal 270 and 450 must equal 90.
        for (const int degrees : {90, -90, 180, 270, 450}) {
            const OwnedImage turned(KBLRotateImage(image.get(), degrees, 0, nullptr));
            for (const auto [x, y] : {POINT{0, 0}, {36, 4}, {17, 21}}) {
                // Clockwise by 90 degrees, the picture becomes 22 wide and 37 high, and its bottom
                // row becomes the left column: 36, 4 moves to 17, 36.
                const POINT to = degrees == 180                    ? POINT{36 - x, 21 - y}
                                 : degrees == 90 || degrees == 450 ? POINT{21 - y, x}
                                                                   : POINT{y, 36 - x};
                EXPECT_EQ(colorAt(turned.get(), to.x, to.y), colorAt(image.get(), x, y)) << depth << " " << degrees;
            }
        }
        OwnedImage round(KBLCreateImageFrom(image.get(), 0));
        // The new image is complete before reset() frees the one it was made from.
        for (int i = 0; i < 4; ++i)
            round.reset(KBLRotateImage(round.get(), 90, 0, nullptr));
        EXPECT_TRUE(KBLCompareImages(image.get(), round.get()));
    }
}

TEST(Rotation, OtherAnglesOnALargerCanvas) {
    const OwnedImage image = createImage(gradient(101, 61));
    const OwnedImage turned(KBLRotateImage(image.get(), 30, 0, nullptr)), smooth(KBLRotateImageEx(image.get(), 30));
    for (const HIMAGE one : {turned.get(), smooth.get()}) {
        EXPECT_EQ(colorAt(one, 0, 0), 0xFFFFFFu);
        const int width = KBLWidth(one), height = KBLHeight(one);
        // The width is w * cos + h * sin, here 87.5 + 30.5 = 118. The tolerance allows for the
        // rounding of the corners.
        EXPECT_NEAR(width, 101 * 0.866 + 61 * 0.5, 2.5);
        EXPECT_NEAR(height, 101 * 0.5 + 61 * 0.866, 2.5);
        // A point 30 pixels to the right of the centre moves down, since the rotation is clockwise.
        const uint32_t seen = colorAt(one, width / 2 + 26, height / 2 + 15), wanted = colorAt(image.get(), 80, 30);
        // The offset 30, 0 from the centre 50, 30 becomes 26, 15 after 30 degrees. The gradient
        // changes little between neighbours, so small shifts stay within the tolerance.
        EXPECT_NEAR(int(seen & 255), int(wanted & 255), 6);
        EXPECT_NEAR(int(seen >> 8 & 255), int(wanted >> 8 & 255), 6);
    }
    const OwnedImage small(KBLCreateImage(20, 20, 4));
    // With whiteBackground the corner has the palette index nearest to white, 15 here; 255
    // wouldn't fit into 4 bits.
    EXPECT_EQ(KBLSuckColorIndex(OwnedImage(KBLRotateImage(small.get(), 45, 1, nullptr)).get(), 0, 0), 15);

    POINT a{100, 0}, b{}, c{}, d{0, 100};
    // Half a turn backwards is -2 quarter turns, and the points must stay as they are.
    EXPECT_EQ(KBLRotateRect(0, 0, -180, &a, &b, &c, &d), -2);
    EXPECT_EQ(a, (POINT{100, 0}));
    // 100 * cos 45 is 70.7 and appears as 70, so coordinates are cut off, not rounded.
    EXPECT_EQ(KBLRotateRect(0, 0, 45, &a, &b, &c, &d), 70);
    EXPECT_EQ(a, (POINT{70, 70}));
    EXPECT_EQ(d, (POINT{-70, 70}));
}

TEST(Rotation, AnImageKeepsItsTurnedCopy) {
    const OwnedImage image = createImage(gradient(40, 30));
    EXPECT_TRUE(KBLSetImageRotateAngle(image.get(), 370));
    EXPECT_EQ(KBLGetImageRotateAngle(image.get()), 10);
    const HIMAGE turned = KBLGetImageRotateImage(image.get());
    ASSERT_TRUE(turned);
    // The second request must return the same handle. It belongs to the image, so the test doesn't
    // free it, unlike the mask below.
    EXPECT_EQ(KBLGetImageRotateImage(image.get()), turned);
    EXPECT_TRUE(KBLIsImageTransparent(image.get()));
    const OwnedImage mask(KBLGetImageTransparentImage(image.get()));
    EXPECT_EQ(KBLWidth(mask.get()), KBLWidth(turned));
    // In the mask, 1 marks the corners outside the picture and 0 the picture itself.
    EXPECT_EQ(KBLSuckColorIndex(mask.get(), 0, 0), 1);
    EXPECT_EQ(KBLSuckColorIndex(mask.get(), KBLWidth(turned) / 2, KBLHeight(turned) / 2), 0);
    EXPECT_TRUE(KBLSetImageRotateAngle(image.get(), 0));
    EXPECT_EQ(KBLGetImageRotateImage(image.get()), 0);
}
