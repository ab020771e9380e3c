#include "drawing/document/text_and_table_data.h"

#include <utility>

namespace {
template <typename Item>
bool holds(uint32_t size, uint32_t offset, uint64_t count) {
    return offset % alignof(Item) == 0 && count <= size / sizeof(Item) && offset + count * sizeof(Item) <= size;
}

// Older documents hold addresses, counted from where their block once lay.
uint32_t takeBase(uint32_t& base) { return std::exchange(base, 0); }
} // namespace

tagTEXTDATA* textDataValidate(void* block, uint32_t room) {
    auto* text = static_cast<tagTEXTDATA*>(block);
    if (!text || room < sizeof *text || text->size < sizeof *text || text->size > room) return nullptr;
    const uint32_t base = takeBase(text->base);
    text->firstParagraph -= base;
    if (!holds<tagTEXTDATA::Paragraph>(text->size, text->firstParagraph, text->paragraphs)) return nullptr;
    auto* paragraph = itemsAt<tagTEXTDATA::Paragraph>(text, text->firstParagraph);
    uint64_t entries = text->paragraphs; // that many fit into the block, so that none is used twice
    for (uint32_t i = 0; i < text->paragraphs; ++i, ++paragraph) {
        paragraph->firstStage -= base;
        entries += paragraph->stages;
        if (!holds<tagTEXTDATA::Stage>(text->size, paragraph->firstStage, paragraph->stages) ||
            entries > text->size / sizeof(tagTEXTDATA::Stage))
            return nullptr;
        auto* stage = itemsAt<tagTEXTDATA::Stage>(text, paragraph->firstStage);
        for (uint32_t j = 0; j < paragraph->stages; ++j, ++stage) {
            if (stage->characters > 0) stage->text -= base;
            if (stage->characters > 0 && !holds<char16_t>(text->size, stage->text, stage->characters)) return nullptr;
        }
    }
    return text;
}

tagTABLEDATA* tableValidatePtr(void* block, uint32_t room) {
    auto* table = static_cast<tagTABLEDATA*>(block);
    if (!table || room < sizeof *table || table->size < sizeof *table || table->size > room) return nullptr;
    const uint32_t base = takeBase(table->base);
    table->firstCell -= base;
    table->firstLine -= base;
    const uint64_t lines = uint64_t(table->rows) + table->columns, cells = uint64_t(table->rows) * table->columns;
    return holds<tagTABLEDATA::Cell>(table->size, table->firstCell, cells) &&
                   holds<tagTABLEDATA::Line>(table->size, table->firstLine, lines)
               ? table
               : nullptr;
}
