// The properties of the first picture in a TIFF file, without its pixels.
#pragma once

#include "graphic_filters/framework/filter_interface.h"

struct TiffFileInfo {
    int width = 0, height = 0;
    int xResolution = 0, yResolution = 0; // rounded up, in the file's own unit; 0: unknown
    int bitsPerPixel = 0;
};

#pragma GCC visibility push(default)
extern "C" int GetFileInfo(const FilterRequest& request, TiffFileInfo& out);
#pragma GCC visibility pop
