// Divides a picture with transparency into colours and a mask. PDF viewers smooth each of them separately, so
// transparent pixels get the colour of their neighbours: if they were black, opaque edges would turn grey.
#pragma once

#include <cairo.h>

#include "platform/graphics/print_service.h"

struct MaskedPicture {
    explicit MaskedPicture(const PagePicture& picture, double opacity);
    ~MaskedPicture();
    MaskedPicture(const MaskedPicture&) = delete;

    cairo_surface_t* const colors;
    cairo_surface_t* const mask;
};
