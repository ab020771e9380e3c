// The expected numbers come from the tables of the fonts: "Arial" is replaced by Liberation Sans (2048 units per em,
// cell height 1854 + 434).
#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>
#include <thread>

#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

namespace {
// Checks text output by drawing white letters into a bitmap in memory and comparing measured
// widths and inked bounds with expected numbers. Each test gets a fresh fixture, whose context
// holds a 32-bit bitmap. A test selects a font with useFont, measures with widthOf or draws, and
// then lets ink find the coloured pixels and wipe them. Two drawings that are to be measured
// separately therefore need a call of ink in between. Font, alignment and mapping stay set in the
// context until the test changes them.
class Text : public testing::Test {
protected:
    static constexpr int width = 200, height = 120;
    Text() {
        BITMAPINFO info{};
        info.bmiHeader.biWidth = width;
        // A negative height puts the top row first in memory, so that pixels[y * width + x] is the
        // pixel at (x, y).
        info.bmiHeader.biHeight = -height;
        info.bmiHeader.biPlanes = 1;
        info.bmiHeader.biBitCount = 32;
        bitmap = CreateDIBSection(info, reinterpret_cast<void**>(&pixels));
        SelectObject(dc, bitmap);
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, RGB(255, 255, 255));
    }
    ~Text() override {
        DeleteDC(dc);
        DeleteObject(bitmap);
    }

    // A positive size is the height of the cell, a negative one that of the em. The escapement
    // counts tenths of a degree, so 900 is a quarter turn.
    void useFont(const char* face, int size, int escapement = 0) {
        LOGFONT font;
        font.lfFaceName = face;
        font.lfHeight = size;
        font.lfEscapement = escapement;
        SelectObject(dc, CreateFontIndirect(font));
    }
    int widthOf(std::string_view text) {
        SIZE size;
        GetTextExtentPoint(dc, text, &size);
        return size.cx;
    }
    // The bounds of everything drawn since the last call; clears the bitmap.
    RECT ink() {
        // Starts inside out, so that the first coloured pixel sets all four sides. Right and
        // bottom are exclusive: a single pixel at (5, 7) gives {5, 7, 6, 8}. If nothing was drawn,
        // the box stays {200, 120, 0, 0}.
        RECT box{width, height, 0, 0};
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (uint32_t& pixel = pixels[y * width + x]; pixel & 0xFFFFFF) {
                    box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                           std::max(box.bottom, y + 1)};
                    pixel = 0;
                }
        return box;
    }

    HDC dc = CreateCompatibleDC(nullptr);
    HBITMAP bitmap = nullptr;
    uint32_t* pixels = nullptr;
};

TEST_F(Text, MetricsFollowTheFontsTablesAtEachSizeAndScale) {
    struct Case {
        const char* face;
        int size, height, ascent, hamburg;
    };
    // For Arial at 432 the ascent is 432 * 1854 / 2288 = 350.06; at -432 it is 432 * 1854 / 2048 =
    // 391.1. The height at -432 is 432 * 2288 / 2048 = 482.6, rounded to 483.
    const Case cases[] = {
        {"Arial", 432, 432, 350, 1590},  // height of the cell: the em is 386.7
        {"Arial", -432, 483, 391, 1777}, // height of the em
        {"Times New Roman", 1000, 1000, 805, 3410},
        {"Arial", 20000, 20000, 16206, 73627},
        {"Inter", -12, 15, 12, 51},
    };
    for (const Case& test : cases) {
        useFont(test.face, test.size);
        TEXTMETRIC metrics;
        ASSERT_TRUE(GetTextMetrics(dc, &metrics));
        EXPECT_EQ(metrics.tmHeight, test.height) << test.face << test.size;
        EXPECT_EQ(metrics.tmAscent, test.ascent) << test.face << test.size;
        EXPECT_EQ(metrics.tmDescent, test.height - test.ascent);
        EXPECT_NEAR(widthOf("Hamburg"), test.hamburg, 1) << test.face << test.size;
    }
    // At a tenth of the scale, callers get the same metrics.
    useFont("Arial", 432);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowExtEx(dc, 1000, 1000);
    SetViewportExtEx(dc, 100, 100);
    // One device pixel is ten logical units here, so a tolerance of 5 is half a pixel.
    EXPECT_NEAR(widthOf("Hamburg"), 1590, 5);
    TEXTMETRIC metrics;
    GetTextMetrics(dc, &metrics);
    EXPECT_EQ(metrics.tmHeight, 432);
}

