// Cells in the clipboard: with their styles within a document, as text for other programs.
#pragma once

#include <string>

#include "drawing/document/style.h"
#include "drawing_tools/tables/edited_table.h"

// References to styles that aren't used in the document yet, or no longer. The destructor releases them.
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
    int32_t own(int32_t id); // takes over a reference of the caller; returns the ID
    void add(int32_t id);    // adds a reference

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
    StyleUses uses; // references to all styles of the cells
    std::string text;
};
