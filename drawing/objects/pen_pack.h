// A pen with its arrows, as strokes are measured and drawn. Holds the styles while it lives.
#pragma once

#include <optional>
#include <span>

#include "drawing/document/record_block.h"
#include "drawing/document/style.h"
#include "drawing/objects/style_data.h"

class PenPack {
public:
    enum class Ends { asStyled, plain };
    PenPack(IVnxStyleList* styles, int32_t id, Ends ends = Ends::asStyled);
    PenPack(const PenPack&) = delete;
    PenPack& operator=(const PenPack&) = delete;
    const tagPenStylePack* get() const { return pack.pen ? &pack : nullptr; } // null: nothing is drawn
    std::span<const StyleReference> references() const;                       // the pen's, to its arrows

private:
    struct Arrow {
        Holder<IVnxStyle> style;
        std::optional<FPackedOutline> shape;
    };
    Holder<IVnxStyle> pen;
    Arrow arrows[2];
    tagPenStylePack pack;
};

// The data of a style that is known to be of this kind; null without a style.
template <typename Data>
const Data* dataOf(const Holder<IVnxStyle>& style) {
    const void* data = nullptr;
    if (style) style->GetValue(&data);
    return static_cast<const Data*>(data);
}

// The style when it is of the right class: records may name any style in any role.
Holder<IVnxStyle> styleOfClass(IVnxStyleList* styles, int32_t id, const CLSID& classId);
