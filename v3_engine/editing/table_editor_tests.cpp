// Tables are edited with mouse and keyboard, as in a window.
#include <cstring>
#include <random>

#include "platform/base/memory_block.h"
#include "platform/base/text.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/component.h"
#include "platform/windows/test_window.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/editors.h"
#include "v3_engine/editing/table_block.h"
#include "v3_engine/editing/table_places.h"
#include "v3_engine/texts/char_measure.h"
#include "v3_engine/views/interfaces.h"

namespace {
using Cells = std::vector<V3CopiedCell>;

// A table of three columns and two rows with the texts a to f.
class TableEditing : public testing::Test {
protected:
    // The order matters: the layer is looked up in the page, the table is inserted at both, and
    // the editor needs the view. The table is inserted without corners or cells, which are then
    // set directly on it.
    void SetUp() override {
        document = loadOldDrawing("rectangle");
        data = document->GetData();
        setNotifySink(status.get());
        place.page = data->pages.GetAt(1)->shared_from_this();
        place.layer = (*place.page)->layers.GetFirst()->shared_from_this();
        table = std::make_shared<CV3Table>();
        place.object = data->InsertObject(place, table, nullptr, false).shared_from_this();
        const RECT& page = data->GetMeasure().page;
        const LONG left = page.left + 30000, top = page.top + 30000;
        // 60000 by 40000 units for three columns and two rows make 20000 for each, the size from
        // which edgesOfHeadsChangeSizes calculates.
        table->SetCorners({POINT{left, top}, {left + 60000, top}, {left + 60000, top + 40000}, {left, top + 40000}},
                          nullptr);
        table->BuildGrid(3, 2, nullptr);
        // The grid is changed as a copy and set as a whole. The index runs row by row: i = 4 gives
        // column 1 and row 1, so B2 gets "e".
        CV3TableGrid grid = table->GetGrid();
        for (size_t i = 0; i < 6; ++i)
            grid.GetCell(i % 3, i / 3).text = char('a' + i);
        table->SetGrid(grid, nullptr);
        Holder<IV3Views>::query(document.get())->CreateView(view.out(), window);
        view->SetCurrentPage(1);
        startEditing(*data, editorFor(place, *data, editView()));
        SetFocus(window);
    }
    // The view is released while the window still exists. From then on the window's answer finds
    // no view and passes it no more messages.
    void TearDown() override {
        view.reset();
        setNotifySink({});
    }

