/*
 * Checks tables from their grid up to the records sent for them. The fixture puts a numbered table
 * into a fresh document, and most tests take a copy of its grid, change it, and hand it back with
 * SetGrid, since changes to the copy don't reach the table before. Others load stored documents,
 * take changes back and forth through undo records, or convert the table and inspect the last
 * record that a listener got. Grids are mostly compared as short strings made by textsOf.
 */
#include <gtest/gtest.h>

#include <set>

#include "drawing/document/text_and_table_data.h"
#include "drawing/objects/text_layout.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/tables/table.h"

// Takes the part by pointer, like the points, and writes the resulting point to out.
extern "C" void table2Line(const POINT* from, const POINT* to, const double* part, POINT* out);

namespace {
using Side = CV3TableGrid::Side;

// Has a color and a style other than 0, so it counts as a visible border. Tests tell borders apart
// by their width.
CV3Border border(int32_t width) { return {1, width, std::make_shared<CV3Color>(RGB(1, 2, 3))}; }

// A table of 3 columns and 2 rows. The text of each cell is its number.
class Tables : public testing::Test {
protected:
    Tables() {
        place.page = document.pages.GetAt(1)->shared_from_this();
        place.layer = place.page->object->layers.GetFirst()->shared_from_this();
        table = std::make_shared<CV3Table>();
        place.object = document.InsertObject(place, table, nullptr, false).shared_from_this();
        // The frame is 30000 wide and 20000 high, so that the grid of 3 by 2 built next has
        // columns and rows of 10000 each. Sizes expected in the tests follow from this.
        table->SetCorners({POINT{1000, 2000}, {31000, 2000}, {31000, 22000}, {1000, 22000}}, nullptr);
        table->BuildGrid(3, 2, nullptr);
        CV3TableGrid grid = table->GetGrid();
        // Numbers run along the rows: 4 goes to column 1 of row 1.
        for (size_t i = 0; i < 6; ++i)
            grid.GetCell(i % 3, i / 3).text = char('0' + i);
        table->SetGrid(grid, nullptr);
    }
    // Joins the texts row by row, with a slash behind each row and a dash for an empty cell. The
    // untouched table gives "012/345/".
    static std::string textsOf(const CV3TableGrid& grid) {
        std::string texts;
        for (size_t row = 0; row < grid.rows.size(); ++row, texts += '/')
            for (size_t column = 0; column < grid.columns.size(); ++column)
                texts += grid.GetCell(column, row).text.empty() ? "-" : grid.GetCell(column, row).text;
        return texts;
    }

