/*
 * Checks reading and writing of TIFF files against other programs and by round trips in memory.
 * Tests with ForeignPictures let ImageMagick, the libtiff tools or exiftool make or change files,
 * where "#" in a command stands for the folder that path() also uses. Others save an image with
 * written() and load the bytes with readBack(), whose request holds the image and the reported
 * properties. Pictures are compared by psnr(), where a higher value means more alike and a limit
 * of 99 is meant for pictures without loss. KblGetPage() counts pages from 1, but the index in a
 * request starts at 0.
 */
#include "imaging/codecs/test_foreign.h"
#include "imaging/core/formats.h"

#include <fmt/format.h>

#include "common/test_earlier_fax.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/loading.h"
#include "imaging/core/pages.h"
#include "imaging/core/saving.h"
#include "imaging/core/true_color.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/tiff_file.h"
#include "platform/base/bytes.h"

namespace {
// Each case has ImageMagick store in.png in another way, then loads the result and compares it
// with what shown() gives for the same file.
TEST(Tiff, ReadsEveryKindOfFile) {
    const ForeignPictures pictures;
    struct Case {
        const char* arguments;
        int depth;
        double likeness = 99; // ImageMagick converts inks and Lab in another way, and rounds 12 and 16 bits later
    };
    // The depths follow TiffPage::depth(): one bit stays one bit, other grey and palette pictures
    // become 8 bits whatever the file holds, and the rest becomes 24. Strips and tiles, joined and
    // separate channels, and both kinds of alpha each appear, since they are stored differently.
    const Case cases[] = {
        {"-compress none", 24},
        {"-compress lzw -endian msb", 24},
        {"-compress zip -depth 16", 24},
        {"-compress rle -interlace plane", 24},
        {"-compress jpeg -quality 90", 24},
        {"-depth 12", 24, 45},
        {"-define tiff:tile-geometry=16x32", 24},
        {"-define tiff:tile-geometry=16x16 -interlace plane -depth 16", 24},
        {"-colorspace cmyk", 24, 10},
        {"-colorspace cmyk -interlace plane", 24, 10},
        {"-colorspace lab", 24, 28},
        {"-colorspace ycbcr -compress none", 24, 40},
        {"-colorspace gray", 8},
        {"-colorspace gray -depth 16", 8, 45},
        {"-colorspace gray -depth 4", 8},
        {"-colorspace gray -depth 2", 8},
        {"-colorspace gray -define tiff:tile-geometry=16x16", 8},
        {"-monochrome -type bilevel -depth 1 -compress group4", 1},
        {"-monochrome -type bilevel -depth 1 -define quantum:polarity=min-is-white -define tiff:tile-geometry=16x16",
         1},
        {"-colors 50 -type palette", 8},
        {"-colors 12 -type palette", 8},
        {"-alpha set -channel a -evaluate set 40% -compress none", 24, 45},
        {"-alpha set -channel a -evaluate set 40% -define tiff:alpha=associated", 24, 45},
        {"-alpha set -channel a -evaluate set 40% -interlace plane", 24, 45},
        {"-colorspace gray -alpha set -channel a -evaluate set 40%", 8, 45},
        {"-colorspace gray -alpha set -channel a -evaluate set 40% -define tiff:alpha=associated", 8, 45},
        {"-colorspace gray -alpha set -channel a -evaluate set 40% -interlace plane", 8, 45},
        {"-orient RightTop", 24}, // loading doesn't apply the orientation
    };
    for (const auto& [arguments, depth, likeness] : cases) {
        // All cases share the same checks, so a failure could not be told apart without this.
        SCOPED_TRACE(arguments);
        pictures.run(std::string("convert #/in.png ") + arguments + " #/out.tif");
        const OwnedImage image(KBLLoadImage(nullptr, pictures.path("out.tif").c_str(), nullptr));
        ASSERT_TRUE(image);
        const ReadLock reading(image.get());
        EXPECT_EQ(reading.pixels().bitsPerPixel, depth);
        // Both sides are brought to true colour first, as pictures of 1 and 8 bits could not be
        // compared with others directly.
        EXPECT_GT(psnr(*trueColor(reading.pixels()), *pictures.shown("out.tif")), likeness);
    }
}

// The same fax is read twice, before and after one byte of it is changed, to show that the paper
// turns white only for files that are recognised by their tags.
TEST(Tiff, FaxesOfEarlierVersionsHaveWhitePaper) {
    std::vector<uint8_t> fax = earlierFax();
    // Takes `fax` by reference, so the second call sees the changed byte. The result has one
    // colour for each page, the first page included, and so checks the number of pages as well.
    const auto papers = [&] {
        const KblLoadRequest read = readBack(tiffFormat, fax);
        std::vector<uint32_t> colors{colorAt(read.image.get(), 0, 0)};
        const ReadLock reading(read.image.get());
        for (const OwnedImage& page : reading->pages)
            colors.push_back(colorAt(page.get(), 0, 0));
        return colors;
    };
    constexpr uint32_t white = 0xFFFFFF, black = 0;
    EXPECT_EQ(papers(), (std::vector{white, white}));
    // A TIFF header has 8 bytes and the number of entries 2, so the first entry of a directory
    // right after the header begins at byte 10, with its tag.
    constexpr int firstTag = 10;
    fax[firstTag] = 255; // a tag of another program
    // One changed byte turns both pages black, so the file is judged as a whole and not page by
    // page.
    EXPECT_EQ(papers(), (std::vector{black, black}));
}

TEST(Tiff, KeepsAlphaAndResolution) {
    const OwnedImage image = createImage(gradient(19, 7));
    const Pixels alpha = newPixels(19, 7, 8);
    // The values run from 0 to 18 * 13 = 234 and so fit into a byte.
    for (int x = 0; x < 19; ++x)
        alpha->row(3)[x] = uint8_t(x * 13);
    // The lock is a temporary that ends with the statement, so the next line can lock the image
    // again.
    WriteLock(image.get())->alphaImage = createImage(alpha);
    WriteLock(image.get())->resolution = {Resolution::metre, 3937.4, 3937.4};
    const KblLoadRequest back = readBack(tiffFormat, written(tiffFormat, image.get(), {.options = 4}));
    EXPECT_EQ(back.options, 4);
    EXPECT_EQ(back.resolution.unit, Resolution::centimetre);
    // TIFF has no unit for metres. The writer stores 3937.4 / 100 + 0.5 = 39.874, cut to 39 per
    // centimetre.
    EXPECT_EQ(back.resolution.x, 39);
    const ReadLock reading(back.image.get()), readAlpha(reading->alphaImage.get());
    EXPECT_GT(psnr(reading.pixels(), *gradient(19, 7)), 99);
    EXPECT_GT(psnr(readAlpha.pixels(), *alpha), 99);
}

// Some programs pad each pixel to four bytes and don't describe the fourth one.
TEST(Tiff, OnlyAlphaThatIsNamedHidesAWholePicture) {
    const OwnedImage image = createImage(gradient(19, 7));
    WriteLock(image.get())->alphaImage = createImage(19, 7, 8);
    std::vector<uint8_t> file = written(tiffFormat, image.get(), {.options = 1});
    // Shows first that the alpha survives as long as the file names it. Otherwise the check after
    // the change would prove nothing.
    EXPECT_TRUE(ReadLock(readBack(tiffFormat, file).image.get())->alphaImage);
    // The pattern has nine bytes, and the last one says what the fourth channel is, hence the 8.
    // Only this byte is changed, so the pixels in the file stay as they were.
    const size_t kind = asText(file).find(std::string_view("\x52\1\3\0\1\0\0\0\2", 9)) + 8;
    ASSERT_LT(kind, file.size());
    file[kind] = 0;
    const ReadLock unnamed(readBack(tiffFormat, file).image.get());
    EXPECT_FALSE(unnamed->alphaImage);
    // The colours must come through untouched, not laid over white with the opacity of the fourth
    // channel.
    EXPECT_GT(psnr(unnamed.pixels(), ReadLock(image.get()).pixels()), 99);
}

// Takes pictures from ImageMagick through loading and saving, then lets tiffinfo describe the
// file. The last comparison uses shown() for both files, so the library's reader doesn't judge its
// own writer.
TEST(Tiff, WritesWhatOtherProgramsRead) {
    const ForeignPictures pictures;
    struct Case {
        const char* arguments; // for creating the picture
        int options, colorMode;
        const char* compression;
        const char* colors;
        double likeness = 99;
    };
    // The compression found isn't always the one asked for: JPEG (32) with a palette of 50 colours
    // ends as "None", because the writer doesn't apply it to palette indices. JPEG cases have a
    // limit of 35 since it loses detail, and inks one of 15 since programs convert them
    // differently.
    const Case cases[] = {
        {"", 1, 0, "None", "RGB color"},
        {"", 2, 0, "PackBits", "RGB color"},
        {"", 4096, 0, "Deflate", "RGB color"},
        {"", 32, 0, "JPEG", "RGB color", 35},
        {"", 4, 5, "LZW", "separated", 15},
        {"-colorspace gray", 32, 0, "JPEG", "min-is-black", 35},
        {"-colors 50 -type palette", 32, 0, "None", "palette color"},
        {"-colors 12 -type palette", 4, 0, "LZW", "palette color"},
        {"-monochrome -type bilevel -depth 1", 16, 0, "CCITT Group 4", "min-is-black"},
        {"-alpha set -channel a -evaluate set 40%", 1, 0, "None", "RGB color"},
        {"-colorspace gray -alpha set -channel a -evaluate set 40%", 1, 0, "None", "RGB color"},
    };
    for (const auto& [arguments, options, colorMode, compression, colors, likeness] : cases) {
        SCOPED_TRACE(fmt::format("{} {} {}", arguments, compression, colors));
        pictures.run(std::string("convert #/in.png ") + arguments + " #/made.tif");
        // Without requestTransparency the alpha would not be stored in the image, and the last two
        // cases would save ordinary pictures.
        const OwnedImage image(KblLoadImageFromFile(pictures.path("made.tif").c_str(), 0, 0,
                                                    requestAll | requestTransparency, nullptr, nullptr, nullptr));
        const tagKxlFormatInfo info{.format = tiffFormat, .options = options, .quality = 95, .colorMode = colorMode};
        ASSERT_TRUE(
            KblSaveImageToFile(pictures.path("out.tif").c_str(), image.get(), &info, nullptr, nullptr, nullptr));
        // Warnings go to the error output. Without joining it, the search for "Warning" below
        // would find nothing even if there were some.
        const std::string said = outputOf("tiffinfo " + pictures.path("out.tif") + " 2>&1");
        EXPECT_NE(said.find(std::string("Compression Scheme: ") + compression), std::string::npos) << said;
        EXPECT_NE(said.find(std::string("Interpretation: ") + colors), std::string::npos) << said;
        EXPECT_EQ(said.find("Warning"), std::string::npos) << said;
        EXPECT_GT(psnr(*pictures.shown("out.tif"), *pictures.shown("made.tif")), likeness);
    }
}

// The compression is chosen for each page: group4 needs one bit per pixel, so the page with
// colours between the faxes falls back to LZW and the faxes keep their own.
TEST(Tiff, FaxesStaySmallBesidePagesWithColours) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png -monochrome -type bilevel -depth 1 #/fax.tif");
    pictures.run("convert #/in.png #/colors.tif");
    pictures.run("tiffcp #/fax.tif #/colors.tif #/fax.tif #/in.tif");
    const OwnedImage image(
        KblLoadImageFromFile(pictures.path("in.tif").c_str(), 0, 0, requestAll, nullptr, nullptr, nullptr));
    const tagKxlFormatInfo info{.format = tiffFormat, .options = tagKxlFormatInfo::group4};
    ASSERT_TRUE(KblSaveImageToFile(pictures.path("out.tif").c_str(), image.get(), &info, nullptr, nullptr, nullptr));
    // grep prints one line per page in the order of the file, so this checks the order and number
    // of pages, too.
    EXPECT_EQ(outputOf("tiffinfo " + pictures.path("out.tif") + " | grep -o 'Scheme: .*'"),
              "Scheme: CCITT Group 4\nScheme: LZW\nScheme: CCITT Group 4\n");
}

