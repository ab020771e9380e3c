// Corrections of colours, light and sharpness.
#include <algorithm>
#include <array>

#include "KPX5Res_filters_ids.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/processing.h"
#include "interface/ext_slider.h"
#include "photo_browser/base/application.h"
#include "photo_browser/filters/picture_filter.h"
#include "platform/windows/dialogs/dialog.h"

using namespace KPX5Res_ids;

namespace {
constexpr auto Slider = FilterValue::Slider, Check = FilterValue::Check, Radio = FilterValue::Radio,
               Combo = FilterValue::Combo;
constexpr const char* percent = "%3.0f%%";
constexpr const char* degrees = "%3.0f°";
constexpr const char* kelvin = "%4.0fK";

const std::vector<UINT> tones = {AllTones, LightTones, DarkTones};
// The number is a position in `tones`: 0 for all tones, 1 for light ones, 2 for dark ones. So only
// 2 leaves out the light areas and only 1 the dark ones. The radio buttons of the enhancement page
// use the same order.
bool reachesLight(int tones) { return tones != 2; }
bool reachesDark(int tones) { return tones != 1; }

// The steps change the target one after another, each working on the result of the one before, so
// their order affects the picture. A step is skipped while its controls are at their neutral
// values.
void changeColors(const FilterCall& call) {
    const HIMAGE image = call.target;
    const auto part = [&](int control) { return call[control] * 0.01; };
    if (call[AutoAdjust]) KblAIPEnhanceColors(image, 0, 0, 100);
    const auto isChanged = [&](int control) { return call[control] != 100; };
    // GammaMode and PreserveColors only modify this step. They don't start it, so changing just
    // these two leaves the picture as it is.
    if (isChanged(BalanceGamma) || isChanged(BalanceRed) || isChanged(BalanceGreen) || isChanged(BalanceBlue) ||
        call[AutoContrast])
        KblAIPBalanceImage(image, part(BalanceRed), part(BalanceGreen), part(BalanceBlue), part(BalanceGamma),
                           call[AutoContrast], reachesLight(call[GammaMode]), reachesDark(call[GammaMode]), 0,
                           call[PreserveColors]);
    // Sliders count from 0, but the functions take signed offsets around the neutral position: hue
    // 0 to 360 becomes -180 to 180, and lightness 0 to 200 becomes -100 to 100. Brightness and
    // contrast are neutral at 127 in the same way.
    const int hue = call[ColourHue] - 180, lightness = call[ColourLightness] - 100;
    const int saturation = call[ColourSaturation] - 100;
    if (hue || lightness || saturation) IPLHLSColorBalance(image, image, call.area(), hue, lightness, saturation);
    const int brightness = call[LightBrightness] - 127, contrast = call[LightContrast] - 127;
    if (brightness || contrast) {
        // Contrast goes first and gets 0 as its brightness, because brightness is applied by the
        // separate call that follows.
        BrightnessContrast(image, image, call.area(), 0, contrast);
        Brightness(image, image, call.area(), brightness);
    }
}

// ---- corrections ----------------------------------------------------------------------------------------------------

struct Correction {
    // A `tip` of 0 means that there is no explanation to show.
    UINT name, tip;
    void (*apply)(HIMAGE image, bool light, bool dark, int strength);
    bool choosesTones = true;
};

// The method is a template argument so that each variant becomes a plain function with the
// signature of Correction::apply, which the table below can point to.
template <int method>
void enhance(HIMAGE image, bool light, bool dark, int strength) {
    KblAIPEnhanceExposure(image, light, dark, strength, 0, method);
}
template <int method>
void enhanceChannels(HIMAGE image, bool light, bool dark, int strength) {
    KblAIPEnhanceExposureRGB(image, light, dark, strength, 0, method);
}
// Ignores the choice of tones, so its entry in the table sets `choosesTones` to false and the page
// disables those buttons. The balance call gets 1 for the three colours and for gamma; what it
// adds is the automatic contrast, its next argument.
void mendCorners(HIMAGE image, bool, bool, int strength) {
    KblAIPAntiVignetting(image, strength);
    KblAIPBalanceImage(image, 1, 1, 1, 1, 1, 1, 1, 0, 0);
}

// The position in this table is both the index in the combo box and the number stored as
// "ComboIndex". Inserting or moving an entry would make stored settings select another correction;
// a new one belongs at the end.
constexpr Correction corrections[] = {
    {EvenOutLight, EvenOutLightTip, enhance<1>},
    {EvenOutSoftly, EvenOutSoftlyTip, enhance<2>},
    {EvenOutChannels, EvenOutChannelsTip, enhanceChannels<1>},
    {EvenOutChannelsSoftly, EvenOutChannelsTip, enhanceChannels<2>},
    {MendDarkCorners, MendDarkCornersTip, mendCorners, false},
    {ChooseLightItself, ChooseLightItselfTip, enhance<6>},
    {LiftShadows, 0, enhance<7>},
};

std::vector<UINT> correctionNames() {
    std::vector<UINT> names;
    for (const Correction& each : corrections)
        names.push_back(each.name);
    return names;
}

// Returns null if the index is outside the table. The page accepts stored numbers up to 100, more
// than there are entries, and a negative index turns into a huge size_t, so this one comparison
// covers both cases.
const Correction* correctionOf(const FilterValues& values) {
    const auto chosen = size_t(values[CorrectionList]);
    return chosen < std::size(corrections) ? &corrections[chosen] : nullptr;
}

void correct(const FilterCall& call) {
    const int tones = call[CorrectAllTones];
    // Without a valid correction the target remains an unchanged copy of the source.
    if (const Correction* chosen = correctionOf(call.values))
        chosen->apply(call.target, reachesLight(tones), reachesDark(tones), call[CorrectionStrength]);
}

void describeCorrection(HWND page, const FilterValues& values) {
    const Correction* chosen = correctionOf(values);
    if (!chosen) return;
    for (const int tones : {CorrectAllTones, CorrectLightTones, CorrectDarkTones})
        EnableWindow(GetDlgItem(page, tones), chosen->choosesTones);
    // The text is also set if there is no tip, because the tip of the previous correction would
    // otherwise stay visible.
    SetDlgItemText(page, CorrectionTip, chosen->tip ? GetAppText(chosen->tip) : std::string());
}

// ---- exposure -------------------------------------------------------------------------------------------------------

void expose(const FilterCall& call) {
    constexpr int strengths[] = {40, 70, 100};
    // The automatic mode uses none of the other values except ColorCast. enableExposure() disables
    // the same controls that are skipped here, so the two have to be changed together.
    if (call[AutoEnhance]) {
        KblAIPAutoEnhance(call.target, call[ColorCast]);
        return;
    }
    const int tones = call[ExposureType];
    // The index of the strength is limited to 0 to 2 before it selects 40, 70 or 100; the usual
    // index 1 gives 70. The radio choice, 0 to 3, is passed on unchanged, so the order of its
    // buttons matters.
    KblAIPEnhanceExposureEx(call.target, reachesLight(tones), reachesDark(tones), call[ColorCast],
                            strengths[std::clamp(call[ExposureStrength], 0, 2)], call[ExposureFlat]);
}

void enableExposure(HWND page, const FilterValues& values) {
    // Only ExposureFlat has an entry in the values, standing for its whole group, but each button
    // is a window of its own and has to be disabled separately.
    for (const int control :
         {ExposureStrength, ExposureType, ExposureFlat, ExposureHarsh, ExposureDark, ExposureBright})
        EnableWindow(GetDlgItem(page, control), !values[AutoEnhance]);
}

// ---- light and sharpness --------------------------------------------------------------------------------------------

void changeTemperature(const FilterCall& call) {
    KblAIPConvertTemperature(call.target, call[SourceTemp], call[TargetTemp], 100);
    if (call[AutoWhite]) KblAIPEnhanceColors(call.target, 0, 0, 100);
}

// Adds up the levels in the middle half of the width and height: with 400 columns, 100 to 299 are
// counted. The result is a sum, not a mean, so it can only be compared with that of a picture of
// the same size. The sum is a double because a large picture would exceed an int.
double lightOfMiddle(HIMAGE image) {
    const int left = KBLWidth(image) / 4, top = KBLHeight(image) / 4;
    const OwnedImage middle(KBLCropImage(image, left, top, KBLWidth(image) - 1 - left, KBLHeight(image) - 1 - top));
    std::array<int, 256> counts{};
    IPLComputeHistogramRGB(middle.get(), counts.data(), nullptr, nullptr);
    double light = 0;
    for (size_t level = 0; level < counts.size(); ++level)
        light += double(counts[level]) * double(level);
    return light;
}

// KblAIPAntiVignetting() darkens the light areas of a picture. The whole picture is then brightened until its middle is
// as light as before. If the middle has become lighter, nothing is darkened.
void evenOutLight(HIMAGE image, int strength) {
    // Has to be measured first, because the next call changes the same image.
    const double before = lightOfMiddle(image);
    if (!KblAIPAntiVignetting(image, strength)) return;
    // The lower limit of 1 avoids a division by zero if the middle is black. If the sum falls from
    // 1,200,000 to 1,000,000, the gain is 1.2.
    const double gain = before / std::max(lightOfMiddle(image), 1.0);
    if (gain > 1) IPLColorsGammaContrast(image, gain, gain, gain, 1, 0, 1 / 255.0, 1, 1);
}

void lightenCorners(const FilterCall& call) {
    if (call[VignettingStrength] > 0) evenOutLight(call.target, call[VignettingStrength]);
    // The balance only runs if gamma or contrast asks for it; VignettingColors alone has no
    // effect. Gamma is a percentage, so 100 stands for the neutral factor 1.
    if (call[VignettingGamma] != 100 || call[VignettingContrast])
        KblAIPBalanceImage(call.target, 1, 1, 1, call[VignettingGamma] * 0.01, call[VignettingContrast], 1, 1, 0,
                           call[VignettingColors]);
}

// In a reduced picture, neighbours are further apart and differ more. So the same effect needs less sharpening.
void sharpen(const FilterCall& call) {
    // One slider serves both directions: negative values blur, positive ones sharpen, 0 does
    // neither. At 100 the amount is 2 in the full picture, but 100 * 0.02 * 0.5 * 0.5 = 0.5 in a
    // preview of half the size.
    const double amount = call[FineSharpen] * 0.02 * call.scale * call.scale;
    const bool allChannels = !call[LumOnly];
    if (amount < 0) KblAIPBlur(call.target, -amount, allChannels, -1);
    if (amount > 0) KblAIPSharpen(call.target, amount, allChannels, -1);
    // The unscaled value decides whether to blur, so 0 stays off, while a small window in a
    // reduced preview is still at least 1.
    if (call[BlurWindow]) IPLBlurCenter(call.target, call.target, call.length(BlurWindow));
}
} // namespace