TEST_F(Text, MeasuresBordersOfCharactersNotOfBytes) {
    useFont("Arial", -40);
    // The literal is split before the b, which would otherwise be read as a further hex digit of
    // \xAC. The four characters take 1, 2, 3 and 1 bytes.
    const std::string_view text = "a\xC3\xA4\xE2\x82\xAC"
                                  "b"; // a, a umlaut, euro, b
    size_t fits = 0;
    std::vector<int> widths;
    SIZE size;
    const int twoLetters = widthOf("aa");
    ASSERT_TRUE(GetTextExtentExPoint(dc, text, twoLetters, &fits, &widths, &size));
    // The room is enough for a and a umlaut, which are equally wide. The count is in bytes, 1 + 2
    // = 3, while widths has one running total per character.
    EXPECT_EQ(fits, 3u);
    ASSERT_EQ(widths.size(), 4u);
    EXPECT_EQ(widths[1], twoLetters);
    EXPECT_EQ(widths[3], size.cx);
    SetTextCharacterExtra(dc, 5);
    EXPECT_EQ(widthOf(text), size.cx + 4 * 5);
}

TEST_F(Text, StandsWhereAlignmentAndTurnPutIt) {
    useFont("Arial", -32);
    const int wide = widthOf("HH");
    TextOut(dc, 100, 50, "HH");
    const RECT plain = ink();
    EXPECT_GE(plain.left, 100);
    EXPECT_LE(plain.right, 100 + wide);
    struct Case {
        UINT align;
        int x, y;
    };
    TEXTMETRIC metrics;
    GetTextMetrics(dc, &metrics);
    // The point (100, 50) is at first the upper left corner of the text. Each alignment ties it to
    // another place of the text, so the ink moves by the distance between the two, such as the
    // ascent for TA_BASELINE.
    for (const Case& test : {Case{TA_RIGHT, -wide, 0}, Case{TA_CENTER, -wide / 2, 0},
                             Case{TA_BASELINE, 0, -metrics.tmAscent}, Case{TA_BOTTOM, 0, -metrics.tmHeight}}) {
        SetTextAlign(dc, test.align);
        TextOut(dc, 100, 50, "HH");
        const RECT moved = ink();
        EXPECT_NEAR(moved.left, plain.left + test.x, 1) << test.align;
        EXPECT_EQ(moved.top, plain.top + test.y) << test.align;
    }

    // With TA_UPDATECP, TextOut ignores its coordinates: it starts at the current position and
    // moves it on by the width of the text. Two calls with H end where one with HH would.
    SetTextAlign(dc, TA_UPDATECP | TA_BASELINE);
    MoveToEx(dc, 20, 60);
    TextOut(dc, 0, 0, "H");
    TextOut(dc, 0, 0, "H");
    POINT position;
    GetCurrentPositionEx(dc, &position);
    EXPECT_NEAR(position.x, 20 + wide, 1);
    ink();

    // Text that runs upwards: its width is now a height, and it lies to the left of the baseline.
    SetTextAlign(dc, TA_BASELINE);
    useFont("Arial", -32, 900);
    TextOut(dc, 100, 100, "HH");
    const RECT up = ink();
    EXPECT_NEAR(up.height(), plain.width(), 1);
    EXPECT_NEAR(up.right, 100, 1);
    EXPECT_LE(up.bottom, 100);
}

