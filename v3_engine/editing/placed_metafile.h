// Metafiles from files, in the form that old drawings keep.
#pragma once

#include <span>

#include "platform/classes/gdi_objects.h"

struct PlacedMetafile {
    Owned<HMETAFILE> handle;      // null: it isn't one, or it is damaged
    RECT window;                  // in which its coordinates count
    double width = 0, height = 0; // inches
};
PlacedMetafile readPlacedMetafile(std::span<const uint8_t> file);
