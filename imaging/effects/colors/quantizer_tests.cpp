/*
 * Checks the conversions between depths on small generated pictures. Most tests go through
 * quantized, which wraps source and target in headers, converts and returns the target image.
 * Exact results are compared pixel by pixel as true colour, while dithered ones are blurred first
 * and judged by their signal to noise ratio. Changes made through a header reach the image when
 * the header is deleted, so several tests end its scope before they look at the image.
 */
#include <algorithm>
#include <set>

#include "imaging/core/images.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/test_pictures.h"
#include "imaging/effects/transparency.h"
#include "imaging/effects/window_filters.h"

namespace {
using Header = std::unique_ptr<tagKblImageHeader, void (*)(tagKblImageHeader*)>;
Header headerOf(HIMAGE image) { return {KblCreateImageHeader(image), KblDeleteImageHeader}; }

// presets: the number of colours in the target that are preserved.
OwnedImage quantized(HIMAGE source, int depth, unsigned colors, int dither, int presets = 0, unsigned kind = 0) {
    // kind replaces the depth as the code of the conversion if it is not 0, for example 16 with a
    // target of 24 bits. The headers are declared after the target and are therefore deleted
    // before it.
    OwnedImage target(KBLCreateImage(KBLWidth(source), KBLHeight(source), depth));
    const Header from = headerOf(source), to = headerOf(target.get());
    // Without presets, the count of 0 gives all places of the target's palette to new colours.
    to->paletteCount = presets;
    if (!KblQuantize(from.get(), to.get(), kind ? kind : unsigned(depth), colors, uint8_t(dither), 0, nullptr, 0))
        return {};
    return target;
}

// Turns indices into colours, so images can be compared whatever their depth and the order of
// their palettes.
Pixels seen(HIMAGE image) { return trueColor(ReadLock(image).pixels()); }

// The colours take turns along the rows. The 97 * 61 = 5917 pixels are enough for each of up to
// 256 colours to occur.
OwnedImage fewColors(int count) {
    const Pixels pixels = newPixels(97, 61, 24);
    Random random(8);
    std::vector<std::array<uint8_t, 3>> colors(static_cast<size_t>(count));
    for (auto& color : colors)
        for (uint8_t& level : color)
            level = uint8_t(random.next());
    for (int y = 0; y < 61; ++y)
        for (int x = 0; x < 97; ++x)
            std::copy_n(colors[size_t(y * 97 + x) % colors.size()].data(), 3, pixels->row(y) + 3 * x);
    return createImage(pixels);
}

// Blurring mixes neighbouring pixels as the eye does from a distance, so a dithered picture is
// judged by its average colours rather than its dots. The list copies pointers, hence the blur
// changes the pixels of one and other themselves.
double fromAfar(HIMAGE a, HIMAGE b) {
    const Pixels one = seen(a), other = seen(b);
    for (const Pixels& pixels : {one, other})
        boxBlur(viewOf(*pixels), viewOf(*pixels), Window::around(7, 7));
    return psnr(*one, *other);
}
} // namespace

// If the colours fit into the palette, each has to get its own entry, and dithering finds no error
// to spread. 16 colours with 4 bits and 256 with 8 bits fill the palette to its last place.
TEST(Quantizer, FewColorsComeBackExactly) {
    for (const auto& [colors, depth] : {std::pair(2, 4), {16, 4}, {200, 8}, {256, 8}})
        for (const int dither : {0, 2, 3, 5}) {
            const OwnedImage source = fewColors(colors), result = quantized(source.get(), depth, 0, dither);
            EXPECT_TRUE(same(*seen(source.get()), *seen(result.get()))) << colors << " " << dither;
        }
}

TEST(Quantizer, ManyColorsBecomeGoodOnes) {
    const OwnedImage source = createImage(gradient(300, 200));
    const OwnedImage plain = quantized(source.get(), 8, 0, 0), few = quantized(source.get(), 8, 20, 2);
    EXPECT_GT(psnr(*seen(source.get()), *seen(plain.get())), 33);
    int counts[256];
    // A wish for 20 colours is to be used up completely, although 8 bits would allow 256.
    EXPECT_EQ(KBLNumColorUsed(few.get(), counts), 20);
    // After the blur, spreading the error must gain at least 3 over plain mapping.
    for (const int dither : {2, 3})
        EXPECT_GT(fromAfar(source.get(), quantized(source.get(), 8, 0, dither).get()),
                  fromAfar(source.get(), plain.get()) + 3);
    // Two runs with the same input must give the same picture.
    EXPECT_TRUE(KBLCompareImages(quantized(source.get(), 8, 0, 2).get(), quantized(source.get(), 8, 0, 2).get()));
}

