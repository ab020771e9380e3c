// A photograph that is being enhanced, and functions that the enhancements share: luminances, the range of levels in
// use, and tables over levels.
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
    explicit AipImage(HIMAGE image); // throws if it doesn't have 24 bits

    const ImageView& view() const { return seen; }
    double pixelCount() const { return double(seen.w) * seen.h; }

    // Pixels whose luminance is at most fraction * 256 aren't changed.
    void SetDarkThreshold(double fraction) { darkThreshold = (fraction >= 0 && fraction < 1 ? fraction : 0.06) * 256; }
    double darkThreshold = 0.06 * 256;

    LevelTable BuildLumaHistogram() const;

private:
    TargetImage target;
    ImageView seen;
};

// The common body of the exported functions.
template <typename Work>
int enhanced(HIMAGE image, Work work) {
    return kxlExported([&] {
        AipImage picture(image);
        return int(work(picture));
    });
}

// The range of levels without the darkest 0.01 % and the brightest 0.005 % of the pixels. If isTooNarrow(), the picture
// can't be enhanced.
LevelRange FindClipLevels(const LevelTable& histogram, double pixelCount);
inline bool isTooNarrow(LevelRange range) { return range.high - range.low < 16; }

void Cumulate(LevelTable& table, double total);
// Converts a histogram to the curve that equalises it. The soft curve reduces changes that are large in relation to
// `width`; width 0 = doesn't reduce them.
LevelTable EqualizeTable(LevelTable histogram, double pixelCount, LevelRange range);
LevelTable SoftEqualizeTable(LevelTable histogram, double pixelCount, LevelRange range, double width);

// The strength of the change for each level.
LevelTable BuildToneWeights(int strength, bool highlights, bool shadows);
