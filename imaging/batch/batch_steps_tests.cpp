/*
 * Runs each step of a batch conversion on small pictures that are made in memory, and checks
 * single pixels whose colour can be worked out by hand. The steps are called as a batch would call
 * them: the test creates source and target, the step fills the target or returns a new image, and
 * OwnedImage frees it. Many tests end with input that has to be refused, which shows as a result
 * of 0.
 */
#include "imaging/batch/batch_steps.h"

#include "imaging/core/errors.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/pages.h"
#include "imaging/core/saving.h"
#include "imaging/core/test_images.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/rotation.h"
#include "imaging/effects/transparency.h"
#include "platform/base/test_folder.h"

namespace {
// The colour counts for 24 bits only; pictures of other depths stay as they were created.
OwnedImage plain(int width, int height, COLORREF color, int bits = 24) {
    OwnedImage image(KBLCreateImage(width, height, bits));
    if (bits == 24) KBLFillImageByRGBColor(image.get(), color);
    return image;
}

// A COLORREF has red in its lowest byte, while colorAt() returns red in the highest, so each
// colour needs two constants.
constexpr COLORREF red = 0x0000FF, blue = 0xFF0000, green = 0x00FF00;
constexpr uint32_t seenRed = 0xFF0000, seenBlue = 0x0000FF, seenGreen = 0x00FF00, seenWhite = 0xFFFFFF;

struct Size {
    uint32_t width, height;
    bool operator==(const Size&) const = default;
};

// 0 x 0 if it was refused.
Size resized(HIMAGE source, unsigned type, Size wish) {
    // Without a target only the size is computed. It replaces the wish in place, since width and
    // height are passed by reference.
    const int done = KblConvertResize(source, 0, wish.width, wish.height, type, 1, 0, 0);
    return done ? wish : Size{};
}
} // namespace

TEST(BatchResize, SizesOfEachType) {
    const OwnedImage photo(KBLCreateImageFast(4000, 3000, 8, 0)), upright(KBLCreateImageFast(3000, 4000, 8, 0));
    // Worked out for 4000 x 3000: a box of 800 x 800 allows a scale of 0.2, hence 800 x 600, and
    // larger boxes enlarge. An area of 1000000 gives the scale sqrt(1 / 12), hence 1154.7 x 866.0,
    // rounded. A width of 800 makes the height 600: a wish of 500 cuts it, but a wish of 900 isn't
    // padded and stays at 600. An unknown type keeps the size of the source.
    const struct {
        unsigned type;
        Size wish, result;
    } cases[] = {{resizeToBox, {800, 800}, {800, 600}},
                 {resizeToBox, {8000, 9000}, {8000, 6000}},
                 {resizeToWidth, {1000, 0}, {1000, 750}},
                 {resizeToHeight, {5, 300}, {400, 300}},
                 {resizeToHeight, {0, 300}, {}},
                 {resizeExactly, {10, 20}, {10, 20}},
                 {resizeReserved, {10, 20}, {}},
                 {resizeToArea, {1000000, 0}, {1155, 866}},
                 {resizeByPercent, {50, 0}, {2000, 1500}},
                 {resizeByPercent, {2000, 0}, {}},
                 {resizeToFill, {800, 800}, {800, 800}},
                 {resizeToFill, {1600, 300}, {1600, 300}},
                 {resizeToWidthCut, {800, 500}, {800, 500}},
                 {resizeToWidthCut, {800, 900}, {800, 600}},
                 {resizeToHeightCut, {500, 600}, {500, 600}},
                 {99, {1, 1}, {4000, 3000}}};
    for (const auto& each : cases)
        EXPECT_EQ(resized(photo.get(), each.type, each.wish), each.result)
            << each.type << " " << each.wish.width << " " << each.wish.height;
    // Covering the box takes the larger scale, 0.2 rather than 0.1: 600 x 800, of which 300
    // columns remain.
    EXPECT_EQ(resized(upright.get(), resizeToFill, {300, 800}), (Size{300, 800}));
}

