/*
 * Describes the settings of the adjust page in a table and applies them to the target image. The
 * steps build on each other in a fixed order: automatic enhancement, contrast, brightness, gamma,
 * colour, then blurring or sharpening. Each default in the table is the neutral value that adjust
 * tests for, so an untouched page changes nothing; change both together.
 */
#include "photo_browser/filters/adjust_page.h"

#include "KPX5Res_conversion_steps_ids.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/processing.h"

using namespace KPX5Res_ids;

namespace {
constexpr const char* percent = "%3.0f%%";

void adjust(const FilterCall& call) {
    const HIMAGE image = call.target;
    if (call[AdjustAutomatically]) KblAIPAutoEnhance(image, 0);
    // Sliders run from 0 to 254 with 127 as neutral, so a stored 147 means +20.
    const int brightness = call[AdjustBrightness] - 127, contrast = call[AdjustContrast] - 127;
    if (brightness || contrast) {
        BrightnessContrast(image, image, call.area(), 0, contrast);
        Brightness(image, image, call.area(), brightness);
    }
    // The slider is a percentage and the function gets its inverse: 200 gives 0.5 and 25 gives 4.
    // The minimum of 25 keeps the divisor above zero.
    if (call[AdjustGamma] != 100) IPLGamma(image, 1 / (call[AdjustGamma] * 0.01));
    const int hue = call[AdjustHue] - 180, lightness = call[AdjustLightness] - 100;
    const int saturation = call[AdjustSaturation] - 100;
    if (hue || lightness || saturation) IPLHLSColorBalance(image, image, call.area(), hue, lightness, saturation);
    // The sign selects the effect and the size its strength: -50 blurs with 1.0, 200 sharpens with
    // 4.0, and 0 does neither.
    const int sharpness = call[AdjustSharpness];
    if (sharpness < 0) KblAIPBlur(image, -sharpness * 0.02, 1, 0);
    if (sharpness > 0) KblAIPSharpen(image, sharpness * 0.02, 1, 0);
}
} // namespace

const PictureFilter& AdjustFilter() {
    constexpr auto Slider = FilterValue::Slider;
    static const PictureFilter filter = {.page = AdjustPage,
                                         .section = "Dialogs\\Convert\\Adjust",
                                         .values = {{Slider, AdjustSharpness, "PABlur", 0, -200, 200, percent},
                                                    {Slider, AdjustBrightness, "PABrightness", 127, 0, 254},
                                                    {Slider, AdjustLightness, "PALightness", 100, 0, 200, percent},
                                                    {Slider, AdjustHue, "PAHue", 180, 0, 360, "%3.0f°"},
                                                    {Slider, AdjustSaturation, "PASaturation", 100, 0, 200, percent},
                                                    {Slider, AdjustContrast, "PAContrast", 127, 0, 254},
                                                    {Slider, AdjustGamma, "PAGamma", 100, 25, 200, percent},
                                                    {FilterValue::Check, AdjustAutomatically, "PAAuto", 0}},
                                         .change = adjust,
                                         .reach = PreviewFilter::Neighbours,
                                         .countsAll = {AdjustAutomatically}};
    return filter;
}
