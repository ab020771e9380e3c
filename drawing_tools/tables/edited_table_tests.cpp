// Changes of EditedTable, and cells as text.
#include <gtest/gtest.h>

#include <cmath>

#include "drawing_tools/tables/edited_table.h"
#include "drawing_tools/tables/table_bars.h"

namespace {
constexpr auto ofRows = EditedTable::ofRows, ofColumns = EditedTable::ofColumns;
constexpr int32_t pen = 7;

// A table with rows of 10, 20 and 30 mm and two columns of 50 mm, rotated by 90 degrees.
EditedTable someTable() {
    constexpr uint32_t rows = 3, columns = 2;
    // Columns run along y and rows towards negative x. A millimetre is 1000 units, so the columns
    // share 100000 and the rows 60000.
    const ObjectFrame corners = {{{0, 0}, {0, 100000}, {-60000, 100000}, {-60000, 0}}};
    auto record = makeObjectRecord(recordTable, corners, tableSizeOfTableData(rows, columns), StyleReferences());
    tableAlloc_Init(bodyOf(*record.header()), rows, columns);
    EditedTable table = EditedTable::read(*record.header()).value();
    // The sum equals the present height of 60000, so only the factors change and the corners stay.
    table.resize(ofRows, {10000, 20000, 30000});
    // The text IDs tell where a cell came from: 21 is the second cell of the last row.
    for (int row = 0; row < int(rows); ++row)
        for (int column = 0; column < int(columns); ++column)
            table.at({row, column}).styles[EditedTable::Cell::text] = row * 10 + column;
    return table;
}

// Each case starts with a new table and must return true, so those that expect a refusal negate
// the result and list the unchanged values. New rows get the average of 20 mm: two of them make 60
// mm into 100, which moves the opposite corner to x = -100000.
TEST(EditedTables, GrowAndShrinkWithTheirLines) {
    const struct {
        const char* name;
        bool (*change)(EditedTable& table);
        std::vector<double> rows;
        POINT opposite;             // position of the opposite corner
        std::vector<int32_t> texts; // texts of the first column
    } cases[] = {
        {"two rows more",
         [](EditedTable& t) { return t.insert(ofRows, 3, 2, pen); },
         {10, 20, 30, 20, 20},
         {-100000, 100000},
         {0, 10, 20, -1, -1}},
        {"a row between",
         [](EditedTable& t) { return t.insert(ofRows, 1, 1, pen); },
         {10, 20, 20, 30},
         {-80000, 100000},
         {0, -1, 10, 20}},
        {"a row less",
         [](EditedTable& t) {
             // The table shrinks by the removed 20 mm instead of stretching the other rows.
             return t.remove(ofRows, {false, true, false});
         },
         {10, 30},
         {-40000, 100000},
         {0, 20}},
        {"a column less",
         [](EditedTable& t) {
             // Texts 1, 11 and 21 show that the second column is left, and the width is halved.
             return t.remove(ofColumns, {true, false});
         },
         {10, 20, 30},
         {-60000, 50000},
         {1, 11, 21}},
        {"a closed row",
         [](EditedTable& t) {
             // A single row may have no height, as the sum of 40000 is still valid.
             return t.resize(ofRows, {10000, 0, 30000});
         },
         {10, 0, 30},
         {-40000, 100000},
         {0, 10, 20}},
        {"no rows",
         [](EditedTable& t) {
             return !t.remove(ofRows, {true, true, true});
         },
         {10, 20, 30},
         {-60000, 100000},
         {0, 10, 20}},
        {"no height",
         [](EditedTable& t) {
             // Here the sum itself is 0, below the smallest size of 1.
             return !t.resize(ofRows, {0, 0, 0});
         },
         {10, 20, 30},
         {-60000, 100000},
         {0, 10, 20}},
        {"no number",
         [](EditedTable& t) {
             // The sum becomes NaN, which no range check accepts.
             return !t.resize(ofRows, {NAN, 0, 0});
         },
         {10, 20, 30},
         {-60000, 100000},
         {0, 10, 20}},
    };
    for (const auto& [name, change, rows, opposite, texts] : cases) {
        SCOPED_TRACE(name);
        EditedTable table = someTable();
        EXPECT_TRUE(change(table));
        EXPECT_EQ(table.corners[2], opposite);
        const auto sizes = table.sizes(ofRows);
        ASSERT_EQ(sizes.size(), rows.size());
        for (size_t i = 0; i < rows.size(); ++i) {
            // The factors are stored as float, so the sizes come back with a small rounding error.
            EXPECT_NEAR(sizes[i], rows[i] * 1000, .1);
            EXPECT_EQ(table.at({int(i), 0}).styles[EditedTable::Cell::text], texts[i]);
        }
        RecordBlock record = table.record();
        // Writing and reading copies the factors without computing them again, so even the exact
        // comparison must hold.
        EXPECT_TRUE(EditedTable::read(*record.header()) == table) << "as it is stored";
    }
}

TEST(TableBars, CountColumnsInLetters) {
    // The values lie on both sides of each change of length or first letter: 22 and 23, 45 and 46,
    // 528 and 529.
    const std::pair<int, const char*> cases[] = {{0, "A"},   {22, "W"},   {23, "AA"},   {45, "AW"},
                                                 {46, "BA"}, {528, "VW"}, {529, "AAA"}, {552, "ABA"}};
    for (const auto& [column, label] : cases)
        EXPECT_EQ(columnLabel(column), label);
}
} // namespace
