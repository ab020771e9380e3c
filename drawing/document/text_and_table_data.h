// The blocks in which records carry texts and tables. Places in them are offsets from their own start.
#pragma once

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
        uint32_t flags = 0;
        int32_t styles[4] = {-1, -1, -1, -1};
    };
    struct Line {
        float size = 0;
        int32_t style = -1;
        uint32_t flags = 0;
    };
};
static_assert(sizeof(tagTABLEDATA) == 24);

#pragma GCC visibility push(default)
extern "C" {
// The block itself when everything that it names lies inside it, else null. Ask once for each that comes from outside.
tagTEXTDATA* textDataValidate(void* block, uint32_t room);
tagTABLEDATA* tableValidatePtr(void* block, uint32_t room);
}
#pragma GCC visibility pop

// An array inside a validated block.
template <typename Item>
Item* itemsAt(void* block, uint32_t offset) {
    return reinterpret_cast<Item*>(static_cast<char*>(block) + offset);
}