TEST(Quantizer, PresetsKeepTheirPlaces) {
    const OwnedImage source = createImage(gradient(100, 80));
    // With 5 presets, entries 0 to 4 stay and entry 7 is free for a colour of the picture. With 16
    // presets there is no room for new colours, so entry 7 stays too.
    for (const int presets : {5, 16}) {
        const OwnedImage result = quantized(source.get(), 4, 0, 2, presets);
        const ReadLock reading(result.get());
        for (size_t i = 0; i < size_t(presets); ++i)
            EXPECT_EQ(reading.pixels().colors[i], standardPalette()[i]);
        EXPECT_EQ(reading.pixels().colors[7] == standardPalette()[7], presets == 16);
    }
    // Presets stay even if the picture has only three colours and does not need them.
    const OwnedImage poor = quantized(fewColors(3).get(), 4, 0, 0, 5);
    EXPECT_EQ(ReadLock(poor.get()).pixels().colors[4], standardPalette()[4]);
}

TEST(Quantizer, TransparentPixelsGetAnEntryOfTheirOwn) {
    const OwnedImage source = createImage(gradient(50, 40));
    const HIMAGE mask = KBLCreateImage(50, 40, 1);
    // The first byte belongs to the bottom row, so the four set bits hide the pixels 0 to 3 of row
    // 39.
    KBLGetBits(mask)[0] = 0xF0;
    KBLSetImageTransparentEx(source.get(), mask);
    for (const int presets : {0, 4, 16}) {
        const OwnedImage target(KBLCreateImage(50, 40, 4));
        int transparent = -1;
        {
            const Header from = headerOf(source.get()), to = headerOf(target.get());
            to->paletteCount = presets;
            ASSERT_TRUE(KblQuantize(from.get(), to.get(), 4, 0, 2, 0, nullptr, 0));
            // Read while the header still exists. The image itself is examined after the block,
            // when both headers are deleted.
            transparent = to->transparentIndex;
        }
        // The entry comes right after the presets: 0, 4 and then 15, as 16 presets leave no room
        // and the last one gives way.
        EXPECT_EQ(transparent, std::min(presets, 15));
        int counts[256];
        KBLNumColorUsed(target.get(), counts);
        // Exactly the four hidden pixels may use the entry, so no visible pixel was mapped to it.
        EXPECT_EQ(counts[transparent], 4);
        EXPECT_EQ(KBLSuckColorIndex(target.get(), 3, 39), transparent);
    }
}

TEST(Quantizer, OtherDepths) {
    const OwnedImage source = createImage(gradient(61, 40)), bits = quantized(source.get(), 1, 0, 2);
    for (const int dither : {0, 2, 3, 4, 5, 6, 7, 8}) {
        const OwnedImage one = quantized(source.get(), 1, 0, dither), again = quantized(source.get(), 1, 0, dither);
        EXPECT_TRUE(KBLCompareImages(one.get(), again.get()));
        int counts[256];
        KBLNumColorUsed(one.get(), counts);
        // The picture has 61 * 40 = 2440 pixels. About half should be set; dithering may miss that
        // by 0.06, or 146 pixels, and plain conversion by 0.2.
        EXPECT_NEAR(counts[1] / 2440.0, dither ? 0.5 : 0.5, dither ? 0.06 : 0.2) << dither;
    }
    struct Case {
        HIMAGE image;
        int depth;
        unsigned kind;
        uint32_t wanted; // of the top left pixel, whose colour is (255, 0, 0)
    };
    // Red 0xFF loses its three low bits with 15 and 16 and becomes 0xF8. Grey gives the same
    // level, 0x39, for all three colours.
    for (const Case& one : {Case{source.get(), 24, 24, 0xFF0000},
                            {source.get(), 24, 15, 0xF80000},
                            {source.get(), 24, 16, 0xF80000},
                            {source.get(), 8, 35, 0x393939}})
        EXPECT_EQ(colorAt(quantized(one.image, one.depth, 0, 0, 0, one.kind).get(), 0, 0), one.wanted) << one.kind;
    // Two colours survive the way to 8 bits and a plain copy without loss.
    const OwnedImage back = quantized(bits.get(), 8, 0, 0), copy = quantized(bits.get(), 1, 0, 0);
    EXPECT_TRUE(same(*seen(bits.get()), *seen(back.get())));
    EXPECT_TRUE(same(*seen(bits.get()), *seen(copy.get())));
    // Both pairs are refused: a two-colour source has no path to 16, and depth 24 needs a target
    // with colours rather than indices.
    EXPECT_FALSE(quantized(bits.get(), 24, 0, 0, 0, 16));
    EXPECT_FALSE(quantized(source.get(), 8, 0, 0, 0, 24));
    EXPECT_TRUE(same(*seen(bits.get()), *seen(OwnedImage(KblMakeTrueColor(bits.get())).get())));
    const OwnedImage target(KBLCreateImage(61, 40, 8));
    EXPECT_TRUE(IPLConvertToDIB(source.get(), target.get(), 1, 1));
    EXPECT_GT(fromAfar(source.get(), target.get()), 35);
    EXPECT_FALSE(IPLConvertToDIB(target.get(), source.get(), 1, 1));
}

