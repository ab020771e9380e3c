// The size of the written picture in pixels, and its resolution.
#pragma once

#include "graphic_filters/framework/export_settings.h"

// The size of the source, as far as it is known.
struct SourceSize {
    double width = 1, height = 1;              // in inches; without a resolution only the ratio counts
    double dotsPerInchX = 0, dotsPerInchY = 0; // 0: unknown
};

struct OutputSize {
    int width = 0, height = 0;
    int dotsPerInchX = 0, dotsPerInchY = 0;
};

OutputSize outputSize(const SourceSize& source, const TiffSettings& settings);