    V3EditView& editView() const { return dynamic_cast<V3EditView&>(*view); }
    // Reads the table and not the edit field, so a text that is still being typed doesn't appear
    // here. Each row ends with a slash, and "-" stands for an empty cell: with A1 cleared the
    // result is "-bc/def/".
    std::string texts() const {
        const CV3TableGrid& grid = table->GetGrid();
        std::string texts;
        for (size_t row = 0; row < grid.rows.size(); ++row, texts += '/')
            for (size_t column = 0; column < grid.columns.size(); ++column) {
                const CV3TableCell& cell = grid.GetCell(column, row);
                const CV3TextStyle* const style = grid.GetTextStyle(cell);
                texts += cell.text.empty() ? "-" : (style ? *style : plainTextStyle()).ToLetters(cell.text);
            }
        return texts;
    }
    // "B2" is a cell, "B" and "2" are the headers of its column and row, "*" is the corner between the headers.
    POINT pixelAt(std::string_view name) const {
        // The places are calculated anew in each call, because resizing, scrolling and zooming
        // move the cells on the screen.
        const V3TablePlaces places(*table, editView().GetMapper());
        const bool hasColumn = std::isalpha(name.front());
        // "B2" gives column 1 and row 1. Only one letter and one digit are read, so rows end at 9.
        const size_t column = hasColumn ? size_t(name.front() - 'A') : 0;
        const size_t row = std::isdigit(name.back()) ? size_t(name.back() - '1') : 0;
        const RECT at = name == "*"        ? places.GetCorner()
                        : name.size() == 2 ? places.GetCell({column, row})
                        : hasColumn        ? places.GetColumnHead(column)
                                           : places.GetRowHead(row);
        // The middle of a header is never taken for an edge, since an edge reaches at most a
        // quarter of the column or row into it.
        return {(at.left + at.right) / 2, (at.top + at.bottom) / 2};
    }
    // Clicks and drags: "A1 ^B2-C2 +3", with ^ for Ctrl and + for Shift.
    void point(const std::string& script) const {
        std::istringstream words(script);
        for (std::string word; words >> word;) {
            // A word has at most one sign, which is removed before the names are read: "^B2-C2"
            // becomes a drag from B2 to C2 with MK_CONTROL.
            const unsigned keys = word[0] == '^' ? unsigned(MK_CONTROL) : word[0] == '+' ? unsigned(MK_SHIFT) : 0;
            if (keys) word.erase(0, 1);
            const size_t way = word.find('-');
            if (way == std::string::npos)
                memoryHost().click(window, pixelAt(word), 1, keys);
            else
                memoryHost().drag(window, pixelAt(word.substr(0, way)), pixelAt(word.substr(way + 1)), 1, keys);
        }
    }
    // Types letters, and keys that are written as names: "<Enter>".
    static void type(std::string_view script) {
        constexpr std::pair<std::string_view, int> keys[] = {
            {"<Enter>", VK_RETURN}, {"<Left>", VK_LEFT},     {"<Right>", VK_RIGHT}, {"<Up>", VK_UP},
            {"<Down>", VK_DOWN},    {"<Delete>", VK_DELETE}, {"<F2>", VK_F1 + 1},   {"<Escape>", VK_ESCAPE}};
        while (!script.empty()) {
            // Names are tried first, so "<F2>" is one key and not four letters.
            const auto key =
                std::ranges::find_if(keys, [&](const auto& each) { return script.starts_with(each.first); });
            // Without a name, everything up to the next border is typed in one call, which keeps
            // the two UTF-8 bytes of "Ж" together.
            const size_t size = key == std::end(keys) ? nextBorder(script, 0) : key->first.size();
            key == std::end(keys) ? memoryHost().type(script.substr(0, size)) : memoryHost().press(key->second);
            script.remove_prefix(size);
        }
    }
    // Puts a block of bytes on the clipboard in the given format. It returns void because
    // ASSERT_TRUE can only be used in such functions.
    static void offer(const char* format, std::span<const uint8_t> bytes) {
        const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
        // The lock is a temporary that ends with this statement, before the clipboard gets the
        // block.
        std::memcpy(BlockLock(block).get(), bytes.data(), bytes.size());
        ASSERT_TRUE(OpenClipboard(nullptr));
        // Removes what earlier copies left behind, so that a paste finds only the offered format.
        EmptyClipboard();
        // After this call has succeeded the block belongs to the system and must not be freed
        // here.
        SetClipboardData(RegisterClipboardFormat(format), block);
        CloseClipboard();
    }

