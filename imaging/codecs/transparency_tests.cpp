// Transparency in files of every format.
#include "imaging/codecs/test_foreign.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"
#include "imaging/core/saving.h"

namespace {
// The left half is transparent and black, the right half is visible.
OwnedImage halfHidden(int depth) {
    // Only the right half is written below. The tests rely on the rows of newPixels starting as
    // zeros, so the left half holds colour or index 0.
    const Pixels pixels = newPixels(16, 8, depth);
    // With a grey ramp the index 100 shows as grey 100, so an 8-bit picture meets the same
    // expectation as a 24-bit one.
    if (depth == 8) setGreyRamp(*pixels);
    // The right half starts after 8 * depth / 8 bytes: at byte 24 for 24 bits, at byte 8 for 8
    // bits and at byte 1 for 1 bit.
    for (int y = 0; y < 8; ++y)
        std::fill_n(pixels->row(y) + 8 * depth / 8, 8 * depth / 8, uint8_t(100));
    return createImage(pixels);
}

OwnedImage withAlpha(int depth) {
    OwnedImage image = halfHidden(depth);
    const Pixels alpha = newPixels(16, 8, 8);
    for (int y = 0; y < 8; ++y)
        std::fill_n(alpha->row(y) + 8, 8, uint8_t(255));
    // The temporary lock ends with this statement, so the image is unlocked again when it is
    // returned.
    WriteLock(image.get())->alphaImage = createImage(alpha);
    return image;
}

OwnedImage withEntry(int depth, KblTransparencyEntry entry) {
    OwnedImage image = halfHidden(depth);
    const WriteLock writing(image.get());
    writing->transparency[0] = entry;
    // The entry in the array counts only together with this number, so both are set under one
    // lock.
    writing->transparencyCount = 1;
    return image;
}

// Saves each picture in each format that can take it, loads it again and looks at one pixel of
// either half.
TEST(Transparency, ShowsWhiteAndNeverWhatItHides) {
    const TestFolder folder;
    const struct {
        const char* name;
        OwnedImage image;
    } pictures[] = {
        {"alpha beside greys", withAlpha(8)},
        {"alpha beside colours", withAlpha(24)},
        {"a palette entry", withEntry(8, {.blue = 0, .kind = KblTransparencyEntry::index})},
        {"a colour", withEntry(24, {.kind = KblTransparencyEntry::color})},
        {"a region", withEntry(8, {.kind = KblTransparencyEntry::region, .seedX = 1, .seedY = 1})},
    };
    // A colorMode of 5 makes the second "tif" row a separate case. Rows with deep set to false are
    // skipped for the 24-bit pictures.
    const struct {
        int format;
        const char* extension;
        int colorMode = 0;
        bool deep = true; // needs more than a palette
    } formats[] = {
        {10, "pcx"}, {20, "gif", 0, false}, {30, "tif"}, {30, "tif", 5}, {40, "bmp"},  {50, "wpg", 0, false},
        {60, "ico"}, {80, "tga"},           {90, "jpg"}, {100, "png"},   {110, "bmi"},
    };
    for (const auto& [name, image] : pictures)
        for (const auto& [format, extension, colorMode, deep] : formats) {
            const ReadLock reading(image.get());
            // Where the entries themselves are kept, the hidden pixels needn't turn white, so the
            // check for white doesn't apply.
            const bool keeps = format == bmiFormat && !reading->alphaImage; // keeps the entries themselves
            if (keeps || (!deep && reading.pixels().bitsPerPixel > 8)) continue;
            SCOPED_TRACE(std::string(name) + " in " + extension);
            const std::string path = folder.path + "/a." + extension;
            const tagKxlFormatInfo info{.format = format, .quality = 100, .colorMode = colorMode};
            ASSERT_EQ(KblSaveImageToFile(path.c_str(), image.get(), &info, nullptr, nullptr, nullptr), 1);
            const OwnedImage back(KBLLoadImage(nullptr, path.c_str(), nullptr));
            // The hidden pixel was stored as black, so white here proves that its colour did not
            // get into the file.
            EXPECT_EQ(colorAt(back.get(), 1, 1), 0xFFFFFFu);
            // The visible half is grey, so one channel is enough. The tolerance of 1 leaves room
            // for lossy formats such as JPEG.
            EXPECT_NEAR(int(colorAt(back.get(), 14, 1) & 255), 100, 1);
        }
}

TEST(Transparency, StaysInFilesThatHoldAlpha) {
    OwnedImage pictures[] = {withAlpha(8), withAlpha(24),
                             withEntry(8, {.blue = 0, .kind = KblTransparencyEntry::index})};
    for (const OwnedImage& image : pictures)
        for (const int format : {tiffFormat, pngFormat}) {
            SCOPED_TRACE(format);
            const KblLoadRequest back = readBack(format, written(format, image.get()));
            const Pixels opacity = opacityOf(*ReadLock(back.image.get()));
            // An assertion, since the next lines dereference the mask.
            ASSERT_TRUE(opacity);
            EXPECT_EQ(opacity->row(1)[1], 0);
            EXPECT_EQ(opacity->row(1)[14], 255);
        }
    // At 1 bit there is no room for a transparent half, so option 16 has to win over the entry and
    // the depth must stay 1.
    const OwnedImage plan = withEntry(1, {.blue = 0, .kind = KblTransparencyEntry::index});
    const KblLoadRequest fax = readBack(tiffFormat, written(tiffFormat, plan.get(), {.options = 16}));
    EXPECT_EQ(KBLbpp(fax.image.get()), 1) << "who wants a fax gets one";
}

TEST(Transparency, OfSeveralPaletteEntriesFitsIntoOneOfAGif) {
    const OwnedImage image = createImage(4, 1, 8);
    {
        // The inner block ends this lock before the image is saved.
        const WriteLock writing(image.get());
        for (uint8_t x = 0; x < 4; ++x)
            writing.pixels().row(0)[x] = x;
        // For entries of the kind index, blue holds the palette index. Here 1 and 3 are hidden,
        // while a GIF can name only one transparent index, so the writer has to merge them.
        writing->transparency[0] = {.blue = 1, .kind = KblTransparencyEntry::index};
        writing->transparency[1] = {.blue = 3, .kind = KblTransparencyEntry::index};
        writing->transparencyCount = 2;
    }
    const KblLoadRequest back = readBack(gifFormat, written(gifFormat, image.get()));
    const ReadLock reading(back.image.get());
    const Pixels opacity = opacityOf(*reading);
    ASSERT_TRUE(opacity);
    // Pointers don't convert to uint8_t, so these braces choose the constructor from two iterators
    // and copy the four bytes of the row.
    EXPECT_EQ((std::vector<uint8_t>{opacity->row(0), opacity->row(0) + 4}), (std::vector<uint8_t>{255, 0, 255, 0}));
}
} // namespace
