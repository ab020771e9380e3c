/*
 * Compares the output of the encoders with streams written out by hand, except for JPEG, which
 * loses detail and is compared by its decoded pixels. packed() runs a new encoder over the whole
 * input and ends it, since encoders keep state between calls. joined() and bits() put the expected
 * bytes together, the latter from strings of binary digits.
 */
#include <gtest/gtest.h>

#include "graphic_filters/export/encoders/ascii85_encoder.h"
#include "graphic_filters/export/encoders/fax_encoder.h"
#include "graphic_filters/export/encoders/jpeg_encoder.h"
#include "graphic_filters/export/encoders/lzw_encoder.h"
#include "graphic_filters/export/encoders/run_length_encoder.h"
#include "platform/base/bytes.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
using Bytes = std::vector<uint8_t>;

Bytes packed(Encoder&& encoder, const Bytes& data) {
    Bytes out;
    encoder.add(data, out);
    encoder.end(out);
    return out;
}

Bytes joined(std::initializer_list<Bytes> parts) {
    Bytes all;
    for (const Bytes& part : parts)
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

// The values wrap after 255. Neighbours always differ, so there are no runs in these bytes.
Bytes countUp(size_t count) {
    Bytes bytes;
    for (size_t i = 0; i < count; ++i)
        bytes.push_back(uint8_t(i));
    return bytes;
}

// "0001 11": blanks separate the codes and are ignored.
Bytes bits(std::string_view text) {
    Bytes bytes;
    BitWriter writer;
    for (const char letter : text)
        if (letter != ' ') writer.put(uint32_t(letter - '0'), 1, bytes);
    writer.fillByte(bytes);
    return bytes;
}
} // namespace

TEST(RunLengthEncoder, partsRunsFromOtherBytes) {
    struct Case {
        Bytes data, expected;
    };
    // A byte n below 128 announces n + 1 bytes as they are, one above it 257 - n copies of the
    // next byte, and 128 ends the data. So 130 sevens become 129 (128 copies) and 255 (2 copies).
    // In the last case, the first of the two final 128s is data and the second is the end.
    for (const Case& each : {
             Case{{}, {128}},
             Case{Bytes(128, 7), {129, 7, 128}},
             Case{Bytes(129, 7), {129, 7, 0, 7, 128}},
             Case{Bytes(130, 7), {129, 7, 255, 7, 128}},
             Case{{1, 2, 2, 3}, {0, 1, 255, 2, 0, 3, 128}},
             Case{countUp(128), joined({{127}, countUp(128), {128}})},
             Case{countUp(129), joined({{127}, countUp(128), {0, 128, 128}})},
         })
        EXPECT_EQ(packed(RunLengthEncoder(), each.data), each.expected);
}

TEST(Ascii85Encoder, writesLinesOfText) {
    const auto text = [](const Bytes& data) {
        const Bytes out = packed(Ascii85Encoder(), data);
        return std::string(out.begin(), out.end());
    };
    EXPECT_EQ(text({}), "~>");
    EXPECT_EQ(text({0, 0, 0, 0}), "z~>");
    EXPECT_EQ(text({0, 0, 0, 0, 'M'}), "z9`~>");
    EXPECT_EQ(text({'M', 'a', 'n', ' '}), "9jqo^~>");
    // These are 66 groups of zeros: the line breaks after 65 letters, and the last one begins a
    // new line.
    EXPECT_EQ(text(Bytes(4 * 66)), std::string(65, 'z') + "\rz~>");
}

TEST(LzwEncoder, beginsEachBlockAnew) {
    // Writes the value as binary digits, the highest first.
    const auto code = [](int value, int width) {
        std::string text;
        while (width-- > 0)
            text += value >> width & 1 ? '1' : '0';
        return text;
    };
    const int clear = 256, end = 257;
    EXPECT_EQ(packed(LzwEncoder(), {}), bits(code(clear, 9) + code(end, 9)));
    // The second code, 258, is the first free number and stands for two fives, so three codes
    // cover the four bytes.
    EXPECT_EQ(packed(LzwEncoder(), {5, 5, 5, 5}),
              bits(code(clear, 9) + code(5, 9) + code(258, 9) + code(5, 9) + code(end, 9)));
    EXPECT_EQ(packed(LzwEncoder(2), {5, 6, 7}),
              bits(code(clear, 9) + code(5, 9) + code(6, 9) + code(clear, 9) + code(7, 9) + code(end, 9)));
    // The codes become longer after 254 strings, also if the data ends there.
    std::string codes = code(clear, 9);
    for (int i = 0; i < 254; ++i)
        codes += code(i, 9);
    // Strings are numbered from 258, so 254 of them use up the numbers to 511, the highest that
    // fits into nine bits. The end code is therefore ten bits long.
    EXPECT_EQ(packed(LzwEncoder(), countUp(254)), bits(codes + code(end, 10)));
}

