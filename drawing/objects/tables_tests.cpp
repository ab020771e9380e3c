/*
 * Loads tables into objects whose document offers only a style list, and compares the shapes,
 * boxes or pixels that come out. The tests start from the same record of 2 rows and 3 columns and
 * change single cells or lines of it. Its frame is 90000 by 40000 units, so the columns begin at
 * 0, 22500 and 45000, and the second row at 20000. The last test needs no object: it calls the
 * geometry functions directly on the data inside the record.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "drawing/geometry/bounds.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/table_geometry.h"
#include "drawing/objects/test_objects.h"
#include "drawing/objects/test_paper.h"
#include "drawing/objects/text_layout.h"
#include "platform/geometry/plane.h"

namespace {
using Cell = tagTABLEDATA::Cell;

TEST(Tables, KeepTheStylesOfTheirCellsAndShowThem) {
    const auto document = Holder<StylesOnly>::take(new StylesOnly);
    int32_t text = -1;
    document->styles->AddStyle(makeText({{plainParagraph, {{"Hill"}}}}).get(), &text);
    const Bytes record = tableRecord([&](tagTABLEDATA& table) {
        auto* cells = itemsAt<Cell>(&table, table.firstCell);
        cells[0].styles[Cell::fill] = whiteFill;
        // With 3 columns, index 4 is row 1, column 1, which covers 22500 to 45000 and 20000 to
        // 40000.
        cells[4].styles[Cell::text] = text;
        cells[4].styles[Cell::rightPen] = thinPen;
        itemsAt<tagTABLEDATA::Line>(&table, table.firstLine)[1].style = widePen;
    });
    auto object = newObject(CLSID_VnxTable, *document);
    ASSERT_EQ(object->WriteData(headerOf(record)), S_OK);
    // From here on only the table keeps the text alive, until the object is destroyed at the end
    // of the test.
    document->styles->ReleaseStyleRef(text); // the table still uses it
    EXPECT_EQ(recordOf(*object), record);
    std::vector<StyledShape> shapes;
    EXPECT_EQ(object->GetShapes(&shapes), S_OK);
    auto boundsOf = [&](size_t i) {
        RECT box;
        GetMPPLineBoundRect(shapes[i].outline.get(), &box, 0);
        return box;
    };
    // Fills come first, then texts, then borders cell by cell. So the left border of row 1
    // precedes the right border of its middle cell.
    ASSERT_EQ(shapes.size(), 4u) << "a background, letters, and two borders";
    EXPECT_EQ(boundsOf(0), (RECT{0, 0, 22500, 20000}));
    EXPECT_GT(boundsOf(1).left, 22500);
    EXPECT_LT(boundsOf(1).right, 45000);
    EXPECT_GT(boundsOf(1).top, 20000);
    EXPECT_EQ(boundsOf(2), (RECT{0, 20000, 0, 40000}));
    EXPECT_EQ(boundsOf(3), (RECT{45000, 20000, 45000, 40000}));

    // Both the size in the header and the buffer itself are shortened.
    for (uint32_t size = sizeof(tagVNXTRANSPORTHEADER); size < record.size(); size += 4) {
        Bytes shorter = record;
        memcpy(shorter.data(), &size, sizeof size);
        shorter.resize(size);
        EXPECT_NE(object->WriteData(headerOf(shorter)), S_OK) << size;
    }
    for (const float wrong : {-1.0f, NAN, INFINITY})
        EXPECT_NE(object->WriteData(headerOf(tableRecord([&](tagTABLEDATA& table) {
            itemsAt<tagTABLEDATA::Line>(&table, table.firstLine)->size = wrong;
        }))),
                  S_OK);
    // The refused records have changed nothing, neither the data nor the uses of styles.
    EXPECT_EQ(recordOf(*object), record);
    object.reset();
    EXPECT_EQ(document->styles->AddStyleRef(text), E_INVALIDARG) << "nobody uses it any longer";
}

// Like in drawings of the previous version, where a part of a number would look like another number.
TEST(Tables, CutUnbrokenTextsAtTheEdgeOfTheirCell) {
    const auto document = Holder<StylesOnly>::take(new StylesOnly);
    int32_t text = -1;
    document->styles->AddStyle(makeText({{plainParagraph, {{"1 250 000 000 000"}}}}).get(), &text);
    // Loads a table with the text in its first cell and returns the box around the letters.
    const auto lettersOf = [&](uint32_t flags) {
        const Bytes record = tableRecord([&](tagTABLEDATA& table) {
            auto* cells = itemsAt<Cell>(&table, table.firstCell);
            cells[0].styles[Cell::text] = text;
            cells[0].flags = flags;
        });
        const auto object = newObject(CLSID_VnxTable, *document);
        EXPECT_EQ(object->WriteData(headerOf(record)), S_OK);
        EXPECT_EQ(recordOf(*object), record);
        std::vector<StyledShape> shapes;
        object->GetShapes(&shapes);
        RECT all;
        for (const StyledShape& shape : shapes) {
            RECT box;
            GetMPPLineBoundRect(shape.outline.get(), &box, 0);
            all = boxAround(all, box);
        }
        return all;
    };
    const RECT broken = lettersOf(0), cut = lettersOf(TextPlace::unbroken);
    // The margin is 5% of the narrowest column: 22500 * 0.05 = 1125. Without pens, borders take no
    // further space.
    EXPECT_LT(broken.right, 22500 - 1125);
    // With a top margin of 1000 and a line height h, one line ends near 1000 + h and two lines
    // near 1000 + 2h, which is twice the first value less 1000.
    EXPECT_GT(broken.bottom, 2 * cut.bottom - 1000) << "several lines";
    // The cut is at the edge of the cell, beyond the margin that a broken text keeps.
    EXPECT_NEAR(cut.right, 22500, 1);
}

TEST(Tables, DrawNoArrowsAtTheirBorders) {
    const auto document = Holder<StylesOnly>::take(new StylesOnly);
    const tagVNXPENSTYLEDATA pen{.width = 500};
    const StyleReference arrows[] = {{firstArrow, startArrow}, {firstArrow, endArrow}};
    const auto drawn = [&](std::span<const StyleReference> ends) {
        // Declared before the object, so it is destroyed after it, when the table has already
        // released its own use.
        const AddedStyle style(document->styles.get(), makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen, ends));
        const Bytes record = tableRecord([&](tagTABLEDATA& table) {
            itemsAt<Cell>(&table, table.firstCell)[0].styles[Cell::rightPen] = style.id();
        });
        const auto object = newObject(CLSID_VnxTable, *document);
        EXPECT_EQ(object->WriteData(headerOf(record)), S_OK);
        Paper paper;
        const std::string before = paper.pixels();
        EXPECT_EQ(object->Draw(paper.context.get()), S_OK);
        // Without this check, two empty pictures would also count as equal.
        EXPECT_NE(paper.pixels(), before);
        return paper.pixels();
    };
    EXPECT_TRUE(drawn({}) == drawn(arrows));
}

TEST(Tables, TellWhereRowsAndColumnsLie) {
    Bytes record = tableRecord();
    // The data of the table begins at byte 68 of the record, which must outlive this pointer.
    const auto* table = reinterpret_cast<const tagTABLEDATA*>(record.data() + 68);
    // Columns have the sizes 0.75, 0.75 and 1.5. Columns 1 to 2 therefore reach from 0.75 / 3 =
    // 0.25 to 1 of the width, which is 22500 to 90000. Ranges of rows and columns include their
    // bar as well as the cells.
    const struct {
        uint32_t area;
        int rows[2], columns[2];
        POINT corners[4];
    } cases[] = {{tableCells, {1, 1}, {1, 2}, {{22500, 20000}, {90000, 20000}, {90000, 40000}, {22500, 40000}}},
                 {tableCorner, {0, 0}, {0, 0}, {{-379, -279}, {0, -279}, {0, 0}, {-379, 0}}},
                 {tableRows, {1, 1}, {0, 0}, {{-379, 20000}, {90000, 20000}, {90000, 40000}, {-379, 40000}}},
                 {tableColumns, {0, 0}, {2, 2}, {{45000, -279}, {90000, -279}, {90000, 40000}, {45000, 40000}}}};
    for (const auto& c : cases) {
        POINT out[4];
        EXPECT_EQ(
            GetTableRect(nullptr, table, tableFrame, c.rows[0], c.columns[0], c.rows[1], c.columns[1], c.area, out), 0);
        for (int i = 0; i < 4; ++i)
            EXPECT_EQ(out[i], c.corners[i]) << c.area << " " << i;
    }
    double down = 0, along = 0;
    GetEditCorect(table, tableFrame, &down, &along);
    // The smallest row has size 1, so 40000 * 0.05 / 2 = 1000. The smallest column gives 0.75 *
    // 90000 * 0.05 / 3 = 1125.
    EXPECT_DOUBLE_EQ(down, 1000);
    EXPECT_DOUBLE_EQ(along, 1125);
    POINT inner[4];
    const TableBorders borders = {200, 400, 600, 800};
    // The whole frame serves as one cell. Its text begins at 200 / 2 + 2000 = 2100 and 400 / 2 +
    // 1000 = 1200, and ends 600 / 2 + 2000 = 2300 and 800 / 2 + 1000 = 1400 before the opposite
    // edges.
    GetEditRECT(tableFrame, &borders, 1000, 2000, inner);
    EXPECT_EQ(inner[0], (POINT{2100, 1200}));
    EXPECT_EQ(inner[2], (POINT{90000 - 2300, 40000 - 1400}));
}
} // namespace