TEST(BatchResize, CutsKeepTheAlignedPart) {
    const OwnedImage picture = plain(30, 10, red);
    // Three bands of 10 x 10 pixels: red, green, blue. The height already fits, so the result is
    // exactly one band, and its colour tells which part was kept.
    KBLFillImageByRGBColor2(picture.get(), green, 10, 0, 19, 9);
    KBLFillImageByRGBColor2(picture.get(), blue, 20, 0, 29, 9);
    for (const auto& [alignment, color] : {std::pair(4u, seenRed), {8u, seenBlue}, {0u, seenGreen}}) {
        // Larger than the result, to show that pixels beyond 10 x 10 stay untouched. A target that
        // is too narrow is refused below.
        const OwnedImage target(KBLCreateImage(12, 12, 24));
        uint32_t width = 10, height = 10;
        ASSERT_TRUE(KblConvertResize(picture.get(), target.get(), width, height, resizeToFill, 0, alignment, 0));
        EXPECT_EQ(colorAt(target.get(), 0, 0), color);
        EXPECT_EQ(colorAt(target.get(), 9, 9), color);
        EXPECT_EQ(colorAt(target.get(), 10, 10), 0u);
    }
    uint32_t width = 10, height = 10;
    EXPECT_FALSE(KblConvertResize(picture.get(), plain(9, 10, 0).get(), width, height, resizeToFill, 0, 0, 0));
}

TEST(BatchResize, TransparencyComesAlong) {
    const OwnedImage picture = plain(40, 20, red);
    KBLFillImageByRGBColor2(picture.get(), blue, 0, 0, 19, 19);
    const KblTransparencyEntry noBlue{.blue = 255};
    ASSERT_TRUE(KBLSetImageTransparent(picture.get(), &noBlue, 1));
    // At half the size the border between the halves lies at x = 10. The pixels checked are far
    // from it, where interpolation can't mix the two.
    const OwnedImage target(KBLCreateImage(20, 10, 24));
    uint32_t width = 20, height = 10;
    ASSERT_TRUE(KblConvertResizeTransparent(picture.get(), target.get(), width, height, resizeToBox, 1, 0, 0));
    const HIMAGE alpha = KBLGetImageTransparentImageEx(target.get());
    ASSERT_EQ(KBLbpp(alpha), 8);
    EXPECT_EQ(colorAt(alpha, 3, 5), 0u);
    EXPECT_EQ(colorAt(alpha, 16, 5), seenWhite);
}

TEST(BatchColors, TargetsGetTheirPalettes) {
    const OwnedImage source = createImage(gradient(40, 30));
    const auto converted = [&](unsigned type, int bits, const tagKblConvertColorsStruct* colors) {
        OwnedImage target(KBLCreateImage(40, 30, bits));
        return KblConvertColors(source.get(), target.get(), 0, type, 0, colors, nullptr, 0) ? std::move(target)
                                                                                            : OwnedImage();
    };
    // With fixed colours the pixel must become one of these two; without them the 16 colours are
    // chosen from the picture.
    const PALETTEENTRY fixed[] = {{255, 0, 0, 0}, {0, 0, 255, 0}};
    const tagKblConvertColorsStruct best{.colors = 16, .method = 2}, two{2, 0, 2, fixed};
    EXPECT_EQ(colorAt(converted(4, 4, &two).get(), 0, 0), seenRed);
    EXPECT_EQ(KBLNumColorUsed(converted(8, 8, &best).get(), std::array<int, 256>().data()), 16);
    const uint32_t grey = colorAt(converted(35, 8, nullptr).get(), 20, 10);
    EXPECT_EQ(grey & 0xFF, grey >> 16);
    EXPECT_TRUE(converted(1, 1, nullptr));
    EXPECT_TRUE(KBLCompareImages(converted(24, 24, nullptr).get(), source.get()));
    EXPECT_FALSE(converted(8, 8, nullptr));
    const tagKblConvertColorsStruct random{.colors = 16, .method = 4};
    EXPECT_FALSE(converted(8, 8, &random));
}

