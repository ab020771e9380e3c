// The whole picture of a directory, as cells.
#pragma once

#include <functional>

#include "graphic_filters/import/tiffimport/tiff_directory.h"

struct TiffPixels {
    Cells cells;   // without their place; rows that are missing at the end are left out
    Colors colors; // for cells of up to 8 bits
    int error = 0;
};

// The listener hears how many rows of how many are there, and ends the work with a code.
TiffPixels readTiffPixels(const TiffPicture& picture, std::span<const uint8_t> file,
                          const std::function<int(int rows, int all)>& progress);
