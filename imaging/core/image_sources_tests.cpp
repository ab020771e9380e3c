/*
 * Checks the ways into and out of an image: packed blocks, duplicates, the clipboard, masks and
 * ink separation. The pictures are tiny or generated, so the expected values can be worked out by
 * hand or compared with a fresh gradient. blockOf() allocates blocks that the test has to free
 * itself. The clipboard test really replaces the clipboard's contents, and its last check relies
 * on what the loop before it has left there.
 */
#include "imaging/core/formats.h"
#include "imaging/core/image_sources.h"

#include <cstring>

#include "imaging/core/images.h"
#include "imaging/core/pages.h"
#include "imaging/core/test_images.h"
#include "platform/base/memory_block.h"

namespace {
HGLOBAL blockOf(const BITMAPINFOHEADER& info, const std::vector<uint32_t>& words) {
    HGLOBAL block = GlobalAlloc(GHND, sizeof info + words.size() * 4);
    const BlockLock<uint8_t> bytes(block);
    std::memcpy(bytes.get(), &info, sizeof info);
    std::memcpy(bytes.get() + sizeof info, words.data(), words.size() * 4);
    return block;
}

TEST(ImageSources, UnpackBitmaps) {
    struct Case {
        const char* what;
        BITMAPINFOHEADER info;
        std::vector<uint32_t> words; // colours or masks, followed by pixels
        int depth;
        uint32_t color;
    };
    // The first block has two colours, and pixel value 1 selects the second. 0x7C00 has all five
    // red bits set, so red becomes 0xFF. The masks put red in the lowest byte, so 0x030201 reads
    // as red 1, green 2, blue 3. A height of -2 makes the first stored row the top one.
    const Case cases[] = {
        {"few colours", {.biWidth = 1, .biHeight = 1, .biBitCount = 8, .biClrUsed = 2}, {0, 0x112233, 1}, 8, 0x112233},
        {"16 bits", {.biWidth = 1, .biHeight = 1, .biBitCount = 16}, {0x7C00}, 24, 0xFF0000},
        {"masks",
         {.biWidth = 1, .biHeight = 1, .biBitCount = 32, .biCompression = 3},
         {0xFF, 0xFF00, 0xFF0000, 0x030201},
         24,
         0x010203},
        {"top down", {.biWidth = 1, .biHeight = -2, .biBitCount = 32}, {0x111111, 0x222222}, 24, 0x111111},
    };
    for (const auto& [what, info, words, depth, color] : cases) {
        HGLOBAL block = blockOf(info, words);
        const OwnedImage image(KBLCreateImageFromGlobal(block));
        ASSERT_EQ(KBLbpp(image.get()), depth) << what;
        EXPECT_EQ(colorAt(image.get(), 0, 0), color) << what;
        GlobalFree(block);
    }
    // Some programs copy blocks to the clipboard that are shorter than their header specifies.
    HGLOBAL wrong = blockOf({.biWidth = 1000, .biHeight = 1000, .biBitCount = 24}, {1, 2, 3});
    EXPECT_EQ(KBLCreateImageFromGlobal(wrong), 0);
    GlobalFree(wrong);
    EXPECT_EQ(KBLCreateImageFromGlobal(nullptr), 0);
}

TEST(ImageSources, CopyWithAllThatBelongsToThePicture) {
    const OwnedImage image = createImage(gradient(10, 10));
    {
        const WriteLock writing(image.get());
        writing->transparency[0] = {.red = 255};
        writing->transparencyCount = 1;
        writing->alphaImage = createImage(10, 10, 8);
        writing->format.format = tiffFormat;
    }
    KblAddPage(image.get(), KBLCreateImage(3, 3, 1), 1);
    const OwnedImage copy(KblImageDuplicate(image.get()));
    const ReadLock reading(copy.get());
    EXPECT_EQ(reading->transparencyCount, 1);
    EXPECT_EQ(reading->format.format, tiffFormat);
    EXPECT_NE(reading->alphaImage.get(), ReadLock(image.get())->alphaImage.get());
    EXPECT_EQ(KBLWidth(KblGetPage(copy.get(), 2)), 3);

    EXPECT_EQ(KBLCreateImageFrom(image.get(), 1), image.get());
    // Sharing has raised the count to 2, so one reference is left after this, which the OwnedImage
    // gives up at the end.
    KBLDeleteImage(image.get());
    EXPECT_EQ(KBLWidth(image.get()), 10);
}

TEST(ImageSources, TravelOverTheClipboard) {
    const OwnedImage image = createImage(gradient(7, 5));
    for (int format : {8, 2}) {
        ASSERT_EQ(KBLCopyImageToClipboard(nullptr, image.get(), format, 1), 1) << format;
        const OwnedImage back(KBLCreateImageFromClipboard(nullptr));
        EXPECT_GT(psnr(ReadLock(back.get()).pixels(), *gradient(7, 5)), 99) << format;
    }
    EXPECT_EQ(KBLCopyImageToClipboard(nullptr, image.get(), 3, 1), 0);
    EXPECT_NE(OwnedImage(KBLCreateImageFromClipboard(nullptr)).get(), 0) << "a refused format empties nothing";
}

TEST(ImageSources, SelectPixels) {
    const OwnedImage image = createImage(4, 1, 24);
    const uint8_t pixels[] = {10, 0, 245, 11, 0, 245, 0, 0, 244, 0, 10, 255};
    std::memcpy(WriteLock(image.get()).pixels().bits, pixels, sizeof pixels);
    const KblTransparencyEntry red{.red = 255, .tolerance = 10}, index{.kind = KblTransparencyEntry::index};
    const auto selected = [&](HIMAGE source, std::vector<KblTransparencyEntry> entries) {
        const OwnedImage mask(KBLCreateMaskImageFrom(source, entries.data(), int(entries.size())));
        return ReadLock(mask.get()).pixels().bits[0];
    };
    // The bytes are blue, green, red. Pixels 1 and 4 are at most 10 away from pure red in each
    // channel; the second has blue 11 and the third red 244, which is 11 away. So the bits are
    // 1001, or 0x90.
    EXPECT_EQ(selected(image.get(), {red}), 0x90);
    EXPECT_EQ(selected(image.get(), {index}), 0);
    // The entry for red 244 adds the third pixel: 1011.
    EXPECT_EQ(selected(image.get(), {red, {.red = 244}}), 0xB0);
    // The pixels of the new image have index 0, which the default entry selects; three set bits
    // give 0xE0.
    EXPECT_EQ(selected(createImage(3, 1, 4).get(), {index}), 0xE0);
}

TEST(ImageSources, SeparateInks) {
    const OwnedImage image = createImage(1, 1, 24);
    std::memset(WriteLock(image.get()).pixels().bits, 100, 3);
    const auto ink = [&](int which, int positive) {
        return colorAt(OwnedImage(KBLCreateImageSeparateColor(image.get(), which, positive)).get(), 0, 0) & 255;
    };
    // Grey 100 needs 155 of each ink. All of it moves to black, so nothing is left for cyan.
    EXPECT_EQ(ink(5, 1), 155u);
    EXPECT_EQ(ink(5, 0), 100u);
    EXPECT_EQ(ink(2, 1), 0u);
}
} // namespace
