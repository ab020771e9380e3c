/*
 * Checks GIF reading and writing from both ends. Generated noise goes through the writer and has
 * to come back unchanged, while files put together byte by byte give the reader chosen blocks,
 * code sizes and damage. gifOf supplies their header and two colours, so a pixel with index 1 must
 * read as 0xFF0000. The last test changes the transparent colour of a file on disk.
 */
#include "imaging/codecs/test_foreign.h"
#include "imaging/core/formats.h"
#include "imaging/core/frame_extra.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/transparency.h"

namespace {
// The fixed seed gives the same indices on each run. colors has to be 1 to 255, as 256 would
// become 0 in the cast and divide by zero.
OwnedImage noise(int width, int height, int depth, int colors) {
    OwnedImage image = createImage(width, height, depth);
    std::vector<uint8_t> row(static_cast<size_t>(width));
    uint32_t seed = 1;
    const WriteLock writing(image.get());
    for (int y = 0; y < height; ++y) {
        for (uint8_t& index : row)
            index = uint8_t((seed = seed * 1664525 + 1013904223) >> 24) % uint8_t(colors);
        packIndices(row.data(), depth, width, writing.pixels().row(y));
    }
    return image;
}

// The pictures are large enough to fill the string table several times, and have all lengths at which the last codes
// change their width.
TEST(Gif, PacksEveryKindOfPicture) {
    const ForeignPictures pictures;
    for (const auto& [width, height, depth, colors] :
         {std::array{301, 200, 8, 255}, {301, 200, 4, 15}, {301, 200, 1, 2}, {1, 1, 8, 1}, {3, 9, 4, 3}})
        for (uint32_t flags : {0u, uint32_t(tagKxlFormatInfo::interlaced)}) {
            SCOPED_TRACE(std::to_string(width) + ", bits: " + std::to_string(depth));
            const OwnedImage image = noise(width, height, depth, colors);
            const tagKxlFormatInfo info{.format = gifFormat, .flags = flags};
            ASSERT_EQ(
                KblSaveImageToFile(pictures.path("out.gif").c_str(), image.get(), &info, nullptr, nullptr, nullptr), 1);
            const Pixels wanted = trueColor(ReadLock(image.get()).pixels());
            EXPECT_GT(psnr(*pictures.shown("out.gif"), *wanted), 99);
            const OwnedImage back(KBLLoadImage(nullptr, pictures.path("out.gif").c_str(), nullptr));
            EXPECT_GT(psnr(*trueColor(ReadLock(back.get()).pixels()), *wanted), 99);
        }
    // Each round adds one pixel to the same sequence, so the data end a little later each time.
    for (int length = 1; length < 700; ++length) {
        const OwnedImage image = noise(length, 1, 1, 2);
        const ReadLock back(readBack(gifFormat, written(gifFormat, image.get())).image.get()), wanted(image.get());
        ASSERT_GT(psnr(*trueColor(back.pixels()), *trueColor(wanted.pixels())), 99) << length;
    }
}

// One pixel with colour 1.
const std::vector<uint8_t> onePixel = {0x2C, 0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, 0x4C, 1, 0};

// The screen has 1 x 1 pixel, and 0x80 announces a global table of two colours, black and red. No
// trailer is appended, so each test decides whether the file has one.
std::vector<uint8_t> gifOf(std::initializer_list<std::vector<uint8_t>> blocks) {
    std::vector<uint8_t> file = {'G', 'I', 'F', '8', '7', 'a', 1, 0, 1, 0, 0x80, 0, 0, 0, 0, 0, 255, 0, 0};
    for (const auto& block : blocks)
        file.insert(file.end(), block.begin(), block.end());
    return file;
}

TEST(Gif, ReadsBlocksAsTheyAreMeant) {
    // 0x0D is binary 1101: bit 0 switches transparency on, and the bits from 2 upwards give
    // disposal 3. The delay 7 follows, then index 1 as the transparent colour.
    const std::vector<uint8_t> control = {0x21, 0xF9, 4, 0x0D, 7, 0, 1, 0}, padding = {0xFF, 0xFF};
    // The unknown block has zeros among its data, so it can only be skipped by the lengths of its
    // sub-blocks (2, then 1), not by looking for the first zero.
    const std::vector<uint8_t> comment = {0x21, 0xFE, 1, 'a', 1, 'b', 0}, unknown = {0x21, 0x77, 2, 0, 0, 1, 0, 0};
    const std::vector<uint8_t> broken = {0x21, 0xFF, 11, 'K', 'G', 'A', 'C', 'T', 'R', 'L', 'I', '5', 0, 0, 1, 5, 0};
    const std::vector<uint8_t> trailer = {0x3B, 0x2C};
    const KblLoadRequest read =
        readBack(gifFormat, gifOf({comment, padding, control, comment, unknown, broken, onePixel, onePixel, trailer}));
    EXPECT_EQ(read.count, 2);
    const ReadLock first(read.image.get()), second(first->nextFrame.get());
    EXPECT_EQ(colorAt(read.image.get(), 0, 0), 0xFF0000u);
    EXPECT_EQ(first->animInfo->comment, "ab\r\n\r\nab");
    EXPECT_EQ(first->animInfo->delay, 7);
    EXPECT_EQ(first->animInfo->disposal, 3);
    EXPECT_EQ(first->transparency[0].blue, 1);
    EXPECT_EQ(second->transparencyCount, 0) << "a control block holds for one picture";
    EXPECT_EQ(second->animInfo->delay, 0);

    KblCodecHeader told;
    const std::vector<uint8_t> bytes = gifOf({control, onePixel, trailer});
    MemoryStream file(bytes);
    findCodec(gifFormat)->rows->readInfo(file, told);
    EXPECT_EQ(told.description, "GIF87a Not interlaced, transparent");
}

// The format doesn't allow these code sizes, but all other programs can read them.
TEST(Gif, ReadsCodesOfUnusualLength) {
    // With code size 1, clear is 2 and end is 3. From the lowest bits up, 0x36 holds 2, 1 and 3;
    // the last reads as 3 with two or three bits.
    const std::vector<uint8_t> short1 = {0x2C, 0, 0, 0, 0, 1, 0, 1, 0, 0, 1, 1, 0x36, 0}; // clear, 1, end
    // Code size 9 makes clear 512 and end 513, in codes of 10 bits. The four data bytes hold 512,
    // 1 and 513.
    const std::vector<uint8_t> long9 = {0x2C, 0, 0, 0, 0, 1, 0, 1, 0, 0, 9, 4, 0, 6, 0x10, 0x20, 0};
    for (const auto& block : {short1, long9}) {
        const KblLoadRequest read = readBack(gifFormat, gifOf({block}));
        EXPECT_EQ(colorAt(read.image.get(), 0, 0), 0xFF0000u) << int(block[10]);
    }
}

TEST(Gif, KeepsWhatIsThereOfDamagedFiles) {
    auto whole = written(gifFormat, noise(40, 40, 8, 255).get());
    // Noise hardly shrinks, so half of the file reaches beyond the colour table into the rows.
    const KblLoadRequest read = readBack(gifFormat, std::span(whole).first(whole.size() / 2));
    const ReadLock half(read.image.get());
    ASSERT_TRUE(half);
    EXPECT_EQ(read.formatFlags, tagKxlFormatInfo::incomplete);
    EXPECT_EQ(readBack(gifFormat, whole).formatFlags, 0u);
    // The first index of the noise is 60, so two zeros here would mean that the row wasn't
    // decoded.
    EXPECT_NE(half.pixels().row(0)[0] | half.pixels().row(0)[1], 0);
    // LZW codes in GIF files have at most 12 bits, but code size 12 would begin with 13. Alone
    // this is an error; after a good picture, that picture is kept.
    const std::vector<uint8_t> badCode = {0x2C, 0, 0, 0, 0, 1, 0, 1, 0, 0, 12, 0};
    EXPECT_EQ(errorOf([&] { readBack(gifFormat, gifOf({badCode})); }), KxlError::damaged);
    EXPECT_EQ(readBack(gifFormat, gifOf({onePixel, badCode})).count, 1);
    EXPECT_EQ(errorOf([&] { readBack(gifFormat, gifOf({})); }), KxlError::read);
    EXPECT_EQ(errorOf([&] { readBack(gifFormat, std::vector<uint8_t>{'G', 'I', 'F'}); }), KxlError::wrongFormat);
}

TEST(Gif, GetsATransparentColourInPlace) {
    const ForeignPictures pictures;
    pictures.run("convert -size 9x9 xc:red -fill blue -draw 'rectangle 0,0 3,3' #/in.gif");
    const std::string path = pictures.path("in.gif");
    tagKblFileInfo info{};
    ASSERT_EQ(KBLGetInfoFile(path.c_str(), &info), 1);
    EXPECT_EQ(info.count, 1);
    EXPECT_EQ(info.width, 9);
    ASSERT_EQ(KBLSetImageTransparentOrig(path.c_str(), 1, 1, 0), 1);
    // Both points lie in the blue square. Byte 2 of a pixel is red, which is 0 in blue and 255 in
    // white.
    EXPECT_EQ(pictures.shown("in.gif")->row(0)[2], 255) << "white shines through";
    ASSERT_EQ(KBLSetImageTransparentOrig(path.c_str(), 0, 0, 1), 1);
    EXPECT_EQ(pictures.shown("in.gif")->row(0)[2], 0);
}
} // namespace