TEST(BatchOverlay, PlacesTurnsAndShrinks) {
    const OwnedImage overlay = plain(4, 2, red);
    KBLFillImageByRGBColor2(overlay.get(), blue, 0, 0, 0, 1); // the left edge of the overlay
    const auto stamped = [&](int x, int y, unsigned position, unsigned rotation, HIMAGE image, int shrink = 0) {
        OwnedImage base = plain(20, 10, 0xFFFFFF);
        EXPECT_TRUE(KblConvertAddOverlayImage(base.get(), image, 0, 0, x, y, position, rotation, shrink));
        return base;
    };
    // The overlay covers 4 x 2 of 20 x 10 pixels, so centred means x = 8 and y = 4, and at the
    // right or bottom it starts at 16 or 8. Position 9 is expected where 2 is, and 13 where 0 is.
    // A quarter turn clockwise moves the blue left edge to the top, two turns to the right, three
    // to the bottom.
    const struct {
        unsigned position, rotation;
        POINT blue;
    } cases[] = {{1, 0, {0, 0}},  {2, 0, {8, 0}}, {9, 0, {8, 0}},  {3, 0, {16, 0}}, {4, 0, {0, 8}},
                 {6, 0, {16, 9}}, {7, 0, {0, 4}}, {8, 0, {16, 5}}, {0, 0, {8, 4}},  {13, 0, {8, 5}},
                 {1, 1, {1, 0}},  {1, 2, {3, 1}}, {1, 3, {0, 3}}};
    for (const auto& each : cases)
        EXPECT_EQ(colorAt(stamped(0, 0, each.position, each.rotation, overlay.get()).get(), each.blue.x, each.blue.y),
                  seenBlue)
            << each.position << " " << each.rotation;
    // Turning must not have changed the overlay itself.
    EXPECT_EQ(KBLWidth(overlay.get()), 4);
    EXPECT_EQ(colorAt(stamped(-1, 0, 1, 0, overlay.get()).get(), 0, 0), seenRed);
    // An overlay that lies completely outside still counts as a success.
    EXPECT_EQ(colorAt(stamped(900, 0, 1, 0, overlay.get()).get(), 19, 0), seenWhite);
    // Twice as wide as the base: unshrunk it covers everything, shrunk it becomes 20 x 5 and
    // leaves the first row free.
    const OwnedImage large = plain(40, 10, red);
    EXPECT_EQ(colorAt(stamped(0, 0, 0, 0, large.get()).get(), 10, 0), seenRed);
    EXPECT_EQ(colorAt(stamped(0, 0, 0, 0, large.get(), 1).get(), 10, 0), seenWhite);
    EXPECT_EQ(colorAt(stamped(0, 0, 0, 0, large.get(), 1).get(), 0, 5), seenRed);
}

TEST(BatchOverlay, AlphaAndOpacityWorkTogether) {
    const OwnedImage base = plain(4, 1, 0), overlay = plain(4, 1, 0xFFFFFF), opacity(KBLCreateImage(4, 1, 8));
    const HIMAGE alpha = KBLCreateImage(4, 1, 8);
    // The strings contain a zero byte or lack a meaningful end, so the number of bytes is given.
    // The two levels are multiplied: 0x80 from either side with 0xFF from the other gives 0x80,
    // and white on black shows that level directly.
    std::copy_n("\0\x80\xFF\xFF", 4, KBLGetBits(alpha));
    std::copy_n("\xFF\xFF\x80\xFF", 4, KBLGetBits(opacity.get()));
    ASSERT_TRUE(KBLSetImageTransparentEx(overlay.get(), alpha));
    ASSERT_TRUE(KblConvertAddOverlayImage(base.get(), overlay.get(), 1, opacity.get(), 0, 0, 1, 0, 0));
    const uint32_t seen[] = {0, 0x808080, 0x808080, 0xFFFFFF};
    for (int x = 0; x < 4; ++x)
        EXPECT_EQ(colorAt(base.get(), x, 0), seen[x]);
    EXPECT_FALSE(KblConvertAddOverlayImage(base.get(), overlay.get(), 1, plain(3, 1, 0, 8).get(), 0, 0, 1, 0, 0));
}

