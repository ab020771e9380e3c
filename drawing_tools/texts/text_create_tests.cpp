// Creating texts, and choosing which part of them is edited.
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/shapes.h"
#include "drawing/services/global_ui.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/shapes/size_dialogs.h"
#include "drawing_tools/texts/test_text.h"
#include "drawing_tools/texts/text_commands.h"
#include "drawing_tools/texts/text_create_tool.h"

namespace {
const MarkedTool newText("NewText", [](TestPage& page) { page.start<CTextFrameCreateTool>(); });

struct NewTexts : testing::Test {
    TextPage page;
    // The `::` picks the free function; without it the method would find itself. The record is a
    // member so that the placement stays valid after the return.
    tagTEXTPLACEMENT place() { return ::place(page, record); }
    void startOnLine() {
        // The tool reads this value when it is attached, so it must be set before the start.
        page.commands->values[ObjectCommands::drawText] = 1;
        page.start<CTextFrameCreateTool>();
    }
    std::optional<RecordBlock> record;
};

TEST_F(NewTexts, StandInTheFrameThatIsDragged) {
    page.start<CTextFrameCreateTool>();
    memoryHost().drag(page.window, {200, 150}, {40, 50}); // from the lower right to the upper left corner
    const RECT frame = page.at({40, 50, 200, 150});
    // The tolerance is in units of the document and absorbs the rounding on the way from pixels.
    EXPECT_NEAR(place().origin.x, frame.left, 3);
    EXPECT_NEAR(place().along.x, frame.right, 3);
    EXPECT_NEAR(place().down.y, frame.bottom, 3);
    EXPECT_EQ(place().flags, uint32_t(TextPlace::inFrame));
    EXPECT_EQ(page.characters(), "");

    CLSID id;
    // Edits the new text with the tool that the object itself names.
    ASSERT_EQ(page.selectedObject()->GetToolCLSID(&id), S_OK);
    activateView(page);
    ASSERT_EQ(page.tools->StartTool(createTool(id).get(), {}, nullptr, {}, nullptr), S_OK);
    memoryHost().type("Here");
    // The change of mode ends the tool for letters, which stores its text on the way out. That is
    // why the characters can be read without a refresh.
    page.commands->invoke(TextCommands::mode, int32_t(TextMode::nothing));
    EXPECT_EQ(page.characters(), "Here") << "stored by the tool that went";
    memoryHost().type("x");
    page.commands->invoke(TextCommands::mode, int32_t(TextMode::letters));
    memoryHost().type("!");
    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    // "Here" and "!" make five characters, so the "x" that was typed while nothing was edited did
    // not arrive. The length alone is compared, so the place of the "!" does not matter.
    EXPECT_EQ(page.characters().size(), 5u);
    // One step each for the "!", for "Here" and for the creation of the text.
    page.undo->Undo();
    page.undo->Undo();
    page.undo->Undo();
    EXPECT_EQ(page.objects(), 0u);
}

TEST_F(NewTexts, RunAlongTheCurveThatIsClicked) {
    const RECT box = page.at({60, 60, 180, 180});
    const ObjectFrame corners = frameAround(box);
    const OutlineHolder circle(
        CreateMegaPPLineAsCircle(&corners[0], &corners[1], &corners[2], &corners[3], 0, 0, false));
    auto curve = makeCurveRecord(*circle, ShapeStyles{.pen = thinPen}.references());
    ASSERT_EQ(ShapeImport(*page.document).add(1, curve->header()), S_OK);
    page.switchOn(TextCommands::followsCurve);
    page.switchOn(TextCommands::takesCurveAway);
    startOnLine();
    // This is the topmost point of the circle, whose box spans 60 to 180 pixels. Curves are only
    // looked for when the tool works on a line.
    memoryHost().click(page.window, {120, 60});
    EXPECT_EQ(page.objects(), 1u) << "the text took its place";
    const tagTEXTPLACEMENT text = place();
    EXPECT_EQ(text.flags, uint32_t(TextPlace::onPath));
    // The path is stored relative to the frame, so it has to be brought to the page before its
    // bounds can be compared with the box.
    tagTRANSFORMMATRIX2D toPage;
    textPrepareFrameMatrix(&text, &toPage);
    PackedOutline path(text.path);
    mtTransformMegalineInplace(path, &toPage);
    RECT around;
    GetMPPLineBoundRect(path, &around, false);
    for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
        EXPECT_NEAR(around.*side, box.*side, 2);
    // One undo is enough, because adding the text and deleting the curve share a step.
    page.undo->Undo();
    EXPECT_EQ(page.characters(), "none") << "the curve is back";
    EXPECT_EQ(page.objects(), 1u);
}

// Notes the items that are invoked while it runs. It accepts being attached and answers S_FALSE to
// all other events, so it does not claim them.
class Hearing final : public Component<IVnxTool> {
public:
    std::vector<int> invoked;

private:
    HRESULT OnEvent(IVnxTool*, uint32_t code, void* record) override {
        if (code == ToolEvent::invokeItem) invoked.push_back(static_cast<const InvokedItem*>(record)->item);
        return code == ToolEvent::attach ? S_OK : S_FALSE;
    }
};

TEST_F(NewTexts, AskForTheirSizeAfterAClick) {
    const auto global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    const auto dialogs = Holder<TestValues>::take(new TestValues(*global, UIStates::dialogs));
    dialogs->dialog = SizeDialogs::runTextFrame;
    dialogs->onDialog = [] {}; // the user cancels the dialog
    const auto hearing = Holder<Hearing>::take(new Hearing);
    page.tools->StartTool(hearing.get(), {}, nullptr, {}, nullptr);
    const auto tool = page.start<CTextFrameCreateTool>();
    // After a cancelled dialog nothing is created and no command is invoked, and the tool stays,
    // so the second click below works without a new start.
    memoryHost().click(page.window, {50, 60});
    EXPECT_EQ(page.objects(), 0u);
    EXPECT_EQ(hearing->invoked, std::vector<int>()) << "another tool would take its place";
    dialogs->onDialog = [&] {
        // Only the width is given. The height stays unset and falls back to the usual 76200.
        dialogs->values[SizeDialogs::textFrameWidth] = 20'000;
        dialogs->values[SizeDialogs::runTextFrame] = 1;
    };
    memoryHost().click(page.window, {50, 60});
    dialogs->unregister();
    EXPECT_EQ(place().width, 20'000);
    EXPECT_EQ(place().height, 76'200);
    ToolPosition position = nullptr;
    EXPECT_EQ(page.tools->FindTool(tool.get(), &position), E_INVALIDARG) << "it made one text";
}
} // namespace
