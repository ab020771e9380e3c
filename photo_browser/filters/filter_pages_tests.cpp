/*
 * Runs the filter pages with stored settings and real controls and compares what they do with what
 * is expected. A test first stores settings, then creates the page that reads them, and then looks
 * at the resulting picture, the values saved again or the state of the controls. Pictures are
 * compared with direct calls of the imaging functions or by their mean lightness. The last two
 * tests check the layout and the access keys of the dialogs.
 */
#include <fmt/format.h>

#include "KPX5Res_conversion_steps_ids.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/processing.h"
#include "photo_browser/filters/test_filter_pages.h"
#include "platform/windows/dialogs/dialog_template.h"

using namespace KPX5Res_ids;

namespace {
// Collects the access keys of controls and their children, in lower case because Windows ignores
// case here: "&Save" and "re&set" both give 's'. Only the first '&' of a text counts.
void addLetters(std::string& letters, const std::vector<DialogElement>& controls) {
    for (const DialogElement& each : controls) {
        const size_t mark = each.text.find('&');
        if (mark != std::string::npos) letters += char(std::tolower(each.text[mark + 1]));
        addLetters(letters, each.children);
    }
}

// The wanted function gets the target as a copy of the source, so an empty one means that the page
// must leave the picture as it is.
struct Case {
    int page;
    std::vector<Kept> settings;
    void (*wanted)(HIMAGE source, HIMAGE target);
};
// Some values are deliberately out of range: a sepia age of 500 has to act like 100, and the
// unknown ComboIndex 50 has to change nothing.
const Case cases[] = {
    {ColorPage, {}, [](HIMAGE, HIMAGE) {}},
    {ColorPage,
     {{"Colors", "Red", 120}, {"Colors", "GammaMode", 1}, {"Colors", "Hue", 400}, {"Colors", "Brightness", 150}},
     [](HIMAGE, HIMAGE target) {
         // These calls work one after another on the same target, so their order is part of what
         // is expected. Red 120 is a percentage and becomes the factor 1.2.
         KblAIPBalanceImage(target, 1.2, 1, 1, 1, 0, 1, 0, 0, 0);
         // The stored 400 is first limited to 360 and then halved, which gives 180.
         IPLHLSColorBalance(target, target, whole, 180, 0, 0); // a hue of 360 is the maximum
         BrightnessContrast(target, target, whole, 0, 0);
         Brightness(target, target, whole, 23);
     }},
    {EnhancementPage,
     {{"Enhancement", "ComboIndex", 3}, {"Enhancement", "LightType", 2}, {"Enhancement", "Strength", 60}},
     [](HIMAGE, HIMAGE target) { KblAIPEnhanceExposureRGB(target, 0, 1, 60, 0, 2); }},
    {EnhancementPage, {{"Enhancement", "ComboIndex", 50}}, [](HIMAGE, HIMAGE) {}},
    {ExposurePage, {{"Exposure", "ColorCast", 1}}, [](HIMAGE, HIMAGE target) { KblAIPAutoEnhance(target, 1); }},
    {ExposurePage,
     {{"Exposure", "AutoEnhance", 0}, {"Exposure", "ExposureType", 1}, {"Exposure", "ColorCast", 0}},
     [](HIMAGE, HIMAGE target) { KblAIPEnhanceExposureEx(target, 1, 0, 0, 70, 0); }},
    {TemperaturePage,
     {{"Temperature", "SourceTemp", 3200}},
     [](HIMAGE, HIMAGE target) { KblAIPConvertTemperature(target, 3200, 5600, 100); }},
    {SharpenPage,
     {{"Sharpen", "FineSharpen", -50}, {"Sharpen", "IPLBlur", 3}},
     [](HIMAGE, HIMAGE target) {
         // A negative FineSharpen blurs. IPLBlurCenter then works on that result, not on the
         // source.
         KblAIPBlur(target, 1, 1, -1);
         IPLBlurCenter(target, target, 3);
     }},
    {DesaturatePage, {}, [](HIMAGE source, HIMAGE target) { Desaturate(source, target, whole); }},
    {DesaturatePage, {{"Desaturate", "Desaturate", 0}}, [](HIMAGE, HIMAGE) {}},
    {NegativePage, {}, [](HIMAGE source, HIMAGE target) { IPLNot(source, target); }},
    {SepiaPage, {{"Sepia", "SepiaAge", 500}}, [](HIMAGE source, HIMAGE target) { Sepia(source, target, whole, 100); }},
    {EdgePage, {{"Edge", "EdgeWrap", 1}}, [](HIMAGE source, HIMAGE target) { Edge(source, target, whole, 2, 1); }},
    {ExplosionPage, {}, [](HIMAGE source, HIMAGE target) { Explosion(source, target, whole, 15); }},
    {PixelizePage, {}, [](HIMAGE source, HIMAGE target) { KblPixelize(source, target, whole, 5, 5); }},
    {OilifyPage, {}, [](HIMAGE source, HIMAGE target) { OilifyIntensity(source, target, whole, 10); }},
    {PencilDrawPage,
     {},
     [](HIMAGE source, HIMAGE target) {
         // The weights add up to 0, so an even area of level 100 gives 4 * 100 - 4 * 100 = 0, and
         // only edges leave a trace.
         constexpr int kernel[3][3] = {{0, -1, 0}, {-1, 4, -1}, {0, -1, 0}};
         KblConvolve3x3(source, target, whole, kernel, 255, 255, 255, 0.25F, 2);
     }},
    {WavesPage,
     {{"Waves", "WavesPhase", 90}, {"Waves", "WavesSmear", 1}},
     [](HIMAGE source, HIMAGE target) { Wave(source, target, whole, 10, 15, 90, 0, 0); }},
    {EmbossPage,
     {{"Emboss", "EmbossAmount", 99}, {"Emboss", "EmbossLightSource", 7}, {"Emboss", "EmbossCoatingColor", 0x102030}},
     [](HIMAGE source, HIMAGE target) {
         // The rows have opposite signs, so only differences between the rows above and below
         // count. The color 0x102030 is passed on from its lowest byte up: 0x30, 0x20, 0x10.
         constexpr int kernel[3][3] = {{-1, -1, -1}, {0, 0, 0}, {1, 1, 1}};
         KblConvolve3x3(source, target, whole, kernel, 0x30, 0x20, 0x10, 0.5F, 2);
     }},
    {ButtonPage,
     {{"3DButton", "3DButtonWidth", 7}, {"3DButton", "3DButtonHeight", 5}, {"3DButton", "3DButtonLightSource", 6}},
     [](HIMAGE source, HIMAGE target) { Border3DButton(source, target, 7, 5, 50, 1, 0xFFFFFF, 3); }},
};

TEST(FilterPages, DoWhatTheirSettingsSay) {
    const OwnedImage source = picture();
    const std::string before = pixelsOf(source.get());
    { const Page first(ColorPage); } // creates the images that all windows share, so that handles can be compared
    for (const Case& one : cases) {
        keep(one.settings);
        const OwnedImage wanted(KBLCreateImageFrom(source.get(), 0));
        one.wanted(source.get(), wanted.get());
        // Taken when the wanted image already exists. The page and its result are gone at the end
        // of the block, so the same handle must be free again afterwards; an image left behind
        // would occupy it.
        const HIMAGE free = firstFreeHandle();
        {
            const Page page(one.page);
            const OwnedImage result = page.apply(source.get());
            ASSERT_TRUE(result) << one.page;
            // Comparing inside EXPECT_TRUE keeps a failure from printing whole pictures. The index
            // is shown because several cases use the same page.
            EXPECT_TRUE(pixelsOf(result.get()) == pixelsOf(wanted.get())) << one.page << ", case " << &one - cases;
        }
        EXPECT_EQ(firstFreeHandle(), free) << one.page << " keeps images";
        EXPECT_TRUE(pixelsOf(source.get()) == before) << one.page;
    }
}

TEST(FilterPages, LightenCornersAndLeaveTheMiddleAsLightAsItWas) {
    // Paints a gray picture from a function of the distance to the point (40, 30). The levels must
    // stay within 0 to 255, or the cast to a byte wraps them around.
    const auto paint = [](const std::function<int(int fromMiddleX, int fromMiddleY)>& level) {
        OwnedImage picture(KBLCreateImageFast(80, 60, 24, 0));
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 80; ++x)
                std::fill_n(KBLGetBits(picture.get()) + y * KBLGetScanBytes(picture.get()) + 3 * x, 3,
                            uint8_t(level(x - 40, y - 30)));
        return picture;
    };
    // Darkens with the square of the distance: 220 in the middle, and 220 - (1600 + 900) / 20 = 95
    // in the corner at (0, 0).
    const OwnedImage source = paint([](int x, int y) { return 220 - (x * x + y * y) / 20; });
    const auto light = [](HIMAGE image, int left, int top, int right, int bottom) {
        const OwnedImage part(KBLCropImage(image, left, top, right, bottom));
        const std::string levels = pixelsOf(part.get());
        double sum = 0;
        // Without the cast to uint8_t, a level of 220 would count as -36 where char is signed.
        for (const char level : levels)
            sum += uint8_t(level);
        return sum / double(levels.size());
    };
    for (const int strength : {40, 100}) {
        keep({{"Vignetting", "Strength", strength}});
        const OwnedImage result = Page(VignettingPage).apply(source.get());
        // The middle may differ by one level on average, while the corner has to gain more than 4
        // levels at strength 40 and more than 10 at strength 100.
        EXPECT_NEAR(light(result.get(), 20, 15, 59, 44), light(source.get(), 20, 15, 59, 44), 1) << strength;
        EXPECT_GT(light(result.get(), 0, 0, 7, 5), light(source.get(), 0, 0, 7, 5) + strength / 10) << strength;
    }
    keep({{"Vignetting", "Strength", 40}});
    // A dark disc with a radius of 20 on an even, light ground: here the middle is darker than the
    // corners, which must nevertheless stay light.
    const OwnedImage figure = paint([](int x, int y) { return x * x + y * y < 20 * 20 ? 20 : 220; });
    EXPECT_GT(light(Page(VignettingPage).apply(figure.get()).get(), 0, 0, 7, 5), 150) << "the sky behind it";
}