TEST(BatchOverlay, IsAsOpaqueOnTransparentGround) {
    const OwnedImage base = plain(3, 1, 0), overlay = plain(2, 1, 0xFFFFFF), opacity(KBLCreateImage(2, 1, 8));
    const HIMAGE alpha = KBLCreateImage(3, 1, 8);
    std::copy_n("\0\0\x80", 3, KBLGetBits(alpha));
    std::copy_n("\xFF\x80", 2, KBLGetBits(opacity.get()));
    ASSERT_TRUE(KBLSetImageTransparentEx(base.get(), alpha));
    ASSERT_TRUE(KblConvertAddOverlayImage(base.get(), overlay.get(), 0, opacity.get(), 0, 0, 1, 0, 0));
    // Full opacity gives 255. Opacity 128 on clear ground gives 128, and the third pixel, which
    // the overlay doesn't reach, keeps its 128.
    const int levels[] = {255, 128, 128};
    for (int x = 0; x < 3; ++x)
        EXPECT_EQ(KBLGetBits(KBLGetImageTransparentImageEx(base.get()))[x], levels[x]) << x;
    EXPECT_EQ(colorAt(base.get(), 1, 0), seenWhite) << "nothing of what is hidden";

    const KblTransparencyEntry noBlack;
    const OwnedImage keyed = plain(2, 1, 0);
    ASSERT_TRUE(KBLSetImageTransparent(keyed.get(), &noBlack, 1));
    // The overlay has the very colour that marks transparency in the base. It must be visible all
    // the same, which takes levels instead of a transparent colour.
    ASSERT_TRUE(KblConvertAddOverlayImage(keyed.get(), plain(1, 1, 0).get(), 0, 0, 0, 0, 1, 0, 0));
    int isOwn = 0;
    const HIMAGE now = KblGetTransparencyAsAlpha(keyed.get(), isOwn);
    EXPECT_TRUE(KBLGetBits(now)[0] == 255 && KBLGetBits(now)[1] == 0);
}

TEST(BatchText, LettersAndTheirBox) {
    const LOGFONT font{.lfHeight = 40, .lfFaceName = "Arial"};
    const OwnedImage base = plain(200, 80, 0xFFFFFF);
    ASSERT_TRUE(KblConvertAddOverlayText(base.get(), "Ij", &font, 100, 0, 0, 1, 0, red, 1, 1, 0, 0));
    // Returns 200, the width of the picture, for a row without ink.
    const auto firstInk = [&](int y) {
        int x = 0;
        while (x < 200 && colorAt(base.get(), x, y) == seenWhite)
            ++x;
        return x;
    };
    const int stem = firstInk(25); // of the I, after the margin
    EXPECT_EQ(stem, 5);
    EXPECT_EQ(colorAt(base.get(), stem + 1, 25), seenRed);
    EXPECT_EQ(firstInk(4), 200);
    EXPECT_GT(firstInk(42), stem); // only the j extends below the baseline

    ASSERT_TRUE(KblConvertAddOverlayText(base.get(), "Ij", &font, 50, 0, 0, 6, 0, red, 1, 0, 1, blue));
    // Half of blue and half of white: red and green become 255 / 2, rounded to 0x80. The box
    // reaches into the corner, as position 6 is at the bottom right.
    EXPECT_EQ(colorAt(base.get(), 199, 79), 0x8080FFu);
    EXPECT_FALSE(KblConvertAddOverlayText(base.get(), "", &font, 100, 0, 0, 1, 0, red, 1, 1, 0, 0));
}

TEST(BatchText, IsSetAsALine) {
    const LOGFONT font{.lfHeight = 40, .lfFaceName = "Arial"};
    const auto written = [&](const char* text) {
        OwnedImage base = plain(200, 80, 0xFFFFFF);
        EXPECT_TRUE(KblConvertAddOverlayText(base.get(), text, &font, 100, 0, 0, 1, 0, 0, 1, 1, 0, 0));
        return base;
    };
    const auto width = [&](const char* text) {
        RECT ink;
        KBLGetOptimalRect(&ink, written(text).get(), 0xFFFFFF);
        return ink.right - ink.left;
    };
    EXPECT_NEAR(width("cafe\u0301"), width("cafe"), 1) << "accents stand above their letters";
    // U+202D forces the order from left to right, so the swapped letters behind it must look like
    // the plain word, whose first letter stands at the right.
    EXPECT_TRUE(KBLCompareImages(written("\u05D0\u05D5").get(), written("\u202D\u05D5\u05D0").get()))
        << "Hebrew runs from right to left";
}

