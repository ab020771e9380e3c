/*
 * Runs the picture functions on small random or hand-made images, mostly at several colour depths,
 * and checks the pixels at chosen points. Colours appear in two orders: colorAt() gives 0xRRGGBB,
 * while seenAt() and COLORREF values have red in the lowest byte. Points count from the top left,
 * but KBLGetBits() starts with the bottom row. Values written directly into the memory are
 * therefore found in the last row.
 */
#include "imaging/core/frame_extra.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/masks.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/test_pictures.h"
#include "imaging/effects/transparency.h"

namespace {
constexpr int depths[] = {1, 4, 8, 16, 24, 32};

// The fixed start value makes calls with equal arguments return equal pictures. For 16 bits, the
// layout with 5, 6 and 5 bits is used.
OwnedImage random(int width, int height, int bpp) {
    const Pixels pixels = newPixels(width, height, bpp == 16 ? bits565 : bpp);
    Random values(5);
    for (size_t i = 0; i < pixels->byteCount(); ++i)
        pixels->bits[i] = uint8_t(values.next() >> 3);
    return createImage(pixels);
}

// Rectangles include their right and bottom edges, so equal corners mean one pixel, and the
// average is its exact colour.
COLORREF seenAt(HIMAGE image, int x, int y) { return KBLSuckColor(image, x, y, x, y); }
} // namespace

TEST(PictureTools, ComparingSeesEveryPixelAndColor) {
    for (const int depth : depths) {
        const OwnedImage image = random(13, 9, depth), copy(KBLCreateImageFrom(image.get(), 0));
        EXPECT_TRUE(KBLCompareImages(image.get(), copy.get()));
        uint8_t* bottom = KBLGetBits(copy.get());
        // Changes one pixel of the bottom row; the same operation below restores it.
        bottom[0] ^= 0x80;
        EXPECT_FALSE(KBLCompareImages(image.get(), copy.get())) << depth;
        bottom[0] ^= 0x80;
        // 13 pixels need 13 bits or 6.5 bytes, but rows take 4 or 8 bytes, so the last byte holds
        // no pixel and must be ignored.
        if (depth < 8) bottom[KBLGetScanBytes(copy.get()) - 1] ^= 1; // an unused bit at the end of the row
        EXPECT_TRUE(KBLCompareImages(image.get(), copy.get())) << depth;
        if (depth > 8) continue;
        // The pixels are equal again, so only the palette can make the difference.
        KBLGetBitmapInfoHeader(copy.get())->bmiColors[0].rgbBlue ^= 1;
        EXPECT_FALSE(KBLCompareImages(image.get(), copy.get())) << depth;
    }
    const OwnedImage image = random(5, 5, 24), masked(KBLCreateImageFrom(image.get(), 0));
    // The mask hides nothing, but an image that has one still differs from an image without.
    KBLSetImageTransparentEx(masked.get(), KBLCreateImage(5, 5, 1));
    EXPECT_FALSE(KBLCompareImages(image.get(), masked.get()));
    EXPECT_FALSE(KBLCompareImages(image.get(), 0));
}

