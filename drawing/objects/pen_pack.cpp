/*
 * Looks up a pen style and its arrow styles and points a tagPenStylePack at their data. The pack
 * only borrows that data, so the holders beside it must live as long as it is used. A pen without
 * data or colour leaves the pack empty, and get() then returns null.
 */
#include "drawing/objects/pen_pack.h"

#include "drawing/services/class_ids.h"
#include "drawing/services/color.h"

PenPack::PenPack(IVnxStyleList* styles, int32_t id, Ends ends)
    : pen(styleOfClass(styles, id, CLSID_VnxPenStyle)) {
    const auto* data = dataOf<tagVNXPENSTYLEDATA>(pen);
    if (!data || data->color.model == ColorModel::none) return;
    pack.pen = data;
    if (ends == Ends::plain) return;
    for (const StyleReference& reference : references()) {
        const bool atStart = reference.role == startArrow;
        if (!atStart && reference.role != endArrow) continue;
        Arrow& arrow = arrows[atStart ? 0 : 1];
        arrow.style = styleOfClass(styles, reference.id, CLSID_VnxArrowStyle);
        const auto* shape = dataOf<tagVNXARROWSTYLEDATA>(arrow.style);
        if (!shape) continue;
        arrow.shape.emplace(&shape->shape);
        (atStart ? pack.startArrow : pack.endArrow) = arrow.shape->get();
        (atStart ? pack.startInset : pack.endInset) = shape->inset;
    }
}

std::span<const StyleReference> PenPack::references() const {
    const StyleReference* first = nullptr;
    const uint32_t count = pen ? pen->GetReferences(&first) : 0;
    return {first, count};
}

Holder<IVnxStyle> styleOfClass(IVnxStyleList* styles, int32_t id, const CLSID& classId) {
    auto style = styleOf(styles, id);
    CLSID found;
    // GetClassID() has to succeed before `found` is compared, because it is uninitialized until
    // then.
    if (!style || FAILED(style->GetClassID(&found)) || found != classId) return {};
    return style;
}
