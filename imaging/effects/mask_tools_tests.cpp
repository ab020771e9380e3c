/*
 * Compares masks and transparency with results worked out by hand or by naiveFill(), a slow but
 * simple model. The tests write bytes through KBLGetBits(), whose first row is the bottom one,
 * while bitAt(), naiveFill() and sampleAt() count rows from the top. In a 1-bit mask the highest
 * bit of a byte is the leftmost pixel, and a set bit hides it.
 */
#include "imaging/effects/mask_tools.h"

#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/rotation.h"
#include "imaging/effects/test_pictures.h"
#include "imaging/effects/transparency.h"

namespace {
// A point outside the mask gives -1 and so counts as not set.
bool bitAt(HIMAGE mask, int x, int y) { return KBLSuckColorIndex(mask, x, y) == 1; }

// A simple flood fill from pixel to pixel.
std::vector<bool> naiveFill(const PixelMemory& pixels, const KblTransparencyEntry& entry) {
    // Keeps the open points in a list instead of calling itself, so that large regions can't
    // exhaust the call stack.
    const int width = pixels.width, height = pixels.height;
    std::vector<bool> filled(size_t(width * height));
    std::vector<POINT> open{{entry.seedX, entry.seedY}};
    while (!open.empty()) {
        const POINT at = open.back();
        open.pop_back();
        // Neighbours are pushed unchecked, so points outside are dropped here. Dropping those
        // already filled is what ends the loop.
        if (at.x < 0 || at.y < 0 || at.x >= width || at.y >= height || filled[size_t(at.y * width + at.x)]) continue;
        const uint8_t* pixel = pixels.row(at.y) + 3 * at.x;
        // The channel that differs most decides, and the limit itself still matches: with 102 and
        // a tolerance of 2, values from 100 to 104 pass.
        if (std::max({std::abs(pixel[0] - entry.blue), std::abs(pixel[1] - entry.green),
                      std::abs(pixel[2] - entry.red)}) > entry.tolerance)
            continue;
        filled[size_t(at.y * width + at.x)] = true;
        for (const auto [x, y] : {POINT{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
            open.push_back({at.x + x, at.y + y});
    }
    return filled;
}
} // namespace

TEST(Masks, FloodFillEqualsTheNaiveOne) {
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        const Pixels pixels = newPixels(61, 47, 24);
        Random random(seed);
        // About 62 of 100 pixels get a grey from 100 to 104, which the entry below accepts, the
        // others 200, which it rejects. This gives winding regions with holes.
        for (int y = 0; y < 47; ++y)
            for (int i = 0; i < 183; i += 3)
                std::fill_n(pixels->row(y) + i, 3, uint8_t(random.next() % 100 < 62 ? 100 + random.next() % 5 : 200));
        const OwnedImage image = createImage(copyPixels(*pixels));
        const KblTransparencyEntry entry{
            102, 102, 102, 2, KblTransparencyEntry::region, random.next() % 61, random.next() % 47};
        const OwnedImage mask(KBLFloodFillMask(image.get(), &entry));
        const std::vector<bool> wanted = naiveFill(*pixels, entry);
        // No mask is made if the seed pixel itself doesn't match; the loop below is skipped then.
        ASSERT_EQ(bool(mask), wanted[size_t(entry.seedY * 61 + entry.seedX)]);
        for (int i = 0; mask && i < 61 * 47; ++i)
            ASSERT_EQ(bitAt(mask.get(), i % 61, i / 61), wanted[size_t(i)]) << seed;
        KBLSetImageTransparent(image.get(), &entry, 1); // regions in the image's transparency use the same fill
        EXPECT_TRUE(!mask || KBLCompareImages(mask.get(), OwnedImage(KBLGetImageTransparentImage(image.get())).get()));
    }
}

TEST(Masks, ColorRangesAndUnions) {
    const OwnedImage image(KBLCreateImage(10, 1, 24)), mask(KBLCreateImage(10, 1, 1)), other(KBLCreateImage(10, 1, 1));
    for (int x = 0; x < 10; ++x)
        std::fill_n(KBLGetBits(image.get()) + 3 * x, 3, uint8_t(x * 10));
    // The second colour is a tolerance, not the end of a range: 10 plus or minus 20 takes the
    // greys up to 30, which are the first four pixels, 0xF0.
    EXPECT_TRUE(KBLMaskFillByColor(image.get(), mask.get(), RGB(10, 10, 10), RGB(20, 20, 20), 1));
    EXPECT_EQ(KBLGetBits(mask.get())[0], 0xF0);
    // A last argument of 0 clears the matching pixels. Only pixel 1 is exactly 10, so 0xF0 loses
    // 0x40.
    EXPECT_TRUE(KBLMaskFillByColor(image.get(), mask.get(), RGB(10, 10, 10), 0, 0));
    EXPECT_EQ(KBLGetBits(mask.get())[0], 0xB0);
    KBLGetBits(other.get())[1] = 0x40;
    const OwnedImage both(KBLCreateMaskCombineEx(mask.get(), other.get()));
    EXPECT_EQ(KBLGetBits(both.get())[0], 0xB0);
    EXPECT_EQ(KBLGetBits(both.get())[1], 0x40);
    // The second image has 24 bits and is no mask.
    EXPECT_EQ(KBLCreateMaskCombineEx(mask.get(), image.get()), 0);
    EXPECT_EQ(KBLCreateMaskCombine(0, 0, 0), 0);
    // A single mask comes back as the same handle, not as a copy.
    EXPECT_EQ(OwnedImage(KBLCreateMaskCombine(0, 0, mask.get())).get(), mask.get());
}

TEST(Masks, DrawingThroughThem) {
    const Pixels source = noise(30, 20, 24);
    const OwnedImage image = createImage(copyPixels(*source)), mask(KBLCreateImage(30, 20, 1)),
                     alpha(KBLCreateImage(30, 20, 8));
    KBLGetBits(mask.get())[4] = 0x80; // hides the first pixel of the second row from the bottom
    std::fill_n(KBLGetBits(alpha.get()), KBLSizeImage(alpha.get()), uint8_t(100));
    const BITMAPINFOHEADER info{.biWidth = 25, .biHeight = 25, .biBitCount = 24};
    // Returns null if nothing was drawn. The value 77 marks target bytes that stayed untouched.
    const auto drawn = [&](int x1, int y1, int x2, int y2, HIMAGE through, HIMAGE hidden) {
        Pixels target = newPixels(25, 25, 24);
        std::fill_n(target->bits, target->byteCount(), 77);
        const int done =
            KBLStretchBltTransparent(0, &info, target->bits, x1, y1, x2, y2, image.get(), 0, through, hidden, 1, 0);
        return done ? target : nullptr;
    };
    EXPECT_FALSE(drawn(0, 0, 30, 20, 0, 0)); // opaque images aren't drawn by this function
    // The rectangle begins 5 pixels left of the target, so column 0 shows source column 5. Its
    // last row is 22, and row 23 must keep its 77.
    const Pixels moved = drawn(-5, 3, 25, 23, 0, mask.get());
    EXPECT_EQ(sampleAt(*moved, 0, 3, 1), sampleAt(*source, 5, 0, 1));
    EXPECT_EQ(sampleAt(*moved, 24, 22, 1), sampleAt(*source, 29, 19, 1));
    EXPECT_EQ(sampleAt(*moved, 24, 23, 1), 77);
    // This alpha counts the other way round than the one stored in an image: 100 leaves the source
    // a weight of 255 - 100 = 155. A source value of 177 would give 77 + (100 * 155 >> 8) = 137.
    const Pixels mixed = drawn(0, 0, 30, 20, alpha.get(), mask.get());
    EXPECT_EQ(sampleAt(*mixed, 0, 18, 0), 77);
    EXPECT_EQ(sampleAt(*mixed, 1, 18, 0), 77 + ((sampleAt(*source, 1, 18, 0) - 77) * 155 >> 8));
    const Pixels doubled = drawn(0, 0, 60, 40, 0, mask.get());
    EXPECT_EQ(sampleAt(*doubled, 24, 24, 2), sampleAt(*source, 12, 12, 2));

    const HIMAGE channel = KBLCreateImage(30, 20, 8); // the alpha of the image itself, in which 255 is opaque
    // The first half of the memory is the lower ten rows, so row 15 is opaque and row 5 invisible.
    std::fill_n(KBLGetBits(channel), KBLSizeImage(channel) / 2, uint8_t(255));
    KBLSetImageTransparentEx(image.get(), channel);
    const Pixels faded = drawn(0, 0, 30, 20, 0, 0);
    EXPECT_EQ(sampleAt(*faded, 5, 5, 1), 77);
    EXPECT_NEAR(sampleAt(*faded, 5, 15, 1), sampleAt(*source, 5, 15, 1), 1);
}

TEST(Transparency, EntriesAndMasks) {
    const OwnedImage image(KBLCreateImage(8, 2, 8));
    KBLGetBits(image.get())[3] = 5;
    EXPECT_FALSE(KBLIsImageTransparent(image.get()));
    KblTransparencyEntry entries[12];
    // Entries of this kind hold the palette index in `blue`.
    entries[0] = {.blue = 5, .kind = KblTransparencyEntry::index};
    for (int i = 1; i < 12; ++i)
        entries[i] = {.blue = 100 + i, .kind = KblTransparencyEntry::index};
    // Twelve entries are accepted without an error, but only the first ten are kept.
    EXPECT_TRUE(KBLSetImageTransparent(image.get(), entries, 12));
    int count = 0;
    EXPECT_EQ(KBLGetImageTransparentData(image.get(), &count)[9], entries[9]);
    EXPECT_EQ(count, 10);
    {
        // Pixel 3 of the bottom row has the index 5, and 0x80 >> 3 is 0x10.
        const OwnedImage mask(KBLGetImageTransparentImage(image.get()));
        EXPECT_EQ(KBLGetBits(mask.get())[0], 0x10);
        // Tells whether the caller has to release the alpha. It does here, since the alpha is
        // newly made from the entries.
        int owned = 0;
        const OwnedImage alpha(KblGetTransparencyAsAlpha(image.get(), owned));
        EXPECT_TRUE(owned);
        EXPECT_EQ(KBLGetBits(alpha.get())[3], 0);
        EXPECT_EQ(KBLGetBits(alpha.get())[4], 255);
    }
    EXPECT_TRUE(KBLSetImageTransparent(image.get(), nullptr, 0));
    EXPECT_FALSE(KBLIsImageTransparent(image.get()));

    const OwnedImage colors(KBLCreateImage(8, 2, 24));
    EXPECT_FALSE(KBLSetImageTransparentEx(image.get(), colors.get()));
    const HIMAGE alpha = KBLCreateImage(8, 2, 8);
    EXPECT_TRUE(KBLSetImageTransparentEx(image.get(), alpha));
    // Starts as 1 to show that it is cleared when the image's own alpha is returned.
    int owned = 1;
    EXPECT_EQ(KblGetTransparencyAsAlpha(image.get(), owned), alpha);
    EXPECT_FALSE(owned);
    // Passing 0 removes the alpha, although the result is 0 as well.
    EXPECT_FALSE(KBLSetImageTransparentEx(image.get(), 0));
    EXPECT_FALSE(KBLIsImageTransparent(image.get()));
}