const std::vector<PictureFilter>& PhotoFilters() {
    // Built once and kept until the program ends, so pointers from FindPictureFilter() stay valid.
    // An entry without `reach` works pixel by pixel; `countsAll` names the checkboxes that need
    // the whole picture nevertheless. Values with an empty name aren't stored, so the exposure
    // strength and type of light start at their usual values.
    static const std::vector<PictureFilter> filters = {
        {.page = ColorPage,
         .section = "Dialogs\\Filters\\Colors",
         .values = {{Slider, BalanceRed, "Red", 100, 50, 150, percent},
                    {Slider, BalanceGreen, "Green", 100, 50, 150, percent},
                    {Slider, BalanceBlue, "Blue", 100, 50, 150, percent},
                    {Slider, BalanceGamma, "Gamma", 100, 25, 200, percent},
                    {Slider, ColourHue, "Hue", 180, 0, 360, degrees},
                    {Slider, ColourSaturation, "Saturation", 100, 0, 200, percent},
                    {Slider, ColourLightness, "Lightness", 100, 0, 200, percent},
                    {Slider, LightBrightness, "Brightness", 127, 0, 254},
                    {Slider, LightContrast, "Contrast", 127, 0, 254},
                    {.kind = Combo, .control = GammaMode, .name = "GammaMode", .usual = 0, .most = 2, .items = tones},
                    {Check, AutoAdjust, "AutoAdjust", 0},
                    {Check, PreserveColors, "PreserveColors", 0},
                    {Check, AutoContrast, "AutoContrast", 0}},
         .change = changeColors,
         .countsAll = {AutoAdjust, AutoContrast}},
        {.page = EnhancementPage,
         .section = "Dialogs\\Filters\\Enhancement",
         .values = {{.kind = Combo,
                     .control = CorrectionList,
                     .name = "ComboIndex",
                     .usual = 0,
                     .most = 100,
                     .items = correctionNames()},
                    {Radio, CorrectAllTones, "LightType", 0, 0, 2},
                    {Slider, CorrectionStrength, "Strength", 100, 1, 100, percent}},
         .change = correct,
         .reach = PreviewFilter::Picture,
         .follow = describeCorrection},
        {.page = ExposurePage,
         .section = "Dialogs\\Filters\\Exposure",
         .values =
             {{Check, AutoEnhance, "AutoEnhance", 1},
              {Check, ColorCast, "ColorCast", 0},
              {.kind = Combo, .control = ExposureType, .name = "ExposureType", .usual = 0, .most = 2, .items = tones},
              {.kind = Combo,
               .control = ExposureStrength,
               .name = "",
               .usual = 1,
               .most = 2,
               .items = {WeakCorrection, NormalCorrection, StrongCorrection}},
              {Radio, ExposureFlat, "", 0, 0, 3}},
         .change = expose,
         .reach = PreviewFilter::Picture,
         .follow = enableExposure},
        {.page = TemperaturePage,
         .section = "Dialogs\\Filters\\Temperature",
         .values = {{Slider, SourceTemp, "SourceTemp", 5600, 2500, 9300, kelvin, 100, ExtSliderWideEdit},
                    {Slider, TargetTemp, "TargetTemp", 5600, 2500, 9300, kelvin, 100, ExtSliderWideEdit},
                    {Check, AutoWhite, "AutoWhite", 0}},
         .change = changeTemperature,
         .countsAll = {AutoWhite}},
        {.page = VignettingPage,
         .section = "Dialogs\\Filters\\Vignetting",
         .values = {{Slider, VignettingStrength, "Strength", 100, 1, 100, percent},
                    {Slider, VignettingGamma, "Gamma", 100, 50, 200, percent},
                    {Check, VignettingContrast, "AutoContrast", 0},
                    {Check, VignettingColors, "PreserveColors", 0}},
         .change = lightenCorners,
         .reach = PreviewFilter::Picture},
        {.page = SharpenPage,
         .section = "Dialogs\\Filters\\Sharpen",
         .values = {{Slider, FineSharpen, "FineSharpen", 0, -200, 200, percent},
                    {Slider, BlurWindow, "IPLBlur", 0, 0, 50},
                    {Check, LumOnly, "LumOnly", 0}},
         .change = sharpen,
         .reach = PreviewFilter::Neighbours},
    };
    return filters;
}
