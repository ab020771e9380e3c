/*
 * Checks that a conversion page applies its enabled steps with the first one last, reopens the tab
 * used before, and brings a refusing step to the front. Step wraps real filters but fixes whether
 * they are on and valid.
 */
#include "photo_browser/filters/conversion_page.h"

#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/processing.h"
#include "photo_browser/filters/picture_filter_page.h"
#include "photo_browser/filters/test_filter_pages.h"

using namespace KPX5Res_ids;

namespace {
// A step that can be switched on and off.
struct Step : CPictureFilterPage {
    explicit Step(int page, bool on = true, bool good = true)
        : CPictureFilterPage(*FindPictureFilter(page))
        , starts(on)
        , good(good) {}
    bool IsEnabled() const override { return IsOn(); }
    // Ignores the settings, so the test alone decides what is on.
    void RestoreEnabled() override { SetEnabled(starts, true); }
    bool Validate() override { return good; }
    const bool starts, good;
};

TEST(ConversionPage, AppliesTheStepsThatAreOnAndTheFirstOneLast) {
    keep({{"Sepia", "SepiaAge", 30}, {"Negative", "Negative", 1}, {"Desaturate", "Desaturate", 1}});
    SettingsWriteInt("Dialogs\\Convert", "activePage", 1);
    std::vector<std::unique_ptr<CFilterPage>> steps;
    steps.push_back(std::make_unique<Step>(SepiaPage));
    steps.push_back(std::make_unique<Step>(NegativePage));
    // Off, so it mustn't change the picture, and it is also the only step that refuses.
    steps.push_back(std::make_unique<Step>(DesaturatePage, false, false));
    const WidgetGround ground(1000, 700);
    CConversionPage conversion(std::move(steps));
    ASSERT_TRUE(conversion.Create(ground));
    ShowWindow(conversion, SW_SHOWNA);
    const auto isInFront = [&](size_t step) { return IsWindowVisible(*conversion.GetSteps()[step]); };
    EXPECT_TRUE(isInFront(1)) << "the last one that was used";

    const OwnedImage source = picture(), wanted(KBLCreateImageFrom(source.get(), 0));
    // The negative comes before the sepia although its tab is second; the reverse order would give
    // other colours.
    IPLNot(source.get(), wanted.get());
    Sepia(wanted.get(), wanted.get(), whole, 30);
    HIMAGE made = 0;
    conversion.ApplyToImage(source.get(), &made, 1);
    // Takes ownership of the image that ApplyToImage returned.
    const OwnedImage result(made);
    EXPECT_TRUE(pixelsOf(result.get()) == pixelsOf(wanted.get()));

    EXPECT_FALSE(conversion.Validate());
    EXPECT_TRUE(isInFront(2)) << "the step that refused";
    DestroyWindow(conversion);
    // The test began with 1 and the default is 9, so a 2 proves that closing the window saved the
    // tab.
    EXPECT_EQ(SettingsReadInt("Dialogs\\Convert", "activePage", 9), 2);
    SettingsDeleteKeyTree("Dialogs\\Convert");
}
} // namespace