TEST(FilterPages, KeepTheirSettingsAndForgetThem) {
    keep({{"Waves", "WavesLength", 33}, {"Waves", "WavesReflective", 1}, {"Colors", "Gamma", 10}});
    {
        const Page page(WavesPage);
        // Changes only the control, so the 0 read below proves that SaveSettings() takes its
        // values from the controls.
        CheckDlgButton(*page.page, WavesReflective, 0);
        page.page->SaveSettings();
        // The default of 5 is neither 0 nor 1, so a value that was never stored can't pass for a
        // cleared box.
        EXPECT_EQ(SettingsReadInt("Dialogs\\Filters\\Waves", "WavesReflective", 5), 0);
        EXPECT_EQ(SettingsReadInt("Dialogs\\Filters\\Waves", "WavesLength", 0), 33);
        // The defaults get into the settings only with the SaveSettings() that follows; the length
        // then goes from 33 back to 15.
        page.page->ResetDefaults();
        page.page->SaveSettings();
        EXPECT_EQ(SettingsReadInt("Dialogs\\Filters\\Waves", "WavesLength", 0), 15);
    }
    const Page colors(ColorPage);
    colors.page->SaveSettings();
    // The stored 10 comes back as 25 though no control was touched, so a value that is too low
    // doesn't survive loading and saving.
    EXPECT_EQ(SettingsReadInt("Dialogs\\Filters\\Colors", "Gamma", 0), 25);
}

