/*
 * Checks the way from the bytes of a TIFF file to its pixels. Fixtures are compared with colors
 * calculated from the position, while small fax files and LZW codes are built here bit by bit.
 * Damaged input must give both the expected error and the rows or text before the damage. The
 * tests of TiffFile change single bytes of a valid file, at offsets that follow from the layout in
 * faxFile.
 */
#include "graphic_filters/import/tiffimport/tiff_pixels.h"

#include <gtest/gtest.h>

#include "common/test_earlier_fax.h"
#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/framework/filter_results.h"
#include "graphic_filters/import/tiffimport/strip_decoder.h"
#include "platform/base/file.h"

namespace {
// The size of the fixtures. It keeps the parts of colors() within a byte, as 20 * 12, 12 * 20 and
// 20 * 12 are all 240.
constexpr int width = 21, height = 13;

std::vector<uint8_t> fixture(const std::string& name) {
    return readFile("graphic_filters/import/tiffimport/fixtures/tiffimport_fuzz/" + name + ".tif").valueOr({});
}

using Color = std::array<int, 3>;

Color colorAt(const TiffPixels& pixels, int x, int y) {
    const Cells& cells = pixels.cells;
    const uint8_t* row = &cells.data[cellRowBytes(cells.columns, cells.bits) * size_t(y)];
    if (cells.bits == 24) return {row[x * 3], row[x * 3 + 1], row[x * 3 + 2]};
    const int perByte = 8 / cells.bits;
    // The leftmost pixel is in the highest bits. With 4 bits and x = 3, this takes byte 1 and
    // shifts it by 8 - 4 * 2 = 0.
    const int index = row[x / perByte] >> (8 - cells.bits * (x % perByte + 1)) & ((1 << cells.bits) - 1);
    const auto& parts = pixels.colors.colors.at(size_t(index)).parts;
    // Reads one part for all three colors, so cells of up to 8 bits must have a gray table.
    return {parts[0], parts[0], parts[0]};
}

// The picture that libtiff's tools have compressed.
Color colors(int x, int y) { return {x * 12, y * 20, x * y}; }
// 16 levels in steps of 17, so that level 15 is exactly 255.
Color grays(int x, int y) { return {(x + y) % 16 * 17, (x + y) % 16 * 17, (x + y) % 16 * 17}; }
// Black runs of 3 pixels with 9 white ones between them, moved 3 pixels to the left in each row.
Color blackAndWhite(int x, int y) { return (x / 3 + y) % 4 == 0 ? Color{} : Color{255, 255, 255}; }

int carryOn(int, int) { return 0; }

// A file with one strip, for a black and white picture.
std::vector<uint8_t> faxFile(int columns, int rows, int compression, std::initializer_list<uint8_t> data) {
    // Little-endian, with the directory at offset 8 and its count of 5 entries in the last two
    // bytes. The entries therefore begin at 10.
    std::vector<uint8_t> bytes{'I', 'I', 42, 0, 8, 0, 0, 0, 5, 0};
    const auto entry = [&](int tag, int value) {
        // An entry has 12 bytes: the tag, type 3 for a 16-bit number, a count of 1 in two words,
        // and the value filled up to 4 bytes.
        for (int word : {tag, 3, 1, 0, value, 0})
            bytes.insert(bytes.end(), {uint8_t(word), uint8_t(word >> 8)});
    };
    entry(256, columns);
    entry(257, rows);
    entry(259, compression);
    entry(262, 0);
    // The strip begins after the directory: 10 + 5 * 12 + 4 = 74. Another entry would move it by
    // 12.
    entry(273, 74);
    // No next directory.
    bytes.insert(bytes.end(), 4, 0);
    bytes.insert(bytes.end(), data);
    return bytes;
}
} // namespace

TEST(TiffPixels, areThoseOfOtherPrograms) {
    struct Case {
        const char* name;
        Color (*expected)(int x, int y);
    };
    for (const Case& each : {Case{"plain", colors}, Case{"lzw", colors}, Case{"planes", colors}, Case{"tiles", colors},
                             Case{"gray", grays}, Case{"fax3", blackAndWhite}, Case{"fax3_2d", blackAndWhite},
                             Case{"fax4", blackAndWhite}}) {
        const auto bytes = fixture(each.name);
        const auto picture = TiffFile(bytes).readNext();
        ASSERT_TRUE(picture) << each.name << picture.error().code;
        const TiffPixels pixels = readTiffPixels(*picture, bytes, carryOn);
        ASSERT_EQ(pixels.error, 0) << each.name;
        ASSERT_EQ(pixels.cells.columns, width);
        ASSERT_EQ(pixels.cells.rows, height);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                ASSERT_EQ(colorAt(pixels, x, y), each.expected(x, y)) << each.name << ' ' << x << ", " << y;
    }
}