TEST(BatchBorder, BandsLieInEachOther) {
    const OwnedImage picture = plain(10, 10, 0xFFFFFF);
    const OwnedImage framed(
        KblConvertAddBorder(picture.get(), {6, 5, 4, 3}, {1, 1, 1, 1}, {2, 2, 2, 2}, green, blue, red));
    ASSERT_EQ(KBLWidth(framed.get()), 20);
    ASSERT_EQ(KBLHeight(framed.get()), 18);
    // The 6 columns at the left are 1 of the outer band, 2 of the inner one and the 3 between
    // them; the picture starts at x = 6. The size is 10 + 6 + 4 by 10 + 5 + 3.
    const uint32_t across[] = {seenRed, seenGreen, seenGreen, seenGreen, seenBlue, seenBlue, seenWhite};
    for (int x = 0; x < 7; ++x)
        EXPECT_EQ(colorAt(framed.get(), x, 9), across[x]) << x;
    // At the bottom, outer and inner need 1 + 2 pixels, more than the total of 2. A total of 3, as
    // above, merely leaves no middle band.
    EXPECT_FALSE(KblConvertAddBorder(picture.get(), {6, 5, 4, 2}, {1, 1, 1, 1}, {2, 2, 2, 2}, 0, 0, 0));
    EXPECT_TRUE(
        KBLCompareImages(OwnedImage(KblConvertAddBorder(picture.get(), {}, {}, {}, 0, 0, 0)).get(), picture.get()));

    // A new image of 8 bits is all 0, so the picture is invisible, while the border around it must
    // be opaque. The picture covers (6, 5) to (15, 14) in the result.
    ASSERT_TRUE(KBLSetImageTransparentEx(picture.get(), KBLCreateImage(10, 10, 8)));
    const OwnedImage clear(KblConvertAddBorder(picture.get(), {6, 5, 4, 3}, {}, {}, green, blue, red));
    const HIMAGE opacity = KBLGetImageTransparentImageEx(clear.get());
    EXPECT_EQ(colorAt(opacity, 5, 9), seenWhite);
    EXPECT_EQ(colorAt(opacity, 6, 5), 0u);
    EXPECT_EQ(colorAt(opacity, 15, 14), 0u);
    EXPECT_EQ(colorAt(opacity, 16, 15), seenWhite);

    const OwnedImage mask(KBLCreateImage(20, 3, 1));
    ASSERT_TRUE(KblFillRectMask(mask.get(), {3, 1, 12, 1}, 1));
    EXPECT_EQ(colorAt(mask.get(), 2, 1), 0u);
    EXPECT_EQ(colorAt(mask.get(), 3, 1), seenWhite);
    EXPECT_EQ(colorAt(mask.get(), 12, 1), seenWhite);
    EXPECT_EQ(colorAt(mask.get(), 13, 1), 0u);
    // Column 20 is the first one outside, as the right side is included.
    EXPECT_FALSE(KblFillRectMask(mask.get(), {3, 1, 20, 1}, 1));
}

TEST(BatchPreviews, ShowWhatAFileCosts) {
    const OwnedImage picture = createImage(gradient(64, 48));
    int poor = 0, good = 0, png = 0;
    const OwnedImage low(KblGetJPGQualityPreview(picture.get(), 5, &poor));
    const OwnedImage high(KblGetJPGQualityPreview(picture.get(), 95, &good));
    EXPECT_LT(poor, good);
    EXPECT_LT(psnr(ReadLock(low.get()).pixels(), ReadLock(picture.get()).pixels()),
              psnr(ReadLock(high.get()).pixels(), ReadLock(picture.get()).pixels()));
    EXPECT_FALSE(KblGetJPGQualityPreview(picture.get(), 101, &poor));
    // These formats store the picture without loss, so the preview must equal it.
    for (const int format : {pcxFormat, bmpFormat, tgaFormat, pngFormat, bmiFormat}) {
        const tagKxlFormatInfo info{.format = format};
        const OwnedImage same(KblGetFormatPreview(picture.get(), &info, &png, 1));
        EXPECT_TRUE(KBLCompareImages(same.get(), picture.get())) << format;
        EXPECT_GT(png, 100) << format;
    }
}