TEST(FilterPages, DisableWhatHasNoEffect) {
    keep({{"Exposure", "AutoEnhance", 1}, {"Enhancement", "ComboIndex", 4}});
    const Page exposure(ExposurePage);
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(*exposure.page, ExposureDark)));
    // A real click is needed: CheckDlgButton() would change the box without notifying the page,
    // which then couldn't enable the other controls.
    memoryHost().click(GetDlgItem(*exposure.page, AutoEnhance), {5, 5});
    EXPECT_TRUE(IsWindowEnabled(GetDlgItem(*exposure.page, ExposureDark)));
    const Page improvement(EnhancementPage);
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(*improvement.page, CorrectDarkTones)));
    EXPECT_NE(GetDlgItemText(*improvement.page, CorrectionTip), "");
}

TEST(FilterPages, TakeNoLetterOfTheButtonsAroundThem) {
    // Goes through the whole range of ids, so a page added within it is tested too. Ids without a
    // template, or whose template isn't a page, are skipped.
    for (int page = AdjustPage; page <= WavesPage; ++page) {
        const auto controls = LoadDialogTemplate(GetResourceModule(), UINT(page));
        if (!controls || !(controls->flags & DialogTemplate::Page)) continue;
        std::string letters;
        // The letters of the surrounding dialog are added again for each page, since its buttons
        // are reachable together with the page's controls. With a letter used twice, Alt and that
        // letter would only move between the two controls.
        addLetters(letters, LoadDialogTemplate(GetResourceModule(), FilterDialog)->children);
        addLetters(letters, controls->children);
        // Sorting brings equal letters together, which is what adjacent_find needs to find a
        // duplicate.
        std::ranges::sort(letters);
        EXPECT_EQ(std::ranges::adjacent_find(letters), letters.end()) << page;
    }
}

