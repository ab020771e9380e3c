// Creating tables.
#include "drawing/document/object_record.h"
#include "drawing/document/text_and_table_data.h"
#include "drawing/services/global_ui.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/shapes/size_dialogs.h"
#include "drawing_tools/shapes/test_values.h"
#include "drawing_tools/tables/table_create_tool.h"

namespace {
// Creates tables by dragging on a test page, while TestValues plays the host's size dialog. The
// test first cancels the dialog and expects an empty page. Then it confirms 4 rows and 2 columns,
// checks the frame, reads the table back from the object's record, and undoes the creation.
const MarkedTool newTable("NewTable", [](TestPage& page) { page.start<CTableCreateTool>(); });

TEST(NewTables, HaveTheCellsThatTheHostAskedFor) {
    TestPage page;
    const auto global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    const auto dialogs = Holder<TestValues>::take(new TestValues(*global, UIStates::dialogs));
    dialogs->dialog = SizeDialogs::runTable;
    dialogs->onDialog = [&] { dialogs->values[SizeDialogs::runTable] = 0; }; // the user cancels the dialog
    page.start<CTableCreateTool>();
    // Drags from the bottom right to the top left, so the tool has to sort the corners itself.
    memoryHost().drag(page.window, {150, 120}, {40, 50});
    EXPECT_EQ(page.objects(), 0u);
    dialogs->onDialog = [&] {
        dialogs->values[SizeDialogs::runTable] = 1;
        dialogs->values[SizeDialogs::tableRows] = 4;
        dialogs->values[SizeDialogs::tableColumns] = 2;
    };
    memoryHost().drag(page.window, {150, 120}, {40, 50});
    dialogs->unregister();
    const RECT frame = page.at({40, 50, 150, 120});
    EXPECT_NEAR(page.selectedCorners().first.x, frame.left, 3);
    EXPECT_NEAR(page.selectedCorners().second.y, frame.bottom, 3);

    RecordBlock record = page.selectedRecord(recordTable);
    tagTABLEDATA* const table =
        tableValidatePtr(bodyOf(*record.header()), record.header()->size - sizeof(ObjectRecordHead));
    ASSERT_TRUE(table);
    EXPECT_EQ(table->rows, 4u);
    EXPECT_EQ(table->columns, 2u);
    // Index 7 is the last of the 4 * 2 = 8 cells, so this also shows that the cells were filled to
    // the end.
    const auto& cell = itemsAt<tagTABLEDATA::Cell>(table, table->firstCell)[7];
    EXPECT_NE(cell.styles[tagTABLEDATA::Cell::text], -1);
    EXPECT_NE(cell.styles[tagTABLEDATA::Cell::bottomPen], -1);
    // A single undo must remove the table, so creating it may not take more than one step.
    page.undo->Undo();
    EXPECT_EQ(page.objects(), 0u);
}
} // namespace
