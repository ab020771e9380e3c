// The effects that have a dialog, applied to a picture or its preview.
#pragma once

#include "imaging/core/image_store.h"

enum class BitmapEffect : int {
    colorize = 0,
    twoColors = 1,
    negative = 2,
    brightness = 10, // brightness and contrast
    contrast = 11,   // the same effect
    channels = 12,
    hue = 13,
    sharpen = 20,
    blur = 21,
    emboss = 22,
    edges = 23,
    mosaic = 24
};

// The meaning of the values:
// - colorize, brightness, contrast: brightness, contrast, tint
// - twoColors: the dithering method, colour of index 0, colour of index 1
// - channels: red, green, blue
// - hue: degrees, saturation, lightness
// - sharpen: number of passes
// - blur, mosaic: size
// - emboss: the EmbossDirection, unused, colour
// - edges: invert
struct EffectValues {
    int a = 0, b = 0, c = 0;
    bool keepColors = false; // colorize: doesn't convert the picture to greys first
};

enum EmbossDirection { // the direction of the light, numbered like the controls in the dialog
    embossUp = 8056,
    embossUpRight,
    embossUpLeft,
    embossRight,
    embossLeft,
    embossDown,
    embossDownRight,
    embossDownLeft
};

EffectValues defaultsOf(BitmapEffect effect); // the initial values of a dialog

// Returns a new image, or an empty one if the values would change nothing. Throws for an unknown effect. progress is
// called for each row.
OwnedImage applyBitmapEffect(HIMAGE image, BitmapEffect effect, const EffectValues& values, KblYield progress);
