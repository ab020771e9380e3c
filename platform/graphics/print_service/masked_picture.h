// A picture as colours and a mask. Readers smooth both apart from each other, so clear pixels need a colour as well:
// black ones would leave a grey edge around what stands beside them.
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
