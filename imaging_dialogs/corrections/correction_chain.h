// Applies all corrections of the dialog to a copy of a picture, one after the other.
#pragma once

#include <functional>
#include <stop_token>

#include "imaging/core/owned_image.h"

struct Corrections {
    // The tones that a step changes.
    struct Tones {
        bool highlights = false, shadows = false;
    };
    bool enhancesFirst = false, lightensCorners = false, shiftsTemperature = false, removesTint = false;
    int fromKelvin = 3600, toKelvin = 5600;
    Tones spread; // if both are false, this step is skipped
    int method = 5;
    bool spreadsEachColor = false;
    double factors[3] = {1, 1, 1}, luminosity = 1; // `factors` are for red, green and blue
    Tones balance{true, true};
    bool stretchesTones = false, keepsBrightness = false;
    double sharpness = 0; // negative values blur
    int strength = 40;    // in percent
    double darkAmount = 0.03;

    static constexpr int leastKelvin = 2500, mostKelvin = 9300;
};

// Skips corrections that the picture doesn't support. Returns null if the memory isn't sufficient, or after a stop
// request. `began` is called on the calling thread with the text ID of each step.
OwnedImage MakeCorrected(HIMAGE picture, const Corrections& wanted, const std::stop_token& stop,
                         const std::function<void(UINT)>& began = {});
