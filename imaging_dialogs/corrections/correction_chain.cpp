/*
 * Corrects a copy of a picture by running a table of steps from top to bottom. Each step pairs a
 * test of the settings with a call of an effect, and the loop in MakeCorrected skips those whose
 * test fails. The steps share one copy, so each starts from the result of the one before, and
 * reordering the table can change the picture.
 */
#include "imaging_dialogs/corrections/correction_chain.h"

#include "KXL5Res_corrections_ids.h"
#include "imaging/core/image_sources.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/stopping.h"

namespace ids = KXL5Res_ids;

namespace {
struct Step {
    UINT text;
    bool (*isWanted)(const Corrections&);
    void (*run)(HIMAGE, const Corrections&);
};

using C = const Corrections&;
constexpr Step steps[] = {
    {ids::StepAutoEnhance, [](C c) { return c.enhancesFirst; }, [](HIMAGE image, C) { KblAIPAutoEnhance(image, 0); }},
    {ids::StepVignetting, [](C c) { return c.lightensCorners; },
     [](HIMAGE image, C) {
         constexpr int usualStrength = 60;
         KblAIPAntiVignetting(image, usualStrength);
     }},
    {ids::StepTemperature, [](C c) { return c.shiftsTemperature; },
     [](HIMAGE image, C c) { KblAIPConvertTemperature(image, c.fromKelvin, c.toKelvin, c.strength); }},
    {ids::StepColors, [](C c) { return c.removesTint; },
     [](HIMAGE image, C c) { KblAIPEnhanceColors(image, 0, 0, c.strength); }},
    {ids::StepLuminosity, [](C c) { return c.spread.highlights || c.spread.shadows; },
     [](HIMAGE image, C c) {
         // Half of the dark amount is used here, so the default of 0.03 arrives as 0.015; the step
         // for separate channels passes it whole.
         KblAIPEnhanceExposure(image, c.spread.highlights, c.spread.shadows, c.strength, c.darkAmount / 2, c.method);
     }},
    {ids::StepChannels, [](C c) { return c.spreadsEachColor; },
     [](HIMAGE image, C c) {
         KblAIPEnhanceExposureRGB(image, c.spread.highlights, c.spread.shadows, c.strength, c.darkAmount, c.method);
     }},
    {ids::StepBalance, [](C) { return true; },
     [](HIMAGE image, C c) {
         // This step has no switch and also runs with default settings, where factors and
         // luminosity of 1 leave the picture as it is.
         KblAIPBalanceImage(image, c.factors[0], c.factors[1], c.factors[2], c.luminosity, c.stretchesTones,
                            c.balance.highlights, c.balance.shadows, c.darkAmount, c.keepsBrightness);
     }},
    {ids::StepSharpness, [](C c) { return c.sharpness != 0; },
     [](HIMAGE image, C c) {
         if (c.sharpness > 0)
             KblAIPSharpen(image, c.sharpness, 1, c.darkAmount);
         else
             KblAIPBlur(image, -c.sharpness, 1, c.darkAmount);
     }},
};
} // namespace

OwnedImage MakeCorrected(HIMAGE picture, const Corrections& wanted, const std::stop_token& stop,
                         const std::function<void(UINT)>& began) {
    const StoppableEffects stoppable(stop);
    OwnedImage image(KBLCreateImageFrom(picture, false));
    for (const Step& step : steps) {
        // If the copy failed, each step is skipped before `began` is called, and the null image is
        // returned at the end.
        if (!image || !step.isWanted(wanted)) continue;
        if (stop.stop_requested()) return {};
        if (began) began(step.text);
        step.run(image.get(), wanted);
    }
    if (stop.stop_requested()) return {}; // the last step may be incomplete
    return image;
}
