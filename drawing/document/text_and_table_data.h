// The blocks in which records carry texts and tables. Places in them are offsets from their own start.
#pragma once

#include <memory>

#include "platform/objects/unknown.h"

struct tagTEXTDATA {
    uint32_t size = 0; // of the whole block
    uint32_t base = 0; // always 0
    uint32_t paragraphs = 0;
    uint32_t firstParagraph = sizeof(tagTEXTDATA);

    struct Paragraph {
        uint32_t stages = 0;
        int32_t style = -1;
        uint32_t firstStage = 0;
    };
    struct Stage { // characters that look alike
        uint32_t characters = 0;
        uint32_t text = 0; // in UTF-16
        int32_t style = -1;
    };
};
static_assert(sizeof(tagTEXTDATA) == 16);

struct tagTABLEDATA {
    uint32_t size = 0;
    uint32_t base = 0; // always 0
    uint32_t rows = 0, columns = 0;
    uint32_t firstCell = sizeof(tagTABLEDATA);
    uint32_t firstLine = 0; // of the rows, then of the columns

    struct Cell {
        enum Style { fill, text, rightPen, bottomPen };
        uint32_t flags = 0; // where its text stands, as in text objects
        int32_t styles[4] = {-1, -1, -1, -1};
    };
    struct Line {
        uint32_t isColumn = 0;
        int32_t style = -1; // the pen of the row's left or the column's top edge
        float size = 1;     // relative: those of all rows add up to their number, and so do those of all columns
    };
};
static_assert(sizeof(tagTABLEDATA) == 24);

#pragma GCC visibility push(default)
extern "C" {
// The block itself when everything that it names lies inside it, else null. Ask once for each that comes from outside.
tagTEXTDATA* textDataValidate(void* block, uint32_t room);
tagTABLEDATA* tableValidatePtr(void* block, uint32_t room);

// A new text for so many paragraphs, stages and characters in all. Tell the paragraphs' stages and the stages'
// characters in order, from the first to the last; then fill in the characters. Null when it would be too large.
tagTEXTDATA* textDataAlloc(uint32_t paragraphs, uint32_t stages, uint32_t characters);
void textDataAlloc_AssignParagraph(tagTEXTDATA* text, uint32_t paragraph, uint32_t stages);
void textDataAlloc_AssignStage(tagTEXTDATA* text, uint32_t paragraph, uint32_t stage, uint32_t characters);
void textDataFree(void* text);

// A new table whose cells and lines have no styles and equal sizes. Null for a table without cells.
tagTABLEDATA* tableAlloc(uint32_t rows, uint32_t columns);
// The same in the caller's memory of that many bytes; gives the first cell.
uint32_t tableSizeOfTableData(uint32_t rows, uint32_t columns);
tagTABLEDATA::Cell* tableAlloc_Init(void* block, uint32_t rows, uint32_t columns);
void tableFree(void* table);
}
#pragma GCC visibility pop

// An array inside a validated block.
template <typename Item>
Item* itemsAt(void* block, uint32_t offset) {
    return reinterpret_cast<Item*>(static_cast<char*>(block) + offset);
}

struct FreeTextData {
    void operator()(tagTEXTDATA* text) const { textDataFree(text); }
};
using TextBlock = std::unique_ptr<tagTEXTDATA, FreeTextData>;

// Every style id in a validated block, which may be changed. The visitor's false ends the walk, and is the result.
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
