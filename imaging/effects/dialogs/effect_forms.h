// Describes which controls of a dialog edit which value of its effect.
#pragma once

#include <vector>

#include "imaging/effects/pixel_effects/bitmap_effect.h"

struct EffectForm {
    using Value = int EffectValues::*;
    struct Number { // a slider, and a field with arrows
        Value value;
        int slider, arrows, field;
        int least, most;
        int beyondSlider = 0; // how far the range of the field exceeds that of the slider at both ends
    };
    struct Color {
        Value value;
        int button, pane;
        bool ramp = false; // shows a gradient of this colour from dark to light
    };
    struct Choice { // a radio button that sets `value`, or a check box that sets it to 1
        int control, value;
    };

    BitmapEffect effect;
    int dialog;        // the dialog template with the controls of this effect; the others are the same for all effects
    int after, before; // the panes that show the picture after and before
    std::vector<Number> numbers = {};
    std::vector<Color> colors = {};
    std::vector<Choice> choices = {};
    bool canReset = true;
};

const EffectForm* formOf(BitmapEffect effect); // null if the effect has no dialog
