// Which controls of a dialog stand for which value of its effect.
#pragma once

#include <vector>

#include "imaging/effects/pixel_effects/bitmap_effect.h"

struct EffectForm {
    using Value = int EffectValues::*;
    struct Number { // a slider, and a field with arrows
        Value value;
        int slider, arrows, field;
        int least, most;
        int beyondSlider = 0; // at both ends: only the field reaches them
    };
    struct Color {
        Value value;
        int button, pane;
        bool ramp = false; // the pane shows all shades of it
    };
    struct Choice { // a radio button that sets the value a, or the check box that sets it to 1
        int control, value;
    };

    BitmapEffect effect;
    int dialog;        // its own rows; the rest is the same for all
    int after, before; // the panes with the picture
    std::vector<Number> numbers = {};
    std::vector<Color> colors = {};
    std::vector<Choice> choices = {};
    bool canReset = true;
};

const EffectForm* formOf(BitmapEffect effect); // null: it asks nothing
