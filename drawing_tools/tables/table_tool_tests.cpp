// Tables that are edited.
#include <random>

#include "drawing/services/class_ids.h"
#include "drawing/services/global_ui.h"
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

// ---- whatever somebody does
// ------------------------------------------------------------------------------------------

std::vector<int32_t> stylesOf(const TestPage& page) {
    Holder<IVnxStyleList> styles;
    page.document->GetStyleTable(styles.out());
    std::vector<int32_t> all;
    for (const CLSID& kind :
         {CLSID_VnxTextStyle, CLSID_VnxParagraphStyle, CLSID_VnxFontStyle, CLSID_VnxFillStyle, CLSID_VnxPenStyle}) {
        int32_t position = 0, style = 0;
        while (styles->NextStyle(kind, &position, &style) == S_OK)
            all.push_back(style);
    }
    return all;
}

class AnyGestures : public testing::TestWithParam<ObjectFrame> {};

TEST_P(AnyGestures, LeaveAWholePicture) {
    TextPage page;
    const ObjectFrame& pixels = GetParam();
    ObjectFrame frame;
    std::ranges::transform(pixels, frame.begin(), [&](POINT p) {
        const RECT at = page.at({p.x, p.y, p.x, p.y});
        return POINT{at.left, at.top};
    });
    addTable(page, 4, 3, {"One", "2", "", "four"}, &frame);
    page.undo->Flush(false);
    const auto before = stylesOf(page);
    const EditedTable first = selectedTable(page);
    const auto global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    const auto dialogs = Holder<TestValues>::take(new TestValues(*global, UIStates::dialogs));
    std::mt19937 random(7);
    const auto upTo = [&](int most) { return int(random() % uint32_t(most + 1)); };
    dialogs->onDialog = [&] {
        using namespace TableDialogs;
        for (const int item : {runInsert, runSizes})
            dialogs->values[item] = 1;
        for (const int item : {rowPlace, columnPlace, newRows, newColumns})
            dialogs->values[item] = upTo(2);
        dialogs->values[rowHeight] = upTo(30) * 500;
    };
    activateView(page);
    auto tool = page.start<CTableTool>();

    constexpr int keys[] = {VK_LEFT, VK_RIGHT, VK_UP,     VK_DOWN, VK_PRIOR, VK_NEXT,
                            VK_HOME, VK_END,   VK_RETURN, VK_F2,   VK_F3,    VK_ESCAPE};
    constexpr int held[] = {0, 0, VK_SHIFT, VK_CONTROL};
    const auto point = [&] { return POINT{upTo(TestPage::side - 1), upTo(TestPage::side - 1)}; };
    for (int step = 0; step < 250; ++step) {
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
        case 8: page.commands->invoke(TableCommands::sizes + upTo(5), 0); break;
        default:
            dialogs->dialog = upTo(1) ? TableDialogs::runInsert : TableDialogs::runSizes;
            page.viewCommands->invoke(std::array{ViewCommands::selectAll, ViewCommands::deleteObjects,
                                                 ViewCommands::copy, ViewCommands::cut, ViewCommands::paste}[upTo(4)],
                                      0);
        }
        if (modifier) memoryHost().releaseKey(modifier);
        page.settle();
        const auto shown = page.pixels();
        page.view->Update(nullptr, nullptr);
        ASSERT_TRUE(shown == page.pixels()) << "step " << step << ", gesture " << gesture;
        const EditedTable now = selectedTable(page);
        for (const auto axis : {EditedTable::ofRows, EditedTable::ofColumns})
            EXPECT_NEAR(now.edges(axis).back(), 1, 1e-5) << "step " << step << ", gesture " << gesture;
    }
    dialogs->unregister();
    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    tool.reset();
    while (page.undo->Undo() == S_OK) {
    }
    page.selection->SelectAll(1);
    EXPECT_TRUE(selectedTable(page) == first);
    page.undo->Flush(false);
    EXPECT_EQ(stylesOf(page), before) << "each use of a style was given back";
}
INSTANTIATE_TEST_SUITE_P(Tables, AnyGestures,
                         testing::Values(ObjectFrame{{{60, 50}, {200, 50}, {200, 160}, {60, 160}}},   // upright
                                         ObjectFrame{{{200, 50}, {60, 50}, {60, 160}, {200, 160}}},   // mirrored
                                         ObjectFrame{{{120, 40}, {200, 110}, {130, 190}, {50, 120}}}, // turned
                                         ObjectFrame{{{60, 190}, {60, 60}, {180, 60}, {180, 190}}}));
} // namespace
