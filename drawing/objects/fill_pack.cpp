#include "drawing/objects/fill_pack.h"

#include "drawing/objects/pen_pack.h"
#include "drawing/objects/picture.h"
#include "drawing/services/class_ids.h"
#include "imaging/core/image_sources.h"

// Fills stretch or repeat their picture, so that nobody knows how large it will be shown.
static OwnedImage imageOf(IVnxStyleList* styles, const Holder<IVnxStyle>& fill) {
    constexpr SIZE enough = {1600, 1600};
    const StyleReference* first = nullptr;
    if (fill->GetReferences(&first) == 0) return {};
    const auto bitmap = styleOfClass(styles, first->id, CLSID_VnxBitmapStyle);
    const auto* picture = dataOf<Picture>(bitmap);
    const auto pixels = picture ? picture->pixels(enough) : nullptr;
    return pixels && pixels->colors ? OwnedImage(KBLCreateImageAttach(bitmapFromPixels(pixels->colors))) : OwnedImage();
}

FillPack::FillPack(IVnxStyleList* styles, int32_t id)
    : style(styleOfClass(styles, id, CLSID_VnxFillStyle)) {
    pack.fill = dataOf<tagVNXFILLSTYLEDATA>(style);
    if (!pack.fill || pack.fill->kind != tagVNXFILLSTYLEDATA::bitmap) return;
    image = imageOf(styles, style);
    pack.image = image.get();
}
