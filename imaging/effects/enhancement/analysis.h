// Analyses a whole photograph before it is corrected automatically.
#pragma once

#include "imaging/effects/enhancement/aip_image.h"

// The colour cast of the picture, usually none.
enum class Cast { none, green, warm, strong, pale, glowing };

// Where most luminances are: at the bright end, at the dark end, at both or at neither.
enum class Tone { bright, dark, harsh, flat };

struct Analysis {
    Cast cast = Cast::none;
    std::array<double, 3> castColor{}; // blue, green and red of the average colour, scaled to luminance 1

    Tone tone = Tone::bright;
    int low = 0, high = 0, median = 1; // luminance levels
    double shadowScore = 0, highlightScore = 0;
    LevelTable cumulative{};
};

// Smaller pictures contain too little information; analysing them throws an exception.
inline bool isAnalyzable(const AipImage& picture) { return picture.view().w >= 24 && picture.view().h >= 24; }
Analysis Analyze(const AipImage& picture);

// Removes the colour cast; strength is in percent.
void CorrectColors(const AipImage& picture, const Analysis& analysis, int strength);

// Applies a tone curve that suits the picture. Returns false if neither highlights nor shadows may change.
bool ApplyToneCurve(const AipImage& picture, const Analysis& analysis, Tone tone, int strength, bool highlights,
                    bool shadows);
