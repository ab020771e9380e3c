// A page with a table, for tests.
#pragma once

#include "drawing_tools/tables/edited_table.h"
#include "drawing_tools/tables/table_tool.h"
#include "drawing_tools/texts/test_text.h"

// Adds a table whose cells are 40 x 30 pixels, with black lines of half a pixel. Missing texts are empty.
inline void addTable(const TestPage& page, int rows, int columns, const std::vector<const char*>& texts = {},
                     const ObjectFrame* frame = nullptr) {
    const ShapeImport import(*page.document);
    int32_t font = -1, paragraph = -1;
    styleTransportFont(&font, import.file(), import.target(), 0, "Liberation Sans", 0, 12, 1, blackFill, -1);
    styleTransportParagraph(&paragraph, import.file(), import.target(), 0, 0, 1, font);
    // With 2 rows and 3 columns this spans 50 to 170 pixels across and 40 to 100 down. A frame
    // from the caller replaces it, and the cells are then no longer bound to 40 x 30.
    const ObjectFrame usual = frameAround(page.at({50, 40, 50 + columns * 40, 40 + rows * 30}));
    auto record = makeObjectRecord(recordTable, frame ? *frame : usual,
                                   tableSizeOfTableData(uint32_t(rows), uint32_t(columns)), StyleReferences());
    record.header()->type |= recordInnerStyles;
    auto* const data = static_cast<tagTABLEDATA*>(bodyOf(*record.header()));
    auto* cell = tableAlloc_Init(data, uint32_t(rows), uint32_t(columns));
    // Text i goes to cell i in the order of storage, and texts beyond rows * columns are ignored.
    // Each cell gets a text style of its own, all on the one shared paragraph.
    for (size_t i = 0; i < size_t(rows * columns); ++i) {
        int32_t text = -1;
        styleTransportText(&text, import.file(), import.target(), 0, i < texts.size() ? texts[i] : "", paragraph);
        *cell++ = {TextPlace::middle, {-1, text, thinPen, thinPen}};
    }
    auto* const lines = itemsAt<tagTABLEDATA::Line>(data, data->firstLine);
    for (int i = 0; i < rows + columns; ++i)
        lines[i].style = thinPen;
    EXPECT_EQ(import.add(1, record.header()), S_OK);
}

inline EditedTable selectedTable(const TestPage& page) {
    // value() throws if the record cannot be read as a table, so a test ends here instead of going
    // on without one.
    return EditedTable::read(*page.selectedRecord(recordTable, IVnxDrawObject::withoutStyles).header()).value();
}

inline std::string textIn(const TestPage& page, const EditedTable& table, CellPlace at) {
    const int32_t style = table.at(at).styles[EditedTable::Cell::text];
    // A cell without a style and a text that cannot be extracted both end as "none", which a test
    // can tell from an empty text.
    char* const read = style == -1 ? nullptr : textExtractPlainTextFromHSTYLE(page.document.get(), style);
    const std::string copy = read ? read : "none";
    // The string is released only after it was copied.
    KmfFreeLoadedString(read);
    return copy;
}
