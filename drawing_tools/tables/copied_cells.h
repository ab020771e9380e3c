// Cells on their way through the clipboard: with all their looks within a document, as text to and from others.
#pragma once

#include <string>

#include "drawing/document/style.h"
#include "drawing_tools/tables/edited_table.h"

// Uses of styles that nothing in the document names yet, or no longer.
class StyleUses {
public:
    StyleUses() = default;
    explicit StyleUses(Holder<IVnxStyleList> styles)
        : styles(std::move(styles)) {}
    StyleUses(StyleUses&& other) noexcept { swap(other); }
    StyleUses& operator=(StyleUses&& other) noexcept {
        swap(other);
        return *this;
    }
    ~StyleUses();
    int32_t own(int32_t id); // the caller's one
    void add(int32_t id);    // another one

private:
    void swap(StyleUses& other) {
        std::swap(styles, other.styles);
        std::swap(ids, other.ids);
    }
    Holder<IVnxStyleList> styles;
    std::vector<int32_t> ids;
};

struct CopiedCells {
    std::optional<EditedTable> cells;
    StyleUses uses; // of all that the cells name
    std::string text;
};
