#include "drawing/document/text_and_table_data.h"

// Both check that the parts follow each other as they were laid out: where they lie upon each other, writing one
// style's id would change what was checked before.

tagTEXTDATA* textDataValidate(void* block, uint32_t room) {
    auto* text = static_cast<tagTEXTDATA*>(block);
    if (!text || room < sizeof *text || text->size < sizeof *text || text->size > room) return nullptr;
    uint64_t used = sizeof *text + uint64_t(text->paragraphs) * sizeof(tagTEXTDATA::Paragraph);
    if (text->base != 0 || text->firstParagraph != sizeof *text || used > text->size) return nullptr;

    const auto* const paragraphs = itemsAt<tagTEXTDATA::Paragraph>(text, text->firstParagraph);
    const auto* const stages = itemsAt<tagTEXTDATA::Stage>(text, uint32_t(used));
    uint64_t stageCount = 0;
    for (uint32_t i = 0; i < text->paragraphs; ++i) {
        const tagTEXTDATA::Paragraph& paragraph = paragraphs[i];
        if (paragraph.stages > 0 && paragraph.firstStage != used) return nullptr;
        stageCount += paragraph.stages;
        used += uint64_t(paragraph.stages) * sizeof(tagTEXTDATA::Stage);
        if (used > text->size) return nullptr;
    }
    for (uint64_t i = 0; i < stageCount; ++i) {
        const uint64_t end = stages[i].text + uint64_t(stages[i].characters) * sizeof(char16_t);
        if (stages[i].characters > 0 && (stages[i].text < used || stages[i].text % 2 != 0 || end > text->size))
            return nullptr;
    }
    return text;
}

tagTABLEDATA* tableValidatePtr(void* block, uint32_t room) {
    auto* table = static_cast<tagTABLEDATA*>(block);
    if (!table || room < sizeof *table || table->size < sizeof *table || table->size > room) return nullptr;
    const uint64_t cells = uint64_t(table->rows) * table->columns, lines = uint64_t(table->rows) + table->columns;
    if (cells > table->size / sizeof(tagTABLEDATA::Cell)) return nullptr;
    const uint64_t firstLine = sizeof *table + cells * sizeof(tagTABLEDATA::Cell);
    const bool fits = firstLine + lines * sizeof(tagTABLEDATA::Line) <= table->size;
    return fits && table->base == 0 && table->firstCell == sizeof *table && table->firstLine == firstLine ? table
                                                                                                          : nullptr;
}