TEST(Tiff, KeepsAllPagesOrOnlyTheFirst) {
    const ForeignPictures pictures;
    // The three pages can be told apart: the second is turned and so has another width, and the
    // third has one bit per pixel. The density is checked on the last page, after a round trip.
    pictures.run(
        "convert #/in.png \\( #/in.png -rotate 90 \\) \\( #/in.png -monochrome -type bilevel -depth 1 \\) -compress "
        "none -units PixelsPerInch -density 300 #/in.tif");
    const KblLoadRequest read = readBack(tiffFormat, pictures.bytes("in.tif"));
    EXPECT_EQ(read.count, 3);
    const auto again = written(tiffFormat, read.image.get());
    const KblLoadRequest back = readBack(tiffFormat, again);
    EXPECT_EQ(ReadLock(KblGetPage(back.image.get(), 3))->resolution.x, 300);
    ASSERT_EQ(KblGetPageCount(back.image.get()), 3);
    EXPECT_EQ(ReadLock(KblGetPage(back.image.get(), 2)).pixels().width, 31);
    EXPECT_EQ(ReadLock(KblGetPage(back.image.get(), 3)).pixels().bitsPerPixel, 1);

    // Calls the reader directly to ask for a single page. Index 7 is past the end and must become
    // 2, the last of three pages, which has one bit.
    MemoryStream stream(again);
    KblLoadRequest last;
    last.request = requestAll | requestIndex;
    last.index = 7;
    findCodec(tiffFormat)->reader->read(stream, last, Transfer(Transfer::load));
    EXPECT_EQ(last.index, 2);
    EXPECT_EQ(ReadLock(last.image.get()).pixels().bitsPerPixel, 1);

    // The reader doesn't accept this floating-point picture. As the fourth page it makes all
    // further pages disappear: the count stays 4, but the image has only its first page.
    pictures.run("convert #/in.png -depth 32 -define quantum:format=floating-point #/odd.tif");
    pictures.run("tiffcp #/in.tif #/odd.tif #/both.tif");
    const KblLoadRequest both = readBack(tiffFormat, pictures.bytes("both.tif"));
    EXPECT_EQ(both.count, 4);
    EXPECT_EQ(KblGetPageCount(both.image.get()), 1);
}

