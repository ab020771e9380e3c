/*
 * Checks colour transforms and generated plasma images through their public functions. The fixture
 * makes a new transform for each test, and within a test the settings build up until Reset()
 * clears them, so the order of the steps matters. The expected colours also fix the order in which
 * the settings work: the replacement comes first and the negative is made from it.
 */
#include "drawing/services/color_transform.h"

#include <gtest/gtest.h>

#include <cmath>

#include "drawing/services/color.h"
#include "drawing/services/plasma.h"
#include "imaging/core/images.h"

namespace {
constexpr tagCOLORDATALITE red = {.color = RGB(255, 0, 0)}, blue = {.color = RGB(0, 0, 255)};

struct Transform : testing::Test {
    Transform() { colCreateColorTransform(transform.out()); }
    uint32_t of(const tagCOLORDATALITE& color) const {
        // Starts at a value that no test expects, so a colour that was never written is noticed.
        uint32_t rgb = 1;
        EXPECT_EQ(transform->TransformColor(&color, &rgb), S_OK);
        return rgb;
    }
    Holder<IVnxColorTransform> transform;
};

TEST_F(Transform, ChangesColors) {
    EXPECT_FALSE(transform->IsActive());
    EXPECT_EQ(of(red), red.color);
    transform->SetSeparation(ColorPlate::magenta);
    EXPECT_TRUE(transform->IsActive());
    // Pure red needs full magenta ink, which a plate shows as black. The unknown plate 7 below
    // carries no ink and gives white.
    EXPECT_EQ(of(red), RGB(0, 0, 0));
    transform->SetSeparation(7);
    EXPECT_EQ(of(red), RGB(255, 255, 255));
    transform->Reset();
    EXPECT_FALSE(transform->IsActive());

    float brightness = 0;
    transform->SetBrightness(2.5);
    EXPECT_EQ(of(blue), RGB(255, 255, 255));
    // Shows that 2.5 was limited to 1 when it was set: 1 - 0.5 is 0.5, while 2.5 - 0.5 would have
    // been limited to 1 again.
    transform->AddBrightness(-0.5);
    transform->GetBrightness(&brightness);
    EXPECT_EQ(brightness, 0.5);
    transform->PushPopState(true);
    // NaN must count as black instead of reaching the colour arithmetic. The pop then has to bring
    // back the saved 0.5.
    transform->SetBrightness(NAN);
    EXPECT_EQ(of(blue), 0u);
    EXPECT_EQ(transform->PushPopState(false), S_OK);
    EXPECT_EQ(of(blue), RGB(127, 127, 254));
    EXPECT_EQ(transform->PushPopState(false), E_FAIL);

    transform->Reset();
    transform->SetNegative(true);
    EXPECT_EQ(of(red), RGB(0, 255, 255));
    transform->SetReplaceColor(true, &blue);
    // Red is replaced by blue first, and the negative of blue is yellow.
    EXPECT_EQ(of(red), RGB(255, 255, 0));
}

TEST_F(Transform, ChangesPictures) {
    const HIMAGE source = KBLCreateImage(3, 2, 24), target = KBLCreateImage(3, 2, 24), gray = KBLCreateImage(3, 2, 8);
    KBLGetBits(source)[0] = 200; // blue of the first pixel
    transform->SetNegative(true);
    EXPECT_EQ(transform->TransformImage(source, target), S_OK);
    EXPECT_EQ(KBLGetBits(target)[0], 55);
    // Relies on a new image being filled with zeros.
    EXPECT_EQ(KBLGetBits(target)[1], 255);
    transform->SetReplaceColor(true, &red);
    EXPECT_EQ(transform->TransformImage(source, target), S_OK);
    // Third pixel of the second row: one row of bytes, then 2 pixels of 3 bytes. The bytes are in
    // the order blue, green, red, so 255, 255, 0 is cyan, the negative of red.
    const uint8_t* last = KBLGetBits(target) + KBLGetScanBytes(target) + 6;
    EXPECT_EQ(std::vector(last, last + 3), (std::vector<uint8_t>{255, 255, 0}));
    EXPECT_EQ(transform->TransformImage(source, gray), E_INVALIDARG);
    EXPECT_EQ(transform->TransformImage(0, target), E_INVALIDARG);
    for (const HIMAGE image : {source, target, gray})
        KBLDeleteImage(image);
}

TEST(Plasma, FitsToItselfAndComesBackFromItsSeed) {
    const struct {
        int width, height, tileable;
        uint8_t roughness;
    } cases[] = {{64, 48, 1, 200}, {33, 70, 0, 255}, {1, 1, 0, 9}, {2, 2, 1, 9}, {300, 1, 1, 90}, {20, 20, 0, 1}};
    for (const auto& test : cases) {
        const HIMAGE one = KITCreatePlasma(test.width, test.height, test.tileable, test.roughness, 7);
        const HIMAGE two = KITCreatePlasma(test.width, test.height, test.tileable, test.roughness, 7);
        ASSERT_TRUE(one && two);
        const uint8_t* bits = KBLGetBits(one);
        EXPECT_TRUE(std::equal(bits, bits + KBLSizeImage(one), KBLGetBits(two)));
        const int row = KBLGetScanBytes(one), right = test.width - 1, bottom = test.height - 1;
        // When tiled, the last column and row must repeat the first ones. The condition skips this
        // loop for cases that aren't tileable.
        for (int y = 0; test.tileable && y <= bottom; ++y)
            EXPECT_EQ(bits[y * row], bits[y * row + right]) << test.width << ", " << y;
        for (int x = 0; test.tileable && x <= right; ++x)
            EXPECT_EQ(bits[x], bits[bottom * row + x]) << test.width << ", " << x;
        KBLDeleteImage(one);
        KBLDeleteImage(two);
    }
    EXPECT_EQ(KITCreatePlasma(-1, 5, 0, 1, 1), 0);
}
} // namespace