    CV3DocData document{CV3PageSetup()};
    CV3Place place;
    std::shared_ptr<CV3Table> table;
};

// Uses EXPECT because the fatal ASSERT macros only work in functions that return nothing. The
// document is returned even if loading failed.
Holder<CV3Document> load(IStorage& from) {
    auto document = Holder<CV3Document>::take(new CV3Document);
    EXPECT_EQ(document->Load(&from), S_OK);
    return document;
}

// The oldest versions store fonts instead of text styles.
TEST_F(Tables, areReadAndWrittenAnew) {
    for (const std::string file : {"table.kmf", "table_0.kmf"}) {
        SCOPED_TRACE(file);
        Holder<IStorage> storage, copy;
        ASSERT_EQ(StgOpenStorage("v3_engine/fixtures/" + file, STGM_READ | STGM_SHARE_DENY_WRITE, storage.out()), S_OK);
        // The copy is a temporary file that vanishes when its holder releases it.
        ASSERT_EQ(StgCreateDocfile("", STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_DELETEONRELEASE,
                                   copy.out()),
                  S_OK);
        ASSERT_EQ(load(*storage)->Save(copy.get(), false), S_OK);
        // The same expectations run on the stored document and on its saved copy, so they cover
        // reading each format as well as writing, and show that nothing checked here changes on
        // the way.
        for (IStorage* each : {storage.get(), copy.get()}) {
            const auto read = load(*each);
            const auto& object = *read->GetData()->pages.GetAt(1)->object->layers.GetFirst()->object->objects.GetAt(0);
            CV3TableGrid grid = dynamic_cast<const CV3Table&>(*object.object).GetGrid();
            ASSERT_EQ(grid.columns.size(), 3);
            ASSERT_EQ(grid.rows.size(), 3);
            EXPECT_EQ(grid.rows[1].size, 18000);
            const CV3TableCell &first = grid.GetCell(0, 0), &low = grid.GetCell(0, 1);
            EXPECT_EQ(grid.GetTextStyle(first)->ToLetters(first.text), "Název");
            EXPECT_EQ(grid.GetTextStyle(first)->size, 12);
            EXPECT_EQ(low.text, "dole");
            EXPECT_EQ(low.vertical, CV3TableCell::Alignment::end);
            EXPECT_EQ(grid.GetTextStyle(low)->size, 18);
            EXPECT_TRUE(grid.GetTextStyle(low)->IsBold());
            EXPECT_EQ(grid.GetTextStyle(low)->color.rgb, RGB(220, 30, 40));
            EXPECT_EQ(grid.GetCell(1, 0).horizontal, CV3TableCell::Alignment::center);
            EXPECT_EQ(grid.GetCell(2, 0).horizontal, CV3TableCell::Alignment::end);
            EXPECT_EQ(grid.BorderOf(0, 0, Side::top).width, 500);
            // Neighbours share a border: the left one of a cell is the right one of the cell
            // before it, and the top one is the bottom one of the cell above.
            EXPECT_EQ(grid.BorderOf(1, 0, Side::left).width, 200);
            EXPECT_EQ(grid.BorderOf(1, 1, Side::top).color->rgb, RGB(0, 0, 120));
            EXPECT_FALSE(grid.GetCell(1, 1).background);
        }
    }
}

TEST_F(Tables, columnsAndRowsComeAndGo) {
    CV3TableGrid grid = table->GetGrid();
    grid.InsertColumn(1, 5000);
    grid.InsertRow(2, 4000);
    // An index equal to the number of rows or columns appends, as row 2 does here. Column 1 moves
    // the former columns 1 and 2 to the right.
    EXPECT_EQ(textsOf(grid), "0-12/3-45/----/");
    grid.InsertColumn(4, 5000);
    grid.InsertRow(0, 4000);
    EXPECT_EQ(textsOf(grid), "-----/0-12-/3-45-/-----/");
    table->SetGrid(grid, nullptr);
    // Two columns of 5000 widen the frame from 30000 to 40000, and two rows of 4000 raise its
    // height from 20000 to 28000. The upper left corner stays.
    EXPECT_EQ(table->GetFrame(), (RECT{1000, 2000, 41000, 30000}));
    // Cell rectangles count from the corner of the grid, not of the page: column 0 takes 10000 and
    // row 0 takes 4000 before this cell.
    EXPECT_EQ(grid.GetCellRect(1, 1), (RECT{10000, 4000, 15000, 14000}));

    grid = CV3TableGrid(2, 2, {100, 100});
    for (const Side side : {Side::left, Side::top, Side::right, Side::bottom})
        grid.BorderOf(1, 1, side) = border(70);
    // The left and top borders of cell 1, 1 are found in its neighbours, as their right and bottom
    // borders.
    EXPECT_EQ(grid.GetCell(0, 1).right.width, 70);
    EXPECT_EQ(grid.GetCell(1, 0).bottom.width, 70);
    EXPECT_EQ(grid.GetOuterBorders(), (RECT{0, 0, 70, 70}));
    EXPECT_TRUE(grid.RemoveColumn(1));
    EXPECT_FALSE(grid.GetCell(0, 1).right.color); // was removed with the neighbouring column
    // The last column and the last row can't be removed, so a grid keeps at least one cell.
    EXPECT_FALSE(grid.RemoveColumn(0));
    EXPECT_TRUE(grid.RemoveRow(0));
    EXPECT_FALSE(grid.RemoveRow(0));
}

TEST_F(Tables, bordersWithinASelection) {
    CV3TableGrid grid = table->GetGrid();
    // Selects columns 1 and 2 in both rows. Only borders between two selected cells may change,
    // not those around the selection.
    grid.SetInnerBorders([](size_t column, size_t) { return column > 0; }, border(9));
    std::string found;
    for (size_t row = 0; row < 2; ++row)
        for (size_t column = 0; column < 3; ++column)
            found += std::to_string(
                (grid.GetCell(column, row).right.width + 2 * grid.GetCell(column, row).bottom.width) / 9);
    EXPECT_EQ(found, "032010");
}

TEST_F(Tables, growWithTheirFrame) {
    // Doubles all horizontal positions, so 1000 becomes 2000, 31000 becomes 62000, and each column
    // grows from 10000 to 20000.
    table->MapRect({0, 0, 100, 100}, {0, 0, 200, 100}, nullptr);
    EXPECT_EQ(table->GetFrame(), (RECT{2000, 2000, 62000, 22000}));
    EXPECT_EQ(table->GetGrid().columns[2].size, 20000);
    table->Move({10, 20}, nullptr);
    table->Rotate({0, 0}, 90, nullptr);
    table->Mirror({0, 0}, {1, 0}, nullptr);
    // Only the move shows, by 10 and 20. Turning and mirroring leave the frame of a table alone.
    EXPECT_EQ(table->GetFrame(), (RECT{2010, 2020, 62010, 22020}));

    CV3TableGrid grid = table->GetGrid();
    grid.columns.resize(0);
    grid = CV3TableGrid(2, 2, {0, 4000});
    grid.columns[0].size = 2000;
    grid.columns[1].size = 8000;
    grid.Grow({-4000, -4000}); // columns are hidden if they get too narrow, rows keep a minimum height
    EXPECT_TRUE(grid.columns[0].isHidden);
    // The hidden column keeps its size of 2000 but no longer counts. The visible width falls from
    // 10000 to 6000, which is the 4000 asked for.
    EXPECT_EQ(grid.columns[0].size, 2000);
    EXPECT_EQ(grid.columns[1].size, 6000);
    EXPECT_EQ(grid.rows[0].size, 1270);
}

TEST_F(Tables, changesHaveTheirWayBack) {
    document.BeginUndoStep();
    // Mapping changes only the frame and not the texts, so the state needs the right edge as well.
    const auto state = [&] { return testing::PrintToString(table->GetFrame().right) + textsOf(table->GetGrid()); };
    const std::function<void(const CV3Place*)> changes[] = {
        [&](const CV3Place* undo) {
            CV3TableGrid grid = table->GetGrid();
            grid.RemoveColumn(0);
            table->SetGrid(grid, undo);
        },
        [&](const CV3Place* undo) {
            table->MapRect({0, 0, 100, 100}, {0, 0, 57, 100}, undo);
        },
        [&](const CV3Place* undo) { table->BuildGrid(5, 5, undo); },
    };
    for (const auto& change : changes) {
        const std::string before = state();
        change(&place);
        const std::string after = state();
        EXPECT_NE(before, after);
        // Taking a record back files a new one for the opposite direction, which the next round
        // takes. Four rounds thus cover undo, redo, and both once more. The records are fetched
        // before takeBack runs, so each round finds exactly one.
        for (const std::string& expected : {before, after, before, after}) {
            const auto records = document.TakeUndoRecords();
            ASSERT_EQ(records.size(), 1);
            records[0].takeBack();
            EXPECT_EQ(state(), expected);
        }
        // Drops the record left by the last round, which would otherwise be counted with the next
        // change.
        document.TakeUndoRecords();
    }
}

// Cells without a border get a part of the table's outline at its edge, and a grey line inside.
TEST_F(Tables, areSentWithTheirLookIfTheyShowIt) {
    ASSERT_TRUE(DrawingLibrary::open());
    CV3Fill fill;
    fill.kind = CV3Fill::solid;
    CV3Shadow shadow;
    shadow.type = CV3Shadow::colored;
    table->SetFill(fill, nullptr);
    table->SetShadow(shadow, nullptr);
    CV3Pen pen;
    pen.style = 0;
    table->SetPen(pen, nullptr);
    for (const bool shows : {true, false}) {
        CV3TableGrid grid = table->GetGrid();
        grid.showsLines = shows;
        grid.GetCell(0, 0).right = border(70);
        table->SetGrid(grid, nullptr);
        const auto listener = Holder<RecordListener>::take(new RecordListener);
        V3Conversion conversion(*listener, nullptr);
        ASSERT_TRUE(conversion.Send(*table));
        // A copy of the record's bytes. The pointers to cells and lines below point into it, so it
        // must outlive them.
        auto bytes = listener->records.back();
        const tagVNXTRANSPORTHEADER& record = listener->at(listener->records.size() - 1);
        ASSERT_EQ(record.references, 3);
        EXPECT_EQ(referenceAt(record, 0).id != -1, shows);
        EXPECT_EQ(referenceAt(record, 2).id != -1, shows);
        tagTABLEDATA* data = tableValidatePtr(bytes.data() + sizeof(ObjectRecordHead),
                                              uint32_t(bytes.size() - sizeof(ObjectRecordHead)));
        const auto* cells = itemsAt<tagTABLEDATA::Cell>(data, data->firstCell);
        const auto* lines = itemsAt<tagTABLEDATA::Line>(data, data->firstLine);
        constexpr auto right = tagTABLEDATA::Cell::rightPen, bottom = tagTABLEDATA::Cell::bottomPen;
        const int32_t outline = lines[0].style, inner = cells[1].styles[right], own = cells[0].styles[right];
        // With lines shown, the three pens differ from each other and from -1, which stands for no
        // pen. Otherwise two values remain: the cell's own border stays, the others are -1.
        EXPECT_EQ(std::set({own, outline, inner, -1}).size(), shows ? 4 : 2);
        EXPECT_EQ(cells[0].styles[bottom], inner);
        EXPECT_EQ(cells[2].styles[right], outline);
        EXPECT_EQ(cells[3].styles[bottom], outline);
        EXPECT_EQ(lines[4].style, outline);
    }
    DrawingLibrary::close();
}

// Sizes are relative to the average. The last one makes the sum exact.
TEST_F(Tables, areSentWithRelativeSizes) {
    ASSERT_TRUE(DrawingLibrary::open());
    CV3TableGrid grid = table->GetGrid();
    // Widths of 1000, 2000 and 3000 have an average of 2000, which gives 0.5, 1 and 1.5. The two
    // equal rows come first with 1 each.
    for (size_t i = 0; i < 3; ++i)
        grid.columns[i].size = int32_t(1000 * (i + 1));
    grid.GetCell(1, 1).vertical = CV3TableCell::Alignment::center;
    grid.showsLines = false;
    grid.GetCell(1, 1).right = {0, 100, std::make_shared<CV3Color>()}; // invisible, since its style is 0
    table->SetGrid(grid, nullptr);
    const auto listener = Holder<RecordListener>::take(new RecordListener);
    V3Conversion conversion(*listener, nullptr);
    ASSERT_TRUE(conversion.Send(*table));
    auto bytes = listener->records.back();
    EXPECT_EQ(listener->types().back(), 0x8000003B);
    tagTABLEDATA* data =
        tableValidatePtr(bytes.data() + sizeof(ObjectRecordHead), uint32_t(bytes.size() - sizeof(ObjectRecordHead)));
    ASSERT_NE(data, nullptr);
    const auto* lines = itemsAt<tagTABLEDATA::Line>(data, data->firstLine);
    const float expected[] = {1, 1, 0.5f, 1, 1.5f};
    for (size_t i = 0; i < std::size(expected); ++i)
        EXPECT_FLOAT_EQ(lines[i].size, expected[i]);
    // Index 4 is column 1 of row 1, the cell changed above.
    const auto& cell = itemsAt<tagTABLEDATA::Cell>(data, data->firstCell)[4];
    EXPECT_EQ(cell.flags, TextPlace::middle | TextPlace::unbroken);
    EXPECT_GE(cell.styles[tagTABLEDATA::Cell::text], 100);
    EXPECT_EQ(cell.styles[tagTABLEDATA::Cell::rightPen], -1);
    DrawingLibrary::close();
}

TEST_F(Tables, columnsHaveLetters) {
    // Labels use the 23 letters from A to W. One letter covers 0 to 22, two cover the next 23 * 23
    // = 529 numbers up to 551, so 552 is the first with three.
    const std::pair<size_t, const char*> labels[] = {{0, "A"},   {22, "W"},   {23, "AA"},  {45, "AW"},
                                                     {46, "BA"}, {528, "VW"}, {529, "WA"}, {552, "AAA"}};
    for (const auto& [number, label] : labels)
        EXPECT_EQ(CV3TableGrid::ColumnLabel(number), label);
}

TEST(Table2Line, addsAHalfAndCuts) {
    const POINT from{0, 0}, to{10, -10};
    POINT out;
    // A quarter of the way is 2.5 and -2.5; adding a half gives 3 and -2. Cutting goes towards
    // zero: -0.7 + 0.5 = -0.2 becomes 0, and at the end -9.5 becomes -9, not -10.
    const std::pair<double, POINT> places[] = {{0.25, {3, -2}}, {0.07, {1, 0}}, {1, {10, -9}}};
    for (const auto& [part, expected] : places) {
        table2Line(&from, &to, &part, &out);
        EXPECT_EQ(out, expected);
    }
}
} // namespace
