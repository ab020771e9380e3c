// The steps of a conversion: how they change pictures, and how their controls depend on each other.
#include "KPX5Res_conversion_steps_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/saving.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/transparency.h"
#include "photo_browser/filters/format_settings.h"
#include "photo_browser/filters/test_filter_pages.h"
#include "platform/base/test_folder.h"
#include "platform/classes/basic_controls.h"

using namespace KPX5Res_ids;

namespace {
struct Setting {
    const char* name;
    int value;
};

// The page of the step with these settings only.
struct Step : Page {
    // The comma operator makes the settings be written before the Page is constructed, which is
    // when they have to be in place.
    Step(int id, const std::string& section, const std::vector<Setting>& settings)
        : Page((write("Dialogs\\Convert\\" + section, settings), id)) {}
    static void write(const std::string& section, const std::vector<Setting>& settings) {
        // Clears what an earlier test left, so settings that aren't listed have their usual
        // values.
        SettingsDeleteKeyTree(section);
        for (const Setting& each : settings)
            SettingsWriteInt(section, each.name, each.value);
    }
    HWND control(int id) const { return GetDlgItem(*page, id); }
    std::string shown(int id) const { return GetDlgItemText(*page, id); }
    // Selects the old text first, so the first key replaces it. The focus stays in the field, as
    // when a user is still typing.
    void beginTyping(int id, const char* text) const {
        SetFocus(control(id));
        SendMessage(control(id), EM_SETSEL, 0, -1);
        memoryHost().type(text);
    }
    // Moves the focus away afterwards, which ends the typing for the border page. It needs a page
    // that has the SameSides control.
    void type(int id, const char* text) const {
        beginTyping(id, text);
        SetFocus(control(SameSides));
    }
};

// A failed change gives 0 by 0, so failures can stand in the same table as sizes.
SIZE sizeOf(const OwnedImage& image) {
    return image ? SIZE{KBLWidth(image.get()), KBLHeight(image.get())} : SIZE{0, 0};
}

// Takes y from the top, while the rows are stored from the bottom up: in a picture 40 high, y 0 is
// row 39. It reads three bytes per pixel in the order blue, green, red, so other depths must be
// converted first.
COLORREF pixelOf(const OwnedImage& image, int x, int y) {
    const uint8_t* pixel =
        KBLGetBits(image.get()) + (KBLHeight(image.get()) - 1 - y) * KBLGetScanBytes(image.get()) + x * 3;
    return RGB(pixel[2], pixel[1], pixel[0]);
}

TEST(SizeStep, GivesTheSizeThatItsSettingsSay) {
    // Without settings a picture is fitted into 1024 by 768: 300 by 400 grows by 768 / 400 = 1.92
    // to 576 by 768. With one side switched off the other decides, as 100 of 400 makes 75 of 300.
    // Percentages round halves up: 50 % of 1001 by 601 is 501 by 301.
    const struct {
        std::vector<Setting> settings;
        SIZE source, wanted;
    } cases[] = {
        {{}, {400, 300}, {1024, 768}},
        {{}, {300, 400}, {576, 768}},
        {{{"PSIResizeMode", 1}, {"PSBgColor", 0x0000FF}}, {300, 400}, {1024, 768}},
        {{{"PSIResizeMode", 2}, {"PSNoCropWidth", 50}, {"PSNoCropHeight", 60}}, {300, 400}, {50, 60}},
        {{{"PSBNoCropHeight", 0}, {"PSNoCropWidth", 100}}, {400, 300}, {100, 75}},
        {{{"PSBNoCropWidth", 0}, {"PSNoCropHeight", 100}}, {400, 300}, {133, 100}},
        {{{"PSBNoCropWidth", 0}, {"PSBNoCropHeight", 0}}, {400, 300}, {400, 300}},
        {{{"PSRadio", 1}, {"PSCropWidth", 100}, {"PSCropHeight", 100}, {"PSICropMode", 1}}, {400, 300}, {100, 100}},
        {{{"PSRadio", 2}, {"PSPercent", 50}}, {1001, 601}, {501, 301}},
        {{{"PSRadio", 2}, {"PSPercent", 5000}}, {10, 20}, {500, 1000}},
        {{{"PSRadio", 2}, {"PSPercent", 10000}}, {400, 300}, {0, 0}}, // too large: fails
    };
    for (const auto& each : cases) {
        const Step step(SizePage, "Size", each.settings);
        const OwnedImage source = picture(each.source.cx, each.source.cy), result = step.apply(source.get());
        EXPECT_EQ(sizeOf(result), each.wanted) << &each - cases;
        // Only this case has a ground beside the picture. The picture is 576 wide in 1024, so it
        // starts at (1024 - 576) / 2 = 224: column 223 is still ground and 225 is picture. The
        // colour 0x0000FF is red, because a COLORREF has red in its lowest byte.
        if (&each - cases != 2) continue;
        EXPECT_EQ(pixelOf(result, 223, 400), RGB(255, 0, 0));
        EXPECT_NE(pixelOf(result, 225, 400), RGB(255, 0, 0));
    }
}

// Follows one page through use on its own and then as an embedded step. New pages made in between
// show what SaveSettings really kept.
TEST(SizeStep, LeavesCameraDataToTheFormatWhenItIsOneOfMany) {
    const Step step(SizePage, "Size", {});
    memoryHost().click(step.control(LeaveOutData), {5, 5});
    EXPECT_TRUE(step.page->StripMetadata());
    SetFocus(step.control(ResizeQuality));
    // Home selects the first entry of the list.
    memoryHost().press(VK_HOME);
    EXPECT_EQ(step.shown(ResizeQuality), "Fastest");
    step.page->SaveSettings();
    EXPECT_FALSE(Page(SizePage).page->StripMetadata()) << "other files would lose their data unasked";
    EXPECT_EQ(GetDlgItemText(*Page(SizePage).page, ResizeQuality), "Best") << "photographs would get jagged";
    SetFocus(step.control(ResizeQuality));
    // One entry down from Fastest is Fast, which is kept, unlike Fastest.
    memoryHost().press(VK_DOWN);
    step.page->SaveSettings();
    EXPECT_EQ(GetDlgItemText(*Page(SizePage).page, ResizeQuality), "Fast");
    EXPECT_EQ(SettingsReadDword("Dialogs\\Convert\\Size", "Enabled", 0), 0u) << "used alone it starts no conversion";
    // From here on the page acts as a step: its controls follow the enabled state, and the box for
    // camera data is hidden and no longer counts although it was ticked above.
    step.page->SetEmbeddedMode(true);
    step.page->SetEnabled(false, false);
    EXPECT_FALSE(IsWindowEnabled(step.control(FitSize)));
    step.page->SetEnabled(true, false);
    EXPECT_FALSE(step.page->StripMetadata() || IsWindowVisible(step.control(LeaveOutData)));
    EXPECT_TRUE(IsWindowEnabled(step.control(FitWidth)) && !IsWindowEnabled(step.control(CutToWidth)));
    // Choosing to cut swaps which pair of fields can be used.
    memoryHost().click(step.control(CutSize), {5, 5});
    EXPECT_TRUE(!IsWindowEnabled(step.control(FitWidth)) && IsWindowEnabled(step.control(CutToWidth)));
}

TEST(AdjustStep, DoesOneThingAfterTheOther) {
    const OwnedImage source = picture(), wanted(KBLCreateImageFrom(source.get(), 0));
    // Without settings the step must leave each pixel as it is.
    EXPECT_TRUE(pixelsOf(Step(AdjustPage, "Adjust", {}).apply(source.get()).get()) == pixelsOf(source.get()));
    // Each call below works in place on the result of the one before, so the comparison fails if
    // the step does them in another order.
    const HIMAGE image = wanted.get();
    KblAIPAutoEnhance(image, 0);
    // The settings map to these arguments: contrast 200 to 73, gamma 50 to 2 and hue 200 to 20,
    // while a negative blur setting leads to a blur.
    BrightnessContrast(image, image, whole, 0, 73);
    Brightness(image, image, whole, 0);
    IPLGamma(image, 2);
    IPLHLSColorBalance(image, image, whole, 20, 0, 0);
    KblAIPBlur(image, 2, 1, 0);
    const Step step(AdjustPage, "Adjust",
                    {{"PAAuto", 1}, {"PAContrast", 200}, {"PAGamma", 50}, {"PAHue", 200}, {"PABlur", -100}});
    EXPECT_TRUE(pixelsOf(step.apply(source.get()).get()) == pixelsOf(image));
}

TEST(BorderStep, DrawsItsLinesInsideOfTheWholeBorder) {
    // The sides start out independent, so the first widths go to the left side only.
    const Step step(BorderPage, "Borders",
                    {{"PBSymmetric", 0}, {"PBColorInner", 0x00FF00}, {"PBColorOuter", 0x0000FF}});
    // The whole border is widened to hold its lines: first to 2, then to 2 + 5 = 7.
    step.type(InnerLeft, "2");
    step.type(OuterLeft, "5");
    EXPECT_EQ(step.shown(WholeLeft), "7") << "grows with its lines";
    step.type(WholeLeft, "20");
    // Switching the equal sides on copies the left widths to the other three sides.
    memoryHost().click(step.control(SameSides), {5, 5});
    const OwnedImage source = picture(), result = step.apply(source.get());
    ASSERT_EQ(sizeOf(result), (SIZE{width + 40, height + 40}));
    // From the left edge: 5 columns of the outer line, 13 of the white border, 2 of the inner
    // line, then the picture. Row 30 of the result is row 10 of the source, below a border of 20.
    const std::pair<int, COLORREF> wanted[] = {{4, RGB(255, 0, 0)},      {5, RGB(255, 255, 255)},
                                               {17, RGB(255, 255, 255)}, {18, RGB(0, 255, 0)},
                                               {19, RGB(0, 255, 0)},     {20, pixelOf(source, 0, 10)}};
    for (const auto& [x, color] : wanted)
        EXPECT_EQ(pixelOf(result, x, 30), color) << x;

    EXPECT_EQ(step.shown(WholeTop), "20");
    step.type(WholeLeft, "4");
    // Two texts are joined here: the inner line keeps min(2, 4) = 2 and the outer gets min(5, 4 -
    // 2) = 2.
    EXPECT_EQ(step.shown(InnerBottom) + step.shown(OuterBottom), "22") << "the outer line gives way first";
    step.type(WholeLeft, "1");
    // The inner line is cut to 1 and nothing is left for the outer one, so the texts are 1 and 0.
    EXPECT_EQ(step.shown(InnerLeft) + step.shown(OuterLeft), "10");
    // Clearing the whole border takes both lines with it, so the size of the picture no longer
    // changes.
    SetFocus(step.control(ClearWhole));
    memoryHost().press(VK_SPACE);
    EXPECT_EQ(sizeOf(step.apply(source.get())), sizeOf(source));
}

TEST(BorderStep, CountsEachKey) {
    const Step step(BorderPage, "Borders", {{"PBSymmetric", 1}});
    // The whole border comes first, so that the lines fit into it and leave it at 20.
    const std::pair<int, const char*> before[] = {{WholeLeft, "20"}, {InnerLeft, "2"}, {OuterLeft, "5"}};
    for (const auto& [field, text] : before)
        step.type(field, text);
    const OwnedImage source = picture();
    const struct {
        const char *typed, *inner, *outer;
        int border;
    } cases[] = {{"30", "2", "5", 30}, {"4", "2", "2", 4}, {"200", "2", "5", 200}};
    // The field keeps the focus between the cases, so all three count as one spell of typing and
    // are fitted to the widths from before it. Hence the outer line is 5 again at 200 although 4
    // had reduced it to 2. Within 30, the digit 3 alone would leave it only 1.
    for (const auto& [typed, inner, outer, border] : cases) {
        step.beginTyping(WholeLeft, typed);
        // The field being typed in must keep the user's text, while the other sides follow at
        // once.
        EXPECT_EQ(step.shown(WholeLeft), typed);
        EXPECT_EQ(step.shown(WholeBottom), typed);
        EXPECT_EQ(step.shown(InnerTop), inner) << typed;
        EXPECT_EQ(step.shown(OuterRight), outer) << typed;
        EXPECT_EQ(sizeOf(step.apply(source.get())), (SIZE{width + 2 * border, height + 2 * border}));
    }
}

TEST(ConversionSteps, ShowWhiteOnlyWhereFewerColorsHaveNoTransparency) {
    const OwnedImage source(KBLCreateImage(width, height, 24)); // all black and transparent
    ASSERT_TRUE(KBLSetImageTransparentEx(source.get(), KBLCreateImage(width, height, 8)));
    const OwnedImage framed = Step(BorderPage, "Borders", {{"PBCanvasL", 5}}).apply(source.get());
    // Column 30 of the first stored row, to the right of the 5 columns of border: the added border
    // mustn't make the picture itself opaque.
    EXPECT_EQ(KBLGetBits(KBLGetImageTransparentImageEx(framed.get()))[30], 0);
    // Eight bits without transparency have to show something for the clear pixels, and that is
    // white instead of their hidden black.
    const OwnedImage fewColors = FormatSettings{.depth = 8}.WithColors(source.get());
    // Converted back to three bytes per pixel, which pixelOf needs.
    EXPECT_EQ(pixelOf(OwnedImage(KblMakeTrueColor(fewColors.get())), 30, 20), RGB(255, 255, 255));
}

TEST(ConversionSteps, KeepOneOfFewColorsForTransparentPixels) {
    const OwnedImage source = picture();
    // The source goes on using this image after it is set, which the last part of the test relies
    // on when it refills it.
    const HIMAGE alpha = KBLCreateImage(width, height, 8); // opaque from left to right
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            KBLGetBits(alpha)[y * KBLGetScanBytes(alpha) + x] = uint8_t(x * 255 / (width - 1));
    ASSERT_TRUE(KBLSetImageTransparentEx(source.get(), alpha));
    const struct {
        int format, depth;
        bool isKept;
    } cases[] = {{gifFormat, 8, true},  {gifFormat, 4, true},          {pngFormat, 8, true},   {pngFormat, 4, true},
                 {pngFormat, 1, false}, {pngFormat, greyDepth, false}, {tiffFormat, 8, false}, {bmpFormat, 8, false}};
    // Both palette settings must give the same answer about transparency.
    for (const auto& [format, depth, isKept] : cases)
        for (const int palette : {0, 1}) {
            SCOPED_TRACE(testing::Message() << format << " " << depth << " " << palette);
            const OwnedImage made =
                FormatSettings{.format = format, .depth = depth, .palette = palette}.WithColors(source.get());
            ASSERT_EQ(KBLIsImageTransparent(made.get()) != 0, isKept);
            EXPECT_FALSE(KBLGetImageTransparentImageEx(made.get())) << "makes PNG files true colour";
            // The rest reads the levels, which only exist where a transparent colour was kept.
            if (!isKept) continue;
            int isOwn = 0;
            const OwnedImage seen(KblGetTransparencyAsAlpha(made.get(), isOwn));
            const uint8_t* const levels = KBLGetBits(seen.get());
            // A single transparent colour knows no levels in between, so the ramp is split in the
            // middle: the left half becomes fully clear and the rest fully opaque. With a width of
            // 100, column 49 has level 126 and column 50 has 128.
            EXPECT_EQ(std::count(levels, levels + width, 0), width / 2);
            EXPECT_EQ(levels[width / 2], 255);
        }

    const OwnedImage shadow(KBLCreateImage(width, height, 24)); // black
    // Gets its own copy, since the first one is already in use by the source.
    ASSERT_TRUE(KBLSetImageTransparentEx(shadow.get(), KBLCreateImageFrom(alpha, true)));
    for (const int format : {gifFormat, pngFormat}) {
        const OwnedImage made = FormatSettings{.format = format, .depth = 8}.WithColors(shadow.get());
        const OwnedImage colors(KblMakeTrueColor(made.get()));
        // Looks only at the opaque half. Black at level a on white looks like 255 - a, so the last
        // column is black and the one at three quarters is near 64. The tolerance leaves room for
        // the nearest palette colour.
        for (const int x : {width / 2 + 1, width * 3 / 4, width - 1})
            EXPECT_NEAR(GetRValue(pixelOf(colors, x, 5)), 255 - x * 255 / (width - 1), 8) << "it looks as on white";
    }

    // Just below the middle, so every pixel would become clear; then no colour is made transparent
    // at all. This changes the source too, as it still uses this image.
    std::fill_n(KBLGetBits(alpha), KBLSizeImage(alpha), uint8_t(127));
    const OwnedImage faint = FormatSettings{.format = gifFormat, .depth = 8}.WithColors(source.get());
    EXPECT_FALSE(KBLIsImageTransparent(faint.get())) << "it would be empty";
}

TEST(OverlayStep, PutsAPictureInItsPlace) {
    const TestFolder folder;
    const std::string logo = folder.path + "/logo.png";
    const OwnedImage red(KBLCreateImage(20, 10, 24));
    IPLImageFillByColor(red.get(), 0, RGB(255, 0, 0));
    ASSERT_TRUE(KBLSaveImage(red.get(), logo.c_str(), pngFormat, 0, 0, nullptr));
    const OwnedImage source = picture();
    // The logo sits at the bottom right, moved 3 pixels left and 2 up by the negative offsets.
    const std::vector<Setting> corner = {{"PIPosition", 6}, {"PIOffsetX", -3}, {"PIOffsetY", -2}};
    for (const int transparency : {0, 100}) {
        Step::write("Dialogs\\Convert\\ImageOverlay", corner);
        SettingsWriteInt("Dialogs\\Convert\\ImageOverlay", "PITransparency", transparency);
        SettingsWriteString("Dialogs\\Convert\\ImageOverlay", "PIImage", logo);
        const Page page(OverlayPage);
        const OwnedImage result = page.apply(source.get());
        // A fully transparent logo must leave no trace.
        if (transparency == 100) {
            EXPECT_TRUE(pixelsOf(result.get()) == pixelsOf(source.get()));
            continue;
        }
        // The logo is 20 by 10, so it starts at width - 3 - 20 and height - 2 - 10. The checks
        // below take its first and last pixel and one just outside on the left and below.
        const int left = width - 23, top = height - 12;
        EXPECT_EQ(pixelOf(result, left, top), RGB(255, 0, 0));
        EXPECT_EQ(pixelOf(result, left + 19, top + 9), RGB(255, 0, 0));
        EXPECT_EQ(pixelOf(result, left - 1, top), pixelOf(source, left - 1, top));
        EXPECT_EQ(pixelOf(result, left, top + 10), pixelOf(source, left, top + 10));
        page.page->SaveSettings();
        EXPECT_EQ(SettingsReadInt("Dialogs\\Convert\\ImageOverlay\\Alone", "PIPosition", 0), 6);
    }
    SettingsDeleteKeyTree("Dialogs\\Convert\\ImageOverlay");
    // Names a file that doesn't exist yet.
    SettingsWriteString("Dialogs\\Convert\\ImageOverlay", "PIImage", logo + "x");
    const Page missing(OverlayPage);
    // A step that is off doesn't insist on its file.
    missing.page->SetEnabled(false, false);
    EXPECT_TRUE(missing.page->Validate());
    missing.page->SetEnabled(true, false);
    // The key has to be queued beforehand, because Validate doesn't return until the message is
    // closed.
    memoryHost().later([] { memoryHost().press(VK_RETURN); }); // closes the message that names the file
    EXPECT_FALSE(missing.page->Validate());
    // The queued key was used up, so the message did appear.
    EXPECT_FALSE(memoryHost().stepsLeft());
    missing.page->SaveSettings();
    // The same file now exists, and the page must look again instead of remembering its refusal.
    // The format is given as an argument, so the odd ending doesn't matter.
    ASSERT_TRUE(KBLSaveImage(red.get(), (logo + "x").c_str(), pngFormat, 0, 0, nullptr)); // its disk is back
    EXPECT_TRUE(missing.page->Validate());
}

TEST(TextStep, WritesWhatIsKnownOfThePicture) {
    // The opaque red ground makes the place of the text easy to find by colour.
    const Step step(TextPage, "TextOverlay", {{"PTSolidBG", 1}, {"PTColorBackground", 0x0000FF}, {"PTSize", 12}});
    const OwnedImage source = picture();
    // Sets both the text and the path each time, so nothing of the previous call remains.
    const auto written = [&](const char* text, const char* path) {
        SetWindowText(step.control(PictureText), text);
        step.page->SetFileName(path);
        return step.apply(source.get());
    };
    EXPECT_TRUE(pixelsOf(written("{NAME}", "").get()) == pixelsOf(source.get())) << "nothing to write";
    // Only the name itself is put in, without the folder and the ending, so the result equals that
    // of the plain text.
    const OwnedImage result = written("{NAME}", "/photos/il.jpg");
    EXPECT_TRUE(pixelsOf(result.get()) == pixelsOf(written("il", "").get()));
    // A line break in the text is drawn like a space.
    EXPECT_TRUE(pixelsOf(written("i l", "").get()) == pixelsOf(written("i\nl", "").get()));
    // The ground covers this point near the middle, while the corner checked below lies outside of
    // it and must keep its colour.
    EXPECT_EQ(pixelOf(result, width / 2, height / 2 - 8), RGB(255, 0, 0)) << "an opaque ground";
    EXPECT_EQ(pixelOf(result, 0, 0), pixelOf(source, 0, 0));
}
} // namespace
