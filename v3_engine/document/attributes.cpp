/*
 * Stores outlines, fills and shadows through an archive and derives changed looks and offsets from
 * them. Each Exchange passes its fields in a fixed order, which is the order in the stored record,
 * so moving a line changes the format. Only fills refer to something outside themselves, a picture
 * in the document's collection.
 */
#include "v3_engine/document/attributes.h"

#include "v3_engine/base/archive.h"
#include "v3_engine/document/document_data.h"

namespace {
const PersistentClass<CV3Pen> pens("outline");
const PersistentClass<CV3Fill> fills("fill");
const PersistentClass<CV3Shadow> shadows("shadow");
} // namespace

void CV3Pen::Exchange(CV3Archive& archive, uint32_t) {
    archive.Values(style, width, startArrow, endArrow);
    archive.Record(color);
}

CV3Pen CV3Pen::WithColor(const CV3Color* to) const {
    // Works on a copy. With null only the style changes, so width, arrows and colour are kept.
    CV3Pen changed = *this;
    if (!to)
        changed.style = noOutline;
    else if (style == noOutline)
        changed.style = 0;
    if (to) changed.color = *to;
    return changed;
}

POINT CV3Shadow::GetOffset(const CV3Bounds& shape) const {
    // Multiplies in double, as percent times length can exceed 32 bits. 25 percent of 2000 is 500.
    const auto part = [](int32_t percent, LONG length) { return cut(double(percent) * length / 100); };
    if (GetType() == off) return {};
    if (kind == percent) return {part(offsetX, shape.Width()), part(offsetY, shape.Height())};
    return kind == units ? POINT{offsetX, offsetY} : POINT();
}

void CV3Shadow::Exchange(CV3Archive& archive, uint32_t) {
    archive.Values(kind, type, offsetX, offsetY, strength);
    archive.Record(color);
}

void CV3Fill::SetKind(Kind to) {
    // Drops the reference only when a bitmap fill becomes something else.
    if (kind == bitmap && to != bitmap) picture.image = {};
    kind = to;
}

void CV3Fill::AdjustLightness(int percent) {
    color.AdjustLightness(percent);
    if (!IsGradient()) return;
    for (CV3ColorStop& stop : stops)
        stop.color.AdjustLightness(percent);
}

void CV3Fill::MoveTo(const std::shared_ptr<CV3Pictures>& pictures) {
    picture.image = movePicture(std::move(picture.image), pictures);
}

void CV3Fill::Exchange(CV3Archive& archive, uint32_t) {
    archive.Values(kind, centerX, centerY, angle, steps);
    archive.Record(color);
    // Depends on the kind, which must therefore be exchanged before.
    if (IsGradient()) exchangeStops(archive, stops);
    const CV3DocData* document = archive.context.document;
    // Passed for every kind of fill, not just bitmaps. Without a document there is no collection
    // to use.
    picture.image.Exchange(archive, document ? document->GetPictures() : nullptr);
    archive.Values(picture.valueA, picture.isTiled, picture.percentX, picture.percentY, picture.valueB, picture.valueC,
                   picture.tileWidth, picture.tileHeight, picture.keepsAspect);
}
