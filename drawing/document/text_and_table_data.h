// The format of texts and tables in records. Offsets count from the beginning of the block.
#pragma once

#include <memory>

#include "platform/objects/unknown.h"

struct tagTEXTDATA {
    uint32_t size = 0; // size of the whole block
    uint32_t base = 0; // always 0
    uint32_t paragraphs = 0;
    uint32_t firstParagraph = sizeof(tagTEXTDATA);

    struct Paragraph {
        uint32_t stages = 0;
        int32_t style = -1;
        uint32_t firstStage = 0;
    };
    struct Stage { // characters of one style
        uint32_t characters = 0;
        uint32_t text = 0; // offset of UTF-16 characters
        int32_t style = -1;
    };
};
static_assert(sizeof(tagTEXTDATA) == 16);

struct tagTABLEDATA {
    uint32_t size = 0;
    uint32_t base = 0; // always 0
    uint32_t rows = 0, columns = 0;
    uint32_t firstCell = sizeof(tagTABLEDATA);
    uint32_t firstLine = 0; // offset of the lines: rows first, then columns

    struct Cell {
        enum Style { fill, text, rightPen, bottomPen };
        uint32_t flags = 0; // TextPlace::Flags, like those of text objects
        int32_t styles[4] = {-1, -1, -1, -1};
    };
    struct Line {
        uint32_t isColumn = 0;
        int32_t style = -1; // pen of the row's top or the column's left edge
        float size = 1;     // relative: the sizes of all rows add up to their number, and those of all columns too
    };
};
static_assert(sizeof(tagTABLEDATA) == 24);

#pragma GCC visibility push(default)
extern "C" {
// Returns the block if all its offsets and sizes are valid, else null. To be called once for each block from an
// untrusted source.
tagTEXTDATA* textDataValidate(void* block, uint32_t room);
tagTABLEDATA* tableValidatePtr(void* block, uint32_t room);

// Allocates a text for the given total numbers of paragraphs, stages and characters. Set the number of stages of each
// paragraph and of characters of each stage in order, from the first to the last; then fill in the characters. Returns
// null if it would be too large.
tagTEXTDATA* textDataAlloc(uint32_t paragraphs, uint32_t stages, uint32_t characters);
void textDataAlloc_AssignParagraph(tagTEXTDATA* text, uint32_t paragraph, uint32_t stages);
void textDataAlloc_AssignStage(tagTEXTDATA* text, uint32_t paragraph, uint32_t stage, uint32_t characters);
void textDataFree(void* text);

// Allocates a table with equal sizes and without styles. Returns null if it would have no cells.
tagTABLEDATA* tableAlloc(uint32_t rows, uint32_t columns);
// The same in memory of the caller, which must have that size. Returns the offset of the first cell.
uint32_t tableSizeOfTableData(uint32_t rows, uint32_t columns);
tagTABLEDATA::Cell* tableAlloc_Init(void* block, uint32_t rows, uint32_t columns);
void tableFree(void* table);
}
#pragma GCC visibility pop

// An array in a validated block.
template <typename Item>
Item* itemsAt(void* block, uint32_t offset) {
    return reinterpret_cast<Item*>(static_cast<char*>(block) + offset);
}

struct FreeTextData {
    void operator()(tagTEXTDATA* text) const { textDataFree(text); }
};
using TextBlock = std::unique_ptr<tagTEXTDATA, FreeTextData>;

// Calls the visitor with every style id in a validated block. It may change the id; if it returns false, the
// enumeration stops and returns false.
template <typename Visit>
bool forEachStyle(tagTEXTDATA& text, Visit visit) {
    auto* paragraph = itemsAt<tagTEXTDATA::Paragraph>(&text, text.firstParagraph);
    for (uint32_t i = 0; i < text.paragraphs; ++i, ++paragraph) {
        if (!visit(paragraph->style)) return false;
        auto* stage = itemsAt<tagTEXTDATA::Stage>(&text, paragraph->firstStage);
        for (uint32_t j = 0; j < paragraph->stages; ++j, ++stage)
            if (!visit(stage->style)) return false;
    }
    return true;
}
template <typename Visit>
bool forEachStyle(tagTABLEDATA& table, Visit visit) {
    auto* line = itemsAt<tagTABLEDATA::Line>(&table, table.firstLine);
    for (uint64_t i = uint64_t(table.rows) + table.columns; i > 0; --i, ++line)
        if (!visit(line->style)) return false;
    auto* cell = itemsAt<tagTABLEDATA::Cell>(&table, table.firstCell);
    for (uint64_t i = uint64_t(table.rows) * table.columns; i > 0; --i, ++cell)
        for (int32_t& style : cell->styles)
            if (!visit(style)) return false;
    return true;
}
