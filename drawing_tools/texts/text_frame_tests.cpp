// Changing the frames and lines of texts by their handles.
#include "drawing/geometry/conversions.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/texts/test_text.h"
#include "drawing_tools/texts/text_commands.h"
#include "drawing_tools/texts/text_frame_tool.h"
#include "drawing_tools/texts/text_object_tool.h"

namespace {
const MarkedTool frame("TextFrame",
                       [](TestPage& page) {
                           addText(page, "One two three");
                           page.start<CTextFrameHandlesTool>();
                       },
                       {120, 125}, {150, 140});

const MarkedTool path("TextPath",
                      [](TestPage& page) {
                          addText(page, "One two three");
                          Holder<IVnxUIManager> ofDocument;
                          page.document->GetUIManager(ofDocument.out());
                          const auto commands =
                              Holder<TestValues>::take(new TestValues(*ofDocument, UIStates::document));
                          // Must be set before the tool starts, so that it begins in path mode.
                          commands->values[TextCommands::mode] = int32_t(TextMode::path);
                          page.start<CTextObjectTool>();
                      },
                      {200, 50}, {190, 80});

struct TextFrames : testing::Test {
    TextFrames() {
        addText(page, "One two three");
        page.start<CTextFrameHandlesTool>();
        // Drops the undo steps of the preparation, so that the tests can count their own.
        page.undo->Flush(false);
    }
    // Takes the corners in pixels and compares them in units of the document, with a tolerance of
    // 500 units for rounding to pixels.
    void expectCorners(POINT origin, POINT along, POINT down) {
        const tagTEXTPLACEMENT now = place(page, record);
        const auto expectNear = [&](POINT point, POINT pixel) {
            const RECT there = page.at({pixel.x, pixel.y, 0, 0});
            EXPECT_NEAR(point.x, there.left, 500);
            EXPECT_NEAR(point.y, there.top, 500);
        };
        expectNear(now.origin, origin);
        expectNear(now.along, along);
        expectNear(now.down, down);
    }
    TextPage page;
    // Filled anew by each call of place(); keeps the bytes that recordNow() compares.
    std::optional<RecordBlock> record;
};

TEST_F(TextFrames, FollowTheirHandles) {
    // Only the movement across the side counts: of (5, 30), the 30 moves the upper side from 50 to
    // 80, while the lower one stays at 200.
    memoryHost().drag(page.window, {120, 50}, {125, 80}); // the upper side
    expectCorners({40, 80}, {200, 80}, {40, 200});
    EXPECT_NEAR(place(page, record).height, 60'000, 1000) << "letters stay as large";
    memoryHost().drag(page.window, {200, 140}, {160, 150}); // the right end
    expectCorners({40, 80}, {160, 80}, {40, 200});
    memoryHost().drag(page.window, {40, 140}, {60, 140}); // the left end
    expectCorners({60, 80}, {160, 80}, {60, 200});
    // Moves all corners by (-10, -10) and keeps the size.
    memoryHost().drag(page.window, {110, 140}, {100, 130}); // the middle
    expectCorners({50, 70}, {150, 70}, {50, 190});
    page.switchOn(TextCommands::turnsSides);
    page.commands->invoke(TextCommands::turnsSides, 0);
    // The origin (50, 70) stays. The lower left corner follows the pointer by (60, -40), from (50,
    // 190) to (110, 150), so the side is now (60, 80). The upper side keeps its length of 100 and
    // stays at a right angle to it: (80, -60), which ends at (130, 10).
    memoryHost().drag(page.window, {100, 190}, {160, 150}); // rotates: the lower side moves to the right
    expectCorners({50, 70}, {130, 10}, {110, 150});
    // Five drags make five steps; switching turnsSides adds none.
    for (int step = 0; step < 5; ++step)
        EXPECT_EQ(page.undo->Undo(), S_OK);
    expectCorners({40, 50}, {200, 50}, {40, 200});

    memoryHost().click(page.window, {120, 50});
    // The lower side would end at 20, above the upper one at 50. Such a drag must leave the frame
    // alone and create no undo step.
    memoryHost().drag(page.window, {120, 200}, {120, 20}); // beyond the upper side
    EXPECT_EQ(page.undo->Undo(), S_FALSE) << "nothing has changed";
}

TEST_F(TextFrames, BecomeLinesAndComeBack) {
    // Compares the complete record byte by byte, so that a leftover in any field is noticed, not
    // only in the flags. place() is called here just to fill `record`.
    const auto recordNow = [&] {
        place(page, record);
        const auto* bytes = static_cast<const char*>(record->data());
        return std::string(bytes, record->header()->size);
    };
    const std::string before = recordNow();
    page.commands->invoke(TextCommands::onLine, 0);
    EXPECT_EQ(place(page, record).flags, TextPlace::inFrame | TextPlace::onPath);
    page.commands->invoke(TextCommands::verticalLayout, TextPlace::bottom);
    // Only the low four bits are accepted: 0x1F arrives as 0xF in the flags, and the other flags
    // are kept.
    page.commands->invoke(TextCommands::frameLayout, 0x1F);
    EXPECT_EQ(place(page, record).flags, TextPlace::inFrame | TextPlace::onPath | TextPlace::bottom | 0xFu);
    page.commands->invoke(TextCommands::frameLayout, 0);
    page.commands->invoke(TextCommands::verticalLayout, 0);
    page.commands->invoke(TextCommands::inFrame, 0);
    // Resetting both layouts and returning to the frame must restore the very same bytes.
    EXPECT_EQ(recordNow(), before);
    EXPECT_EQ(page.characters(), "One two three");
    page.switchOn(TextCommands::optionA);
    page.commands->invoke(TextCommands::optionA, 0);
    EXPECT_EQ(place(page, record).flags, TextPlace::inFrame | 0x40000000u);
    // One step for each command invoked above: onLine, verticalLayout and frameLayout twice each,
    // inFrame and optionA.
    for (int step = 0; step < 7; ++step)
        EXPECT_EQ(page.undo->Undo(), S_OK);
    EXPECT_EQ(recordNow(), before);
}

TEST_F(TextFrames, OfferOnlyOptionsThatTheLayoutKnows) {
    const auto isEnabled = [&](int item) {
        // The initial values make a failed lookup count as disabled.
        int state = -1, value = 0;
        page.ofDocument->FindState(&UIStates::document, &state);
        page.ofDocument->GetItemValue(state, item, &value);
        return bool(value & IVnxUIManager::enabled);
    };
    // Middle allows neither option, bottom only frameLayout, and 0 only breaksLines. The last row
    // also shows that an option comes back after the layouts that had disabled it.
    const struct {
        uint32_t vertical;
        bool breaksLines, frameLayout;
    } layouts[] = {{TextPlace::middle, false, false}, {TextPlace::bottom, false, true}, {0, true, false}};
    for (const auto& [vertical, breaksLines, frameLayout] : layouts) {
        page.commands->invoke(TextCommands::verticalLayout, int32_t(vertical));
        EXPECT_EQ(isEnabled(TextCommands::breaksLines), breaksLines) << vertical;
        EXPECT_EQ(isEnabled(TextCommands::frameLayout), frameLayout) << vertical;
    }
}
} // namespace
