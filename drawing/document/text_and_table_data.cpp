/*
 * Checks and builds the blocks that hold texts and tables in records. A text consists of header,
 * paragraphs, stages and characters; a table of header, cells and lines. Texts are built in steps:
 * textDataAlloc() sets the first offsets, and the assigning functions derive further ones from the
 * preceding paragraph or stage, which is why their order matters. Tables are complete after one
 * call, since their layout follows from the numbers of rows and columns.
 */
#include "drawing/document/text_and_table_data.h"

#include <cstdlib>

#include "platform/base/numbers.h"

// Both functions require the parts to be stored one after another without overlaps. Otherwise replacing a style id
// could change data that was checked before.

tagTEXTDATA* textDataValidate(void* block, uint32_t room) {
    auto* text = static_cast<tagTEXTDATA*>(block);
    // The block may be smaller than the room. From here on, its own size is the limit.
    if (!text || room < sizeof *text || text->size < sizeof *text || text->size > room) return nullptr;
    // Calculated in 64 bits: 357913942 paragraphs of 12 bytes would wrap around to 8 in 32 bits
    // and seem to fit.
    uint64_t used = sizeof *text + uint64_t(text->paragraphs) * sizeof(tagTEXTDATA::Paragraph);
    if (text->base != 0 || text->firstParagraph != sizeof *text || used > text->size) return nullptr;

    const auto* const paragraphs = itemsAt<tagTEXTDATA::Paragraph>(text, text->firstParagraph);
    const auto* const stages = itemsAt<tagTEXTDATA::Stage>(text, uint32_t(used));
    uint64_t stageCount = 0;
    for (uint32_t i = 0; i < text->paragraphs; ++i) {
        const tagTEXTDATA::Paragraph& paragraph = paragraphs[i];
        // Stages must follow without gaps in the order of the paragraphs. With 2 and 1 stages in
        // two paragraphs, they start at 16 + 2 * 12 = 40 and 40 + 2 * 12 = 64, and end at 76. The
        // offset of a paragraph without stages doesn't matter.
        if (paragraph.stages > 0 && paragraph.firstStage != used) return nullptr;
        stageCount += paragraph.stages;
        used += uint64_t(paragraph.stages) * sizeof(tagTEXTDATA::Stage);
        if (used > text->size) return nullptr;
    }
    for (uint64_t i = 0; i < stageCount; ++i) {
        const uint64_t end = stages[i].text + uint64_t(stages[i].characters) * sizeof(char16_t);
        // Characters must lie behind the last stage, at an even offset. Stages may share them,
        // because they contain no style ids. The offset of an empty stage isn't checked.
        if (stages[i].characters > 0 && (stages[i].text < used || stages[i].text % 2 != 0 || end > text->size))
            return nullptr;
    }
    return text;
}

tagTABLEDATA* tableValidatePtr(void* block, uint32_t room) {
    auto* table = static_cast<tagTABLEDATA*>(block);
    if (!table || room < sizeof *table || table->size < sizeof *table || table->size > room) return nullptr;
    const uint64_t cells = uint64_t(table->rows) * table->columns, lines = uint64_t(table->rows) + table->columns;
    // Dividing comes first, as the number of cells times their size could exceed even 64 bits.
    if (cells > table->size / sizeof(tagTABLEDATA::Cell)) return nullptr;
    // For 2 rows and 3 columns the lines start at 24 + 6 * 20 = 144, and 5 lines of 12 bytes need
    // a size of at least 204.
    const uint64_t firstLine = sizeof *table + cells * sizeof(tagTABLEDATA::Cell);
    const bool fits = firstLine + lines * sizeof(tagTABLEDATA::Line) <= table->size;
    return fits && table->base == 0 && table->firstCell == sizeof *table && table->firstLine == firstLine ? table
                                                                                                          : nullptr;
}

namespace {
constexpr uint32_t largestBlock = 1u << 30;

template <typename Block>
Block* newBlock(std::optional<size_t> size) {
    // Zeroed memory gives paragraphs and stages that aren't assigned yet a count of 0. An empty
    // size, from an overflow or above the limit, gives null.
    auto* block = size ? static_cast<Block*>(std::calloc(1, *size)) : nullptr;
    if (block) *block = {.size = uint32_t(*size)};
    return block;
}
} // namespace

