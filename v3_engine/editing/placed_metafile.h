// Reads metafiles of all kinds, and converts them to the form that old drawings store.
#pragma once

#include <span>

#include "platform/classes/gdi_objects.h"

struct PlacedMetafile {
    Owned<HMETAFILE> handle;      // null if the file is damaged or no metafile
    RECT window;                  // the rectangle to which the metafile draws, in its own coordinates
    double width = 0, height = 0; // inches
};
PlacedMetafile readPlacedMetafile(std::span<const uint8_t> file);
