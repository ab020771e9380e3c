/*
 * Looks up a fill style by id and, only if it is a bitmap fill, follows its first reference to a
 * bitmap style and converts that picture for painting.
 */
#include "drawing/objects/fill_pack.h"

#include "drawing/objects/pen_pack.h"
#include "drawing/painting/picture.h"

static OwnedImage imageOf(IVnxStyleList* styles, const Holder<IVnxStyle>& fill) {
    const StyleReference* first = nullptr;
    if (fill->GetReferences(&first) == 0) return {};
    const auto bitmap = styleOfClass(styles, first->id, CLSID_VnxBitmapStyle);
    const auto* picture = dataOf<Picture>(bitmap);
    return picture ? imageForFill(*picture) : OwnedImage();
}

FillPack::FillPack(IVnxStyleList* styles, int32_t id, const CLSID& kind)
    : style(styleOfClass(styles, id, kind)) {
    pack.fill = dataOf<tagVNXFILLSTYLEDATA>(style);
    if (!pack.fill || pack.fill->kind != tagVNXFILLSTYLEDATA::bitmap) return;
    image = imageOf(styles, style);
    // The pack only points to the image, which this object owns.
    pack.image = image.get();
}
