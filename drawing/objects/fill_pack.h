// A fill and its picture in the form that painting needs. Keeps the styles alive.
#pragma once

#include "drawing/document/style.h"
#include "drawing/geometry/styles.h"
#include "drawing/services/class_ids.h"
#include "imaging/core/owned_image.h"

class FillPack {
public:
    FillPack(IVnxStyleList* styles, int32_t id, const CLSID& kind = CLSID_VnxFillStyle);
    const tagFillStylePack* get() const { return &pack; } // without a fill style: draws no fill

private:
    Holder<IVnxStyle> style;
    OwnedImage image;
    tagFillStylePack pack;
};