TEST(TiffPixels, wholeRowsOfDamagedFilesStay) {
    const auto whole = fixture("lzw");
    for (size_t cut = 8; cut < whole.size(); cut += 7) {
        const std::span<const uint8_t> bytes(whole);
        const auto picture = TiffFile(bytes).readNext();
        ASSERT_TRUE(picture);
        // The directory comes from the whole file and only the pixels from the shortened one, so
        // that each cut tests the decoding even if the directory lies behind it.
        const TiffPixels pixels = readTiffPixels(*picture, bytes.first(cut), carryOn);
        EXPECT_EQ(pixels.error, pixels.cells.rows < height ? int(missingData) : 0);
        for (int y = 0; y < pixels.cells.rows; ++y)
            ASSERT_EQ(colorAt(pixels, width - 1, y), colors(width - 1, y)) << cut;
    }
    // Rows of the simplest fax compression begin at a whole byte. Here: 4 white, 8 black and 4 white pixels, then an
    // invalid code.
    const auto fax = faxFile(16, 3, 2, {0b10110001, 0b01101100, 0b10110001, 0b01101100, 0, 1});
    const auto picture = TiffFile(fax).readNext();
    ASSERT_TRUE(picture);
    const TiffPixels pixels = readTiffPixels(*picture, fax, carryOn);
    EXPECT_EQ(pixels.error, damagedCode);
    // The third row fails at its first code, so two rows remain. Each has its 2 bytes filled up to
    // 4, and black is 1 because the color table, not the data, puts white first.
    EXPECT_EQ(pixels.cells.data, (Bytes{0x0F, 0xF0, 0, 0, 0x0F, 0xF0, 0, 0}));
}

TEST(TiffPixels, faxesOfEarlierVersionsHaveWhitePaper) {
    // Both pages are read from one TiffFile, as each call of readNext goes on to the next
    // directory.
    const std::vector<uint8_t> fax = earlierFax();
    TiffFile file(fax);
    for (const int page : {1, 2}) {
        const auto picture = file.readNext();
        ASSERT_TRUE(picture);
        EXPECT_EQ(colorAt(readTiffPixels(*picture, fax, carryOn), 0, 0), (Color{255, 255, 255})) << page;
    }
}

TEST(TiffPixels, lzwFollowsItsCodes) {
    struct Case {
        const char* name;
        std::vector<int> codes;
        std::string text;
        int error;
    };
    // 256 clears the table, 257 ends the data, and 258 is the first new string. In the first case
    // 258 becomes AB when B is read; in the second it is used while being made, so it must be A
    // plus its own first letter.
    for (const Case& each : {Case{"a string that is known", {256, 65, 66, 258, 257}, "ABAB", 0},
                             Case{"one that is just being made", {256, 65, 258}, "AAA", 0},
                             Case{"without a clear code", {65, 66, 258}, "ABAB", 0},
                             Case{"a code that doesn't exist yet", {256, 65, 259}, "A", missingData},
                             Case{"too short", {256, 65, 257}, "A", missingData}}) {
        // Codes have 9 bits here, highest bit first. Five codes need 45 bits and get 45 / 8 + 1 =
        // 6 bytes.
        std::vector<uint8_t> bytes(each.codes.size() * 9 / 8 + 1);
        for (size_t i = 0; i < each.codes.size() * 9; ++i)
            if (each.codes[i / 9] >> (8 - i % 9) & 1) bytes[i / 8] |= uint8_t(0x80 >> i % 8);
        // Cases with an error get more room than their text needs, so that the decoder has to
        // notice that data is missing.
        std::string out(each.error ? 10 : each.text.size(), ' ');
        const Decoded decoded = decodeLzw(bytes, {reinterpret_cast<uint8_t*>(out.data()), out.size()});
        EXPECT_EQ(out.substr(0, decoded.filled), each.text) << each.name;
        EXPECT_EQ(decoded.error, each.error) << each.name;
    }
}

TEST(TiffFile, refusesWhatItCantShow) {
    struct Case {
        const char* name;
        size_t at; // the offset of the byte to be changed in a fax file
        uint8_t value;
        int error;
    };
    const auto usual = faxFile(16, 1, 4, {0x80});
    // Shows that the unchanged file is accepted, so a refusal below comes from the changed byte.
    ASSERT_TRUE(TiffFile(usual).readNext());
    // Values are 8 bytes into their entries: 18 for the width, 42 for the compression and 54 for
    // the photometric value. Setting byte 19 to 0x90 makes the width 0x9010, or 36880.
    for (const Case& each :
         {Case{"another compression", 42, 7, unsupportedTag}, Case{"too wide", 19, 0x90, pictureTooLarge},
          Case{"no width", 18, 0, missingData}, Case{"a mask", 54, 4, unsupportedTag}}) {
        auto bytes = usual;
        bytes[each.at] = each.value;
        const auto picture = TiffFile(bytes).readNext();
        ASSERT_FALSE(picture) << each.name;
        EXPECT_EQ(picture.error().code, each.error) << each.name;
    }
    EXPECT_EQ(TiffFile(std::vector<uint8_t>{'I', 'X', 42, 0, 8, 0, 0, 0}).error(), noTiff);
    EXPECT_EQ(TiffFile(std::vector<uint8_t>{'I', 'I'}).error(), missingData);

    auto ring = usual; // its directory refers to itself as the next one
    // The offset of the next directory follows the entries, at 10 + 5 * 12 = 70.
    ring[70] = 8;
    EXPECT_EQ(TiffFile(ring).count(), 1u);
}