TEST(PictureTools, MirroringCuttingAndInverting) {
    const KblTransparencyEntry region{.kind = KblTransparencyEntry::region, .seedX = 3, .seedY = 1};
    for (const int depth : depths) {
        const OwnedImage image = random(13, 9, depth), copy(KBLCreateImageFrom(image.get(), 0));
        KBLSetImageTransparent(copy.get(), &region, 1);
        // Flag 3 mirrors in both directions. The point that identifies the region moves along,
        // from 3, 1 to 12 - 3 = 9 and 8 - 1 = 7.
        KBLFlipImage(copy.get(), 3);
        int count = 0;
        const KblTransparencyEntry* mirrored = KBLGetImageTransparentData(copy.get(), &count);
        EXPECT_EQ((POINT{mirrored->seedX, mirrored->seedY}), (POINT{9, 7}));
        // Without this, the comparison with the original below would fail because of the region.
        KBLSetImageTransparent(copy.get(), nullptr, 0);
        for (const auto [x, y] : {POINT{0, 0}, {12, 3}, {5, 8}})
            EXPECT_EQ(seenAt(image.get(), x, y), seenAt(copy.get(), 12 - x, 8 - y)) << depth;
        // The two single directions in the other order must undo the combined flip.
        KBLFlipImage(copy.get(), 2);
        KBLFlipImage(copy.get(), 1);
        EXPECT_TRUE(KBLCompareImages(image.get(), copy.get())) << depth;
        KBLInvert(copy.get());
        EXPECT_TRUE(depth == 16 || seenAt(copy.get(), 4, 4) == (seenAt(image.get(), 4, 4) ^ 0xFFFFFF)) << depth;
        // With 4 and 8 bits only the palette is inverted, so the bytes stay the same; at the other
        // depths they change.
        EXPECT_EQ(KBLGetBits(copy.get())[0] == KBLGetBits(image.get())[0], depth == 4 || depth == 8);

        // The corners are given in reverse order. Both edges belong to the part, so it is 11 - 3 +
        // 1 = 9 wide and 7 - 1 + 1 = 7 high.
        const OwnedImage part(KBLCropImage(image.get(), 11, 7, 3, 1));
        ASSERT_EQ(KBLWidth(part.get()), 9);
        ASSERT_EQ(KBLHeight(part.get()), 7);
        for (const auto [x, y] : {POINT{0, 0}, {8, 6}, {5, 2}})
            EXPECT_EQ(seenAt(part.get(), x, y), seenAt(image.get(), x + 3, y + 1)) << depth;
    }
    // What lies outside the image is cut off: columns -5 to 2 leave 0 to 2.
    const OwnedImage image = random(10, 10, 24), corner(KBLCropImage(image.get(), -5, -5, 2, 2));
    EXPECT_EQ(KBLWidth(corner.get()), 3);
    EXPECT_EQ(seenAt(corner.get(), 2, 2), seenAt(image.get(), 2, 2));
}

TEST(PictureTools, CuttingTakesTransparencyAlong) {
    const OwnedImage image = random(20, 20, 8);
    const HIMAGE mask = KBLCreateImage(20, 20, 1);
    KBLGetBits(mask)[0] = 0x40; // bottom row, second pixel
    KBLSetImageTransparentEx(image.get(), mask);
    const KblTransparencyEntry entry{.blue = 7, .kind = KblTransparencyEntry::index};
    // The image now has a mask and an entry at once, and both must survive.
    KBLSetImageTransparent(image.get(), &entry, 1);
    const OwnedImage part(KBLCropImageEx(image.get(), 1, 10, 9, 19, 1));
    int count = 0;
    EXPECT_EQ(*KBLGetImageTransparentData(part.get(), &count), entry);
    const HIMAGE cut = KBLGetImageTransparentImageEx(part.get());
    EXPECT_EQ(KBLHeight(cut), 10);
    // The part begins with column 1 and keeps the bottom row, so the marked pixel moves from 0x40
    // to 0x80.
    EXPECT_EQ(KBLGetBits(cut)[0], 0x80);
}

// The transparent region consists of columns that are connected above the cropped part. Cropping removes the point that
// identifies the region, and splits it into single columns.
TEST(PictureTools, CuttingKeepsTransparentRegions) {
    // The upper 5 rows connect the columns, and the seed 30, 2 lies in them. Cropping from row 10
    // on removes both, cropping from row 0 keeps them.
    constexpr int size = 50;
    for (const int gap : {20, 2}) { // with the second gap, there are more pieces than an image can store
        const OwnedImage image(KBLCreateImage(size, size, 24));
        const Pixels levels = WriteLock(image.get())->pixels;
        // The columns are tested before the last row and so reach the bottom. With a gap of 20,
        // the columns 20 and 40 remain in the part; with a gap of 2, there are 23 from 4 to 48.
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                std::fill_n(levels->row(y) + 3 * x, 3, uint8_t(y < 5 || x % gap == 0 ? 200 : y == size - 1 ? 0 : 50));
        const KblTransparencyEntry region{
            .red = 200, .green = 200, .blue = 200, .kind = KblTransparencyEntry::region, .seedX = 30, .seedY = 2};
        KBLSetImageTransparent(image.get(), &region, 1);
        for (const int top : {0, 10}) {
            // Corners in reverse order again: columns 3 to 49, 47 in all, and the rows from `top`
            // on.
            const OwnedImage part(KBLCropImageEx(image.get(), size - 1, size - 1, 3, top, 1));
            const Pixels now = opacityOf(*ReadLock(part.get())), before = opacityOf(*ReadLock(image.get()));
            // The opacity of every pixel must be the same as at its old place, 3 columns further
            // right and `top` rows further down.
            for (int y = 0; y < size - top; ++y)
                ASSERT_TRUE(std::equal(now->row(y), now->row(y) + size - 3, before->row(y + top) + 3)) << gap << top;
        }
    }
}

