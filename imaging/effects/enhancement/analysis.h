// What a photograph looks like as a whole, measured once before it is corrected automatically.
#pragma once

#include "imaging/effects/enhancement/aip_image.h"

// The colour that lies over the whole picture; none is the usual case.
enum class Cast { none, green, warm, strong, pale, glowing };

// Where most luminances lie: at the light end, the dark end, both or neither.
enum class Tone { bright, dark, harsh, flat };

struct Analysis {
    Cast cast = Cast::none;
    std::array<double, 3> castColor{}; // blue, green, red of the middle colour at luminance 1

    Tone tone = Tone::bright;
    int low = 0, high = 0, median = 1; // levels
    double shadowScore = 0, highlightScore = 0;
    LevelTable cumulative{};
};

// Smaller pictures tell too little; measuring them throws.
inline bool isAnalyzable(const AipImage& picture) { return picture.view().w >= 24 && picture.view().h >= 24; }
Analysis Analyze(const AipImage& picture);

// Takes the cast away; the strength is in percent.
void CorrectColors(const AipImage& picture, const Analysis& analysis, int strength);

// Gives the picture the tones that suit it. False when neither half of the levels may change.
bool ApplyToneCurve(const AipImage& picture, const Analysis& analysis, Tone tone, int strength, bool highlights,
                    bool shadows);
