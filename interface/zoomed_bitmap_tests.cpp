/*
 * Checks which pixels end up where when a picture is reduced, enlarged or scrolled. Most images
 * come from placeImage(), whose colours hold column and row, so a colour tells its origin.
 * Scrolled parts are compared with parts made from scratch.
 */
#include "interface/zoomed_bitmap.h"

#include "imaging/effects/colors/depths.h"
#include "imaging/effects/transparency.h"
#include "interface/test_ground.h"
#include "interface/test_image.h"
#include "platform/geometry/plane.h"

#include <gtest/gtest.h>

namespace {
// Blue is 3 here and 9 in the picture drawn on it, so the two can't be confused.
constexpr COLORREF ground = RGB(1, 2, 3);

int difference(COLORREF a, COLORREF b) {
    return std::max({std::abs(GetRValue(a) - GetRValue(b)), std::abs(GetGValue(a) - GetGValue(b)),
                     std::abs(GetBValue(a) - GetBValue(b))});
}

TEST(ZoomedBitmap, MakesThePartThatIsSeen) {
    const OwnedImage image = placeImage(200, 100);
    const struct {
        const char* what;
        RECT display, area, place;
        SIZE size;
        float scale;
        COLORREF first; // the expected first pixel of the part
    } cases[] = {
        {"own size", {10, 10, 210, 110}, {0, 0, 60, 50}, {10, 10, 60, 50}, {50, 40}, 1, RGB(0, 0, 0)},
        {"scrolled", {-40, -30, 160, 70}, {0, 0, 60, 50}, {0, 0, 60, 50}, {60, 50}, 1, RGB(40, 30, 0)},
        {"whole, reduced", {0, 0, 50, 25}, {0, 0, 60, 50}, {0, 0, 50, 25}, {50, 25}, 0.25F, RGB(2, 2, 0)},
        {"a part, reduced", {-20, -10, 80, 40}, {0, 0, 30, 30}, {0, 0, 30, 30}, {30, 30}, 0.5F, RGB(41, 21, 0)},
        // Enlarged parts are extended to whole pixels, and scaled only while drawing.
        {"enlarged", {-10, -6, 790, 394}, {0, 0, 20, 20}, {-2, -2, 22, 22}, {6, 6}, 1, RGB(2, 1, 0)},
    };
    // In the reduced cases the first pixel stands for several: from 200 to 50 it covers columns 0
    // to 3 with a mean of 1.5, hence the tolerance of 1. Blue is 0 throughout and isn't compared.
    for (const auto& each : cases) {
        const ZoomedPart part = MakeZoomedPart(image.get(), {.display = each.display, .area = each.area});
        EXPECT_EQ(part.place, each.place) << each.what;
        EXPECT_EQ(KBLWidth(part.image.get()), each.size.cx) << each.what;
        EXPECT_EQ(KBLHeight(part.image.get()), each.size.cy) << each.what;
        EXPECT_FLOAT_EQ(part.scale, each.scale) << each.what;
        const COLORREF first = colorAt(part.image.get(), 0, 0);
        EXPECT_NEAR(GetRValue(first), GetRValue(each.first), 1) << each.what;
        EXPECT_NEAR(GetGValue(first), GetGValue(each.first), 1) << each.what;
    }
    // The picture starts at column 100, but the area ends at 50. A null picture likewise gives a
    // part without an image.
    EXPECT_FALSE(MakeZoomedPart(image.get(), {.display = {100, 0, 300, 100}, .area = {0, 0, 50, 50}}).image);
    EXPECT_FALSE(MakeZoomedPart(0, {.display = {0, 0, 10, 10}, .area = {0, 0, 50, 50}}).image);
}

TEST(ZoomedBitmap, DrawsPixelsAsBlocksWithTheGroundAround) {
    const OwnedImage image = placeImage(10, 10, 9);
    // Each pixel becomes a block of 4 x 4. The point 49, 59 is 29 and 39 away from the corner, so
    // it shows column 29 / 4 = 7 and row 39 / 4 = 9. The area cuts the picture off at column 50.
    const ZoomedView view{.display = {20, 20, 60, 60}, .area = {0, 0, 50, 80}, .ground = ground};
    const CMemoryDC dc(nullptr, {100, 100});
    ZoomedPart kept;
    PaintZoomedBitmap(dc, image.get(), view, kept);
    const std::pair<POINT, COLORREF> expected[] = {
        {{19, 30}, ground},
        {{20, 20}, RGB(0, 0, 9)},
        {{27, 24}, RGB(1, 1, 9)},
        {{49, 59}, RGB(7, 9, 9)},
        {{30, 60}, ground},
        {{5, 79}, ground},
        {{50, 30}, 0}, // nothing is drawn outside of the area
    };
    for (const auto& [point, color] : expected)
        EXPECT_EQ(GetPixel(dc, point.x, point.y), color) << point.x << ", " << point.y;
}

TEST(ZoomedBitmap, MovesWhatIsKeptAndMakesTheRest) {
    for (const int bits : {24, 8, 1}) {
        // 250 columns and 190 rows fit into a byte, so no colour occurs twice before the
        // conversion.
        const OwnedImage colors = placeImage(250, 190);
        const OwnedImage image =
            convertColors(colors.get(), bits, {.dither = Dither::floydSteinberg, .ownPalette = true});
        // Mode 5 is a soft one: each step marks the part stale, and it is made again below.
        for (const int mode : {0, 1, 2, 3, 5}) {
            // 250 pixels on 107 and 190 on 78 are no whole ratios, so strips sampled on a shifted
            // grid would differ from the whole.
            const ZoomedView first{.display = {-10, -5, 97, 73}, .area = {0, 0, 60, 50}, .mode = mode};
            ZoomedPart kept = MakeZoomedPart(image.get(), first);
            ZoomedView before = first;
            // The steps add up. The fifth takes the picture to rows -183 to -105, out of the area,
            // and the sixth brings it back to row 7, so a part that became empty must be filled
            // again.
            for (const POINT step : {POINT{-7, 3}, {4, -11}, {30, 30}, {-60, 0}, {0, -200}, {20, 190}}) {
                ZoomedView next = before;
                next.display = moved(before.display, step.x, step.y);
                ScrollZoomedPart(image.get(), before, next, kept);
                const ZoomedPart whole = MakeZoomedPart(image.get(), next);
                // Does what PaintZoomedBitmap() would do for a reduced picture.
                if (kept.stale) kept = MakeZoomedPart(image.get(), next);
                EXPECT_EQ(kept.place, whole.place);
                for (int y = 0; y < KBLHeight(whole.image.get()); ++y)
                    for (int x = 0; x < KBLWidth(whole.image.get()); ++x)
                        ASSERT_LE(difference(colorAt(kept.image.get(), x, y), colorAt(whole.image.get(), x, y)), 1)
                            << bits << " bits, mode " << mode << ": " << x << ", " << y;
                before = next;
            }
        }
    }
}

TEST(ZoomedBitmap, ShowsLargePalettePicturesToo) {
    // As 24 bits this would be 12,000,000 bytes, above mostConverted, so the part is painted
    // directly and not resampled. The last pixel, 399, 99, shows that the target is filled to its
    // end.
    const OwnedImage image(KBLCreateImage(4000, 1000, 1)); // all black
    const ZoomedPart part = MakeZoomedPart(image.get(), {.display = {0, 0, 400, 100}, .area = {0, 0, 400, 100}});
    EXPECT_EQ(KBLbpp(part.image.get()), 24);
    EXPECT_EQ(colorAt(part.image.get(), 399, 99), RGB(0, 0, 0));
}

TEST(ZoomedBitmap, ShowsWhiteThroughTransparentPictures) {
    const OwnedImage image = placeImage(20, 20);
    // All levels are 0, so the picture is fully clear, and the image takes over the mask.
    ASSERT_TRUE(KBLSetImageTransparentEx(image.get(), KBLCreateImage(20, 20, 8)));
    // The sides stand for reduced, own size and enlarged. The first goes through MakeZoomedPart(),
    // the others through the branch that keeps the whole picture. The ground is black by default
    // and the picture is dark at this point, so white can come from neither.
    for (const int side : {10, 20, 40}) {
        const CMemoryDC dc(nullptr, {50, 50});
        ZoomedPart kept;
        PaintZoomedBitmap(dc, image.get(), {.display = {0, 0, side, side}, .area = {0, 0, 50, 50}}, kept);
        EXPECT_EQ(GetPixel(dc, 5, 5), RGB(255, 255, 255)) << side;
    }
}
} // namespace