TEST(PictureTools, ResizingByMethod) {
    for (const int depth : {1, 4, 8, 24, 32}) {
        const OwnedImage image = random(12, 10, depth), large(KBLNewSizeImage(image.get(), 36, 20, nullptr));
        // The image grows by 3 and 2, so the point 16, 7 shows the source pixel 5, 3.
        for (const auto [x, y] : {POINT{0, 0}, {35, 19}, {16, 7}})
            EXPECT_EQ(colorAt(large.get(), x, y), colorAt(image.get(), x / 3, y / 2)) << depth;
        // Method 3 interpolates, which fails for palette images of 4 and 8 bits but works with 1
        // bit.
        const OwnedImage smooth(KBLNewSizeImageEx(image.get(), 24, 20, 3, nullptr));
        EXPECT_EQ(bool(smooth), depth != 4 && depth != 8);
    }
    // A width of 1 is refused.
    EXPECT_EQ(KBLNewSizeImage(random(9, 9, 24).get(), 1, 5, nullptr), 0);
    // The size may also grow: 100 x 100 in a box of 300 x 200 becomes 200 x 200, because the
    // height is the tighter limit.
    for (const auto& [from, box, wanted] :
         {std::tuple(SIZE{200, 100}, SIZE{50, 50}, SIZE{50, 25}), {{100, 100}, {300, 200}, {200, 200}}}) {
        // Hold the box before the call and the fitted size after it.
        int width = box.cx, height = box.cy;
        EXPECT_TRUE(KBLNewSizeCalculateProp(from.cx, from.cy, &width, &height));
        EXPECT_EQ((SIZE{width, height}), wanted);
    }
}

TEST(PictureTools, ColorsUnderPoints) {
    const OwnedImage image(KBLCreateImage(4, 1, 24));
    // Blue comes first in memory. The averages are 45, 30 and 15 for blue, green and red, thus
    // 0x2D, 0x1E and 0x0F.
    const uint8_t pixels[] = {30, 20, 10, 60, 40, 20};
    std::copy(pixels, pixels + 6, KBLGetBits(image.get()));
    EXPECT_EQ(KBLSuckColor(image.get(), 1, 0, 0, 0), 0x002D1E0Fu);
    // The rectangle covers the whole image, but only its corners count, and none is inside.
    EXPECT_EQ(KBLSuckColor(image.get(), -3, -3, 9, 9), CLR_INVALID);
    EXPECT_EQ(KBLSuckColorIndex(image.get(), 0, 0), -1);
    const OwnedImage small(KBLCreateImage(5, 2, 4));
    // Two pixels in one byte, the left one in the upper half: index 2, then 12. Row 1 is the
    // bottom one.
    KBLGetBits(small.get())[0] = 0x2C;
    EXPECT_EQ(KBLSuckColorIndex(small.get(), 1, 1), 12);
    EXPECT_EQ(KBLSuckColorIndex(small.get(), 5, 0), -1);
    int counts[256];
    // Two of the ten pixels were set, to 2 and 12; the other eight have index 0.
    EXPECT_EQ(KBLNumColorUsed(small.get(), counts), 3);
    EXPECT_EQ(counts[0], 8);
    EXPECT_EQ(KBLWidthFrameScreen(small.get()), 5);
    EXPECT_EQ(KBLWidthFrameScreenReal(small.get()), 0);
    {
        // The block ends the write lock before the image is read again.
        WriteLock writing(small.get());
        writing->frameLoaded = true;
        writing->animInfo = std::make_shared<AnimFrameExtra>(AnimFrameExtra{320, 200});
    }
    EXPECT_EQ(KBLHeightFrameScreen(small.get()), 200);
}

