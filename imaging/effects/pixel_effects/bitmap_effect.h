// The effects that a user sets in a dialog, applied to a picture or to its preview.
#pragma once

#include "imaging/core/image_store.h"

enum class BitmapEffect : int {
    colorize = 0,
    twoColors = 1,
    negative = 2,
    brightness = 10, // and contrast
    contrast = 11,   // the same
    channels = 12,
    hue = 13,
    sharpen = 20,
    blur = 21,
    emboss = 22,
    edges = 23,
    mosaic = 24
};

// What the values mean: colorize, brightness, contrast: brightness, contrast, tint. twoColors: method of the
// conversion, colour of index 0 and of 1. channels: red, green, blue. hue: degrees, saturation, lightness. sharpen:
// passes. blur, mosaic: size. emboss: the direction as its control, unused, colour. edges: invert.
struct EffectValues {
    int a = 0, b = 0, c = 0;
    bool keepColors = false; // colorize doesn't make the picture grey first
};

enum EmbossDirection { // where the light comes from, as the dialog's controls
    embossUp = 8056,
    embossUpRight,
    embossUpLeft,
    embossRight,
    embossLeft,
    embossDown,
    embossDownRight,
    embossDownLeft
};

EffectValues defaultsOf(BitmapEffect effect); // with which a dialog starts

// A new image; the progress is called for each row. Throws for an unknown effect; empty when the values would change
// nothing.
OwnedImage applyBitmapEffect(HIMAGE image, BitmapEffect effect, const EffectValues& values, KblYield progress);
