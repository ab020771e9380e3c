// Pictures in another size.
#pragma once

#include "imaging/effects/image_view.h"

// Area is the exact mean of what lies under each new pixel. Linear and cubic weigh as wide an area when they reduce, so
// that no detail turns into patterns.
enum class Sampling { nearest, linear, cubic, area };

// Resamples a whole picture of bytes to the size of the target.
void resample(const ImageView& source, ImageView target, Sampling sampling);

// The same with factors of one's own: what goes beyond the target is left out, what doesn't fill it leaves the rest as
// it was.
struct Scale {
    double x = 1, y = 1;   // target to source
    bool prefilter = true; // false: a source that was smoothed already is only looked at point by point
    // Where in the source the target begins, in its pixels: parts come out as in the whole.
    double left = 0, top = 0;
};
void resample(const ImageView& source, ImageView target, Sampling sampling, Scale scale);