// Reading keeps reduced copies as pages and only marks them; saving leaves them out. Page 2 has
// half the size, and page 3 is a negative in full size.
TEST(Tiff, LeavesOutSmallCopiesOfItsPages) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png \\( #/in.png -resize 50% \\) \\( #/in.png -negate \\) #/in.tif");
    // tiffset counts directories from 0, so this is the second page. Tag 254 with the value 1
    // marks it as a reduced copy.
    pictures.run("tiffset -d 1 -s 254 1 #/in.tif");
    pictures.run("tiffset -d 2 -s 254 1 #/in.tif"); // wrongly: it is as large as the first page
    const KblLoadRequest read = readBack(tiffFormat, pictures.bytes("in.tif"));
    ASSERT_EQ(KblGetPageCount(read.image.get()), 3);
    const KblLoadRequest back = readBack(tiffFormat, written(tiffFormat, read.image.get()));
    ASSERT_EQ(KblGetPageCount(back.image.get()), 2);
    // Page 3 has moved up to place 2, so it is the small copy that was left out and not the
    // negative.
    EXPECT_EQ(colorAt(KblGetPage(back.image.get(), 2), 3, 3), colorAt(KblGetPage(read.image.get(), 3), 3, 3));

    // The new image has the same pixels but not the mark, so the page is saved this time.
    OwnedImage drawn(KBLCreateImageFrom(KblGetPage(read.image.get(), 2), false));
    ASSERT_TRUE(KblReplacePage(read.image.get(), drawn.get(), 2));
    // The image owns its new page now. Released only after the replacement has succeeded, since
    // until then `drawn` must free it.
    drawn.release();
    EXPECT_EQ(KblGetPageCount(readBack(tiffFormat, written(tiffFormat, read.image.get())).image.get()), 3)
        << "a page that was changed is kept";

    // Now the first page has the mark as well, so the reader trusts none of them and flags no
    // page.
    pictures.run("tiffset -d 0 -s 254 1 #/in.tif");
    const KblLoadRequest scanned = readBack(tiffFormat, pictures.bytes("in.tif"));
    EXPECT_EQ(KblGetPageCount(readBack(tiffFormat, written(tiffFormat, scanned.image.get())).image.get()), 3)
        << "marks on all pages mean nothing";
}

