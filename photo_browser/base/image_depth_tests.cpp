/*
 * Converts one small colour image to each offered depth and checks the bits per pixel and whether
 * the palette is a grey ramp. A missing image must give 0.
 */
#include <gtest/gtest.h>

#include "imaging/core/images.h"
#include "photo_browser/base/image_depth.h"

TEST(ImageDepth, EachChoiceHasItsColours) {
    const HIMAGE image = KBLCreateImage(16, 4, 24);
    // A row has 16 * 3 = 48 bytes, a multiple of four, so it needs no padding. The values run from
    // 0 to 191 and don't wrap.
    for (int i = 0; i < 16 * 4 * 3; ++i)
        KBLGetBits(image)[i] = uint8_t(i);
    struct Case {
        int depth, bits;
        Palette256 palette;
        bool greys;
    };
    for (const Case& each : {Case{1, 1, Palette256::fitted, false},
                             {4, 4, Palette256::fitted, false},
                             {8, 8, Palette256::fitted, false},
                             {8, 8, Palette256::fine, false},
                             {35, 8, Palette256::fitted, true},
                             {24, 24, Palette256::fitted, false}}) {
        const HIMAGE made = ConvertImageBitDepth(image, each.depth, 2, each.palette);
        // Stops the test here, since the lines below need an image.
        ASSERT_NE(made, 0) << each.depth;
        EXPECT_EQ(KBLbpp(made), each.bits);
        const auto pixels = pixelsOfBitmap(KBLGetBitmap(made));
        EXPECT_EQ(IsGrayRampPalette(pixels->colors), each.greys) << each.depth;
        KBLDeleteImage(made);
    }
    KBLDeleteImage(image);
    EXPECT_EQ(ConvertImageBitDepth(0, 8, 0, Palette256::fine), 0);
}
