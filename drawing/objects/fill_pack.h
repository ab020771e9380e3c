// A fill with its picture, as areas are painted. Holds the styles while it lives.
#pragma once

#include "drawing/document/style.h"
#include "drawing/geometry/styles.h"
#include "drawing/services/class_ids.h"
#include "imaging/core/owned_image.h"

class FillPack {
public:
    FillPack(IVnxStyleList* styles, int32_t id, const CLSID& kind = CLSID_VnxFillStyle);
    const tagFillStylePack* get() const { return &pack; } // without a fill: nothing is filled

private:
    Holder<IVnxStyle> style;
    OwnedImage image;
    tagFillStylePack pack;
};
