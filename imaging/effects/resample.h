// Changes the size of pictures.
#pragma once

#include "imaging/effects/image_view.h"

// Area: the exact average of the source area under each new pixel. Linear and cubic use a wider window when they reduce
// a picture, so that fine details don't cause unwanted patterns.
enum class Sampling { nearest, linear, cubic, area };

// Resamples a whole picture of bytes to the size of the target.
void resample(const ImageView& source, ImageView target, Sampling sampling);

// The same with given factors: pixels outside the target are omitted, and parts of the target that aren't covered stay
// unchanged.
struct Scale {
    double x = 1, y = 1;   // source pixels per target pixel
    bool prefilter = true; // false: interpolates single points, for a source that was smoothed before
    // The position in the source at which the target begins, in target pixels. With it, a part gets the same pixels as
    // in the whole picture.
    double left = 0, top = 0;
};
void resample(const ImageView& source, ImageView target, Sampling sampling, Scale scale);
