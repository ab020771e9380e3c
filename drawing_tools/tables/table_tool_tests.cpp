// Editing tables.
#include <random>

#include "drawing/plugins/tool_input.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/global_ui.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/standard/standard_page.h"
#include "drawing_tools/tables/table_commands.h"
#include "drawing_tools/tables/test_table.h"
#include "drawing_tools/texts/text_commands.h"
#include "platform/windows/controls/text_clipboard.h"

namespace {
// The two points lie among the cells; those of the next one both have y = 30, which is in the bar
// with the buttons of the columns.
const MarkedTool cells("Table",
                       [](TestPage& page) {
                           addTable(page, 3, 4, {"a", "b"});
                           page.start<CTableTool>();
                       },
                       {60, 60}, {150, 110});
const MarkedTool lines("TableColumns",
                       [](TestPage& page) {
                           addTable(page, 3, 4);
                           page.start<CTableTool>();
                       },
                       {90, 30}, {150, 30});

// The tests aim with pixels. Rows are 30 high and the first one ends at y = 70, so y = 50, 80, 110
// and 140 hit rows 0 to 3. The first column ends at x = 90; x = 60, 100 and 150 hit columns 0, 1
// and 2. The buttons of rows have x = 30, those of columns y = 30. A table placed elsewhere would
// need other points in nearly all tests.
class Tables : public testing::Test {
protected:
    Tables() {
        // The texts fill the cells row by row: "Path" is the fifth and comes to {1, 0}. The seven
        // texts leave {1, 3} and the last two rows without any, which the tests of empty cells
        // rely on.
        addTable(page, 4, 4, {"Lake", "30", "18.00", "", "Path", "45", "29.00"});
        activateView(page);
        tool = page.start<CTableTool>();
        page.settle();
    }
    std::string textAt(CellPlace at) const {
        // Makes the tool store a text that is still being edited. Otherwise the table would be
        // read without the letters typed last.
        page.document->RefreshTools();
        return textIn(page, selectedTable(page), at);
    }
    TextPage page;
    Holder<CTableTool> tool;
};

TEST_F(Tables, AreWrittenInto) {
    memoryHost().doubleClick(page.window, {60, 55});
    memoryHost().press(VK_HOME);
    memoryHost().type("My ");
    page.expectWhole("somebody writes");
    EXPECT_EQ(textAt({0, 0}), "My Lake");
    // While a text is edited, the key goes on to the cell below and edits that one, with the caret
    // before its text: "Old " is put in front of "Path".
    memoryHost().press(VK_DOWN);
    memoryHost().type("Old ");
    memoryHost().press(VK_ESCAPE);
    EXPECT_EQ(textAt({1, 0}), "Old Path");
    // After Escape the cell is only selected. The arrow then moves the selection, and typing
    // replaces "45" instead of adding to it.
    memoryHost().press(VK_RIGHT);
    memoryHost().type("70");
    // Sent to the tools directly because the result matters: S_OK says that the key was used to
    // end the editing, S_FALSE that nothing was left to end.
    ValueEvent escape{.value = escapeKey};
    EXPECT_EQ(page.tools->SendEvent(nullptr, ToolEvent::key, &escape), S_OK);
    EXPECT_EQ(textAt({1, 1}), "70") << "in place of what was there";
    EXPECT_EQ(page.tools->SendEvent(nullptr, ToolEvent::key, &escape), S_FALSE) << "now the table can be left";
    page.expectWhole("it is stored");
}

TEST_F(Tables, KeepWhatWasTypedWhenAnotherToolComes) {
    // Nothing was clicked before: the selection of a new tool begins at {0, 0}, so this key leads
    // to {0, 1}, which contains "30".
    memoryHost().press(VK_RIGHT);
    memoryHost().type("70");
    // Comes while "70" is still being edited. The tool has to store it as an undo step of its own,
    // which the single undo below takes back.
    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    EXPECT_EQ(textAt({0, 1}), "70");
    page.undo->Undo();
    EXPECT_EQ(textAt({0, 1}), "30");
}

// Lists the borders whose pen differs, each name followed by a space, such as "10right " for the
// right border of row 1, column 0. A cell has pens only for its right and bottom borders. The left
// border of a row and the top border of a column at the edge of the table belong to the line
// itself and are listed as "row0" or "column0".
std::string changedPens(const EditedTable& before, const EditedTable& now) {
    std::string all;
    const auto compare = [&](const std::string& name, int32_t a, int32_t b) {
        if (a != b) all += name + " ";
    };
    // The order of these loops is that of the expected strings: row by row, right before bottom,
    // and the lines after all cells. Both tables need the same number of rows and columns, as
    // `before` is read with the indices of `now`.
    for (int row = 0; row < now.rows(); ++row)
        for (int column = 0; column < now.columns(); ++column) {
            const auto& a = before.at({row, column}).styles;
            const auto& b = now.at({row, column}).styles;
            const std::string cell = std::to_string(row) + std::to_string(column);
            compare(cell + "right", a[EditedTable::Cell::rightPen], b[EditedTable::Cell::rightPen]);
            compare(cell + "bottom", a[EditedTable::Cell::bottomPen], b[EditedTable::Cell::bottomPen]);
        }
    for (const auto axis : {EditedTable::ofRows, EditedTable::ofColumns})
        for (size_t i = 0; i < now.lines[axis].size(); ++i)
            compare((axis == EditedTable::ofRows ? "row" : "column") + std::to_string(i), before.lines[axis][i].style,
                    now.lines[axis][i].style);
    return all;
}

TEST_F(Tables, DrawTheBordersThatTheHostChose) {
    using namespace TableCommands;
    const EditedTable before = selectedTable(page);
    // The drag from {100, 80} to {150, 110} selects the cells {1, 1} to {2, 2}. Their left borders
    // are the right pens of {1, 0} and {2, 0}, hence "10right 20right ". A drag inside one cell
    // selects no inner border and changes nothing. From {60, 50} the selection touches the edge of
    // the table, where the pens of the lines change instead.
    const struct {
        int border;
        POINT from, to; // in pixels
        const char* changed;
    } cases[] = {{leftBorders, {100, 80}, {150, 110}, "10right 20right "},
                 {topBorders, {100, 80}, {150, 110}, "01bottom 02bottom "},
                 {rightBorders, {100, 80}, {150, 110}, "12right 22right "},
                 {bottomBorders, {100, 80}, {150, 110}, "21bottom 22bottom "},
                 {innerBorders, {100, 80}, {150, 110}, "11right 11bottom 12bottom 21right "},
                 {innerBorders, {100, 80}, {101, 81}, ""},
                 {leftBorders, {60, 50}, {100, 80}, "row0 row1 "},
                 {topBorders, {60, 50}, {100, 80}, "column0 column1 "}};
    for (const auto& [border, from, to, changed] : cases) {
        SCOPED_TRACE(border);
        memoryHost().drag(page.window, from, to);
        page.switchOn(border);
        page.commands->invoke(ObjectCommands::applyPen, 0);
        EXPECT_EQ(changedPens(before, selectedTable(page)), changed);
        // The switches of the host stay on until they are switched off, so the next case would
        // draw this border too.
        switchCommand(page.ofDocument.get(), UIStates::document, border, 1, false);
        // A case without changes creates no undo step. An undo would then take back something done
        // before this loop.
        if (*changed) page.undo->Undo();
        page.selection->SelectAll(1);
    }
}

TEST_F(Tables, ChangeWhatIsSelected) {
    memoryHost().click(page.window, {30, 85}); // the button of the second row
    page.switchOn(TextCommands::bold);
    page.commands->invoke(TextCommands::bold, 0);
    page.commands->invoke(TableCommands::atBottom, 0);
    const EditedTable now = selectedTable(page);
    Holder<IVnxStyleList> styles;
    page.document->GetStyleTable(styles.out());
    for (int row = 0; row < 2; ++row) {
        // Column 3 has no text in either row, which shows that the place is also set for empty
        // cells, and only in the selected row.
        EXPECT_EQ(now.at({row, 3}).flags, row == 1 ? TextPlace::bottom : TextPlace::middle);
        memoryHost().click(page.window, {60, 50 + row * 30}); // selects a cell, so that the commands show its style
        EXPECT_EQ(isSwitchedOn(page.ofDocument.get(), UIStates::document, TextCommands::bold), row == 1);
        EXPECT_EQ(isSwitchedOn(page.ofDocument.get(), UIStates::document, TableCommands::atBottom), row == 1);
    }
    memoryHost().click(page.window, {30, 85});
    // With cells selected, this command empties them and leaves the table and its rows in place.
    // Only deleteLines below removes the row.
    page.viewCommands->invoke(ViewCommands::deleteObjects, 0);
    EXPECT_EQ(textAt({1, 0}), "");
    EXPECT_EQ(textAt({0, 0}), "Lake");
    page.commands->invoke(TableCommands::deleteLines, 0);
    EXPECT_EQ(selectedTable(page).rows(), 3);
    // The remaining rows keep their height and the table gets shorter: its lower edge moves from
    // 40 + 4 * 30 = 160 to 40 + 3 * 30 = 130.
    EXPECT_EQ(page.selectedCorners().second.y, page.at({0, 0, 0, 130}).bottom);
}

TEST_F(Tables, LoseTheirOwnFillWhereACellHasNone) {
    Holder<IUnknown> object;
    page.selection->GetObjectAt(page.selection->GetFirstPosition(), object.out());
    const auto table = Holder<IVnxDrawObject>::query(object.get());
    // This fill belongs to the whole object and would be seen behind a cell without a fill. To
    // empty one cell, the tool has to take it from the object and give it to the other cells, of
    // which {3, 3} is checked.
    table->SetStyle(fillRole, blackFill);
    memoryHost().click(page.window, {60, 50});
    page.commands->invoke(ObjectCommands::applyFill, 0); // the host has chosen no fill
    EXPECT_EQ(table->GetStyle(fillRole), IVnxStyleList::noStyle);
    EXPECT_EQ(selectedTable(page).at({0, 0}).styles[EditedTable::Cell::fill], IVnxStyleList::noStyle);
    EXPECT_EQ(selectedTable(page).at({3, 3}).styles[EditedTable::Cell::fill], blackFill);
    page.undo->Undo();
    EXPECT_EQ(table->GetStyle(fillRole), blackFill) << "all of it was one step";
    EXPECT_EQ(selectedTable(page).at({3, 3}).styles[EditedTable::Cell::fill], IVnxStyleList::noStyle);
}

TEST_F(Tables, ExchangeCellsThroughTheClipboard) {
    memoryHost().drag(page.window, {60, 50}, {150, 80});
    page.viewCommands->invoke(ViewCommands::cut, 0);
    // Tabs separate the cells, and each row ends with a line break, the last one too.
    EXPECT_EQ(clipboardText(), "Lake\t30\t18.00\r\nPath\t45\t29.00\r\n");
    EXPECT_EQ(textAt({0, 0}), "none");
    // Three columns and two rows are pasted at {3, 1}. The columns just fit, but there is no row
    // for "Path" and what follows it; the table doesn't grow.
    memoryHost().click(page.window, {100, 140}); // the cells don't all fit into the table
    page.viewCommands->invoke(ViewCommands::paste, 0);
    EXPECT_EQ(textAt({3, 1}), "Lake");
    EXPECT_EQ(textAt({3, 3}), "18.00");
    // A text from elsewhere has to win over the cells that the tool copied before. It has a bare
    // line feed and a shorter second row, and both are accepted.
    setClipboardText("1\t2\n3");
    memoryHost().click(page.window, {60, 50});
    page.viewCommands->invoke(ViewCommands::paste, 0);
    EXPECT_EQ(textAt({0, 1}), "2") << "what others copied since";
    EXPECT_EQ(textAt({1, 0}), "3");
    memoryHost().click(page.window, {30, 30}); // the button that selects everything
    page.viewCommands->invoke(ViewCommands::copy, 0);
    // Empty cells still count: each of the four rows has three tabs. The row that didn't fit is
    // nowhere.
    EXPECT_EQ(clipboardText(), "1\t2\t\t\r\n3\t\t\t\r\n\t\t\t\r\n\tLake\t30\t18.00\r\n");
}

TEST_F(Tables, AreResizedAtTheEdgesOfTheirBars) {
    const EditedTable before = selectedTable(page);
    memoryHost().drag(page.window, {30, 70}, {30, 80});
    // A pixel is 500 units: the row grows from 30 to 40 pixels, which is from 15000 to 20000. The
    // tolerance is a little more than one pixel. The next row keeps its size, so the table grows
    // instead of taking the space from it.
    EXPECT_NEAR(selectedTable(page).sizes(EditedTable::ofRows)[0], 20000, 600);
    EXPECT_NEAR(selectedTable(page).sizes(EditedTable::ofRows)[1], 15000, 2);
    memoryHost().drag(page.window, {90, 30}, {20, 30}); // beyond the beginning of the column, whose width becomes 0
    EXPECT_EQ(selectedTable(page).lines[EditedTable::ofColumns][0].size, 0);
    // Each drag is one step, so two undos lead back to the table as it was.
    page.undo->Undo();
    page.selection->SelectAll(1);
    page.undo->Undo();
    page.selection->SelectAll(1);
    EXPECT_TRUE(selectedTable(page) == before);
}

// With the tools that each document starts. An undo ends the table tool and starts it again.
TEST(EditedCells, AreTakenBackInTheMiddleOfAWord) {
    StandardPage page;
    addTable(page, 3, 3, {"One"});
    page.commands.invoke(ObjectCommands::editObject);
    memoryHost().click(page.window, {100, 85});
    memoryHost().type("tw");
    // Comes while the letters are still being edited; they are taken back together and the cell is
    // empty again.
    EXPECT_EQ(page.undo->Undo(), S_OK);
    const auto text = [&] { return textIn(page, selectedTable(page), {1, 1}); };
    EXPECT_EQ(text(), "");
    // There is no click before this: the tool that the undo started has to select the cell of the
    // previous one.
    memoryHost().type("two");
    page.document->RefreshTools();
    EXPECT_EQ(text(), "two") << "in the same cell";
    memoryHost().press(VK_ESCAPE);
    page.viewCommands.invoke(ViewCommands::copy);
    // The undo and the redo start the tool again between copying and pasting, so the copied cells
    // must outlast it.
    page.undo->Undo();
    page.undo->Redo();
    EXPECT_EQ(text(), "two");
    memoryHost().click(page.window, {60, 115});
    page.viewCommands.invoke(ViewCommands::paste);
    const EditedTable now = selectedTable(page);
    // Compares the IDs of styles, which the plain text on the clipboard couldn't have brought.
    EXPECT_TRUE(std::ranges::equal(now.at({2, 0}).styles, now.at({1, 1}).styles)) << "copied cells keep their looks";
}

TEST(EditedCells, AreThoseThatTheDoubleClickHit) {
    StandardPage page;
    addTable(page, 3, 3);
    page.addRectangle({180, 160, 220, 200});
    page.commands.invoke(ObjectCommands::editObject);
    // Lets the rectangle, which lies apart from the table, be the edited object, so that the
    // double click has to change to the table and find the cell as well.
    memoryHost().click(page.window, {200, 180});
    memoryHost().doubleClick(page.window, {100, 85});
    memoryHost().type("two");
    page.document->RefreshTools();
    EXPECT_EQ(textIn(page, selectedTable(page), {1, 1}), "two");
}

TEST(EditedCells, BeginWithTheOneThatWasClicked) {
    // The table is entered by a double click, or by a single click while another object is being
    // edited. In both cases {1, 1} has to be selected, not {0, 0}, where a new tool begins without
    // a click; "a" would be replaced there.
    for (const bool isOtherEdited : {false, true}) {
        StandardPage page;
        addTable(page, 3, 3, {"a", "b", "c"});
        page.addRectangle({180, 160, 220, 200});
        if (isOtherEdited) {
            page.commands.invoke(ObjectCommands::editObject);
            memoryHost().click(page.window, {200, 180});
            memoryHost().click(page.window, {100, 85});
        } else {
            memoryHost().doubleClick(page.window, {100, 85});
        }
        memoryHost().type("two");
        page.document->RefreshTools();
        const EditedTable table = selectedTable(page);
        EXPECT_EQ(textIn(page, table, {1, 1}), "two") << isOtherEdited;
        EXPECT_EQ(textIn(page, table, {0, 0}), "a");
    }
}

// ---- random actions -------------------------------------------------------------------------------------------------

std::vector<int32_t> stylesOf(const TestPage& page) {
    // Collects the IDs of all styles of these five kinds that the document has. Compared before
    // and after a test, the lists show a style that is still kept though nothing uses it.
    Holder<IVnxStyleList> styles;
    page.document->GetStyleTable(styles.out());
    std::vector<int32_t> all;
    for (const CLSID& kind :
         {CLSID_VnxTextStyle, CLSID_VnxParagraphStyle, CLSID_VnxFontStyle, CLSID_VnxFillStyle, CLSID_VnxPenStyle}) {
        // The position has to start at 0 for each kind, as NextStyle moves it on until there are
        // no more styles.
        int32_t position = 0, style = 0;
        while (styles->NextStyle(kind, &position, &style) == S_OK)
            all.push_back(style);
    }
    return all;
}

// The corners are given in the order of the table's own upper left, upper right, lower right and
// lower left, wherever they are in the view.
struct PlacedTable {
    const char* name;
    ObjectFrame pixels;
};
class AnyGestures : public testing::TestWithParam<PlacedTable> {};

// Does 120 random gestures and checks after each that the picture is what a complete redraw gives.
// At the end, undoing everything has to restore the table and the list of styles.
TEST_P(AnyGestures, LeaveAWholePicture) {
    TextPage page;
    ObjectFrame frame;
    std::ranges::transform(GetParam().pixels, frame.begin(), [&](POINT p) {
        // `at` converts rectangles, so each corner is passed as an empty one.
        const RECT at = page.at({p.x, p.y, p.x, p.y});
        return POINT{at.left, at.top};
    });
    addTable(page, 4, 3, {"One", "2", "", "four"}, &frame);
    // Forgets the steps that made the table. The loop of undos at the end therefore stops at
    // `first` instead of removing the table.
    page.undo->Flush(false);
    const auto before = stylesOf(page);
    const EditedTable first = selectedTable(page);
    const auto global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    const auto dialogs = Holder<TestValues>::take(new TestValues(*global, UIStates::dialogs));
    // The fixed seed repeats the same gestures in each run, so that the step named by a failure
    // can be reached again.
    std::mt19937 random(7);
    const auto upTo = [&](int most) { return int(random() % uint32_t(most + 1)); };
    dialogs->onDialog = [&] {
        using namespace TableDialogs;
        for (const int item : {runInsert, runSizes})
            dialogs->values[item] = 1;
        for (const int item : {rowPlace, columnPlace, newRows, newColumns})
            dialogs->values[item] = upTo(2);
        // Heights from 0 to 15000, which is up to 30 pixels; rows without any height are included.
        dialogs->values[rowHeight] = upTo(30) * 500;
    };
    activateView(page);
    auto tool = page.start<CTableTool>();

    constexpr int keys[] = {VK_LEFT, VK_RIGHT, VK_UP,     VK_DOWN, VK_PRIOR, VK_NEXT,
                            VK_HOME, VK_END,   VK_RETURN, VK_F2,   VK_F3,    VK_ESCAPE};
    // 0 is there twice so that about half of the gestures come without a held key.
    constexpr int held[] = {0, 0, VK_SHIFT, VK_CONTROL};
    const auto point = [&] { return POINT{upTo(TestPage::side - 1), upTo(TestPage::side - 1)}; };
    for (int step = 0; step < 120; ++step) {
        std::string what;
        const int modifier = held[upTo(3)];
        const int gesture = upTo(9);
        if (modifier) memoryHost().holdKey(modifier);
        switch (gesture) {
        case 0:
        case 1: memoryHost().click(page.window, point()); break;
        case 2:
        case 3: memoryHost().drag(page.window, point(), point()); break;
        case 4:
        case 5:
            for (int i = 0; i < 3; ++i)
                memoryHost().press(keys[upTo(11)]);
            break;
        case 6: memoryHost().doubleClick(page.window, point()); break;
        case 7: memoryHost().type("x y"); break;
        // Needs six commands with consecutive numbers, beginning with `sizes`.
        case 8: page.commands->invoke(TableCommands::sizes + upTo(5), 0); break;
        default:
            dialogs->dialog = upTo(1) ? TableDialogs::runInsert : TableDialogs::runSizes;
            page.viewCommands->invoke(std::array{ViewCommands::selectAll, ViewCommands::deleteObjects,
                                                 ViewCommands::copy, ViewCommands::cut, ViewCommands::paste}[upTo(4)],
                                      0);
        }
        if (modifier) memoryHost().releaseKey(modifier);
        page.settle();
        // The pixels as the updates of the tool left them, compared with those after the whole
        // view is drawn again. A difference is a trace of old feedback or a place that wasn't
        // updated. The test stops there, as the following steps could fail for the same reason.
        const auto shown = page.pixels();
        page.view->Update(nullptr, nullptr);
        ASSERT_TRUE(shown == page.pixels()) << "step " << step << ", gesture " << gesture;
        const EditedTable now = selectedTable(page);
        // Edges are fractions of the size of the table, so the last one has to stay at 1, whatever
        // was inserted, deleted or resized.
        for (const auto axis : {EditedTable::ofRows, EditedTable::ofColumns})
            EXPECT_NEAR(now.edges(axis).back(), 1, 1e-5) << "step " << step << ", gesture " << gesture;
    }
    dialogs->unregister();
    // Stores a text that is still being edited as one more step, so this has to come before the
    // undos.
    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    tool.reset();
    while (page.undo->Undo() == S_OK) {
    }
    page.selection->SelectAll(1);
    EXPECT_TRUE(selectedTable(page) == first);
    // Steps that could be redone may still hold styles, so they are dropped before the styles are
    // compared.
    page.undo->Flush(false);
    EXPECT_EQ(stylesOf(page), before) << "each use of a style was given back";
}
// The first edge runs to the right, to the left, obliquely downwards and straight up, so that
// mapping, hits and feedback are tried in different directions.
const PlacedTable placed[] = {{"Upright", {{{60, 50}, {200, 50}, {200, 160}, {60, 160}}}},
                              {"Mirrored", {{{200, 50}, {60, 50}, {60, 160}, {200, 160}}}},
                              {"Turned", {{{120, 40}, {200, 110}, {130, 190}, {50, 120}}}},
                              {"TurnedAndMirrored", {{{60, 190}, {60, 60}, {180, 60}, {180, 190}}}}};
// The names become part of the test names, so they must be unique and consist of letters and
// digits.
INSTANTIATE_TEST_SUITE_P(Tables, AnyGestures, testing::ValuesIn(placed),
                         [](const auto& each) { return each.param.name; });
} // namespace