TEST(FilterPages, FitBesideTheStripOnASmallScreen) {
    constexpr int room = 581; // what is left on a screen that is 800 pixels wide
    for (const int id : {ColorPage,      EnhancementPage, ExposurePage, TemperaturePage, VignettingPage, SharpenPage,
                         DesaturatePage, SepiaPage,       EdgePage,     ExplosionPage,   PixelizePage,   OilifyPage,
                         WavesPage,      EmbossPage,      ButtonPage,   EnvelopePage,    RenamePage,     SizePage,
                         AdjustPage,     BorderPage,      TextPage,     OverlayPage}) {
        // Declared before the page, so that the parent window is destroyed after it.
        const WidgetGround ground;
        const auto page = MakeFilterPage(id);
        // Has to come before Create(), which uses the width to lay out the page.
        page->SetMostWidth(room);
        page->Create(ground);
        // In screen coordinates, like the places of the controls below. The room is added in
        // pixels, which match the units of SetMostWidth() at 96 dpi.
        const LONG edge = GetWindowRect(*page).left + room;
        std::vector<RECT> places;
        for (HWND each = GetWindow(*page, GW_CHILD); each; each = GetWindow(each, GW_HWNDNEXT)) {
            // Looks at the control's own style, because IsWindowVisible() would also depend on its
            // parents. Hidden controls may share a place with others.
            if (!(GetWindowLong(each, GWL_STYLE) & WS_VISIBLE) || GetClassName(each) == "UpDown") continue;
            const RECT place = GetWindowRect(each);
            const std::string name = fmt::format("page {}, control {}", id, GetDlgCtrlID(each));
            EXPECT_LE(place.right, edge) << name;
            // Compares with the controls before this one, so each pair is checked once. Touching
            // is allowed: a right edge of 100 and a left edge of 100 don't overlap.
            for (const RECT& other : places)
                EXPECT_FALSE(place.left < other.right && other.left < place.right && place.top < other.bottom &&
                             other.top < place.bottom)
                    << name;
            places.push_back(place);
        }
        // Without any control the checks above would pass without having tested anything.
        EXPECT_FALSE(places.empty()) << id;
    }
}
} // namespace