// Other readers accept these pages, too.
TEST(Tiff, ForgivesSmallMistakes) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png -colorspace ycbcr -compress none #/a.tif");
    // Coefficients of zero can't be used for converting the colours. The picture must still look
    // like the original.
    pictures.run("exiftool -q -overwrite_original -n '-YCbCrCoefficients=0 0 0' #/a.tif");
    const OwnedImage odd(KBLLoadImage(nullptr, pictures.path("a.tif").c_str(), nullptr));
    ASSERT_TRUE(odd);
    EXPECT_GT(psnr(ReadLock(odd.get()).pixels(), *pictures.shown("in.png")), 40);

    // The directory is at the end of the file, and the offset of the next page after it is missing.
    auto file = written(tiffFormat, createImage(gradient(9, 5)).get(), {.options = 1});
    MemoryStream stream;
    stream.write(file.data(), file.size());
    stream.seek(0);
    CImageExifData name;
    name.SetImageTag(ExifTagEntry::text(271, "Me"));
    // Adding a tag makes the directory move to the end of the file, so that its last four bytes
    // are the offset of the next page.
    addExifToTiff(stream, name);
    file = stream.take();
    file.resize(file.size() - 4);
    const KblLoadRequest whole = readBack(tiffFormat, file);
    // libtiff itself counts no page here; countPages() finds it by opening directory 0 as well.
    EXPECT_EQ(whole.count, 1);
    EXPECT_FALSE(whole.formatFlags & tagKxlFormatInfo::incomplete) << "nothing is lost";
}