TEST(FaxEncoder, followsTheStandard) {
    const std::string white16 = "101010", black16 = "0000010111", white0 = "00110101";
    const Bytes allWhite{0xFF, 0xFF}, allBlack{0, 0};
    struct Case {
        FaxEncoder::Form form;
        Bytes rows, expected;
    };
    // Set bits are white, and each row begins with a white run, so a black row needs white0 first.
    // Huffman fills the last byte of each row, while Group3Joined runs on, hence a single bits()
    // for both rows. In the last case the pixel moves from column 7 to 8: the second row begins
    // with 011, for one pixel further right, and the third with 0001, which passes over the pixel
    // above.
    for (const Case& each : {
             Case{FaxEncoder::Huffman, joined({allWhite, allBlack}),
                  joined({bits(white16), bits(white0 + black16), {0, 0}})},
             Case{FaxEncoder::Group3, allWhite, joined({{0, 1}, bits(white16), {0, 1, 0, 1, 0, 1, 0, 1, 0, 1, 0, 1}})},
             Case{FaxEncoder::Group3Joined, joined({allWhite, allBlack}),
                  joined({bits(white16 + white0 + black16), {0, 16, 1, 0, 16, 1, 0, 16, 1}})},
             Case{FaxEncoder::Group4, joined({allWhite, allWhite, allWhite}), bits("1 1 1")},
             // One black pixel in the middle, then one further right, then none.
             Case{FaxEncoder::Group4,
                  {0xFE, 0xFF, 0xFF, 0x7F, 0xFF, 0xFF},
                  bits("001 1111 010 1"
                       "011 001 010 1111"
                       "0001 1")},
         })
        EXPECT_EQ(packed(FaxEncoder(16, each.form), each.rows), each.expected);
    // 2561 pixels take 321 bytes. The run is split into 2560 and 1, whose codes have 12 + 6 bits;
    // six zeros fill the byte and two zero bytes follow.
    EXPECT_EQ(packed(FaxEncoder(2561, FaxEncoder::Huffman), Bytes(321, 0xFF)),
              bits("000000011111 000111 000000 0000000000000000"));
}

TEST(JpegEncoder, isReadByOthers) {
    const TestFolder folder;
    // Neither 17 nor the height of 21 is a multiple of 8, so the image doesn't divide evenly into
    // blocks of 8 by 8 pixels. The colours below stay within a byte up to a width of 40.
    for (const int width : {17, 40}) {
        const int height = 21;
        Bytes rows;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                rows.insert(rows.end(), {uint8_t(x * 6), uint8_t(y * 12), uint8_t(255 - x * 3)});
        const Bytes file = packed(JpegEncoder(width, height, 100), rows);
        ASSERT_TRUE(replaceFile(folder.path + "/a.jpg", asText(file)));
        ASSERT_EQ(std::system(("djpeg -ppm " + folder.path + "/a.jpg > " + folder.path + "/a.ppm").c_str()), 0);
        const auto read = readFile(folder.path + "/a.ppm");
        ASSERT_TRUE(read && read->size() > rows.size());
        // The pixels are the end of the file, so counting back from there skips the header
        // whatever its length.
        const uint8_t* pixels = read->data() + read->size() - rows.size();
        int64_t sum = 0;
        for (size_t i = 0; i < rows.size(); ++i) {
            ASSERT_NEAR(pixels[i], rows[i], 16) << i;
            sum += pixels[i] - rows[i];
        }
        // Single pixels may be off by 16, but the errors must cancel out: a mean beyond 0.5 would
        // be a shift in brightness.
        EXPECT_NEAR(double(sum) / double(rows.size()), 0, 0.5);
    }
}
