// A pen and its arrows in the form that measuring and drawing strokes needs. Keeps the styles alive.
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
    const tagPenStylePack* get() const { return pack.pen ? &pack : nullptr; } // null: no stroke
    std::span<const StyleReference> references() const; // references of the pen style to its arrows

private:
    struct Arrow {
        Holder<IVnxStyle> style;
        std::optional<FPackedOutline> shape;
    };
    Holder<IVnxStyle> pen;
    Arrow arrows[2];
    tagPenStylePack pack;
};

// Returns the data of a style, whose class must match. Null if the style is null.
template <typename Data>
const Data* dataOf(const Holder<IVnxStyle>& style) {
    const void* data = nullptr;
    if (style) style->GetValue(&data);
    return static_cast<const Data*>(data);
}

// Returns the style if it has the given class, since records may contain any style in any role.
Holder<IVnxStyle> styleOfClass(IVnxStyleList* styles, int32_t id, const CLSID& classId);
