/*
 * Draws into bitmaps in memory, and once into a PDF printer, and compares single pixels or whole
 * pictures with the source. A Canvas stands for the screen: GDI draws into its bitmap, and the
 * tests read the result from `pixels`. The palette tests at the end need no device context; they
 * follow colours and indices through lookups, reductions and changes of the palette.
 */
#include "imaging/effects/painting.h"

#include <cstring>

#include "imaging/core/images.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/colors/palette_tools.h"
#include "imaging/effects/rotation.h"
#include "imaging/effects/test_pictures.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/printing.h"

namespace {
// A screen of 24 bits.
class Canvas {
public:
    // The members are initialised in the order of their declaration, so `pixels` has to stay
    // before `bitmap`, which is made from it.
    Canvas(int width, int height)
        : pixels(newPixels(width, height, 24))
        , dc(CreateCompatibleDC(nullptr))
        , bitmap(bitmapFromPixels(pixels)) {
        SelectObject(dc, bitmap);
    }
    // The context goes first, because a bitmap can't be deleted while it is selected.
    ~Canvas() {
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    // A copy would delete the same handles a second time.
    Canvas(const Canvas&) = delete;

    const Pixels pixels;
    const HDC dc;

private:
    const HBITMAP bitmap;
};
} // namespace

TEST(Drawing, PiecesMakeTheWhole) {
    for (const int depth : {1, 4, 8, 24, 32}) {
        const Pixels pixels = newPixels(57, 43, depth);
        Random random(4);
        // The unused bytes at the ends of rows are filled too, and must not influence the result.
        for (size_t i = 0; i < pixels->byteCount(); ++i)
            pixels->bits[i] = uint8_t(random.next() >> 4);
        const OwnedImage drawn = createImage(pixels);
        // Original size, strongly enlarged with the edges outside the canvas, and reduced.
        for (const auto& [left, top, right, bottom] : {RECT{0, 0, 57, 43}, {-300, -200, 900, 777}, {10, 5, 41, 30}}) {
            Canvas whole(200, 150), pieces(200, 150);
            EXPECT_TRUE(KBLStretchBlt(whole.dc, left, top, right, bottom, drawn.get(), 0, 0, 200, 150, 3, SRCCOPY, 0));
            // Tiles of 23 x 37 pixels that reach beyond the canvas. Some don't touch the picture
            // at all, and the function still reports 1 for them. The modes 2 and 3 must give the
            // same pixels.
            for (int y = 0; y < 150; y += 37)
                for (int x = 0; x < 200; x += 23)
                    EXPECT_TRUE(KBLStretchBlt(pieces.dc, left, top, right, bottom, drawn.get(), x, y, x + 23, y + 37, 2,
                                              SRCCOPY, 0));
            EXPECT_TRUE(same(*whole.pixels, *pieces.pixels)) << depth;
        }
    }
}

TEST(Drawing, BlocksStandStillWhileScrolling) {
    const OwnedImage image = createImage(noise(30, 30, 24));
    const ReadLock reading(image.get());
    Canvas canvas(60, 60);
    // The rectangle is 120 x 120, four times the image, and scrolled by 10 and 6 pixels, which
    // aren't multiples of the block size.
    EXPECT_TRUE(KBLStretchBltZoom(canvas.dc, -10, -6, 110, 114, image.get(), 0, 0, 60, 60, 3, SRCCOPY, 0, 400));
    // The points 1, 1 and 2, 2 lie on both sides of a block corner: (1 + 10) / 4 is 2, and (2 +
    // 10) / 4 is 3.
    for (const auto [x, y] : {POINT{0, 0}, {1, 1}, {2, 2}, {59, 57}})
        EXPECT_EQ(sampleAt(*canvas.pixels, x, y, 0), sampleAt(reading.pixels(), (x + 10) / 4, (y + 6) / 4, 0));
}

TEST(Drawing, PlaceholdersAndRefusals) {
    const OwnedImage image = createImage(noise(30, 30, 24));
    Canvas canvas(40, 40);
    const auto draw = [&](HIMAGE one, int mode) {
        return KBLStretchBlt(canvas.dc, 5, 5, 35, 35, one, 0, 0, 40, 40, mode, SRCCOPY, 0);
    };
    EXPECT_EQ(draw(0, 3), 0);
    EXPECT_EQ(draw(image.get(), 0), 1);
    EXPECT_EQ(sampleAt(*canvas.pixels, 5, 5, 0), 0);
    int hatched = 0;
    // Stays between the black lines of the frame in columns 5 and 34.
    for (int x = 6; x < 34; ++x)
        hatched += sampleAt(*canvas.pixels, x, 12, 0) == 0xC0;
    EXPECT_GT(hatched, 3);
    KBLSetImageRotateAngle(image.get(), 5);
    EXPECT_EQ(draw(image.get(), 3), 1);
    // The right edge 35 is excluded, so the line of the frame is in column 34.
    EXPECT_EQ(sampleAt(*canvas.pixels, 34, 20, 0), 0);
}

TEST(Drawing, OntoAPrinter) {
    const TestFolder folder;
    const HDC printer = CreatePrinterDC({.outputFile = folder.path + "/page.pdf"});
    const OwnedImage image = createImage(noise(300, 200, 24));
    // Paper counts as white, so a printer context is needed to ask for it.
    EXPECT_TRUE(KBLIsPrintedColorWhite(printer));
    EXPECT_TRUE(StartDoc(printer, "Test") && StartPage(printer));
    // Printers get the picture instead of a placeholder.
    EXPECT_EQ(KBLStretchBlt(printer, 100, 100, 1300, 900, image.get(), 0, 0, 0, 0, 0, SRCCOPY, 0), 1);
    // The document has to be ended before its size can be checked.
    EXPECT_TRUE(EndPage(printer) && EndDoc(printer));
    // Noise hardly compresses: the 300 x 200 pixels have 180000 bytes, far more than a hatched
    // rectangle would need.
    EXPECT_GT(File::open(folder.path + "/page.pdf")->size().valueOr(0), 100000);
    DeleteDC(printer);
}

TEST(Drawing, AlignedPartsOfABitmap) {
    const Pixels source = noise(40, 30, 24);
    const BITMAPINFO info{{.biWidth = 40, .biHeight = 30, .biBitCount = 24}, {}};
    Canvas canvas(60, 60);
    // The start moves back by 13 % 8 = 5 and 6 % 4 = 2, so the pixel at 8, 4 is drawn although the
    // caller asked for 13, 6. Target and source stay 10 - 13 = -3 and 9 - 6 = 3 apart.
    EXPECT_TRUE(KBLBitmapDrawVFWWhole(&info, source->bits, canvas.dc, 13, 6, 33, 26, 10, 9, nullptr));
    for (const auto [x, y] : {POINT{8, 4}, {13, 6}, {32, 25}})
        EXPECT_EQ(sampleAt(*canvas.pixels, x, y, 1), sampleAt(*source, x - 3, y + 3, 1));
    // There is nothing before the source point 0, 0, so the drawing starts exactly at 13, 6.
    EXPECT_TRUE(KBLBitmapDrawVFWWhole(&info, source->bits, canvas.dc, 13, 6, 33, 26, 0, 0, nullptr));
    EXPECT_EQ(sampleAt(*canvas.pixels, 13, 6, 1), sampleAt(*source, 0, 0, 1));
}

TEST(Palettes, ColorsOfImages) {
    const OwnedImage image(KBLCreateImage(4, 4, 4));
    const PALETTEENTRY colors[] = {{1, 2, 3, 0}, {250, 0, 0, 0}, {0, 0, 0, 0}};
    EXPECT_TRUE(KBLSetNewPalette(image.get(), colors, 3));
    EXPECT_EQ(KBLGetColorFromPalette(image.get(), 0), RGB(1, 2, 3));
    // An image of 4 bits has the indices 0 to 15.
    EXPECT_EQ(KBLGetColorFromPalette(image.get(), 16), CLR_INVALID);
    EXPECT_EQ(KBLGetColorIndexFromPalette(image.get(), RGB(250, 0, 0)), 1);
    // This lookup wants the exact colour, while the next one accepts a similar one.
    EXPECT_EQ(KBLGetColorIndexFromPalette(image.get(), RGB(251, 0, 0)), -1);
    EXPECT_EQ(KBLGetNearestColorIndex(image.get(), RGB(251, 0, 0)), 1);
    EXPECT_FALSE(KBLSetColorToPalette(OwnedImage(KBLCreateImage(4, 4, 1)).get(), 2, 0));
    // Header colours begin with blue, so this is red 7, green 8, blue 9. The call below takes over
    // what was written directly into the header.
    KBLGetBitmapInfoHeader(image.get())->bmiColors[5] = {9, 8, 7, 0};
    KBLFillDIBColorTable(image.get());
    EXPECT_EQ(KBLGetColorFromPalette(image.get(), 5), RGB(7, 8, 9));
    const OwnedImage small(KBLCreateImage(4, 4, 1));
    // Only the first two of the 16 colours fit into an image of 1 bit.
    EXPECT_TRUE(KBLSetNewColorPaletteFrom(small.get(), image.get()));
    EXPECT_EQ(KBLGetColorFromPalette(small.get(), 1), RGB(250, 0, 0));
}

TEST(Palettes, MatchingAndReducing) {
    const OwnedImage image = createImage(gradient(300, 200));
    int count = 0;
    const OwnedImage reduced(KBLColorConvert24to8(image.get(), RGB(128, 0, 0), 0, 0, &count));
    EXPECT_GT(count, 254);
    const Pixels plain = newPixels(3, 1, 24);
    const uint8_t pixels[] = {1, 2, 3, 200, 100, 50, 1, 2, 3};
    std::copy(pixels, pixels + 9, plain->bits);
    const OwnedImage few = createImage(plain), exact(KBLColorConvert24to8(few.get(), RGB(3, 2, 1), 0, 0, &count));
    // The first and third pixels are equal, so three pixels have two colours.
    EXPECT_EQ(count, 2);
    // Blue 200 and green 100 come back unchanged as 0xC8 and 0x64, but red 50 as 48, 0x30.
    EXPECT_EQ(colorAt(exact.get(), 1, 0), 0x3064C8u);

    PALETTEENTRY palette[256];
    EXPECT_EQ(KBLCalculateOptimPalette256(OwnedImage(KBLCreateImage(5, 5, 8)).get(), palette), 0);
    EXPECT_EQ(palette[238].peRed + palette[238].peGreen + palette[238].peBlue, 0); // the black entry was moved here
    EXPECT_EQ(palette[0].peRed, 254); // changed, since another entry is white
    EXPECT_TRUE(KBLReducePalette256(palette, 16));
    // Entry 15 repeats entry 0 after the reduction, while entry 14 is still a colour of its own.
    EXPECT_EQ(std::memcmp(palette + 15, palette, sizeof *palette), 0);
    EXPECT_NE(std::memcmp(palette + 14, palette, sizeof *palette), 0);

    std::copy_n(KBLGetHardPalette(), 256, palette);
    // In the reversed palette the colour of index i is at 255 - i, so the pixels must get new
    // indices to look the same.
    std::reverse(palette, palette + 256);
    const OwnedImage indexed(KBLCreateImage(4, 4, 8));
    KBLGetBits(indexed.get())[0] = 77;
    // The first byte in memory is the left pixel of the bottom row, here row 3.
    const uint32_t before = colorAt(indexed.get(), 0, 3);
    EXPECT_TRUE(KBLConvertImageOnNewPalette(indexed.get(), palette, 3));
    EXPECT_EQ(KBLGetBits(indexed.get())[0], 255 - 77);
    EXPECT_EQ(colorAt(indexed.get(), 0, 3), before);
    KblIndexCount counts[256];
    EXPECT_EQ(KBLGenerateHistogramIndexImage(indexed.get(), counts, 1), 256);
    // The other 15 of the 16 pixels had index 0, which became 255.
    EXPECT_EQ(counts[255].count, 15u);
    int map[256];
    EXPECT_TRUE(
        KBLConvertPaletteTable(KBLGetBitmapInfoHeader(indexed.get()), KBLGetBitmapInfoHeader(exact.get()), map));
    // An image of 24 bits has no palette to translate from.
    EXPECT_FALSE(KBLConvertPaletteTable(KBLGetBitmapInfoHeader(image.get()), KBLGetBitmapInfoHeader(exact.get()), map));
}