TEST(BatchCrop, TurnedPicturesLoseTheirEmptyCorners) {
    for (const SIZE size : {SIZE{120, 80}, {80, 120}, {160, 40}}) {
        const OwnedImage picture = plain(size.cx, size.cy, blue);
        for (const double angle : {-170.0, -90.0, -30.0, -2.0, 0.0, 3.0, 45.0, 80.0, 100.0, 180.0}) {
            const OwnedImage turned(KBLRotateImageEx(picture.get(), angle));
            const OwnedImage cut(KblAutoCropRotatedImage(turned.get(), angle, size.cx, size.cy));
            const int right = KBLWidth(cut.get()) - 1, bottom = KBLHeight(cut.get()) - 1;
            ASSERT_GT(right * bottom, size.cx * size.cy / 10) << size.cx << " " << angle;
            // The picture is pure blue, so a noticeable red part in a corner would mean that
            // something from outside it was left in. The limit allows for a little mixing at the
            // edges.
            for (const POINT corner : {POINT{0, 0}, {right, 0}, {0, bottom}, {right, bottom}})
                EXPECT_LT(colorAt(cut.get(), corner.x, corner.y) >> 16, 0x40u) << size.cx << " " << angle;
        }
    }
}

TEST(ProperDepth, FormatsGetWhatTheyCanHold) {
    const TestFolder folder;
    const OwnedImage photo = createImage(gradient(30, 20));
    const struct {
        const char* name;
        int format, options, bits;
        int stored; // as stored in tagKxlFormatInfo
    } cases[] = {{"a.gif", 20, 0, 8, 4},      {"a.tif", 30, 8, 1, 16},     {"b.tif", 30, 16, 24, 32},
                 {"usual.tif", 30, 0, 24, 4}, {"cmyk.tif", 30, 64, 24, 4}, {"a.jpg", 90, 0, 24, 32}};
    for (const auto& each : cases) {
        const std::string path = folder.path + "/" + each.name;
        EXPECT_TRUE(KBLSaveImageEx(photo.get(), path.c_str(), each.format, each.options, 90, nullptr)) << each.name;
        const OwnedImage back(KBLLoadImage(nullptr, path.c_str(), nullptr));
        EXPECT_EQ(KBLbpp(back.get()), each.bits) << each.name;
        tagKxlFormatInfo file;
        KxlGetFormatInfo(back.get(), file);
        EXPECT_EQ(file.options, each.stored) << each.name;
    }
    // The photo takes over the page, hence release(). A conversion has to include every page, and
    // each keeps its own size.
    KblAddPage(photo.get(), createImage(gradient(9, 9)).release(), 1);
    const OwnedImage converted(KblConvertImageToProperDepth(photo.get(), {.format = gifFormat}));
    EXPECT_EQ(KblGetPageCount(converted.get()), 2);
    EXPECT_EQ(KBLbpp(KblGetPage(converted.get(), 2)), 8);
    EXPECT_EQ(KBLWidth(KblGetPage(converted.get(), 2)), 9);
}

TEST(ProperDepth, GifPicturesKeepOneTransparentColor) {
    const OwnedImage photo = createImage(gradient(64, 20));
    const HIMAGE alpha = KBLCreateImage(64, 20, 8);
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 64; ++x)
            KBLGetBits(alpha)[y * 64 + x] = uint8_t(x * 4);
    ASSERT_TRUE(KBLSetImageTransparentEx(photo.get(), alpha));
    const OwnedImage converted(KblConvertImageToProperDepth(photo.get(), {.format = gifFormat}));
    int isOwn = 0;
    const OwnedImage kept(KblGetTransparencyAsAlpha(converted.get(), isOwn));
    EXPECT_EQ(colorAt(kept.get(), 31, 5), 0u);
    EXPECT_EQ(colorAt(kept.get(), 32, 5), seenWhite);
    EXPECT_NEAR(int(colorAt(converted.get(), 40, 5) >> 16), int(colorAt(photo.get(), 40, 5) >> 16), 16);

    // The levels still belong to the photo, so this makes all of it invisible. The conversion then
    // drops the transparency altogether.
    std::fill_n(KBLGetBits(alpha), 64 * 20, uint8_t(0));
    const OwnedImage nothing(KblConvertImageToProperDepth(photo.get(), {.format = gifFormat}));
    EXPECT_FALSE(KBLIsImageTransparent(nothing.get())) << "it would be empty";
    EXPECT_EQ(colorAt(nothing.get(), 63, 19), seenWhite);
}
