// Drawing gives the same shapes on bitmaps of all depths and row orders and with all clips.
#include <cstring>
#include <gtest/gtest.h>
#include <random>

#include "platform/graphics/pattern_scale.h"
#include "platform/graphics/test_canvas.h"

namespace {

constexpr int depths[] = {1, 4, 8, 16, 24, 32};

// Draws the same shapes each time for the same seed, so callers can compare canvases or draw a
// picture twice. Coordinates run from -5 to 44: on a canvas of 40 by 40, shapes also cross the
// edges.
void drawShapes(HDC dc, unsigned seed) {
    std::mt19937 random(seed);
    auto place = [&] { return int(random() % 50) - 5; };
    HBRUSH hatch = CreateHatchBrush(HS_DIAGCROSS, TestCanvas::paint);
    SetBkMode(dc, seed % 2 ? OPAQUE : TRANSPARENT);
    for (int i = 0; i < 6; ++i) {
        // Odd rounds use the hatch, even ones the brush that is already selected. Null then means
        // that nothing has to be restored at the end of the round.
        HBRUSH old = i % 2 ? SelectObject(dc, hatch) : nullptr;
        Rectangle(dc, place(), place(), place(), place());
        Ellipse(dc, place(), place(), place(), place());
        std::vector<POINT> corners(5);
        for (POINT& corner : corners)
            corner = {place(), place()};
        Polygon(dc, corners);
        Polyline(dc, corners);
        RoundRect(dc, place(), place(), place(), place(), 9, 7);
        if (old) SelectObject(dc, old);
    }
    DeleteObject(hatch);
}

// The outline crosses itself, and ALTERNATE leaves out the pentagon in the middle, so the clip has
// slanted edges and a hole. The context keeps a copy of the region, which is why the handle can be
// deleted at once.
void selectStarClip(HDC dc) {
    std::vector<POINT> star{{20, 0}, {30, 39}, {0, 12}, {39, 12}, {9, 39}};
    HRGN region = CreatePolygonRgn(star, ALTERNATE);
    SelectClipRgn(dc, region);
    DeleteObject(region);
}

TEST(Painting, LooksTheSameOnEveryDepthAndRowOrder) {
    for (bool clipped : {false, true}) {
        // Starts empty for each clip setting, so that the first canvas, 32 bits and top-down,
        // becomes the reference for the other nine.
        std::string expected;
        for (int depth : {32, 4, 8, 16, 24})
            for (bool topDown : {true, false}) {
                TestCanvas canvas(40, 40, depth, topDown);
                if (clipped) selectStarClip(canvas.dc);
                drawShapes(canvas.dc, 5);
                SelectClipRgn(canvas.dc, nullptr);
                if (expected.empty()) expected = canvas.picture();
                EXPECT_EQ(canvas.picture(), expected) << depth;
            }
    }
}

// Each of these modes undoes itself: d ^ p ^ p is d, the two inversions of R2_NOTXORPEN cancel,
// and R2_NOT ignores the pen. Both runs need the same seed, so that every pixel is combined with
// the same values again.
TEST(Painting, TwiceInAnInvertingModeRestoresEveryByte) {
    struct Pens {
        int style, width;
    };
    for (int depth : depths)
        for (bool clipped : {false, true})
            for (int mode : {R2_XORPEN, R2_NOTXORPEN, R2_NOT})
                for (Pens pens : {Pens{PS_SOLID, 1}, {PS_DOT, 1}, {PS_SOLID, 5}, {PS_NULL, 1}}) {
                    TestCanvas canvas(40, 40, depth);
                    std::mt19937 random(1);
                    // Random bytes also fill the row padding and the fourth byte of 32-bit pixels,
                    // so the comparison covers them too.
                    for (size_t i = 0; i < canvas.pixels->byteCount(); ++i)
                        canvas.pixels->bits[i] = uint8_t(random());
                    Pixels before = copyPixels(*canvas.pixels);
                    HPEN pen = CreatePen(pens.style, pens.width, TestCanvas::paint);
                    SelectObject(canvas.dc, pen);
                    SetROP2(canvas.dc, mode);
                    if (clipped) selectStarClip(canvas.dc);
                    drawShapes(canvas.dc, 9);
                    // Without this check, a mode that draws nothing would pass.
                    EXPECT_NE(std::memcmp(before->bits, canvas.pixels->bits, before->byteCount()), 0);
                    drawShapes(canvas.dc, 9);
                    EXPECT_EQ(std::memcmp(before->bits, canvas.pixels->bits, before->byteCount()), 0)
                        << depth << " bits, mode " << mode << ", pen " << pens.style << " of " << pens.width;
                    DeleteObject(pen);
                }
}

TEST(Painting, BinaryModesCombineBitByBit) {
    const uint32_t old = 0x12CDEF, pen = 0x85A3F0, white = 0xFFFFFF;
    // Ordered by mode number, which starts at R2_BLACK = 1. For example, R2_XORPEN is 7 and finds
    // old ^ pen, 0x976E1F, at index 6. Complements also set the top byte, which is masked off
    // below.
    const uint32_t expected[] = {0,         ~(old | pen), old & ~pen, ~pen,         pen & ~old, ~old,
                                 old ^ pen, ~(old & pen), old & pen,  ~(old ^ pen), old,        old | ~pen,
                                 pen,       pen | ~old,   pen | old,  white};
    for (int mode = R2_BLACK; mode <= R2_WHITE; ++mode) {
        TestCanvas canvas(9, 1);
        auto* words = reinterpret_cast<uint32_t*>(canvas.pixels->bits);
        std::fill_n(words, 9, old | 0x80000000);
        HPEN colored = CreatePen(PS_SOLID, 1, RGB(0x85, 0xA3, 0xF0));
        SelectObject(canvas.dc, colored);
        SetROP2(canvas.dc, mode);
        MoveToEx(canvas.dc, 0, 0);
        // A line leaves out its end point: pixels 0 to 7 are drawn, and pixel 8 must stay as it
        // was.
        LineTo(canvas.dc, 8, 0);
        // The results of these four modes don't depend on the old pixel, and the fourth byte
        // becomes 0xFF. All other modes must keep its 0x80.
        bool overwrites = mode == R2_BLACK || mode == R2_WHITE || mode == R2_COPYPEN || mode == R2_NOTCOPYPEN;
        EXPECT_EQ(words[7], (expected[mode - 1] & white) | (overwrites ? 0xFF000000 : 0x80000000)) << mode;
        EXPECT_EQ(words[8], old | 0x80000000);

        SetPixel(canvas.dc, 8, 0, RGB(1, 2, 3));
        EXPECT_EQ(words[8], 0xFF010203) << "single pixels know no mode";
        DeleteObject(colored);
    }
}

TEST(Painting, PatternsRepeatFromTheBrushOrigin) {
    for (int depth : depths)
        for (int width : {3, 8, 13}) {
            TestCanvas canvas(40, 12, depth), pattern(width, 2, depth);
            SetPixel(pattern.dc, 1, 0, TestCanvas::ink);
            SetPixel(pattern.dc, width - 1, 1, TestCanvas::ink);
            HBRUSH brush = CreatePatternBrush(pattern.bitmap);
            SetBrushOrgEx(canvas.dc, 5, 1);
            FillRect(canvas.dc, {2, 1, 39, 11}, brush);
            // The origin (5, 1) shows pattern pixel (0, 0). Adding 2 * width avoids negative
            // remainders: x = 2 with width 3 gives 3 % 3, column 0.
            for (int y = 1; y < 11; ++y)
                for (int x = 2; x < 39; ++x)
                    ASSERT_EQ(canvas.at(x, y), pattern.at((x - 5 + 2 * width) % width, (y + 1) % 2))
                        << depth << " bits, " << x << ", " << y;
            EXPECT_EQ(canvas.at(1, 5), '.');
            EXPECT_EQ(canvas.at(39, 5), '.');
            SetPatternScale(canvas.dc, 3);
            FillRect(canvas.dc, {0, 0, 40, 12}, brush);
            // Now each pattern pixel covers 3 by 3. Adding 6 * width, two whole periods, makes the
            // division round down left of the origin as well: x = 0 with width 3 gives 13 / 3 = 4,
            // column 1.
            for (int y = 0; y < 12; ++y)
                for (int x = 0; x < 40; ++x)
                    ASSERT_EQ(canvas.at(x, y), pattern.at((x - 5 + 6 * width) / 3 % width, (y + 5) / 3 % 2))
                        << depth << " bits, " << x << ", " << y;
            DeleteObject(brush);
        }
}

// Selection frames are removed by drawing them a second time.
TEST(Painting, FramesVanishWhenTheyAreDrawnAgain) {
    // Set bits are white, and the leftmost pixel is the high bit of the low byte. Row 1, 0x22, is
    // white in columns 2 and 6, so PatBlt leaves column 2 alone and the row becomes .#.##. in the
    // second picture.
    const uint16_t stripes[] = {0x11, 0x22, 0x44, 0x88, 0x11, 0x22, 0x44, 0x88};
    HBITMAP bits = CreateBitmap(8, 8, 1, stripes);
    HBRUSH hatch = CreatePatternBrush(bits);
    const std::function<void(HDC)> frames[] = {
        [](HDC dc) {
            DrawFocusRect(dc, {1, 1, 5, 4});
        },
        [&](HDC dc) {
            SelectObject(dc, hatch);
            PatBlt(dc, 1, 1, 4, 3, 0x00A50065); // inverts where the pattern is black
        },
        [](HDC dc) {
            InvertRect(dc, {1, 1, 5, 4});
        },
    };
    const std::string expected[] = {"......|.#.#..|....#.|.#.#..|......", "......|.#.##.|..###.|.###..|......",
                                    "......|.####.|.####.|.####.|......"};
    for (int depth : depths)
        for (size_t i = 0; i < std::size(frames); ++i) {
            TestCanvas canvas(6, 5, depth);
            std::string before = canvas.picture();
            frames[i](canvas.dc);
            // At 4 and 8 bits, the test only requires that the picture changes and then comes
            // back.
            if (depth == 1 || depth > 8) {
                EXPECT_EQ(canvas.picture(), expected[i]) << depth << " bits, frame " << i;
            }
            EXPECT_NE(canvas.picture(), before);
            frames[i](canvas.dc);
            EXPECT_EQ(canvas.picture(), before) << depth << " bits, frame " << i;
        }
    DeleteObject(hatch);
    DeleteObject(bits);
}

} // namespace