TEST(PictureTools, ChangingColors) {
    const OwnedImage image(KBLCreateImage(9, 1, 8));
    const uint8_t row[] = {1, 2, 3, 1, 2, 3, 1, 2, 3};
    std::copy(row, row + 9, KBLGetBits(image.get()));
    // Turns 0xRRGGBB into the order of COLORREF.
    const auto color = [&](int index) {
        const uint32_t rgb = colorAt(image.get(), index, 0);
        return RGB(int(rgb >> 16), int(rgb >> 8 & 255), int(rgb & 255));
    };
    // Columns 1 and 2 hold the indices 2 and 3.
    const COLORREF two = color(1), three = color(2);
    EXPECT_FALSE(KBLChangeColorToColor(image.get(), two, RGB(1, 2, 3))); // not in the palette
    // Pixels with index 2 become 3, as in column 4. The next call turns these and the old ones
    // into 200, so only 1 and 200 are left.
    EXPECT_TRUE(KBLChangeColorToColor(image.get(), two, three));
    EXPECT_EQ(KBLSuckColorIndex(image.get(), 4, 0), 3);
    EXPECT_TRUE(KBLChangeIndexToIndexRef(image.get(), image.get(), 3, 200));
    EXPECT_EQ(KBLSuckColorIndex(image.get(), 5, 0), 200);

    const OwnedImage before(KBLCreateImageFrom(image.get(), 0));
    // Exchanges the two indices together with their colours: column 0 changes from 1 to 200, but
    // the picture looks the same.
    EXPECT_TRUE(KBLChangeIndexToIndex(image.get(), 200, 1, 1));
    EXPECT_EQ(KBLSuckColorIndex(image.get(), 0, 0), 200);
    for (int x = 0; x < 9; ++x)
        EXPECT_EQ(colorAt(before.get(), x, 0), colorAt(image.get(), x, 0));
}

TEST(Fills, ChessBoards) {
    struct Case {
        int width, height, offsetX, offsetY;
        const char* rows[4];
    };
    // A larger offset shifts the board to the left or up: with 1, the first field shows just its
    // second column. A shift by a whole field swaps the colours. If the fields have no width, the
    // second colour fills the image; if they have no height, the first does.
    for (const Case& one : {Case{2, 2, 0, 0, {"AABB", "AABB", "BBAA", "BBAA"}},
                            {2, 2, 1, 0, {"ABBA", "ABBA", "BAAB", "BAAB"}},
                            {2, 2, 2, 0, {"BBAA", "BBAA", "AABB", "AABB"}},
                            {2, 2, 0, 3, {"BBAA", "AABB", "AABB", "BBAA"}},
                            {0, 2, 0, 0, {"BBBB", "BBBB", "BBBB", "BBBB"}},
                            {2, 0, 0, 0, {"AAAA", "AAAA", "AAAA", "AAAA"}}}) {
        const OwnedImage image(KBLCreateImage(4, 4, 24));
        // As COLORREF values, the two letters are shades of red, so the upper byte of colorAt() is
        // the letter itself.
        EXPECT_TRUE(KBLFillImageByChessBoard(image.get(), one.width, one.height, one.offsetX, one.offsetY, 'A', 'B'));
        for (int y = 0; y < 4; ++y)
            for (int x = 0; x < 4; ++x)
                EXPECT_EQ(colorAt(image.get(), x, y) >> 16, uint32_t(one.rows[y][x])) << one.offsetX << one.offsetY;
    }
}