tagTEXTDATA* textDataAlloc(uint32_t paragraphs, uint32_t stages, uint32_t characters) {
    // Each paragraph needs at least one stage.
    if (paragraphs == 0 || stages < paragraphs) return nullptr;
    const auto tables = CheckedSize(paragraphs) * sizeof(tagTEXTDATA::Paragraph) +
                        CheckedSize(stages) * sizeof(tagTEXTDATA::Stage) + sizeof(tagTEXTDATA);
    auto* text = newBlock<tagTEXTDATA>((tables + CheckedSize(characters) * sizeof(char16_t)).upTo(largestBlock));
    if (!text) return nullptr;
    text->paragraphs = paragraphs;
    auto* paragraph = itemsAt<tagTEXTDATA::Paragraph>(text, text->firstParagraph);
    // The start of the chain of offsets. For 2 paragraphs and 3 stages the first stage is at 40
    // and its characters at 76.
    paragraph->firstStage = text->firstParagraph + paragraphs * uint32_t(sizeof *paragraph);
    itemsAt<tagTEXTDATA::Stage>(text, paragraph->firstStage)->text =
        paragraph->firstStage + stages * uint32_t(sizeof(tagTEXTDATA::Stage));
    return text;
}

// All stages of the previous paragraph must have been assigned before, since both offsets continue
// from its end. The counts aren't compared with the totals given to textDataAlloc(), so the caller
// has to keep to them.
void textDataAlloc_AssignParagraph(tagTEXTDATA* text, uint32_t paragraph, uint32_t stages) {
    if (!text || paragraph >= text->paragraphs || stages == 0) return;
    auto* own = itemsAt<tagTEXTDATA::Paragraph>(text, text->firstParagraph) + paragraph;
    own->stages = stages;
    own->style = -1;
    if (paragraph == 0) return;
    const auto& before = own[-1];
    own->firstStage = before.firstStage + before.stages * uint32_t(sizeof(tagTEXTDATA::Stage));
    auto* stage = itemsAt<tagTEXTDATA::Stage>(text, own->firstStage);
    // Stages of neighbouring paragraphs adjoin, so stage[-1] is the last one of the previous
    // paragraph.
    stage->text = stage[-1].text + stage[-1].characters * uint32_t(sizeof(char16_t));
}

void textDataAlloc_AssignStage(tagTEXTDATA* text, uint32_t paragraph, uint32_t stage, uint32_t characters) {
    if (!text || paragraph >= text->paragraphs) return;
    const auto& owner = itemsAt<tagTEXTDATA::Paragraph>(text, text->firstParagraph)[paragraph];
    if (stage >= owner.stages) return;
    auto* own = itemsAt<tagTEXTDATA::Stage>(text, owner.firstStage) + stage;
    own->characters = characters;
    own->style = -1;
    // The first stage already has its offset. If it has 5 characters at 76, the second starts at
    // 86.
    if (stage > 0) own->text = own[-1].text + own[-1].characters * uint32_t(sizeof(char16_t));
}

void textDataFree(void* text) { std::free(text); }

uint32_t tableSizeOfTableData(uint32_t rows, uint32_t columns) {
    const auto lines = (CheckedSize(rows) + columns) * sizeof(tagTABLEDATA::Line);
    const auto size = CheckedSize(rows) * columns * sizeof(tagTABLEDATA::Cell) + lines + sizeof(tagTABLEDATA);
    // 0 means too large. A table without rows or columns still has a size here; tableAlloc()
    // refuses it.
    return uint32_t(size.upTo(largestBlock).value_or(0));
}

tagTABLEDATA::Cell* tableAlloc_Init(void* block, uint32_t rows, uint32_t columns) {
    const uint32_t size = tableSizeOfTableData(rows, columns);
    if (!block || size == 0) return nullptr;
    auto* table = new (block) tagTABLEDATA{.size = size, .rows = rows, .columns = columns};
    // Can't overflow, as the whole size was limited above.
    table->firstLine = table->firstCell + rows * columns * uint32_t(sizeof(tagTABLEDATA::Cell));
    auto* cells = itemsAt<tagTABLEDATA::Cell>(table, table->firstCell);
    // The memory may come from malloc(), so cells and lines have to be constructed too, not just
    // the header.
    std::uninitialized_fill_n(cells, size_t(rows) * columns, tagTABLEDATA::Cell());
    auto* lines = itemsAt<tagTABLEDATA::Line>(table, table->firstLine);
    std::uninitialized_fill_n(lines, rows, tagTABLEDATA::Line());
    std::uninitialized_fill_n(lines + rows, columns, tagTABLEDATA::Line{.isColumn = 1});
    return cells;
}

tagTABLEDATA* tableAlloc(uint32_t rows, uint32_t columns) {
    const uint32_t size = rows && columns ? tableSizeOfTableData(rows, columns) : 0;
    void* block = size ? std::malloc(size) : nullptr;
    // Does nothing for a null block, which is then returned.
    tableAlloc_Init(block, rows, columns);
    return static_cast<tagTABLEDATA*>(block);
}

void tableFree(void* table) { std::free(table); }
