// Enhancements that analyse the picture first.
#include "imaging/effects/enhancement.h"
#include "imaging/effects/enhancement/analysis.h"

int KblAIPAutoEnhance(HIMAGE image, int correctColors) {
    return enhanced(image, [&](const AipImage& picture) {
        const Analysis analysis = Analyze(picture);
        // The analysis isn't repeated after the colours have changed: the tone curve is chosen
        // from the levels measured before.
        if (correctColors) CorrectColors(picture, analysis, 100);
        return ApplyToneCurve(picture, analysis, analysis.tone, 100, true, true);
    });
}

int KblAIPEnhanceColors(HIMAGE image, int, int, int strength) {
    return enhanced(image, [&](const AipImage& picture) {
        // Returns 1 even if no cast is found and the picture stays as it is.
        CorrectColors(picture, Analyze(picture), strength);
        return 1;
    });
}

int KblAIPEnhanceExposureEx(HIMAGE image, int highlights, int shadows, int correctColors, int strength, int toneType) {
    // Refuses before the picture is opened or analysed.
    if (!highlights && !shadows) return 0;
    return enhanced(image, [&](const AipImage& picture) {
        // The order differs from that of Tone: 0 means flat and 3 bright. Other values, such as -1
        // or 4, select the measured tone.
        constexpr Tone tones[] = {Tone::flat, Tone::harsh, Tone::dark, Tone::bright};
        const Analysis analysis = Analyze(picture);
        if (correctColors) CorrectColors(picture, analysis, strength);
        return ApplyToneCurve(picture, analysis, toneType >= 0 && toneType < 4 ? tones[toneType] : analysis.tone,
                              strength, highlights, shadows);
    });
}
