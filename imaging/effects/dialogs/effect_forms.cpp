/*
 * Holds the table that ties the controls of each effect dialog to the values they edit, and looks
 * up the entry for an effect. EffectDialog reads an entry to set up ranges, find the control
 * behind a message and store its value. A new dialog of the same kind needs only another entry and
 * its template.
 */
#include "imaging/effects/dialogs/effect_forms.h"

#include <algorithm>

#include "KXL5Res_effects_ids.h"

using namespace KXL5Res_ids;

namespace {
// Pointers to members, so that an entry can name a value without having an EffectValues object.
constexpr EffectForm::Value a = &EffectValues::a, b = &EffectValues::b, c = &EffectValues::c;
// With a sign, this limit takes four characters, the most that the dialog lets the user type.
constexpr int full = 127;

const std::vector<EffectForm>& forms() {
    // Designated initialisers must follow the order of the members, so `after` comes before
    // `before`. A number lists its value, slider, arrows, field, least and most; hue adds 1, by
    // which its field goes beyond the slider at both ends. Choices aren't given a value to edit
    // because they write to `a`, so a form with choices must not use `a` for a number or colour.
    // The vector is never changed after it is built, which keeps the pointers from formOf() valid.
    static const std::vector<EffectForm> all = {
        {.effect = BitmapEffect::colorize,
         .dialog = ColorizeEffect,
         .after = 8016,
         .before = 8017,
         .numbers = {{a, ColorizeBrightness, ColorizeBrightnessArrows, ColorizeBrightnessField, -full, full},
                     {b, ColorizeContrast, ColorizeContrastArrows, ColorizeContrastField, -full, full}},
         .colors = {{c, EffectColour, ColorizeRamp, true}}},
        {.effect = BitmapEffect::twoColors,
         .dialog = TwoColoursEffect,
         .after = 8018,
         .before = 8019,
         .colors = {{b, FirstColour, FirstColourPane}, {c, SecondColour, SecondColourPane}},
         .choices = {{PlainDots, 0}, {OrderedDots, 1}, {DiffusedDots, 2}},
         .canReset = false},
        {.effect = BitmapEffect::brightness,
         .dialog = BrightnessEffect,
         .after = 8027,
         .before = 8028,
         .numbers = {{a, Brightness, BrightnessArrows, BrightnessField, -full, full},
                     {b, Contrast, ContrastArrows, ContrastField, -full, full}}},
        {.effect = BitmapEffect::channels,
         .dialog = ChannelsEffect,
         .after = 8065,
         .before = 8066,
         .numbers = {{a, Red, RedArrows, RedField, -full, full},
                     {b, Green, GreenArrows, GreenField, -full, full},
                     {c, Blue, BlueArrows, BlueField, -full, full}}},
        {.effect = BitmapEffect::hue,
         .dialog = HueEffect,
         .after = 8049,
         .before = 8050,
         .numbers = {{a, Hue, HueArrows, HueField, -360, 360, 1},
                     {b, Saturation, SaturationArrows, SaturationField, -full, full},
                     {c, Lightness, LightnessArrows, LightnessField, -full, full}}},
        {.effect = BitmapEffect::sharpen,
         .dialog = SharpenEffect,
         .after = 8047,
         .before = 8048,
         .numbers = {{a, SharpenPasses, SharpenArrows, SharpenField, 0, 5}}},
        {.effect = BitmapEffect::blur,
         .dialog = BlurEffect,
         .after = 8080,
         .before = 8081,
         .numbers = {{a, BlurSize, BlurArrows, BlurField, 0, 20}}},
        {.effect = BitmapEffect::emboss,
         .dialog = EmbossEffect,
         .after = 8045,
         .before = 8046,
         .colors = {{c, EffectColour, EmbossColourPane}},
         .choices = {{LightUp, embossUp},
                     {LightUpRight, embossUpRight},
                     {LightUpLeft, embossUpLeft},
                     {LightRight, embossRight},
                     {LightLeft, embossLeft},
                     {LightDown, embossDown},
                     {LightDownRight, embossDownRight},
                     {LightDownLeft, embossDownLeft}}},
        {.effect = BitmapEffect::edges,
         .dialog = EdgesEffect,
         .after = 8030,
         .before = 8031,
         .choices = {{InvertEdges, 1}},
         .canReset = false},
        {.effect = BitmapEffect::mosaic,
         .dialog = MosaicEffect,
         .after = 8051,
         .before = 8052,
         .numbers = {{a, MosaicSize, MosaicArrows, MosaicField, 1, 50}}},
    };
    return all;
}
} // namespace

const EffectForm* formOf(BitmapEffect effect) {
    // Brightness and contrast are edited in one dialog, so both effects share an entry.
    if (effect == BitmapEffect::contrast) effect = BitmapEffect::brightness;
    const auto found = std::ranges::find(forms(), effect, &EffectForm::effect);
    // Effects without an entry, such as the negative, give null, and the caller applies them
    // without asking.
    return found == forms().end() ? nullptr : &*found;
}