TEST_F(Text, DrawTextBreaksShortensAndMeasures) {
    useFont("Inter", -12);
    // Counts lines by dividing the returned height by 15, the height of a line of Inter at -12.
    // DT_CALCRECT measures without drawing.
    const auto linesOf = [&](std::string_view text, int room, UINT format) {
        RECT rect{0, 0, room, 1000};
        return DrawText(dc, text, &rect, format | DT_CALCRECT) / 15;
    };
    EXPECT_EQ(linesOf("one two three", widthOf("one two"), DT_WORDBREAK), 2);
    EXPECT_EQ(linesOf("one two three", widthOf("one two") - 1, DT_WORDBREAK), 3);
    // A carriage return with a line feed is one break, and a break at the very end opens no
    // further line.
    EXPECT_EQ(linesOf("one\r\ntwo\nthree\n", 500, 0), 3);
    EXPECT_EQ(linesOf("one\ntwo", 500, DT_SINGLELINE), 1);
    EXPECT_EQ(linesOf("unbreakable", 10, DT_WORDBREAK), 1);
    EXPECT_EQ(linesOf("", 10, DT_WORDBREAK), 0);

    // Returns the width that DT_CALCRECT gives to the rectangle. widthOf takes ampersands
    // literally, so the expected strings are written as they appear on the screen.
    const auto calculated = [&](std::string_view text, int room, UINT format) {
        RECT rect{10, 10, 10 + room, 30};
        DrawText(dc, text, &rect, format | DT_CALCRECT | DT_SINGLELINE);
        return rect.width();
    };
    EXPECT_EQ(calculated("&Open && close", 500, 0), widthOf("Open & close"));
    EXPECT_EQ(calculated("&Open", 500, DT_NOPREFIX), widthOf("&Open"));
    EXPECT_EQ(calculated("Mountains", widthOf("Moun..."), DT_END_ELLIPSIS), widthOf("Moun..."));
    // Each text gets exactly the room that its expected form needs; widths are compared, not
    // letters. The middle of a path goes first and its last part stays. If even this is too wide,
    // the end is shortened too, as in ".../mount...". Slashes with blanks on both sides, as
    // between names, don't make a path, so the text is cut at its end.
    for (const auto& [path, shown] : {std::pair("/home/pictures/a.jpg", "/home.../a.jpg"),
                                      {"/home/pictures/summer/", "/home.../summer/"},
                                      {"/home/pictures/ summer", "/home.../ summer"},
                                      {"/home/pictures/mountains", ".../mount..."},
                                      {"Copies go to /home/pictures/mountains.", "Copies go to .../mo..."},
                                      {"Anna / Ben / Clara at the lake", "Anna / Ben / Clara a..."}})
        EXPECT_EQ(calculated(path, widthOf(shown), DT_PATH_ELLIPSIS), widthOf(shown)) << path;
    EXPECT_EQ(calculated("\xC3\xA4\xC3\xA4\xC3\xA4\xC3\xA4\xC3\xA4", widthOf("\xC3\xA4..."), DT_END_ELLIPSIS),
              widthOf("\xC3\xA4..."));

    // The text stays centred inside of its box, however long it is.
    RECT rect{20, 20, 90, 60};
    // The text is wider than the 70 pixels of the box, so its ink is cut off at both sides. Top
    // and bottom add up to 80 if the middle is at y = 40.
    DrawText(dc, "WWWWWWWWWWWWWWWW", &rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    const RECT drawn = ink();
    EXPECT_EQ(drawn.left, 20);
    EXPECT_EQ(drawn.right, 90);
    EXPECT_NEAR(drawn.top + drawn.bottom, 80, 3);
}

TEST_F(Text, SingleLettersComeAsCoverageAndContours) {
    useFont("Arial", -48);
    GLYPHMETRICS metrics;
    std::vector<uint8_t> coverage;
    ASSERT_TRUE(GetGlyphCoverage(dc, 'l', &metrics, &coverage));
    const size_t rowBytes = (metrics.gmBlackBoxX + 3) / 4 * 4;
    ASSERT_EQ(coverage.size(), rowBytes * metrics.gmBlackBoxY);
    // 64 stands for a fully covered pixel, so the sum of the values divided by 64 is the inked
    // area in pixels, here about 146.7.
    EXPECT_EQ(*std::ranges::max_element(coverage), 64);
    // The stem of the l is 180 x 1484 units.
    const double area = std::accumulate(coverage.begin(), coverage.end(), 0.0) / 64;
    EXPECT_NEAR(area, 180 * 1484 * (48 / 2048.0) * (48 / 2048.0), 2);
    // The l rises 1484 * 48 / 2048 = 34.8 pixels above the baseline, which rounds to 35.
    EXPECT_EQ(metrics.gmptGlyphOrigin.y, 35);

    Outline letter;
    ASSERT_TRUE(GetGlyphOutline(dc, 'O', &metrics, &letter));
    EXPECT_EQ(letter.countContours(), 2u);
    ASSERT_TRUE(GetGlyphCoverage(dc, ' ', &metrics, &coverage));
    EXPECT_TRUE(coverage.empty());
    EXPECT_EQ(metrics.gmCellIncX, 13);
}

TEST_F(Text, LinesComeAsTheContoursOfTheirLetters) {
    useFont("Arial", -2048);
    const auto leftOf = [](const Outline& glyph) { return glyph.bounds().lower.x; };
    const std::vector<Outline> plain = GetTextOutlines(dc, "l l");
    ASSERT_EQ(plain.size(), 2u) << "blanks have none";
    SIZE step;
    GetTextExtentPoint(dc, "l ", &step);
    EXPECT_NEAR(leftOf(plain[1]) - leftOf(plain[0]), step.cx, 1);
    // There is one width per character, blanks included, so the second l starts 1000 + 3000 = 4000
    // after the first.
    const int wide[] = {1000, 3000, 1000};
    const std::vector<Outline> stretched = GetTextOutlines(dc, "l l", wide);
    EXPECT_NEAR(leftOf(stretched[1]) - leftOf(stretched[0]), 4000, 1);
    const std::vector<Outline> hebrew = GetTextOutlines(dc, "\u05D5\u05DD"); // a narrow letter, then a wide one
    ASSERT_EQ(hebrew.size(), 2u);
    EXPECT_FALSE(hebrew[0].isEmpty());
    EXPECT_GT(leftOf(hebrew[1]), leftOf(hebrew[0])) << "from left to right, whatever the reading order";
    EXPECT_TRUE(FontHasCharacters(dc, "Ž"));
    EXPECT_FALSE(FontHasCharacters(dc, "a\u0E01")) << "another font would have the Thai letter";
}

TEST_F(Text, ListsEachFamilyOnceAndFindsStandIns) {
    std::vector<std::string> names;
    EnumFontFamilies(dc, "", [&](const FontFamily& family) {
        names.push_back(family.font.lfFaceName);
        return true;
    });
    for (const char* expected : {"Arial", "Times New Roman", "Courier New", "Inter"})
        EXPECT_EQ(std::ranges::count(names, expected), 1) << expected;
    useFont("Arial", -2048);
    const auto pairs = GetKerningPairs(dc);
    const auto moves = [&](uint32_t first, uint32_t second) {
        auto found = std::ranges::find_if(
            pairs, [&](const KERNINGPAIR& pair) { return pair.wFirst == first && pair.wSecond == second; });
        return found == pairs.end() ? 0 : found->iKernAmount;
    };
    EXPECT_EQ(moves('A', 'V'), -152);
    EXPECT_EQ(moves(' ', 'T'), -37);
    EXPECT_EQ(moves('n', 'n'), 0);
}

TEST_F(Text, IsTheSameFromManyThreads) {
    const auto picture = [] {
        HDC own = CreateCompatibleDC(nullptr);
        HBITMAP bitmap = CreateCompatibleBitmap(own, 300, 40);
        SelectObject(own, bitmap);
        for (int size = 8; size < 30; ++size) {
            LOGFONT font;
            font.lfHeight = -size;
            font.lfFaceName = "Times New Roman";
            HFONT made = CreateFontIndirect(font);
            SelectObject(own, made);
            TextOut(own, 0, 0, "The quick brown fox jumps");
            DeleteObject(made);
        }
        std::vector<COLORREF> colors;
        for (int x = 0; x < 300; ++x)
            colors.push_back(GetPixel(own, x, 12));
        DeleteDC(own);
        DeleteObject(bitmap);
        return colors;
    };
    std::vector<std::vector<COLORREF>> pictures(4);
    std::vector<std::jthread> threads;
    for (auto& result : pictures)
        threads.emplace_back([&] { result = picture(); });
    // Destroying a jthread joins it, so the pictures are complete before they are compared. Each
    // thread writes to its own element, and the vector isn't resized meanwhile.
    threads.clear();
    for (const auto& result : pictures)
        EXPECT_EQ(result, picture());
}
} // namespace
