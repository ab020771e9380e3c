// All corrections of the dialog, one after the other on a copy of the picture.
#pragma once

#include <functional>
#include <stop_token>

#include "imaging/core/owned_image.h"

struct Corrections {
    // Which tones a step reaches.
    struct Tones {
        bool highlights = false, shadows = false;
    };
    bool enhancesFirst = false, lightensCorners = false, shiftsTemperature = false, strengthensColors = false;
    int fromKelvin = 3600, toKelvin = 5600, saturation = 168;
    Tones spread; // neither: the tones stay where they are
    int method = 5;
    bool spreadsEachColor = false;
    double factors[3] = {1, 1, 1}, luminosity = 1; // red, green, blue
    Tones balance{true, true};
    bool stretchesTones = false, keepsBrightness = false;
    double sharpness = 0; // negative: blurs
    int strength = 40;    // percent
    double darkAmount = 0.03;

    static constexpr int leastKelvin = 2500, mostKelvin = 9300;
};

// What can't be done with the picture is left out. None: there is no memory, or it was stopped. began: with the text of
// each step, on the calling thread.
OwnedImage MakeCorrected(HIMAGE picture, const Corrections& wanted, const std::stop_token& stop,
                         const std::function<void(UINT)>& began = {});