    Holder<CV3Document> document;
    CV3DocData* data = nullptr;
    CV3Place place;
    std::shared_ptr<CV3Table> table;
    // Keeps the last text of each pane, so a test can read it after the action that caused it.
    struct StatusLine final : Component<IV3Notify> {
        HRESULT Notify(intptr_t, intptr_t) override { return S_OK; }
        HRESULT ShowStatusText(int32_t pane, const char* text) override { return panes[pane] = text, S_OK; }
        std::map<int32_t, std::string> panes;
    };
    const Holder<StatusLine> status = Holder<StatusLine>::take(new StatusLine);
    Holder<IV3View> view;
    // Declared after view and therefore destroyed before it: the answer refers to view, which must
    // still exist when the last messages arrive.
    TestWindow window{"view",
                      {0, 0, 600, 800},
                      {.style = WS_VISIBLE | WS_POPUP,
                       .answer = [this](UINT code, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
                           const MSG message{window, code, wParam, lParam};
                           // The window exists before SetUp creates the view, hence the check for
                           // one. Messages that the view doesn't process are left to the window.
                           if (view && view->ProcessMessage(&message) == S_OK) return 0;
                           return std::nullopt;
                       }}};
};

// Deleting makes the selection visible: the cells that turn into "-" were selected. A single step
// back has to restore them all, so a deletion must be one undo step however many cells it clears.
TEST_F(TableEditing, selectsARangeBesideWhatCtrlKept) {
    // The status shows the column and row of the current cell, counted from 1. That is where the
    // last range began: "C2 +B1" extends the range to B1, but the status stays at column 3 and row
    // 2.
    const struct {
        const char *script, *left; // left: the texts after the selected ones were deleted
        const char* status;
    } cases[] = {
        {"B1", "a-c/def/", " dx:  2  dy:  1"},
        {"B", "a-c/d-f/", " dx:  2  dy:  1"},
        {"A-C", "---/---/", " dx:  1  dy:  1"},
        {"2", "abc/---/", " dx:  1  dy:  2"},
        {"*", "---/---/", " dx:  1  dy:  1"},
        {"A1 C2", "abc/de-/", " dx:  3  dy:  2"},
        {"A1-B2", "--c/--f/", " dx:  1  dy:  1"},
        {"C2 +B1", "a--/d--/", " dx:  3  dy:  2"},
        {"A1-B1 ^C2", "--c/de-/", " dx:  3  dy:  2"},
        {"A1 ^C1-C2 +B1", "---/def/", " dx:  3  dy:  1"}, // the last range gets smaller, the kept ones stay
        {"A ^2", "-bc/---/", " dx:  1  dy:  2"},
        {"A1 ^C2 B1", "a-c/def/", " dx:  2  dy:  1"},
    };
    // The selection of one case is still there when the next begins, so each script has to start
    // with a word without ^ or +, which replaces it.
    for (const auto& [script, left, current] : cases) {
        SCOPED_TRACE(script);
        point(script);
        EXPECT_EQ(status->panes[2], current);
        type("<Delete>");
        EXPECT_EQ(texts(), left);
        EXPECT_TRUE(data->TakeBackStep());
        EXPECT_EQ(texts(), "abc/def/");
    }
    // A right click on a selected cell doesn't change the selection.
    point("A1-B1");
    memoryHost().click(window, pixelAt("B1"), 2);
    type("<Delete>");
    EXPECT_EQ(texts(), "--c/def/");
    // A right click outside of the selection does select: C1, then column B, then row 2. Nothing
    // is taken back in between, so each expected text builds on the one before.
    memoryHost().click(window, pixelAt("C1"), 2);
    type("<Delete>");
    EXPECT_EQ(texts(), "---/def/");
    memoryHost().click(window, pixelAt("B"), 2);
    type("<Delete>");
    EXPECT_EQ(texts(), "---/d-f/");
    memoryHost().click(window, pixelAt("2"), 2);
    type("<Delete>");
    EXPECT_EQ(texts(), "---/---/");
}

TEST_F(TableEditing, keysMoveUnlessATextIsBeingChanged) {
    const struct {
        const char *script, *after;
    } cases[] = {
        {"7<Enter>8<Enter>", "7bc/8ef/"}, // in the last row the current cell stays
        {"7<Right>8<Down>9<Left>x<Up>", "78c/x9f/"},
        {"<F2>x<Left><Left>y<Enter>", "yaxbc/def/"},
        {"<F2>x<Escape><Right>y<Escape>", "abc/def/"},
        {"x<F2><Left>y<Enter>", "yxbc/def/"},
        {"<Delete><Right><F2><Left><Delete><Enter>", "--c/def/"},
        {"Ж<Enter>", "Жbc/def/"}, // the cell gets the character set that has the letter
    };
    // Typing at once replaces the text of a cell, and arrows then store it and move on. <F2> keeps
    // the text and gives the arrows to the caret: in the third case "a" becomes "ax", two steps
    // left lead to its start, and "y" makes it "yax".
    for (const auto& [script, after] : cases) {
        SCOPED_TRACE(script);
        point("A1");
        type(script);
        EXPECT_EQ(texts(), after);
        // The scripts store different numbers of texts, so steps are taken back until none is
        // left. This relies on SetUp leaving no step that could be undone.
        while (data->TakeBackStep()) {
        }
        EXPECT_EQ(texts(), "abc/def/");
    }
    // A double click opens the text of B2 without clearing it, so "!" is appended. Until the field
    // is closed, the table still has the old text.
    memoryHost().doubleClick(window, pixelAt("B2"));
    type("!");
    EXPECT_EQ(texts(), "abc/def/");
    point("A1");
    EXPECT_EQ(texts(), "abc/de!f/") << "a click elsewhere stores the text";
    EXPECT_TRUE(data->editor);
    type("x");
    // This point is near the lower right corner of the window, outside of the table. A click there
    // stores the "x" of A1 and also ends the editor, so a new one has to be started below.
    memoryHost().click(window, {590, 790});
    EXPECT_FALSE(data->editor);
    EXPECT_EQ(texts(), "xbc/de!f/");

    startEditing(*data, editorFor(place, *data, editView()));
    point("A1");
    for (int i = 0; i < 3; ++i)
        view->Zoom(IV3View::zoomIn, nullptr);
    for (const char* const cell : {"A1", "B1", "C1"}) {
        // <Enter> goes down to A2 and <Up> returns, so the first script ends in A1 again. Each
        // <Right> then goes one cell further, and the mapper is fetched anew because the view may
        // have scrolled.
        type(cell == std::string_view("A1") ? "<Left><F2><Enter><Up>" : "<Right>");
        EXPECT_TRUE(editView().GetMapper().GetDeviceRect().contains(pixelAt(cell))) << cell << " can't be seen";
    }
}

TEST_F(TableEditing, edgesOfHeadsChangeSizes) {
    // These places belong to the table before any drag. After the first one the edge is at x + 20,
    // which is where the second drag has to begin.
    const V3TablePlaces places(*table, editView().GetMapper());
    const CV3Mapper mapper = editView().GetMapper();
    const RECT column = places.GetColumnHead(0), row = places.GetRowHead(1);
    // x is exactly the edge between the first two columns. It counts as part of the second one but
    // is within reach of the edge, so the first column is resized.
    const LONG x = column.right, y = column.top + 5, frame = table->GetFrame().right;
    memoryHost().drag(window, {x, y}, {x + 20, y});
    const int32_t wider = table->GetGrid().columns[0].size;
    // The width results from whole pixels, so rounding may make it differ by a few units.
    EXPECT_NEAR(wider, 20000 + mapper.DeviceToDocLengthX(20), 2);
    EXPECT_EQ(table->GetFrame().right, frame + wider - 20000);
    // The pointer ends far to the left, where the width would be less than nothing. The column
    // stops at 2540 units and isn't hidden.
    memoryHost().drag(window, {x + 20, y}, {5, y});
    EXPECT_EQ(table->GetGrid().columns[0].size, 2540);
    EXPECT_FALSE(table->GetGrid().columns[0].isHidden);
    // The lower edge of the last row is also the border of the table, and it can be dragged like
    // an inner one. Rows stop at 1270 units.
    memoryHost().drag(window, {row.left + 5, row.bottom}, {row.left + 5, 5});
    EXPECT_EQ(table->GetGrid().rows[1].size, 1270);
    while (data->TakeBackStep()) {
    }
    EXPECT_EQ(table->GetGrid().columns[0].size, 20000);
    EXPECT_EQ(table->GetFrame().right, frame);
}

TEST_F(TableEditing, copiesCellsAndTakesThoseOfOthers) {
    const auto run = [this](V3EditCommand command) { data->editor->Run(command); };
    // Positions are copied relative to B1, where the drag began: "a" is at column -1 and "b" at 0.
    // Pasted at C1, "a" therefore goes to B1 and "b" to C1.
    point("B1-A2"); // the upper right cell is the current one
    run(V3EditCommand::copy);
    point("C1");
    run(V3EditCommand::paste);
    EXPECT_EQ(texts(), "aab/dde/");
    type("<Delete>");
    EXPECT_EQ(texts(), "a--/d--/") << "what was pasted is selected";
    while (data->TakeBackStep()) {
    }
    point("A1");
    run(V3EditCommand::copy);
    point("B1");
    type("<F2>!");
    // The message goes to whatever has the focus, here the edit field with "b!". The copied cell
    // is appended as text, which gives "b!a".
    SendMessage(GetFocus(), WM_PASTE);
    type("<Enter>");
    EXPECT_EQ(texts(), "ab!ac/def/") << "a copied cell is also a text";
    data->TakeBackStep();
    point("C2");
    run(V3EditCommand::cut);
    run(V3EditCommand::paste);
    EXPECT_EQ(texts(), "abc/def/");

    // The output of Python's csv module with semicolons.
    const std::string csv = "\"1;5\";\"say \"\"hi\"\"\";x\r\n;3\r\n";
    offer(V3Formats::csv, {reinterpret_cast<const uint8_t*>(csv.data()), csv.size()});
    point("B1");
    run(V3EditCommand::paste);
    // "x" would belong in a fourth column and is dropped. The empty field before "3" leaves a
    // blank in B2, not an empty cell, which would read "-".
    EXPECT_EQ(texts(), "a1;5say \"hi\"/d 3/");
    type("<F2>!");
    // While a text is being edited, selecting all and copying refer to that text. <Escape> then
    // discards the "!" in B1, but the copy keeps it, and its semicolon doesn't split it into two
    // cells when pasted.
    run(V3EditCommand::selectAll);
    run(V3EditCommand::copy);
    type("<Escape>");
    point("A1");
    run(V3EditCommand::paste);
    EXPECT_EQ(texts(), "1;5!1;5say \"hi\"/d 3/");
}

// The table is changed from outside, and steps are undone, in the middle of other actions.
TEST_F(TableEditing, standsWhateverSomebodyDoes) {
    // The fixed seed gives the same sequence in each run, so a failing round can be repeated.
    std::mt19937 random{22};
    const auto one = [&](const auto& choices) { return choices[random() % std::size(choices)]; };
    constexpr const char* places[] = {"A1", "B1", "A2", "A1-B2", "B1 +A2", "^A2", "A", "^1", "*"};
    constexpr const char* keys[] = {"x",      "ž",    "<Enter>", "<Left>",   "<Right>", "<Up>",
                                    "<Down>", "<F2>", "<F2>",    "<Delete>", "<Escape>"};
    constexpr V3EditCommand commands[] = {V3EditCommand::cut, V3EditCommand::copy, V3EditCommand::paste,
                                          V3EditCommand::selectAll};
    const auto changeGrid = [&] {
        const CV3UndoStep step(*data);
        CV3TableGrid grid = table->GetGrid();
        const size_t last = grid.rows.size() - 1;
        // A row is removed only if there are at least three, and columns are only added. So A1 to
        // B2, which the scripts point at, exist at all times. The cast to void gives both branches
        // the same type.
        random() % 2 ? grid.InsertColumn(0, 9000) : last > 1 ? void(grid.RemoveRow(last)) : grid.InsertRow(1, 9000);
        table->SetGrid(std::move(grid), &place);
    };
    for (int round = 0; round < 12; ++round) {
        for (int step = 0; step < 12; ++step) {
            // An action may have ended the editor, for example a click that missed the table, and
            // the commands below need one.
            if (!data->editor) startEditing(*data, editorFor(place, *data, editView()));
            switch (random() % 8) {
            case 0:
            case 1: point(one(places)); break;
            case 2: data->editor->Run(one(commands)); break;
            case 3: data->TakeBackStep(); break;
            case 4:
                // Changes from outside come in about one of 32 steps, so that most of the time the
                // editor works on a stable table.
                if (random() % 4 == 0) changeGrid();
                break;
            default: type(one(keys)); break;
            }
        }
        // Editing ends before the steps are taken back, so that no open text can be stored in
        // between and add a new step.
        stopEditing(*data);
        while (data->TakeBackStep()) {
        }
        ASSERT_EQ(texts(), "abc/def/") << round;
    }
}

TEST_F(TableEditing, damagedBlocksPasteNothing) {
    const std::vector<uint8_t> whole =
        writeTableBlock({{{0, 0, "x"}, {-1, 0, std::string(300, 'y')}, {200, -300, ""}}, ""});
    // Negative positions and a length of 300, which doesn't fit into one byte, must survive
    // writing and reading.
    EXPECT_EQ(readTableBlock(whole)->cells, (Cells{{0, 0, "x"}, {-1, 0, std::string(300, 'y')}, {200, -300, ""}}));
    const std::vector<uint8_t> older = {2,   0, 0, 0, 0xFF, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0,
                                        'x', 0, 0, 0, 0,    0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    EXPECT_EQ(readTableBlock(older)->cells, (Cells{{-1, 0, "x"}, {0, 1, ""}}));
    // Shorter blocks are damaged; only the character sets behind may be missing.
    const size_t needed = whole.size() - 4;
    // Wherever the block is cut off, reading must return nothing rather than the cells that are
    // still complete.
    for (size_t size = 0; size < needed; ++size)
        ASSERT_FALSE(readTableBlock(std::span(whole).first(size))) << size;
    for (const size_t at : {3, 15}) { // the highest byte of the count, and that of a length
        std::vector<uint8_t> damaged = whole;
        // The number becomes at least 0x7F000000, over two thousand million, far more than the
        // block has bytes.
        damaged[at] = 0x7F;
        offer(V3Formats::table, damaged);
        point("B1");
        data->editor->Run(V3EditCommand::paste);
        EXPECT_EQ(texts(), "abc/def/");
    }
}
} // namespace
