// Tests simple formats: pictures must be unchanged after saving and loading, and other programs must read them in the
// same way.
#include "imaging/codecs/test_foreign.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/depths.h"

namespace {
struct Format {
    int id;
    const char* extension;
    bool others; // whether ImageMagick can read it
};
constexpr Format formats[] = {
    {10, "pcx", true}, {50, "wpg", true}, {60, "ico", true}, {80, "tga", true}, {110, "bmi", false}};

TEST(PlainFormats, KeepPicturesOfEveryDepth) {
    const ForeignPictures pictures;
    const OwnedImage photograph = createImage(gradient(45, 31));
    // Each picture is saved, loaded again and compared, first with itself and then with what
    // ImageMagick reads from the same file.
    for (const Format& format : formats)
        for (int depth : {1, 4, 8, 24}) {
            SCOPED_TRACE(std::string(format.extension) + ", bits: " + std::to_string(depth));
            const OwnedImage image =
                convertColors(photograph.get(), depth, {.dither = Dither::floydSteinberg, .ownPalette = true});
            // White comes first, the reverse of the order that the PCX reader sets for 1 bit. A
            // format that dropped the colours without adapting the bits would return an inverted
            // picture.
            if (depth == 1) WriteLock(image.get()).pixels().colors = {{255, 255, 255, 0}, {0, 0, 0, 0}};
            const std::string path = pictures.path(std::string("out.") + format.extension);
            const int saved = KBLSaveImage(image.get(), path.c_str(), format.id, 0, 0, nullptr);
            // WPG files can't be saved in 24 bits, so this has to fail, and there is nothing to
            // load.
            EXPECT_EQ(saved, format.id == wpgFormat && depth == 24 ? 0 : 1);
            if (!saved) continue;
            const OwnedImage back(KBLLoadImage(nullptr, path.c_str(), nullptr));
            ASSERT_TRUE(back);
            // Taken after the colours were changed above. The comparison in true colour allows
            // another order of the palette as long as the pixels look the same.
            const Pixels wanted = trueColor(ReadLock(image.get()).pixels());
            const ReadLock reading(back.get());
            // Targa pictures of 1 and 4 bits come back with 8.
            EXPECT_EQ(reading.pixels().bitsPerPixel, format.id == tgaFormat && depth < 8 ? 8 : depth);
            EXPECT_GT(psnr(*trueColor(reading.pixels()), *wanted), 99);
            // ImageMagick inverts PCX files of 1 bit, unlike netpbm and ffmpeg.
            if (!format.others || (format.id == pcxFormat && depth == 1)) continue;
            EXPECT_GT(psnr(*pictures.shown(std::string("out.") + format.extension), *wanted), 99);
        }
}

TEST(PlainFormats, ReadWhatOtherProgramsWrite) {
    const ForeignPictures pictures;
    // depth is what the loaded picture must have, likeness what its psnr must exceed.
    struct Case {
        const char* file;
        const char* arguments;
        int depth;
        double likeness = 99;
    };
    // The usual limit of 99 is for pictures that arrive unchanged. Cases with alpha, 16 bits, CMYK
    // or Lab are converted on the way and have lower limits. File names can repeat, since each
    // file is loaded before the next one is written.
    const Case cases[] = {
        {"a.pcx", "", 24},
        {"a.pcx", "-colors 50 -type palette", 8},
        {"a.ico", "-alpha set -channel a -evaluate set 40%", 24, 45},
        {"a.ico", "-colors 10", 4},
        {"a.psd", "", 24},
        {"a.psd", "-compress none -depth 16", 24, 45},
        {"a.psd", "-colorspace gray", 8},
        {"a.psd", "-colorspace cmyk", 24, 10}, // ImageMagick converts CMYK in another way
        {"a.psd", "-colorspace lab", 24, 28},
        {"a.psd", "-monochrome -type bilevel -depth 1", 1},
    };
    for (const auto& [file, arguments, depth, likeness] : cases) {
        SCOPED_TRACE(std::string(file) + " " + arguments);
        pictures.run(std::string("convert #/in.png ") + arguments + " #/" + file);
        const OwnedImage image(KBLLoadImage(nullptr, pictures.path(file).c_str(), nullptr));
        ASSERT_TRUE(image);
        const ReadLock reading(image.get());
        EXPECT_EQ(reading.pixels().bitsPerPixel, depth);
        EXPECT_GT(psnr(*trueColor(reading.pixels()), *pictures.shown(file)), likeness);
    }
}

// Loads the bytes as a picture in this format and returns its first colours.
std::vector<uint32_t> colorsOf(int format, const std::vector<uint8_t>& file, int count) {
    // Calls the codec without the loading functions, so its errors reach the caller as exceptions.
    // readInfo has to come first: it gives the size, depth and palette for the pixels that receive
    // the rows.
    const RowCodec& codec = *findCodec(format)->rows;
    MemoryStream stream(file);
    KblCodecHeader header;
    codec.readInfo(stream, header);
    const Pixels pixels = newPixels(header.width, header.height, header.bpp);
    // Copied before the rows are read, so a palette that is found behind them has no effect here.
    std::copy_n(header.palette.begin(), pixels->colors.size(), pixels->colors.begin());
    const Transfer transfer(Transfer::load);
    RowSink rows(*pixels, transfer);
    codec.readRows(stream, header, rows);
    const OwnedImage image = createImage(pixels);
    std::vector<uint32_t> colors;
    // Goes along the rows: with a width of 2, i = 3 is the right pixel of the second row.
    for (int i = 0; i < count; ++i)
        colors.push_back(colorAt(image.get(), i % header.width, i / header.width));
    return colors;
}

TEST(Targa, ReadsEveryKindOfPixel) {
    struct Case {
        const char* what;
        std::vector<uint8_t> head; // without the size
        std::vector<uint8_t> data;
        std::vector<uint32_t> colors; // of the 2 x 2 pixels, starting at the top
    };
    constexpr uint8_t topDown = 0x20, mirrored = 0x10;
    // Expected colours have red in the highest byte, while the files store blue first. In the
    // first case 0x82 repeats a pixel 2 + 1 = 3 times, beyond the end of the first row, and 0
    // announces one more pixel. In the second, 0x7C00 is red 31, which becomes 0xF8; it is stored
    // third but, from the bottom, belongs to the first row.
    const Case cases[] = {
        {"packets that go on in the next row",
         {0, 0, 10, 0, 0, 0, 0, 0, 24, topDown},
         {0x82, 1, 2, 3, 0, 4, 5, 6},
         {0x030201, 0x030201, 0x030201, 0x060504}},
        {"from the bottom, 15 bits",
         {0, 0, 2, 0, 0, 0, 0, 0, 16, 0},
         {0, 0x7C, 0xE0, 3, 0x1F, 0x80, 0, 0},
         {0x0000F8, 0, 0xF80000, 0x00F800}},
        {"from right to left, with packets",
         {0, 0, 11, 0, 0, 0, 0, 0, 8, topDown | mirrored},
         {0x03, 1, 2, 3, 4},
         {0x020202, 0x010101, 0x040404, 0x030303}},
        {"greys with alpha",
         {0, 0, 3, 0, 0, 0, 0, 0, 16, topDown | 8},
         {1, 255, 2, 255, 3, 0, 4, 255},
         {0x010101, 0x020202, 0xFFFFFF, 0x040404}},
        {"a name, and colours from the second on",
         {3, 1, 1, 1, 0, 2, 0, 32, 8, topDown},
         {'a', 'b', 'c', 1, 2, 3, 255, 4, 5, 6, 255, 0, 1, 2, 1},
         {0, 0x030201, 0x060504, 0x030201}},
    };
    for (const auto& [what, head, data, colors] : cases) {
        SCOPED_TRACE(what);
        std::vector<uint8_t> file = head; // adds the missing position and size, 2 x 2
        // Four numbers of two bytes: position 0, 0 and size 2, 2. They belong before the bits per
        // pixel, which are at index 8 of the shortened head.
        file.insert(file.begin() + 8, {0, 0, 0, 0, 2, 0, 2, 0});
        file.insert(file.end(), data.begin(), data.end());
        EXPECT_EQ(colorsOf(80, file, 4), colors);
        // The data of each case are just long enough, so reading must fail if the last byte is
        // missing.
        file.resize(file.size() - 1);
        EXPECT_EQ(errorOf([&] { colorsOf(80, file, 4); }), KxlError::read);
    }
}

TEST(Pcx, CodesRunsAsItsReadersExpect) {
    const Pixels pixels = newPixels(102, 1, 8);
    std::fill_n(pixels->bits, 100, 5);
    pixels->bits[100] = 0xC5;
    const auto file = written(pcxFormat, createImage(pixels).get());
    // The 100 fives become runs of 63 (0xFF) and 36 (0xE4) and a single 5, as writeLine leaves the
    // last of equal bytes for the next step. 0xC5 needs a count of 1, the last pixel is 0, and 12
    // begins the palette.
    const std::vector<uint8_t> line = {0xFF, 5, 0xE4, 5, 5, 0xC1, 0xC5, 0, 12};
    // Header, 8 bytes for the row, then the mark and 256 colours of 3 bytes.
    ASSERT_EQ(file.size(), 128 + 8 + 769u);
    EXPECT_TRUE(std::equal(line.begin(), line.end(), file.begin() + 128));
}

TEST(Wpg, RepeatsRowsAndTakesTheLastBitmap) {
    // A bitmap of 9 x 9 comes first, then one colour, then a bitmap of 1 x 4, which has to win. In
    // its data, 1 1 is a row with colour 1 and 0 2 repeats that row twice, which makes three equal
    // pixels.
    const std::vector<uint8_t> file = {
        0xFF, 'W', 'P', 'C', 16, 0, 0, 0, 1,  22, 1,  0, 0, 0, 0, 0, //
        11,   12,  9,   0,   9,  0, 8, 0, 75, 0,  75, 0, 1, 7,       // smaller than its size says
        14,   7,   1,   0,   1,  0, 3, 2, 1,                         // colour 1
        11,   19,  1,   0,   4,  0, 8, 0, 75, 0,  75, 0, 1, 1, 0, 2, 0x81, 0, 0, 0, 0, 0, 0, //
        16,   0};
    EXPECT_EQ(colorsOf(50, file, 4), (std::vector<uint32_t>{0x030201, 0x030201, 0x030201, 0}));
}

TEST(MacPaint, PutsPicturesOnAPage) {
    const Pixels pixels = newPixels(100, 800, 1);
    std::fill_n(pixels->bits, pixels->byteCount(), 0xFF);
    // Makes the first pixel of the second row black. On a page 576 pixels wide it has the index
    // 576, which is why 577 colours are requested below.
    pixels->row(1)[0] = 0x7F;
    const OwnedImage image = createImage(pixels);
    const ForeignPictures pictures;
    const std::string path = pictures.path("SOME page.mac");
    ASSERT_EQ(KBLSaveImage(image.get(), path.c_str(), macFormat, 0, 0, nullptr), 1);
    const auto file = pictures.bytes("SOME page.mac");
    EXPECT_EQ(std::string(file.begin() + 2, file.begin() + 2 + file[1]), "Some page.mac-KAVEX");
    // The number of repetitions is 257 less the byte: 257 - 0xB9 = 72 bytes, or 576 pixels.
    EXPECT_EQ(file[640], 0xB9) << "a white line: 72 times";
    EXPECT_EQ(file[641], 0x00);
    // The length in the header has its highest byte first and doesn't include the 128 bytes of the
    // header itself.
    EXPECT_EQ(size_t(file[83] << 24 | file[84] << 16 | file[85] << 8 | file[86]), file.size() - 128);
    for (size_t start : {0u, 128u}) // with and without the MacBinary header
        EXPECT_EQ(colorsOf(70, {file.begin() + ptrdiff_t(start), file.end()}, 577)[576], 0);
}

TEST(PhotoshopFiles, AreRefusedWithTheirReason) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png -compress none #/a.psd");
    const auto file = pictures.bytes("a.psd");
    // Changes one byte in a copy of a valid file, so that each error has a single cause. Byte 0 is
    // in the signature; 5, 13, 23 and 25 are the low bytes of version, number of channels, bits
    // per channel and colour mode.
    const auto errorWith = [&](size_t at, uint8_t value) {
        auto changed = file;
        changed[at] = value;
        return errorOf([&] { readBack(psdFormat, changed); });
    };
    EXPECT_EQ(errorWith(0, 'x'), KxlError::wrongFormat);
    EXPECT_EQ(errorWith(5, 2), KxlError::wrongFormat);
    EXPECT_EQ(errorWith(13, 2), KxlError::unsupported) << "two channels for three colours";
    EXPECT_EQ(errorWith(23, 7), KxlError::damaged);
    EXPECT_EQ(errorWith(25, 5), KxlError::unsupported);
    // The file isn't compressed, so its first half ends long before the last row.
    EXPECT_EQ(errorOf([&] { readBack(psdFormat, std::span(file).first(file.size() / 2)); }), KxlError::read);
}
} // namespace