TEST(Tiff, TellsThatFurtherPagesAreCutOff) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png #/in.png #/in.png -compress none #/in.tif");
    const auto file = pictures.bytes("in.tif");
    MemoryStream stream(file);
    // The place of the second directory, from which the places for cutting are derived.
    const uint32_t second = TiffFile(stream).firstDirectory().next;
    EXPECT_FALSE(readBack(tiffFormat, file).formatFlags & tagKxlFormatInfo::incomplete);
    // The cuts fall before the second directory, exactly at its start, inside it, and near the end
    // of the file. The cast gives all values one type, which the list needs.
    for (const size_t size : {second - 1000, second, second + 50, uint32_t(file.size()) - 1000}) {
        const KblLoadRequest read = readBack(tiffFormat, std::span(file).first(size));
        // The first page is complete in each case and must be delivered together with the flag.
        EXPECT_TRUE(read.image) << size;
        EXPECT_TRUE(read.formatFlags & tagKxlFormatInfo::incomplete) << size;
    }
}

TEST(Tiff, TellsOtherFilesFromDamagedOnes) {
    const auto file = written(tiffFormat, createImage(gradient(90, 90)).get());
    EXPECT_EQ(errorOf([&] { readBack(tiffFormat, std::span(file).subspan(1)); }), KxlError::wrongFormat);
    // The start of the file is unchanged here, yet the error is the same as for a file whose first
    // byte is missing.
    EXPECT_EQ(errorOf([&] { readBack(tiffFormat, std::span(file).first(2000)); }), KxlError::wrongFormat);
}
} // namespace
