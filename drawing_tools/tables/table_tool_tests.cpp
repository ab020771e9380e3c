// Tables that are edited.
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/tables/table_commands.h"
#include "drawing_tools/tables/test_table.h"
#include "platform/windows/controls/text_clipboard.h"

namespace {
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

class Tables : public testing::Test {
protected:
    Tables() {
        addTable(page, 4, 4, {"Lake", "30", "18.00", "", "Path", "45", "29.00"});
        activateView(page);
        tool = page.start<CTableTool>();
        page.settle();
    }
    std::string textAt(CellPlace at) const {
        page.document->RefreshTools();
        char* const read = textExtractPlainTextFromHSTYLE(page.document.get(),
                                                          selectedTable(page).at(at).styles[EditedTable::Cell::text]);
        const std::string copy = read ? read : "none";
        KmfFreeLoadedString(read);
        return copy;
    }
    void expectWhole(const char* when) const {
        page.settle();
        const auto shown = page.pixels();
        page.view->Update(nullptr, nullptr);
        EXPECT_TRUE(shown == page.pixels()) << when;
    }
    TextPage page;
    Holder<CTableTool> tool;
};

TEST_F(Tables, AreWrittenInto) {
    memoryHost().doubleClick(page.window, {60, 55});
    memoryHost().press(VK_HOME);
    memoryHost().type("My ");
    expectWhole("somebody writes");
    EXPECT_EQ(textAt({0, 0}), "My Lake");
    memoryHost().press(VK_DOWN);
    memoryHost().type("Old ");
    memoryHost().press(VK_ESCAPE);
    EXPECT_EQ(textAt({1, 0}), "Old Path");
    memoryHost().press(VK_RIGHT);
    memoryHost().type("70");
    memoryHost().press(VK_ESCAPE);
    EXPECT_EQ(textAt({1, 1}), "70") << "in place of what was there";
    expectWhole("it is stored");
}
} // namespace
