/*
 * Checks the JPEG reader and writer together: most tests write a picture to memory, sometimes
 * insert segments or cut bytes off, read the result back and compare pixels, flags or kept data.
 * Compression changes colours, so most pixel comparisons allow a tolerance. The locks on images
 * are temporary or end with a block, so that none is held when the same image is written or read
 * next.
 */
#include "imaging/core/formats.h"
#include "imaging/core/test_images.h"

#include <cstring>

#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/jpeg_library.h"
#include "imaging/codecs/test_segments.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/special_data.h"
#include "platform/base/bytes.h"

namespace {
// Returns the codes of all segments before the tables, with the first letters of their data.
std::vector<std::string> segmentsOf(const Bytes& file) {
    std::vector<std::string> all;
    // Starts behind the two-byte start marker. The length in a segment counts its own two bytes
    // but not the marker, so a length of 16 moves on by 18. The first code below 0xE0, such as
    // that of a table, ends the loop, while comments (0xFE) are included.
    for (size_t at = 2; at + 4 < file.size() && file[at + 1] >= 0xE0;
         at += 2 + size_t(file[at + 2] << 8 | file[at + 3]))
        all.push_back(std::string(file.begin() + ptrdiff_t(at + 4), file.begin() + ptrdiff_t(at + 8)));
    return all;
}

TEST(Jpeg, KeepsThePicture) {
    // Neither side is a multiple of 8, so the blocks at the right and lower edges are only partly
    // filled.
    const OwnedImage image = createImage(gradient(70, 46));
    const uint32_t both = tagKxlFormatInfo::progressive | tagKxlFormatInfo::optimized;
    for (uint32_t flags : {0u, both})
        for (int sampling = 0; sampling < 4; ++sampling) {
            const Bytes file = written(jpegFormat, image.get(), {.flags = flags, .subsampling = sampling});
            const KblLoadRequest back = readBack(jpegFormat, file);
            EXPECT_GT(psnr(ReadLock(back.image.get()).pixels(), *gradient(70, 46)), 38) << sampling;
            // Only the progressive flag can be seen in the header again; the reader doesn't report
            // optimized tables. Equality also proves that the file isn't taken for incomplete.
            EXPECT_EQ(back.formatFlags, flags & tagKxlFormatInfo::progressive);
        }
    const KblLoadRequest grey = readBack(jpegFormat, written(jpegFormat, image.get(), {.colorMode = 1}));
    EXPECT_EQ(grey.bpp, 8);
    EXPECT_EQ(grey.colorMode, 2);
    // A weight of 30 percent for a full channel gives 76.
    EXPECT_NEAR(int(colorAt(grey.image.get(), 0, 0) & 255), 30 * 255 / 100, 3);
}

TEST(Jpeg, WritesPalettesAsColors) {
    const OwnedImage image = createImage(16, 16, 1);
    {
        const WriteLock writing(image.get());
        writing.pixels().colors = {{255, 0, 0, 0}, {0, 255, 255, 0}};
        // The second byte holds columns 8 to 15, so the change of colour lies on the border of two
        // 8 x 8 blocks and doesn't blur either of them.
        for (int y = 0; y < 16; ++y)
            writing.pixels().row(y)[1] = 0xFF;
    }
    const KblLoadRequest back =
        readBack(jpegFormat, written(jpegFormat, image.get(), {.quality = 100, .subsampling = 3}));
    // Colours are stored as blue, green, red: the left half is blue, and the right half has full
    // green and red.
    EXPECT_NEAR(int(colorAt(back.image.get(), 2, 2) & 255), 255, 2);
    EXPECT_NEAR(int(colorAt(back.image.get(), 12, 2) >> 16), 255, 2);
}

TEST(Jpeg, ReadsInks) {
    MemoryStream stream;
    {
        // Uses the library directly to get a file with four inks. The block destroys the encoder
        // before the bytes are taken from the stream.
        JpegEncoder jpeg(stream);
        jpeg.info.image_width = jpeg.info.image_height = 8;
        jpeg.info.input_components = 4;
        jpeg.info.in_color_space = JCS_CMYK;
        jpeg.errors.run([&] {
            // The defaults depend on in_color_space, which therefore has to be set first.
            jpeg_set_defaults(&jpeg.info);
            jpeg_set_quality(&jpeg.info, 100, TRUE);
            jpeg_start_compress(&jpeg.info, TRUE);
            JSAMPLE row[32];
            // Eight pixels of four inks each. The last one, 255, means no black, so the other
            // three come back unchanged as red, green and blue: 200, 100, 50 is 0xC86432.
            for (int i = 0; i < 32; ++i)
                row[i] = JSAMPLE(std::array{200, 100, 50, 255}[size_t(i % 4)]);
            JSAMPROW rows[] = {row};
            while (jpeg.info.next_scanline < 8)
                jpeg_write_scanlines(&jpeg.info, rows, 1);
            jpeg_finish_compress(&jpeg.info);
        });
    }
    EXPECT_EQ(colorAt(readBack(jpegFormat, stream.take()).image.get(), 4, 4), 0xC86432u);
}

// Exif data come first, then the JFIF header, then the markers from the original file, except those that would be
// duplicate or outdated.
TEST(Jpeg, KeepsMarkersInOrder) {
    const OwnedImage image = createImage(gradient(16, 16));
    // The length is given because the text contains a zero. The two numbers behind it mean part 1
    // of 1. In the profile itself, the colour space follows after 16 bytes.
    std::string profile("ICC_PROFILE\0\1\1", 14), forInks = profile;
    profile += std::string(16, 'p') + "RGB " + std::string(108, 'p');
    forInks += std::string(16, 'p') + "CMYK" + std::string(108, 'p');
    const Bytes exif = exifWith({});
    // The Exif data stand behind another segment of the same code, so the reader has to search for
    // them.
    const Bytes file =
        withSegments(written(jpegFormat, image.get()),
                     {segment(0xE1, "http://ns.adobe.com/xap"), segment(0xE1, asText(exif)), segment(0xE2, profile),
                      segment(0xEE, "Adobe\0d\0\0\0\0\1"), segment(0xFE, "note")});
    KblLoadRequest read = readBack(jpegFormat, file);
    ASSERT_TRUE(read.exif);
    // The reader returns Exif data in the request, and they are written only if they are attached
    // to the image.
    WriteLock(read.image.get())->exif = read.exif;
    const Bytes again = written(jpegFormat, read.image.get());
    EXPECT_EQ(segmentsOf(again), (std::vector<std::string>{"Exif", "JFIF", "ICC_", "http", "note"}));
    EXPECT_EQ(readBack(jpegFormat, again).exif->FindImageTag(274)->word(), 1u)
        << "the pixels are saved as they are shown";

    // Replaces all kept markers, so "http" and "note" disappear as well. The profile for inks must
    // not get into a file with other colours.
    WriteLock(read.image.get())->specialData = std::make_unique<SpecialDataSection>(90);
    WriteLock(read.image.get())->specialData->add(0xE2, asBytes(forInks));
    EXPECT_EQ(segmentsOf(written(jpegFormat, read.image.get())), (std::vector<std::string>{"Exif", "JFIF"}));
}

// Tests a damaged table after the last row, and one in the middle.
TEST(Jpeg, KeepsTheRowsInFrontOfDamage) {
    const OwnedImage image = createImage(gradient(64, 64));
    // The table claims 5 bytes, of which 2 are the length itself. The remaining 3 are too few for
    // a Huffman table, which begins with a class byte and 16 counts.
    const Bytes whole = written(jpegFormat, image.get()), broken = {0xFF, 0xC4, 0, 5, 0xFF, 0xFF, 0xFF};
    const auto damagedAt = [&](size_t place) {
        Bytes file = whole;
        file.insert(file.begin() + ptrdiff_t(place), broken.begin(), broken.end());
        KblLoadRequest read = readBack(jpegFormat, file);
        EXPECT_TRUE(read.formatFlags & tagKxlFormatInfo::incomplete);
        return std::move(read.image);
    };
    KblLoadRequest read = readBack(jpegFormat, whole);
    EXPECT_FALSE(read.formatFlags & tagKxlFormatInfo::incomplete);
    const OwnedImage intact = std::move(read.image);
    // The last two bytes are the end marker, so all rows are decoded before the damage and have to
    // be the same as in the intact file.
    EXPECT_GT(psnr(ReadLock(damagedAt(whole.size() - 2).get()).pixels(), ReadLock(intact.get()).pixels()), 99);
    const OwnedImage half = damagedAt(whole.size() - 60);
    ASSERT_TRUE(half);
    // This pixel belongs to the first block, far ahead of the damage.
    EXPECT_EQ(colorAt(half.get(), 5, 5), colorAt(intact.get(), 5, 5));
}

// Also from other formats, since the same numbers mean other colours without a profile.
TEST(Jpeg, GivesAndTakesProfiles) {
    // More than the 65533 bytes that fit in one marker. The varying bytes reveal parts that are
    // lost or joined wrongly.
    std::vector<uint8_t> profile(70000);
    for (size_t i = 0; i < profile.size(); ++i)
        profile[i] = uint8_t(i * i / 7);
    // Has to follow the loop, which would overwrite it.
    std::ranges::copy(std::string_view("RGB "), profile.begin() + 16);
    const OwnedImage image = createImage(gradient(16, 16));
    keepProfile(*WriteLock(image.get()), 30, profile);
    const KblLoadRequest jpeg = readBack(jpegFormat, written(jpegFormat, image.get()));
    EXPECT_EQ(keptProfile(*ReadLock(jpeg.image.get()), "RGB "), profile) << "in two parts";
    const KblLoadRequest tiff = readBack(tiffFormat, written(tiffFormat, jpeg.image.get()));
    EXPECT_EQ(keptProfile(*ReadLock(tiff.image.get()), "RGB "), profile);
    const KblLoadRequest grey = readBack(jpegFormat, written(jpegFormat, image.get(), {.colorMode = 2}));
    EXPECT_FALSE(ReadLock(grey.image.get())->specialData) << "greys have no colours for it";
}

TEST(Jpeg, WritesTheResolution) {
    const OwnedImage image = createImage(gradient(8, 8));
    WriteLock(image.get())->resolution = {Resolution::metre, 2835, 2835};
    const KblLoadRequest back = readBack(jpegFormat, written(jpegFormat, image.get()));
    // JFIF knows inches and centimetres but not metres, and stores whole numbers: 2835 per metre
    // are 28.35 per centimetre, which becomes 28.
    EXPECT_EQ(back.resolution.unit, Resolution::centimetre);
    EXPECT_EQ(back.resolution.x, 28);
}

TEST(Jpeg, DecodesPreviewsAtTheSmallestScaleThatFits) {
    struct Case {
        int width, height, previewWidth, previewHeight, decodedWidth, decodedHeight;
    };
    // The divisor grows only when the ratio exceeds 2, 4 or 8. 1280 / 160 is exactly 8, so the
    // divisor is 4 and the width 320, while 1288 / 160 = 8.05 allows 8 and gives 161. Sizes are
    // rounded up: 750 / 4 = 187.5 becomes 188.
    for (const Case& c : {Case{1280, 960, 160, 120, 320, 240}, Case{1288, 968, 160, 120, 161, 121},
                          Case{1000, 750, 160, 120, 250, 188}, Case{320, 240, 160, 120, 320, 240}}) {
        const OwnedImage image = createImage(gradient(c.width, c.height));
        const KblLoadRequest preview = readBack(jpegFormat, written(jpegFormat, image.get()),
                                                requestPreview | requestImage, c.previewWidth, c.previewHeight);
        const ReadLock reading(preview.image.get());
        EXPECT_EQ(reading.pixels().width, c.decodedWidth) << c.width;
        EXPECT_EQ(reading.pixels().height, c.decodedHeight) << c.width;
        // The request reports the size of the photograph, not that of the decoded preview.
        EXPECT_EQ(preview.width, c.width);
    }
}

// 3:2 photographs have 4:3 thumbnails with black bars.
TEST(Jpeg, TakesPreviewsFromTheThumbnail) {
    const OwnedImage image = createImage(gradient(600, 400));
    const auto preview = [&](bool bars, uint32_t more, size_t missing = 0) {
        const OwnedImage small = createImage(160, 120, 24);
        // At a width of 160, a 3:2 picture is 160 * 400 / 600 = 106 rows high, which leaves bars
        // of 7 rows: the light rows are 7 to 112.
        for (int y = bars ? 7 : 0; y < (bars ? 113 : 120); ++y)
            std::fill_n(WriteLock(small.get()).pixels().row(y), 480, 200);
        const Bytes exif = exifWith(written(jpegFormat, small.get()));
        const Bytes file = withSegments(written(jpegFormat, image.get()), {segment(0xE1, asText(exif))});
        const auto kept = std::span(file).first(file.size() - missing);
        // For 92 x 69 the ratio is min(600 / 92, 400 / 69) = 5.8, so the photograph is decoded at
        // a quarter, 150 pixels wide. The thumbnail has 160, so the width tells which of them was
        // used.
        return readBack(jpegFormat, kept, requestPreview | requestImage | more, 92, 69);
    };
    const KblLoadRequest cut = preview(true, 0);
    EXPECT_EQ(ReadLock(cut.image.get()).pixels().height, 106);
    // Row 1 would be black if the upper bar were still there.
    EXPECT_NEAR(int(colorAt(cut.image.get(), 80, 1) & 255), 200, 12);
    EXPECT_EQ(ReadLock(preview(true, requestDecoded).image.get()).pixels().width, 150);
    EXPECT_EQ(ReadLock(preview(false, 0).image.get()).pixels().width, 150) << "a thumbnail of another picture";
    EXPECT_EQ(ReadLock(preview(true, 0, 800).image.get()).pixels().width, 150) << "it would hide the missing end";
}

TEST(Jpeg, SurvivesCutFiles) {
    const Bytes file = written(jpegFormat, createImage(gradient(200, 200)).get());
    const KblLoadRequest half = readBack(jpegFormat, std::span(file).first(file.size() / 2));
    // The height comes from the header, so it is right even though the lower rows are missing.
    EXPECT_EQ(half.height, 200);
    EXPECT_NE(colorAt(half.image.get(), 5, 5), 0u);
    // Without its first byte the file isn't recognised by any format, whereas an empty file counts
    // as damaged.
    EXPECT_EQ(errorOf([&] { readBack(jpegFormat, std::span(file).subspan(1)); }), KxlError::wrongFormat);
    EXPECT_EQ(errorOf([&] { readBack(jpegFormat, std::span(file).first(0)); }), KxlError::damaged);
}
} // namespace
