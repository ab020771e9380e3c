// Reads the pixels of a picture as cells.
#pragma once

#include <functional>

#include "graphic_filters/import/tiffimport/tiff_directory.h"

struct TiffPixels {
    Cells cells;   // without corners; missing rows at the end are left out
    Colors colors; // for cells of up to 8 bits
    int error = 0;
};

// `progress` gets the number of rows that were read, and can end the work by returning an error code.
TiffPixels readTiffPixels(const TiffPicture& picture, std::span<const uint8_t> file,
                          const std::function<int(int rows, int all)>& progress);
