// Reads the colour of a drawing's pages. Code that paints a page as a picture begins with it, since pale texts are only
// readable on their dark page.
#pragma once

#include "common/drawing/colors.h"
#include "common/drawing/document.h"
#include "common/drawing/layers.h"

inline tagCOLORDATALITE paperColorOf(IVnxDocument& document) {
    Holder<IVnxVirtualLayers> layers;
    const int id = IVnxVirtualLayers::paperColor;
    intptr_t color = 0;
    const bool isKnown =
        document.GetVirtualLayers(layers.out()) == S_OK &&
        layers->AccessLayerProperties(false, IVnxVirtualLayers::documentGeometry, &id, &color, 1) == S_OK;
    return isKnown ? *reinterpret_cast<const tagCOLORDATALITE*>(color) : tagCOLORDATALITE{0, 0xFFFFFF, 0};
}
