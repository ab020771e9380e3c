// A photograph while it is being enhanced, with what the enhancements share: its luminances, the levels that it really
// uses, and tables over levels.
#pragma once

#include <array>

#include "imaging/core/errors.h"
#include "imaging/effects/enhancement/luminance.h"
#include "imaging/effects/image_access.h"
#include "imaging/effects/point_filters.h"

using LevelTable = std::array<double, 256>;

struct LevelRange {
    int low = 0, high = 255;
};

class AipImage {
public:
    explicit AipImage(HIMAGE image); // throws unless it has 24 bits

    const ImageView& view() const { return seen; }
    double pixelCount() const { return double(seen.w) * seen.h; }

    // Pixels whose luminance isn't above it stay as they are.
    void SetDarkThreshold(double fraction) { darkThreshold = (fraction >= 0 && fraction < 1 ? fraction : 0.06) * 256; }
    double darkThreshold = 0.06 * 256;

    LevelTable BuildLumaHistogram() const;

private:
    TargetImage target;
    ImageView seen;
};

// The body of an exported enhancement.
template <typename Work>
int enhanced(HIMAGE image, Work work) {
    return kxlExported([&] {
        AipImage picture(image);
        return int(work(picture));
    });
}

// The levels without the darkest 0.01 % and the brightest 0.005 %. Of too few levels nothing can be made.
LevelRange FindClipLevels(const LevelTable& histogram, double pixelCount);
inline bool isTooNarrow(LevelRange range) { return range.high - range.low < 16; }

void Cumulate(LevelTable& table, double total);
// From a histogram to the curve that spreads its levels evenly. The softer one gives way where a level would move far,
// measured by the width; 0 = not at all.
LevelTable EqualizeTable(LevelTable histogram, double pixelCount, LevelRange range);
LevelTable SoftEqualizeTable(LevelTable histogram, double pixelCount, LevelRange range, double width);

// How much of a change each level gets.
LevelTable BuildToneWeights(int strength, bool highlights, bool shadows);
