// Compares block copies with a simple model that works pixel by pixel.
#include "platform/graphics/copy.h"

#include <cstring>
#include <gtest/gtest.h>
#include <random>

#include "platform/graphics/test_canvas.h"

namespace {

// The same seed gives the same bytes on every run, so a failing round can be repeated.
void fillWithNoise(const Pixels& pixels, unsigned seed) {
    std::mt19937 random(seed);
    for (size_t i = 0; i < pixels->byteCount(); ++i)
        pixels->bits[i] = uint8_t(random());
}

// For each pixel of the target the source pixel, or -1.
int sourceOf(int at, int to, int toSize, int from, int fromSize) {
    // A negative target size is turned into a positive one by reversing both sides. Target 10 with
    // size -4 and source 0 with size 4 become target 6 with size 4 and source 4 with size -4, so
    // that pixel 6 gets source pixel 3.
    if (toSize < 0) {
        to += toSize;
        toSize = -toSize;
        from += fromSize;
        fromSize = -fromSize;
    }
    if (at < to || at >= to + toSize) return -1;
    bool mirrored = fromSize < 0;
    if (mirrored) {
        from += fromSize;
        fromSize = -fromSize;
    }
    // Takes the source pixel under the centre of the target pixel, in whole numbers: doubling
    // avoids the half. Reducing 8 pixels to 4 reads 1, 3, 5 and 7.
    int step = (2 * (at - to) + 1) * fromSize / (2 * toSize);
    return from + (mirrored ? fromSize - 1 - step : step);
}

TEST(BlockCopies, StretchMirrorAndClipAsTheModelSays) {
    std::mt19937 random(21);
    // Places run from -5 to 24 and sizes from -20 to 29, so rectangles reach outside of the
    // bitmaps, are mirrored, or are empty.
    auto place = [&] { return int(random() % 30) - 5; };
    auto size = [&] { return int(random() % 50) - 20; };
    for (int depth : {1, 4, 8, 16, 24, 32})
        for (int round = 0; round < 60; ++round) {
            // Every third round copies within one bitmap, where the order of reading and writing
            // matters. Every second round leaves the size unscaled.
            bool within = round % 3 == 0, plain = round % 2 == 0;
            TestCanvas source(23, 17, depth, round % 4 < 2), other(31, 29, depth);
            TestCanvas& target = within ? source : other;
            fillWithNoise(source.pixels, unsigned(round));
            // Both copies are made before drawing. In rounds within one bitmap the model needs the
            // old pixels, which StretchBlt() overwrites.
            Pixels before = copyPixels(*source.pixels), expected = copyPixels(*target.pixels);
            RECT clip{1, 2, 20, 15};
            // Used in every fifth round. The hole cut out of it below leaves a clip of several
            // rectangles, which together with a copy within one bitmap calls for a snapshot.
            if (round % 5 == 0) {
                HRGN region = CreateRectRgn(clip.left, clip.top, clip.right, clip.bottom);
                SelectClipRgn(target.dc, region);
                IntersectClipRect(target.dc, 0, 0, 40, 40);
                ExcludeClipRect(target.dc, 6, 6, 9, 9);
                DeleteObject(region);
            }
            // Larger than any canvas here. Without a clip GetClipRgn() leaves it as it is, and the
            // model then admits every pixel.
            HRGN region = CreateRectRgn(0, 0, 100, 100);
            GetClipRgn(target.dc, region);
            int x = place(), y = place(), fromX = place(), fromY = place(), width = size(), height = size();
            int fromWidth = plain ? width : size(), fromHeight = plain ? height : size();
            for (int row = 0; row < expected->height; ++row)
                for (int column = 0; column < expected->width; ++column) {
                    // Empty rectangles change nothing in the model, but StretchBlt() must still
                    // report success for them.
                    if (!fromWidth || !fromHeight || !PtInRegion(region, column, row)) continue;
                    if (!width || !height) continue;
                    POINT at{sourceOf(column, x, width, fromX, fromWidth), sourceOf(row, y, height, fromY, fromHeight)};
                    // Target pixels whose source lies outside of the bitmap keep their old value.
                    if (!viewOf(*before).bounds.contains(at)) continue;
                    viewOf(*expected).setPixel(column, row, viewOf(*before).pixel(at.x, at.y));
                }
            EXPECT_TRUE(
                StretchBlt(target.dc, x, y, width, height, source.dc, fromX, fromY, fromWidth, fromHeight, SRCCOPY));
            // Compares whole buffers, so pixels changed outside of the clip or the rectangle are
            // found as well.
            ASSERT_EQ(std::memcmp(expected->bits, target.pixels->bits, expected->byteCount()), 0)
                << depth << " bits, round " << round;
            DeleteObject(region);
        }
}

// The nearest pixels of these stripes would all be white, or all black.
TEST(BlockCopies, MakePhotographsSmallerByAveragesInHalftoneMode) {
    for (const int depth : {24, 32})
        for (const bool blends : {false, depth == 32}) {
            // Each target pixel covers two source columns, one of the stripe's colour and one of
            // the ground. The averages with 255 are 127.5, 177.5 and 227.5, which round to the
            // expected 128, 178 and 228.
            TestCanvas source(12, 9, depth), target(6, 5);
            for (int x = 0; x < 12; x += 2)
                FillSolidRect(source.dc, {x, 0, x + 1, 9}, RGB(0, 100, 200));
            SetStretchBltMode(target.dc, HALFTONE);
            for (int top = 0; top < 4; top += 2) { // pages are drawn in bands
                // Each band draws the same whole picture under another clip. The averages must not
                // depend on where the clip begins, or the bands would not fit together.
                const HRGN band = CreateRectRgn(0, top, 6, top + 2);
                SelectClipRgn(target.dc, band);
                DeleteObject(band);
                // The width -4 from 5 covers the same columns 1 to 4 as the blend, but mirrored.
                // Only sources of 32 bits are blended.
                EXPECT_TRUE(blends ? AlphaBlend(target.dc, 1, 0, 4, 4, source.dc, 2, 1, 8, 8, 255)
                                   : StretchBlt(target.dc, 5, 0, -4, 4, source.dc, 2, 1, 8, 8, SRCCOPY));
            }
            SelectClipRgn(target.dc, nullptr);
            for (int y = 0; y < 5; ++y)
                for (int x = 0; x < 6; ++x)
                    EXPECT_EQ(GetPixel(target.dc, x, y),
                              x > 0 && x < 5 && y < 4 ? RGB(128, 178, 228) : TestCanvas::ground)
                        << depth << " bits, " << x << ", " << y;
        }
}

TEST(BlockCopies, AllTernaryOperationsCombineBitByBit) {
    for (int depth : {1, 8, 24, 32})
        for (DWORD code = 0; code < 256; ++code) {
            TestCanvas source(19, 3, depth), target(19, 3, depth), pattern(8, 8, depth);
            fillWithNoise(source.pixels, code);
            fillWithNoise(target.pixels, code + 1000);
            fillWithNoise(pattern.pixels, code + 2000);
            // Noise would also fill the alpha bytes. They are made opaque here, because the last
            // check expects an opaque target after every operation, even those that clear all
            // colour bits.
            if (depth == 32)
                for (const TestCanvas* canvas : {&source, &target, &pattern})
                    for (size_t i = 3; i < canvas->pixels->byteCount(); i += 4)
                        canvas->pixels->bits[i] = 0xFF;
            Pixels old = copyPixels(*target.pixels);
            HBRUSH brush = CreatePatternBrush(pattern.bitmap);
            SelectObject(target.dc, brush);
            // The table of an operation is in bits 16 to 23 of its code, where tableOf() looks for
            // it.
            BitBlt(target.dc, 0, 0, 19, 3, source.dc, 0, 0, code << 16);
            // Leaves out alpha, which does not take part in the operation.
            uint32_t mask = depth == 32 ? 0xFFFFFF : (1u << depth) - 1;
            for (int x = 0; x < 19; ++x) {
                // At 19 pixels the 8 pixel pattern is repeated twice and begun a third time, so
                // its wrapping is tested too.
                uint32_t p = viewOf(*pattern.pixels).pixel(x % 8, 1), s = viewOf(*source.pixels).pixel(x, 1);
                uint32_t d = viewOf(*old).pixel(x, 1), expected = 0;
                // Looks up each bit separately. For code 0x66, source 1 and old 1 with pattern 0
                // give index 3, where the table has 0, as an exclusive-or should.
                for (int bit = 0; bit < depth; ++bit)
                    expected |= (code >> ((p >> bit & 1) * 4 + (s >> bit & 1) * 2 + (d >> bit & 1)) & 1) << bit;
                ASSERT_EQ(viewOf(*target.pixels).pixel(x, 1) & mask, expected & mask)
                    << depth << " bits, " << code << ", " << x;
            }
            if (depth == 32) {
                EXPECT_EQ(target.pixels->bits[3], 0xFF) << code;
            }
            DeleteObject(brush);
        }
}

TEST(BlockCopies, ColoursGoToTheNearestThatTheTargetHas) {
    const COLORREF colors[] = {RGB(0, 0, 0), RGB(255, 255, 255), RGB(255, 0, 0), RGB(200, 30, 40)};
    for (int from : {8, 16, 24, 32})
        for (int to : {4, 8, 16, 24, 32}) {
            TestCanvas source(4, 1, from), target(4, 1, to);
            // Gives the palette the fourth test colour, which is stored as blue, green, red.
            if (from == 8) source.pixels->colors[3] = {40, 30, 200};
            for (int x = 0; x < 4; ++x)
                SetPixel(source.dc, x, 0, colors[x]);
            BitBlt(target.dc, 0, 0, 4, 1, source.dc, 0, 0, SRCCOPY);
            for (int x = 0; x < 4; ++x) {
                // Reads the colour back from the source instead of using colors[x], since the
                // source may itself have rounded it to what its depth can hold.
                COLORREF color = GetPixel(source.dc, x, 0),
                         nearest = viewOf(*target.pixels).color(viewOf(*target.pixels).pixelFor(color));
                EXPECT_EQ(GetPixel(target.dc, x, 0), nearest) << from << " to " << to << " bits, " << x;
            }
            if (to == 32) {
                EXPECT_EQ(target.pixels->bits[3], 0xFF);
            }
        }
}

// Copying to a 1-bit mask: pixels of the source's background colour become 1. Copying back uses the text and background
// colour of the target.
TEST(BlockCopies, PlainMonochromeBitmapsGoByTextAndBackgroundColour) {
    TestCanvas picture(4, 1);
    SetPixel(picture.dc, 1, 0, TestCanvas::paint);
    SetPixel(picture.dc, 2, 0, TestCanvas::ink);
    HDC mask = CreateCompatibleDC(nullptr);
    HBITMAP bits = CreateBitmap(4, 1, 1, nullptr);
    SelectObject(mask, bits);
    SetBkColor(picture.dc, TestCanvas::paint);
    BitBlt(mask, 0, 0, 4, 1, picture.dc, 0, 0, SRCCOPY);
    // The leftmost pixel is the highest bit. Only pixel 1 has the background colour, hence 0100
    // 0000.
    EXPECT_EQ(pixelsOfBitmap(bits)->bits[0], 0x40);

    SetTextColor(picture.dc, TestCanvas::ink);
    SetBkColor(picture.dc, TestCanvas::paint);
    BitBlt(picture.dc, 0, 0, 4, 1, mask, 0, 0, SRCCOPY);
    // Bits of 0 take the text colour and bits of 1 the background colour. The two ground pixels at
    // the ends were 0 in the mask and so come back as ink.
    EXPECT_EQ(picture.picture(), "#o##");

    TestCanvas ground(4, 1);
    // Where the mask is 1 the picture is copied, elsewhere the target is inverted, which turns the
    // ground into ink. With the roles exchanged, pixel 1 would be ink as well.
    EXPECT_TRUE(MaskBlt(ground.dc, 0, 0, 4, 1, picture.dc, 0, 0, bits, 0, 0, SRCCOPY, DSTINVERT));
    EXPECT_EQ(ground.picture(), "#o##");
    DeleteDC(mask);
    DeleteObject(bits);
}

TEST(BlockCopies, BlendByAlphaAndOpacity) {
    struct Case {
        uint32_t source;
        int opacity;
        uint32_t expected;
    };
    // The source is premultiplied, so the result is source + old * (255 - alpha) / 255. For
    // 0x80404000 the old 0x20, 0x40, 0x60 shrink to 0x10, 0x20, 0x30, and adding 0x40, 0x40, 0
    // gives 0x506030. Opacity scales the source and its alpha first. In the last case the colours
    // exceed their alpha, and the sum must stop at 255 instead of running into the next channel.
    const Case cases[] = {{0x00000000, 255, 0xFF204060}, {0xFF102030, 255, 0xFF102030}, {0x80404000, 255, 0xFF506030},
                          {0xFF000000, 128, 0xFF102030}, {0xFF000000, 0, 0xFF204060},   {0x10FFFFFF, 255, 0xFFFFFFFF}};
    for (const Case& test : cases) {
        TestCanvas source(3, 1), target(3, 1), deep(3, 1, 24);
        auto *from = reinterpret_cast<uint32_t*>(source.pixels->bits),
             *to = reinterpret_cast<uint32_t*>(target.pixels->bits);
        std::fill_n(from, 3, test.source);
        std::fill_n(to, 3, 0xFF204060);
        EXPECT_TRUE(AlphaBlend(target.dc, 1, 0, 1, 1, source.dc, 0, 0, 3, 1, test.opacity));
        // The pixel beside the target rectangle must stay as it was.
        EXPECT_EQ(to[0], 0xFF204060);
        EXPECT_EQ(to[1], test.expected) << std::hex << test.source << " gives " << to[1];
        // Unscaled copies and other depths use different code.
        EXPECT_TRUE(AlphaBlend(target.dc, 2, 0, 1, 1, source.dc, 0, 0, 1, 1, test.opacity));
        EXPECT_EQ(to[2], test.expected);
        SetPixel(deep.dc, 0, 0, RGB(0x20, 0x40, 0x60));
        EXPECT_TRUE(AlphaBlend(deep.dc, 0, 0, 1, 1, source.dc, 0, 0, 1, 1, test.opacity));
        EXPECT_EQ(viewOf(*deep.pixels).pixel(0, 0), test.expected & 0xFFFFFF);
    }
}

TEST(Palettes, NearestMeansSquaredDistanceAndTheLowestIndex) {
    const PALETTEENTRY entries[] = {{10, 0, 0}, {0, 10, 0}, {0, 10, 0}, {200, 200, 200}, {90, 90, 90}};
    HPALETTE palette = CreatePalette(entries);
    // Entries 1 and 2 are equal, so both are at distance 1 and the lower index wins. In the next
    // line entries 0 and 1 both have 25 + 25 = 50, which gives 0.
    EXPECT_EQ(GetNearestPaletteIndex(palette, RGB(0, 9, 0)), 1u);
    EXPECT_EQ(GetNearestPaletteIndex(palette, RGB(5, 5, 0)), 0u);
    // Entry 4 has 8100 + 900 + 4900 = 13900, less than the 28100 of entry 1 and the 61200 of entry
    // 3.
    EXPECT_EQ(GetNearestPaletteIndex(palette, RGB(0, 60, 160)), 4u);
    EXPECT_TRUE(DeleteObject(palette));
    EXPECT_EQ(GetNearestPaletteIndex(palette, 0), CLR_INVALID);
}

} // namespace