TEST(Fills, ThroughMasksAndAlphas) {
    for (const int depth : {1, 4, 8, 24, 32}) {
        const OwnedImage image = random(11, 3, depth), before(KBLCreateImageFrom(image.get(), 0)),
                         mask(KBLCreateImage(11, 3, 1));
        // An empty mask must leave the image unchanged.
        EXPECT_TRUE(KBLImageFillByColor(image.get(), mask.get(), 1));
        EXPECT_TRUE(KBLCompareImages(image.get(), before.get()));
        // The second byte starts with pixel 8, and 0x20 is its third bit, pixel 10.
        KBLGetBits(mask.get())[1] = 0x20; // the last pixel of the bottom row
        EXPECT_TRUE(KBLImageFillByColor(image.get(), mask.get(), 1));
        // The last argument is an index for images with a palette, otherwise a colour, of which 1
        // is the darkest red.
        if (depth <= 8)
            EXPECT_EQ(KBLSuckColorIndex(image.get(), 10, 2), 1);
        else
            EXPECT_EQ(colorAt(image.get(), 10, 2), 0x010000u);
        EXPECT_EQ(colorAt(image.get(), 9, 2), colorAt(before.get(), 9, 2));
        // The mask must have the size of the image.
        EXPECT_FALSE(KBLImageFillByColor(image.get(), OwnedImage(KBLCreateImage(10, 3, 1)).get(), 1));
    }
    const OwnedImage image(KBLCreateImage(6, 6, 8)), alpha(KBLCreateImage(3, 3, 8));
    KBLGetBits(alpha.get())[0] = 255;
    // The alpha lies at 2, -1, so its bottom left pixel falls on 2, 1 and its top row outside the
    // image. Index 9 is written where the alpha isn't 0 and everywhere beside it; only five pixels
    // under its zeros keep their value.
    EXPECT_TRUE(KBLImageClearByAlpha(image.get(), alpha.get(), 2, -1, 9));
    std::string seen;
    for (int y = 0; y < 6; ++y)
        for (int x = 0; x < 6; ++x)
            seen += KBLSuckColorIndex(image.get(), x, y) == 9 ? '#' : '.';
    EXPECT_EQ(seen, "##...#"
                    "###..#"
                    "######"
                    "######"
                    "######"
                    "######");
}

TEST(Fills, WhatDiffersFromTheBackground) {
    for (const int depth : {1, 4, 8}) {
        const OwnedImage image(KBLCreateImage(21, 9, depth));
        RECT rect;
        KBLFillImageByIndexColor(image.get(), 1);
        // Returns 1 if the whole image is background and 0 if it found something else.
        EXPECT_EQ(KBLGetOptimalRect(&rect, image.get(), 1), 1);
        for (const auto [x, y] : {POINT{5, 7}, {11, 3}}) {
            const WriteLock writing(image.get());
            // One byte for each pixel, packed to the depth of the image below.
            std::vector<uint8_t> row(21, 1);
            row[size_t(x)] = 0;
            packIndices(row.data(), depth, 21, writing.pixels().row(y));
        }
        EXPECT_EQ(KBLGetOptimalRect(&rect, image.get(), 1), 0);
        // The smallest rectangle around both points, with its right and bottom edges included.
        EXPECT_EQ(rect, (RECT{5, 3, 11, 7})) << depth;
    }
}

TEST(Fills, RepeatedPixelsOfAFrame) {
    const OwnedImage reference = createImage(gradient(40, 30));
    for (const bool allIndicesUsed : {false, true}) {
        const OwnedImage frame(KBLCreateImage(20, 20, 8));
        {
            const WriteLock writing(frame.get());
            // 400 pixels use all 256 indices in one run and only 0 to 2 in the other. In the
            // first, index 86 is overwritten at 6, 4 but remains in use at pixel 342, so no index
            // is free.
            for (int i = 0; i < 400; ++i)
                writing.pixels().row(i / 20)[i % 20] = uint8_t(allIndicesUsed ? i : i % 3);
            // The frame lies at 3, 4 on the reference, so its pixel 6, 4 is above 9, 8.
            const uint8_t* under = ReadLock(reference.get()).pixels().row(8) + 3 * 9;
            writing.pixels().colors[2] = {under[0], under[1], under[2], 0}; // the colour of the reference below (6, 4)
            writing.pixels().row(4)[6] = 2;
        }
        const int unique = KBLCompareImagesAndFillByUniqueColor(frame.get(), reference.get(), 3, 4);
        ASSERT_GE(unique, 0);
        int counts[256];
        KBLNumColorUsed(frame.get(), counts);
        EXPECT_EQ(KBLSuckColorIndex(frame.get(), 6, 4), unique);
        // Only the pixel that repeats the reference may have the new index, even when one had to
        // be freed for it.
        EXPECT_EQ(counts[unique], 1);
    }
    // A frame of 24 bits has no indices.
    EXPECT_EQ(KBLCompareImagesAndFillByUniqueColor(reference.get(), reference.get(), 0, 0), -1);
}
