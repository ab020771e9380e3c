/*
 * Runs the effect dialogs as a user would and checks the returned pictures and the previews. The
 * dialog is modal, so each test queues its steps with later() before calling KBLBitmapEffect, and
 * the steps run while that call waits. They must therefore end with a step that closes the dialog.
 */
#include "imaging/effects/dialogs/interactive_effect.h"

#include <cstring>

#include "KXL5Res_effects_ids.h"
#include "imaging/core/images.h"
#include "imaging/effects/pixel_effects/bitmap_effect.h"
#include "imaging/effects/test_pictures.h"
#include "platform/classes/test_objects.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/dialogs/dialog.h"

using namespace KXL5Res_ids;

namespace {
// The dialog is the active window only while a step runs, so these helpers must be called from
// within steps.
void setField(int field, const char* text) { SetDlgItemText(GetActiveWindow(), field, text); }
void click(int control) { memoryHost().click(GetDlgItem(GetActiveWindow(), control), {8, 8}); }
void press(int key) { memoryHost().press(key); }

// What the user does in the dialog, and the expected result.
struct Case {
    int effect, value;
    std::vector<std::function<void()>> steps;
    std::optional<EffectValues> wanted; // empty: no picture is returned
};

TEST(InteractiveEffects, GiveWhatTheUserSets) {
    memoryHost();
    const Ground ground;
    const OwnedImage image = createImage(noise(300, 200, 24));
    const auto ok = [] { click(IDOK); };
    const auto cancel = [] { press(VK_ESCAPE); };
    // The wanted values are complete sets, including defaults that the steps don't touch, such as
    // the grey 0x808080 of emboss. Sharpening and mosaic confirmed with their defaults change
    // nothing and so give no picture. The lone "-" must not disturb the "-5" that follows it.
    const Case cases[] = {
        {10, 0, {[] { setField(BrightnessField, "20"); }, [] { setField(ContrastField, "-30"); }, ok}, {{20, -30}}},
        {10, 0, {[] { setField(BrightnessField, "200"); }, ok}, {{0, 0}}}, // out of range
        {10, 0, {[] { setField(BrightnessField, "20"); }, cancel}, {}},
        {12, 0, {[] { setField(BlueField, "-"); }, [] { setField(BlueField, "-5"); }, ok}, {{0, 0, -5}}},
        {13, 0, {[] { setField(HueField, "-360"); }, ok}, {{-360, 0, 0}}},
        {13, 0, {[] { setField(HueField, "90"); }, [] { click(ResetEffect); }, ok}, {{0, 0, 0}}},
        {20, 0, {ok}, {}},
        {20, 0, {[] { setField(SharpenField, "2"); }, ok}, {{2}}},
        {21, 0, {[] { setField(BlurField, "4"); }, ok}, {{4}}},
        {22, 0, {[] { click(LightUpLeft); }, ok}, {{embossUpLeft, 0, 0x808080}}},
        {23, 0, {[] { click(InvertEdges); }, ok}, {{1}}},
        {24, 0, {ok}, {}},
        {1, 0, {[] { click(OrderedDots); }, ok}, {{1, 0, 0xFFFFFF}}},
        {0, 1, {[] { setField(ColorizeBrightnessField, "9"); }, ok}, {{9, 0, 0, true}}},
        {2, 0, {}, {{}}}, // shows no dialog
        {3, 0, {}, {}},
    };
    for (const Case& one : cases) {
        for (const auto& step : one.steps)
            memoryHost().later(step);
        const OwnedImage result(KBLBitmapEffect(ground, image.get(), one.effect, one.value, nullptr));
        // A step left over would run in the dialog of the next case.
        EXPECT_FALSE(memoryHost().stepsLeft());
        ASSERT_EQ(bool(result), one.wanted.has_value()) << "case " << &one - cases;
        if (!one.wanted) continue;
        // The same effect is applied directly, so this compares the values that came out of the
        // dialog, not the arithmetic of the effect.
        const OwnedImage wanted = applyBitmapEffect(image.get(), BitmapEffect(one.effect), *one.wanted, nullptr);
        EXPECT_TRUE(same(ReadLock(result.get()).pixels(), ReadLock(wanted.get()).pixels())) << "case " << &one - cases;
    }
    // Without an image, the call returns at once, even for an effect that has no dialog.
    EXPECT_EQ(KBLBitmapEffect(ground, 0, 2, 0, nullptr), 0);
}

TEST(InteractiveEffects, ShowThePictureAsItWillBe) {
    memoryHost();
    const Ground ground;
    Pixels white = newPixels(1000, 600, 24);
    // Sets each channel to 100, a grey on which a change of brightness is easy to predict.
    std::memset(white->bits, 100, white->byteCount());
    const OwnedImage image = createImage(std::move(white));
    const auto greyIn = [](int pane) {
        // The lowest byte is enough, as the expected colours are greys.
        return memoryHost().pixel(GetDlgItem(GetActiveWindow(), pane), {130, 97}) & 255;
    };
    // These must match the panes of the brightness form.
    const int before = 8028, after = 8027;
    // With the starting values, the effect changes nothing and the pane has to fall back to the
    // unchanged picture.
    memoryHost().later([&] { EXPECT_EQ(greyIn(after), 100u); });
    memoryHost().later([&] { setField(BrightnessField, "50"); });
    memoryHost().later([&] {
        EXPECT_EQ(greyIn(before), 100u);
        // 100 + 50 = 150, while the left pane keeps 100.
        EXPECT_EQ(greyIn(after), 150u);
    });
    memoryHost().later([] { press(VK_ESCAPE); });
    KBLBitmapEffect(ground, image.get(), 10, 0, nullptr);

    WriteLock(image.get())->alphaImage = createImage(1000, 600, 8); // the whole image is transparent
    // Transparent pixels are shown over white, so the grey of 100 beneath them must not appear in
    // either pane.
    for (const int pane : {before, after})
        memoryHost().later([=] { EXPECT_EQ(greyIn(pane), 255u); });
    // A click on the left pane switches both to full size, where the picture is cut out instead of
    // reduced and its transparency takes another path.
    memoryHost().later([=] { click(before); });
    memoryHost().later([=] { EXPECT_EQ(greyIn(after), 255u) << "at full size too"; });
    memoryHost().later([] { press(VK_ESCAPE); });
    KBLBitmapEffect(ground, image.get(), 10, 0, nullptr);
}
} // namespace
