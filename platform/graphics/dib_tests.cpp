// Bitmaps that callers pass with a header of their own.
#include "platform/graphics/dib.h"

#include <cstring>
#include <gtest/gtest.h>

#include "platform/graphics/test_canvas.h"

namespace {

// A header with room for a full colour table, where BITMAPINFO is only the beginning. The array
// starts right behind the header, so it can also hold colour masks.
struct Head {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD colors[256];
    operator BITMAPINFO&() { return *reinterpret_cast<BITMAPINFO*>(this); }
};

// biSize isn't set here: the tests rely on the default value of the header type.
Head headFor(int width, int height, int depth) {
    Head head{};
    head.bmiHeader.biWidth = width;
    head.bmiHeader.biHeight = height;
    head.bmiHeader.biPlanes = 1;
    head.bmiHeader.biBitCount = WORD(depth);
    return head;
}

// The rows of a 3 x 4 picture in memory order. Each pixel contains the number of its row.
std::vector<uint8_t> numberedRows(bool topDown) {
    // Three pixels of 24 bits take 9 bytes, and each row is padded to 12. Bottom-up, the first row
    // in memory is the picture's row 3.
    std::vector<uint8_t> rows(4 * 12);
    for (int i = 0; i < 4; ++i)
        std::memset(rows.data() + 12 * i, topDown ? i : 3 - i, 9);
    return rows;
}

// Runs each function on the same picture in both row orders. The expected strings list the
// target's rows from the top, and differ where the given rows in memory order are different rows
// of the picture.
TEST(Dibs, RowsCountAsTheyLieInMemory) {
    for (bool topDown : {false, true}) {
        Head head = headFor(3, topDown ? -4 : 4, 24);
        auto rows = numberedRows(topDown);
        auto column = [](const TestCanvas& canvas) {
            std::string numbers;
            for (int y = 0; y < canvas.pixels->height; ++y)
                numbers += char('0' + std::min<int>(9, canvas.pixels->row(y)[0]));
            return numbers;
        };
        TestCanvas stretched(1, 4), direct(1, 4), set(3, 4);
        // Draws two rows, beginning with row 1 in memory order, at double height.
        EXPECT_EQ(StretchDIBits(stretched.dc, 0, 0, 1, 4, 0, 1, 1, 2, rows.data(), head, SRCCOPY), 4);
        // The same for both orders: rows 1 and 2 in memory are rows 1 and 2 of the picture
        // top-down, and rows 2 and 1 bottom-up.
        EXPECT_EQ(column(stretched), "1122");
        // Only the last three rows are given; the rest of the target must stay unchanged.
        EXPECT_EQ(SetDIBitsToDevice(direct.dc, 0, 0, 1, 4, 0, 0, 1, 3, rows.data() + 12, head), 3);
        // Rows 1 to 3 in memory are the picture's rows 2, 1 and 0 if it is bottom-up, so there the
        // last row of the target stays empty.
        EXPECT_EQ(column(direct), topDown ? "9123" : "0129");
        EXPECT_EQ(SetDIBits(nullptr, set.bitmap, 2, 1, rows.data() + 24, head), 1);
        // Row 2 in memory is the picture's row 2 top-down, but row 1 bottom-up.
        EXPECT_EQ(column(set), topDown ? "9929" : "9199");

        std::vector<uint8_t> back(24, 0xEE);
        SetDIBits(nullptr, set.bitmap, 0, 4, rows.data(), head);
        EXPECT_EQ(GetDIBits(nullptr, set.bitmap, 1, 2, back.data(), &static_cast<BITMAPINFO&>(head)), 2);
        // Reading counts in memory order too: the first row returned is row 1 in memory, which
        // bottom-up is the picture's row 2.
        EXPECT_EQ(back[0], topDown ? 1 : 2);
        EXPECT_EQ(back[12], topDown ? 2 : 1);
    }
}

TEST(Dibs, GoIntoAnyDepthAndBack) {
    for (int depth : {1, 4, 8, 16, 24, 32}) {
        TestCanvas canvas(11, 3, depth);
        SetPixel(canvas.dc, 4, 1, TestCanvas::ink);
        for (int asked : {1, 4, 8, 16, 24, 32}) {
            // Canvases with a colour table aren't read into fewer bits, so 8 to 4 is skipped,
            // while 16 to 1 is tried.
            if (asked < depth && depth <= 8) continue;
            Head head = headFor(11, 3, asked);
            BITMAPINFO& info = head;
            std::vector<uint8_t> bits(rowBytesFor(11, asked) * 3);
            ASSERT_EQ(GetDIBits(nullptr, canvas.bitmap, 0, 3, bits.data(), &info), 3);
            HBITMAP made = CreateDIBitmap(nullptr, info, bits.data(), bits.size());
            TestCanvas shown(11, 3);
            SelectObject(shown.dc, made);
            EXPECT_EQ(GetPixel(shown.dc, 4, 1), TestCanvas::ink) << depth << " as " << asked;
            EXPECT_EQ(GetPixel(shown.dc, 5, 1), TestCanvas::ground) << depth << " as " << asked;
            DeleteObject(made);
            // One byte less than the rows need must make the call fail.
            EXPECT_EQ(CreateDIBitmap(nullptr, info, bits.data(), bits.size() - 1), nullptr);
        }
    }
    // A depth of 0 only asks for the bitmap's format. Eleven pixels of 16 bits take 22 bytes,
    // padded to 24, and three rows make 72.
    Head sizes = headFor(0, 0, 0);
    TestCanvas canvas(11, 3, 16);
    EXPECT_EQ(GetDIBits(nullptr, canvas.bitmap, 0, 0, nullptr, &static_cast<BITMAPINFO&>(sizes)), 3);
    EXPECT_EQ(sizes.bmiHeader.biWidth, 11);
    EXPECT_EQ(sizes.bmiHeader.biHeight, 3);
    EXPECT_EQ(sizes.bmiHeader.biSizeImage, 72u);
}

TEST(Dibs, MasksSayWhereColoursLie) {
    Head head = headFor(1, 1, 32);
    head.bmiHeader.biCompression = BI_BITFIELDS;
    const uint32_t masks[] = {0x3FF, 0xFFC00, 0x3FF00000};
    std::memcpy(head.colors, masks, sizeof masks);
    // Ten bits per colour, with red in the lowest bits: red is full, green is 0, and blue is 512
    // of 1023, which rounds to 128 of 255.
    const uint32_t pixel = 0x3FF | 0 << 10 | 512u << 20;
    TestCanvas canvas(1, 1);
    StretchDIBits(canvas.dc, 0, 0, 1, 1, 0, 0, 1, 1, &pixel, head, SRCCOPY);
    EXPECT_EQ(GetPixel(canvas.dc, 0, 0), RGB(255, 0, 128));
}

TEST(Dibs, RunLengthsAreDecodedWithinTheirBounds) {
    struct Case {
        const char* name;
        int depth;
        std::vector<uint8_t> codes;
        std::string expected; // rows from the top, 6 x 3
    };
    // Codes are pairs of a count and a value, and rows are filled from the bottom. After a 0,
    // another 0 ends the row, 1 ends the picture, 2 moves right and up by the next two bytes, and
    // a larger number announces that many single pixels, padded to an even number of bytes. In the
    // first case 3, 1 gives 111, then 0, 3 is followed by 2, 3, 4 and a padding byte, which
    // completes the bottom row 111234.
    const Case cases[] = {
        {"runs, single pixels, row ends", 8, {3, 1, 0, 3, 2, 3, 4, 0, 0, 0, 6, 5, 0, 1}, "000000|555555|111234"},
        {"skipped pixels are 0", 8, {1, 1, 0, 2, 2, 1, 1, 2, 0, 0, 2, 7, 0, 1, 6, 6}, "770000|000200|100000"},
        {"halves take turns", 4, {5, 0x12, 0, 0, 0, 5, 0x34, 0x56, 0x70, 0, 0, 1}, "000000|345670|121210"},
        {"what leads outside is dropped",
         8,
         {255, 1, 9, 2, 0, 2, 200, 0, 3, 3, 0, 0, 2, 4, 0, 2, 0, 255, 9, 9},
         "000000|440000|111111"},
        {"the codes end too early", 8, {2, 1, 0, 6, 2, 3}, "000000|000000|112300"},
        {"nothing", 8, {}, "000000|000000|000000"},
    };
    for (const Case& test : cases) {
        Pixels pixels = createPixels({6, 3, test.depth});
        decodeRunLengths(test.codes, *pixels);
        std::string rows;
        for (int y = 0; y < 3; ++y) {
            if (y) rows += '|';
            for (int x = 0; x < 6; ++x)
                rows += char('0' + viewOf(*pixels).pixel(x, y));
        }
        EXPECT_EQ(rows, test.expected) << test.name;
    }
}

TEST(Dibs, ImpossibleHeadersAreRefused) {
    auto refused = [](auto change) {
        Head head = headFor(5, 5, 24);
        change(head.bmiHeader);
        void* bits = nullptr;
        // Both ways in must refuse the header, and the pointer must stay null.
        return !layoutOf(head) && !CreateDIBSection(head, &bits) && !bits;
    };
    // The unchanged header is accepted, which shows that each refusal below comes from its change.
    EXPECT_FALSE(refused([](auto&) {}));
    EXPECT_TRUE(refused([](auto& header) { header.biSize = 12; }));
    EXPECT_TRUE(refused([](auto& header) { header.biWidth = 0; }));
    EXPECT_TRUE(refused([](auto& header) { header.biWidth = -5; }));
    EXPECT_TRUE(refused([](auto& header) { header.biHeight = INT32_MIN; }));
    EXPECT_TRUE(refused([](auto& header) { header.biBitCount = 7; }));
    // BI_RLE8 requires 8 bits per pixel, and this header has 24.
    EXPECT_TRUE(refused([](auto& header) { header.biCompression = BI_RLE8; }));
    // Rows of 300000 bytes times 100000 rows are 30 billion bytes, above the limit of 2 GiB.
    EXPECT_TRUE(refused([](auto& header) { header.biWidth = header.biHeight = 100000; }));
    EXPECT_TRUE(refused([](auto& header) { header.biWidth = header.biHeight = INT32_MAX; }));
}

TEST(Dibs, SectionsShareTheirMemoryLive) {
    Head head = headFor(5, 2, 8);
    // RGBQUAD begins with blue, so this is RGB(10, 20, 30).
    head.colors[7] = {30, 20, 10};
    void* bits = nullptr;
    HBITMAP bitmap = CreateDIBSection(head, &bits);
    ASSERT_TRUE(bitmap);
    HDC dc = CreateCompatibleDC(nullptr);
    HBITMAP initial = SelectObject(dc, bitmap);
    EXPECT_TRUE(initial);
    auto* bytes = static_cast<uint8_t*>(bits);
    // Rows of five pixels are padded to 8 bytes, so byte 9 is the second pixel of the top row.
    bytes[8 + 1] = 7; // the top row comes last in memory
    EXPECT_EQ(GetPixel(dc, 1, 0), RGB(10, 20, 30));
    SetPixel(dc, 4, 1, RGB(10, 20, 30));
    // The bottom row comes first in memory. Drawing stores the index of the matching colour, not
    // the colour itself.
    EXPECT_EQ(bytes[4], 7);

    // The bitmap has copied the header's colours, so changing these must have no effect.
    head.colors[7] = {};
    EXPECT_EQ(GetPixel(dc, 1, 0), RGB(10, 20, 30));
    const RGBQUAD changed[] = {{3, 2, 1}};
    EXPECT_EQ(SetDIBColorTable(dc, 7, changed), 1);
    EXPECT_EQ(GetPixel(dc, 1, 0), RGB(1, 2, 3));
    // The table has 256 entries, so a start at 256 changes none.
    EXPECT_EQ(SetDIBColorTable(dc, 256, changed), 0);

    // A deleted bitmap exists as long as it is selected.
    EXPECT_TRUE(DeleteObject(bitmap));
    SetPixel(dc, 0, 0, RGB(1, 2, 3));
    EXPECT_EQ(bytes[8], 7);
    DeleteDC(dc);
}

} // namespace
