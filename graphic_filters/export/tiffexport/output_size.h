// How large a picture becomes in pixels, and how many of them lie on an inch.
#pragma once

#include "graphic_filters/framework/export_settings.h"

// What is known of the source.
struct SourceSize {
    double width = 1, height = 1;              // inches; without a resolution only their ratio counts
    double dotsPerInchX = 0, dotsPerInchY = 0; // 0: unknown
};

struct OutputSize {
    int width = 0, height = 0;
    int dotsPerInchX = 0, dotsPerInchY = 0;
};

OutputSize outputSize(const SourceSize& source, const TiffSettings& settings);
