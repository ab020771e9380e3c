/*
 * Tests the PNG codec through the general functions for reading and writing formats. Some tests
 * read fixtures and compare depth, transparency and a checksum; others write a generated picture,
 * read it back and expect the same pixels, palette, opacity or profile. The rest cut files short
 * or look into the written bytes. Generated noise starts from a fixed number, so that a failure
 * can be repeated.
 */
#include "imaging/core/formats.h"
#include "imaging/core/test_images.h"

#include "imaging/codecs/color_profile.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"
#include "platform/base/bytes.h"
#include "platform/base/file.h"

namespace {
// A fixture that can't be read gives an empty vector here and no error.
std::vector<uint8_t> fixture(const std::string& name) {
    return readFile("imaging/codecs/fixtures/png_fuzz/" + name + ".png").valueOr({});
}

// Every kind of PNG file, with the checksum of its pixels over white. The checksums were verified with pngtopnm.
TEST(Png, ReadsEveryKindOfFile) {
    struct Case {
        const char* name;
        // Bits per pixel of the loaded image, which can differ from the file's: basn2c16 is
        // expected as 24.
        int depth;
        size_t alpha; // 1 if the transparency needs an alpha image
        // Transparency entries kept with the image itself. No case here has both these and an
        // alpha image.
        int entries;
        uint32_t checksum;
    };
    const Case cases[] = {
        {"basn0g01", 1, 0, 0, 0xBBF50C23},     {"basn0g02", 8, 0, 0, 0x6DEA75C5},
        {"basn0g04-31", 8, 0, 0, 0xAE4064D9},  {"basn0g16", 8, 0, 0, 0x5949ABE4},
        {"basn2c08", 24, 0, 0, 0x0A2345C5},    {"basn2c16", 24, 0, 0, 0x0D6B1FEF},
        {"basn3p01", 1, 0, 0, 0x44EF3DC5},     {"basn3p02", 8, 0, 0, 0xA43C74C5},
        {"basn3p04-31i", 8, 0, 0, 0xF325860B}, {"basn3p08-trns", 24, 1, 0, 0x72BB9EC7},
        {"basn4a08", 8, 1, 0, 0xDF4A82DF},     {"basn6a08", 24, 1, 0, 0xE6569668},
        {"ftbbn0g01", 1, 0, 1, 0x1C14B9C5},    {"ftbbn0g04", 8, 0, 1, 0xBE1FC602},
        {"ftbbn2c16", 24, 1, 0, 0x490F36CB},   {"ftbrn2c08", 24, 0, 1, 0x490F36CB},
        {"ftbwn0g16", 8, 1, 0, 0x3D143660},    {"ftp0n3p08", 8, 0, 0, 0x4551C997},
        {"ftp1n3p08", 8, 0, 1, 0xACE8D117},
    };
    for (const auto& [name, depth, alpha, entries, checksum] : cases) {
        SCOPED_TRACE(name);
        const auto file = fixture(name);
        const KblLoadRequest kept = readBack(pngFormat, file);
        const ReadLock image(kept.image.get());
        EXPECT_EQ(image.pixels().bitsPerPixel, depth);
        EXPECT_EQ(bool(image->alphaImage), alpha == 1);
        EXPECT_EQ(image->transparencyCount, entries);

        // The same file is read a second time with everything requested, which must give a plain
        // 24-bit picture whatever the file's depth, so that one kind of checksum fits all cases.
        const KblLoadRequest flat = readBack(pngFormat, file, requestAll);
        const ReadLock reading(flat.image.get());
        // Stops the test here, because the loop below takes three bytes for each pixel.
        ASSERT_EQ(reading.pixels().bitsPerPixel, 24);
        uint32_t sum = 2166136261u;
        // Only the bytes of the pixels count, not any padding at the end of a row. The
        // multiplication after each byte makes the sum depend on their order too.
        for (int y = 0; y < reading.pixels().height; ++y)
            for (int x = 0; x < reading.pixels().width * 3; ++x)
                sum = (sum ^ reading.pixels().row(y)[x]) * 16777619;
        EXPECT_EQ(sum, checksum) << std::hex << "0x" << sum;
    }
}

TEST(Png, KeepsPixelsAndTransparency) {
    const OwnedImage image = createImage(gradient(19, 7));
    Pixels alpha = newPixels(19, 7, 8);
    for (int x = 0; x < 19; ++x)
        alpha->row(3)[x] = uint8_t(x * 13);
    WriteLock(image.get())->alphaImage = createImage(alpha);
    WriteLock(image.get())->resolution = {Resolution::inch, 72, 72};
    // Runs once without and once with interlacing, and the flag must come back as it was given.
    for (uint32_t flags : {0u, uint32_t(tagKxlFormatInfo::interlaced)}) {
        const KblLoadRequest back = readBack(pngFormat, written(pngFormat, image.get(), {.flags = flags}));
        EXPECT_EQ(back.formatFlags & tagKxlFormatInfo::interlaced, flags);
        EXPECT_EQ(back.resolution.unit, Resolution::inch) << "though the file counts 2835 to the metre";
        // 72 dots per inch are 2834.6 to the metre. The stored 2835 would give 72.009, so reading
        // must round to get exactly 72.
        EXPECT_EQ(back.resolution.x, 72);
        const ReadLock reading(back.image.get());
        // In a picture this small, a single value that is off by one would already give only about
        // 74 dB, so this demands equal pixels.
        EXPECT_GT(psnr(reading.pixels(), *gradient(19, 7)), 99);
        const ReadLock readAlpha(reading->alphaImage.get());
        EXPECT_GT(psnr(readAlpha.pixels(), *alpha), 99);
    }
}

// Large pictures are compressed in parallel; other programs must be able to read the result.
TEST(Png, LargePicturesComeBackWhole) {
    // By the arithmetic of packRows(), the opaque pictures make 7 bands, 1 band and 4 bands. In
    // the last one a single row is longer than the compression window.
    for (const SIZE size : {SIZE{900, 1300}, SIZE{3, 30000}, SIZE{30000, 20}}) {
        Pixels pixels = newPixels(size.cx, size.cy, 24), alpha = newPixels(size.cx, size.cy, 8);
        uint32_t noise = 1;
        for (int y = 0; y < size.cy; ++y)
            for (int x = 0; x < size.cx; ++x) {
                // The top two bits of the noise add 0 to 3 to a gradient, so the rows are neither
                // quite regular nor impossible to compress.
                noise = noise * 1664525 + 1013904223;
                for (int i = 0; i < 3; ++i)
                    pixels->row(y)[x * 3 + i] = uint8_t(x / 3 + y * i + int(noise >> 30));
                alpha->row(y)[x] = uint8_t(x + y);
            }
        const OwnedImage image = createImage(pixels);
        // The opaque pass must come first, since the other one adds the alpha image to the same
        // picture.
        for (const bool isOpaque : {true, false}) {
            if (!isOpaque) WriteLock(image.get())->alphaImage = createImage(alpha);
            const KblLoadRequest back = readBack(pngFormat, written(pngFormat, image.get()));
            const ReadLock reading(back.image.get());
            EXPECT_GT(psnr(reading.pixels(), *pixels), 99) << size.cx;
            EXPECT_EQ(!reading->alphaImage, isOpaque);
            if (isOpaque) continue;
            EXPECT_GT(psnr(ReadLock(reading->alphaImage.get()).pixels(), *alpha), 99) << size.cx;
        }
    }
}

TEST(Png, KeepsPalettesOfEveryDepth) {
    for (int depth : {1, 4, 8}) {
        // With 13 pixels, rows of 1 and 4 bits end in the middle of a byte.
        const OwnedImage image = createImage(13, 5, depth);
        {
            // The lock must be released before the image is written and read below, hence the
            // inner block.
            const WriteLock writing(image.get());
            for (size_t i = 0; i < writing.pixels().byteCount(); ++i)
                writing.pixels().bits[i] = uint8_t(i * 37);
            // With this kind, `blue` holds a palette index instead of a colour. Index 1 exists
            // even at 1 bit.
            writing->transparency[0] = {.blue = 1, .kind = KblTransparencyEntry::index};
            writing->transparencyCount = 1;
        }
        const KblLoadRequest back = readBack(pngFormat, written(pngFormat, image.get()));
        const ReadLock reading(back.image.get());
        EXPECT_EQ(reading->transparencyCount, 1);
        EXPECT_EQ(reading->transparency[0].blue, 1);
        // Compares colours, not indexes, so the palettes need not be in the same order.
        for (int x = 0; x < 13; ++x)
            EXPECT_EQ(colorAt(back.image.get(), x, 2), colorAt(image.get(), x, 2)) << depth << " bits, " << x;
    }
}

// Palette images can't store partial transparency, so they must be converted.
TEST(Png, KeepsTheAlphaOfGreyPictures) {
    const KblLoadRequest grey = readBack(pngFormat, fixture("basn4a08"));
    const KblLoadRequest again = readBack(pngFormat, written(pngFormat, grey.image.get()));
    // The locks on the outer images end with this statement, but `grey` and `again` keep the
    // images, and so their alpha images, until the end of the test.
    const ReadLock before(ReadLock(grey.image.get())->alphaImage.get()),
        after(ReadLock(again.image.get())->alphaImage.get());
    EXPECT_GT(psnr(before.pixels(), after.pixels()), 99);
}

// The PNG library reports errors in the most widespread profile.
TEST(Png, KeepsProfilesWithMistakes) {
    std::vector<uint8_t> profile(200);
    // Bytes 16 to 19 of a profile name its colour space. Everything else stays zero, which makes
    // it invalid in other respects.
    std::ranges::copy(std::string_view("RGB "), profile.begin() + 16);
    const OwnedImage image = createImage(gradient(5, 3));
    keepProfile(*WriteLock(image.get()), 100, profile);
    const auto file = written(pngFormat, image.get());
    const std::string_view text = asText(file);
    // PNG wants the profile before the picture data. If it were missing, find() would return npos
    // and the comparison would fail as well.
    EXPECT_LT(text.find("iCCPICC profile"), text.find("IDAT"));
    EXPECT_TRUE(readBack(pngFormat, file).image);
}

// Palette images must not have a grey profile.
TEST(Png, GreysWithAProfileAreWrittenAsGreys) {
    // The colour type follows the 8 bytes of signature, 8 of chunk length and name, 8 of width and
    // height, and 1 of depth.
    constexpr size_t typeAt = 25;
    constexpr int grey = 0, palette = 3;
    std::vector<uint8_t> profile(200);
    std::ranges::copy(std::string_view("GRAY"), profile.begin() + 16);
    const auto picture = [&](int depth, std::initializer_list<RGBQUAD> colors) {
        const Pixels pixels = newPixels(9, 5, depth);
        if (depth == 8) setGreyRamp(*pixels);
        // Replaces only the first entries; the others keep what they had, such as the grey ramp at
        // 8 bits.
        std::ranges::copy(colors, pixels->colors.begin());
        // At 8 bits the rows use the indexes 16 and 1 in turn. Entry 0 is not used by any pixel,
        // yet a colour there must still lead to a palette.
        for (int y = 0; y < 5; ++y)
            std::fill_n(pixels->row(y), pixels->rowBytes, uint8_t(y % 2 ? 0x01 : 0x10));
        OwnedImage image = createImage(pixels);
        keepProfile(*WriteLock(image.get()), pngFormat, profile);
        return image;
    };
    const OwnedImage clear = picture(8, {});
    WriteLock(clear.get())->transparencyCount = 1;
    WriteLock(clear.get())->transparency[0] = {.blue = 7, .kind = KblTransparencyEntry::index};
    // White first needs inverted bits in a grey file, and levels out of order need each index
    // replaced by its level. The comparison of colours below would notice if either were left out.
    const struct {
        const char* name;
        const OwnedImage image;
        int type;
    } cases[] = {{"levels in order", picture(8, {}), grey},
                 {"white first", picture(1, {{255, 255, 255, 0}, {0, 0, 0, 0}}), grey},
                 {"16 levels", picture(4, {}), palette},
                 {"levels out of order", picture(8, {{9, 9, 9, 0}, {70, 70, 70, 0}}), grey},
                 {"a colour", picture(8, {{9, 9, 10, 0}}), palette},
                 {"a transparent level", OwnedImage(KBLCreateImageFrom(clear.get(), 0)), palette}};
    for (const auto& [name, image, type] : cases) {
        const auto file = written(pngFormat, image.get());
        EXPECT_EQ(file[typeAt], type) << name;
        const KblLoadRequest back = readBack(pngFormat, file);
        EXPECT_EQ(asText(file).find("iCCP") == std::string_view::npos, type == palette) << name;
        // Both pictures are converted to 24 bits first, because the depth or palette may differ
        // after reading.
        EXPECT_GT(psnr(*trueColor(ReadLock(image.get()).pixels()), *trueColor(ReadLock(back.image.get()).pixels())), 99)
            << name;
    }
}

TEST(Png, TellsOtherFilesFromDamagedOnes) {
    const auto file = fixture("basn2c08");
    // Without its first byte the signature doesn't match. The first 100 bytes, in contrast, have
    // the signature but not the whole picture.
    EXPECT_EQ(errorOf([&] { readBack(pngFormat, std::span(file).subspan(1)); }), KxlError::wrongFormat);
    EXPECT_EQ(errorOf([&] { readBack(pngFormat, std::span(file).first(100)); }), KxlError::damaged);
}

TEST(Png, ShowsWhatIsThereOfADamagedFile) {
    Pixels pixels = newPixels(300, 400, 24);
    uint32_t noise = 1;
    // The high bits of the noise hardly compress, so half of the file holds about half of the
    // rows: row 100 is there, row 399 is not.
    for (size_t i = 0; i < pixels->byteCount(); ++i)
        pixels->bits[i] = uint8_t((noise = noise * 1664525 + 1013904223) >> 24);
    const OwnedImage image = createImage(pixels);
    const auto file = written(pngFormat, image.get());
    const KblLoadRequest half = readBack(pngFormat, std::span(file).first(file.size() / 2));
    EXPECT_EQ(colorAt(half.image.get(), 7, 100), colorAt(image.get(), 7, 100));
    // Rows that are missing from the file are expected in medium grey.
    EXPECT_EQ(colorAt(half.image.get(), 7, 399), RGB(128, 128, 128));
    for (const size_t size : {file.size() / 2, file.size()})
        EXPECT_EQ(readBack(pngFormat, std::span(file).first(size)).formatFlags,
                  size < file.size() ? tagKxlFormatInfo::incomplete : 0u);
    const auto interlaced = written(pngFormat, image.get(), {.flags = tagKxlFormatInfo::interlaced});
    // An interlaced file that is cut short must give an error instead of a partial picture.
    EXPECT_EQ(errorOf([&] { readBack(pngFormat, std::span(interlaced).first(file.size() / 2)); }), KxlError::damaged);
}
} // namespace