TEST(Quantizer, HeadersWriteBack) {
    const OwnedImage image(KBLCreateImage(5, 2, 4));
    // With 4 bits, two pixels share a byte, so the high half of byte 2 is pixel 4 of the bottom
    // row. The low half, 0xF, lies beyond the width of 5 and must not matter.
    KBLGetBits(image.get())[2] = 0x7F;
    {
        const Header header = headerOf(image.get());
        EXPECT_EQ(header->planes[0].first[4], 7);
        // Planes have one byte per pixel and start with the bottom row, so this changes pixel 1 of
        // row 1. After the block, that pixel must show the new colour of entry 9.
        header->planes[0].first[1] = 9;
        header->palette[9] = {1, 2, 3};
    }
    EXPECT_EQ(colorAt(image.get(), 1, 1), 0x010203u);
    // The neighbouring pixels must survive the packing back into 4 bits.
    EXPECT_EQ(KBLSuckColorIndex(image.get(), 4, 1), 7);
    EXPECT_EQ(KblCreateImageHeader(OwnedImage(KBLCreateImage(5, 2, 32)).get()), nullptr);
}

TEST(FineConversion, MasksPresetsAndTransparency) {
    const OwnedImage source = createImage(gradient(60, 40)), mask(KBLCreateImage(60, 40, 1));
    std::fill_n(KBLGetBits(mask.get()), KBLSizeImage(mask.get()), uint8_t(0xFF));
    KBLGetBits(mask.get())[0] = 0x7F; // the bottom left pixel is transparent
    for (const int dither : {0, 1, 2, 3}) {
        const OwnedImage target(KBLCreateImage(60, 40, 8));
        ASSERT_TRUE(KBLFineColorConvert(target.get(), source.get(), mask.get(), 256, dither, 0, nullptr, 0));
        int count = 0;
        const KblTransparencyEntry* entry = KBLGetImageTransparentData(target.get(), &count);
        ASSERT_EQ(count, 1);
        // The field blue holds the transparent index. The masked pixel must have it and its right
        // neighbour must not.
        EXPECT_EQ(KBLSuckColorIndex(target.get(), 0, 39), entry->blue);
        EXPECT_NE(KBLSuckColorIndex(target.get(), 1, 39), entry->blue);
        EXPECT_GT(fromAfar(source.get(), target.get()), 33) << dither;
    }
    const OwnedImage fixed(KBLCreateImage(60, 40, 8));
    // Without a mask, the result must have no transparency, and entry 15 must come from the hard
    // palette.
    EXPECT_TRUE(KBLFineColorConvert(fixed.get(), source.get(), 0, 16, 2, 16, nullptr, 0));
    EXPECT_EQ(ReadLock(fixed.get()).pixels().colors[15], hardPalette()[15]);
    EXPECT_FALSE(KBLIsImageTransparent(fixed.get()));
    // The source has 24 bits and cannot serve as a target for palette indices.
    EXPECT_FALSE(KBLFineColorConvert(source.get(), source.get(), 0, 16, 2, 16, nullptr, 0));

    // Source and target are the same image here, so the conversion must work in place. The red
    // corner gets the level 0x39 as with depth 35 above.
    EXPECT_TRUE(KBLRGB2GrayScaleRGB(source.get(), source.get()));
    EXPECT_EQ(colorAt(source.get(), 0, 0), 0x393939u);
    const OwnedImage strip(KBLGetPaletteAsImage(hardPalette().data()));
    EXPECT_EQ(colorAt(strip.get(), 3 * 5 + 2, 47), 0x552400u); // read as red, green, blue
}
