// The commands of a document, and the tools that they start.
#include "common/drawing/layers.h"
#include "drawing/objects/object_cells.h"
#include "drawing/services/class_ids.h"
#include "drawing_tools/standard/standard_page.h"
#include "drawing_tools/texts/test_text.h"

namespace {
using namespace ObjectCommands;

// Indices 0 to 9 are valid, so 10 is the first that both GetInfo() and Start() must refuse.
TEST(StandardTools, KnowTenShapes) {
    StandardPage page;
    const auto& provider = page.provider;
    EXPECT_EQ(provider->GetCount(), 10u);
    for (uint32_t shape = 0; shape < 10; ++shape) {
        // Set to null for each shape, so that a picture from the shape before can't satisfy the
        // check. The caller deletes the bitmap that it gets.
        HBITMAP picture = nullptr;
        EXPECT_EQ(provider->GetInfo(shape, &picture, nullptr), S_OK);
        EXPECT_TRUE(picture) << shape;
        DeleteObject(picture);
    }
    EXPECT_EQ(provider->GetInfo(10, nullptr, nullptr), E_INVALIDARG);
    EXPECT_EQ(provider->Start(page.tools.get(), 7, nullptr, true, nullptr), S_OK);
    memoryHost().drag(page.window, {40, 40}, {150, 120});
    EXPECT_EQ(page.objects(), 1u);
    EXPECT_EQ(provider->Start(page.tools.get(), 10, nullptr, true, nullptr), E_INVALIDARG);
    uint32_t index = 0;
    EXPECT_EQ(provider->GetIndex(&index, CLSID_VnxStar), S_OK);
    EXPECT_EQ(index, 5u);
    // A class that isn't among the shapes gives S_FALSE, which the SUCCEEDED macro would accept,
    // so the exact value is compared.
    EXPECT_EQ(provider->GetIndex(&index, CLSID_VnxCurve), S_FALSE);
}

// Each row: the invoked command, and the commands that are then on and off.
TEST(StandardTools, SwitchesAndChoicesFollowEachOther) {
    // All steps run on one page, so each row starts from what the rows before have left. That is
    // why constrained is listed twice: the first call switches it on, the second off. A node kind
    // switches the other kinds off, and noNodeKind clears all three.
    StandardPage page;
    const CommandSet& commands = page.commands;
    const struct {
        int item;
        std::vector<int> on, off;
    } steps[] = {
        {fromCenter, {fromCenter}, {fromCorner}},
        {fromCorner, {fromCorner}, {fromCenter}},
        {cuspNode, {cuspNode}, {symmetricNode, smoothNode}},
        {noNodeKind, {}, {symmetricNode, smoothNode, cuspNode}},
        {constrained, {constrained}, {}},
        {constrained, {}, {constrained}},
    };
    for (const auto& [item, on, off] : steps) {
        commands.invoke(item);
        for (const int each : on)
            EXPECT_TRUE(commands.isOn(each)) << item << ' ' << each;
        for (const int each : off)
            EXPECT_FALSE(commands.isOn(each)) << item << ' ' << each;
    }
}

TEST(StandardTools, ArcsAreSwappedAndClosed) {
    StandardPage page;
    const CommandSet& commands = page.commands;
    using namespace ObjectCell;
    // Angles travel as the bits of a float in a 32-bit integer, not as a rounded number. The value
    // is stored first, as invoking the command makes the tools read it.
    const auto put = [&](int item, float angle) {
        commands.put(item, std::bit_cast<int32_t>(angle));
        commands.invoke(item);
    };
    put(arcStart, 1);
    EXPECT_TRUE(commands.isEnabled(swapArc));
    commands.invoke(swapArc);
    EXPECT_EQ(std::bit_cast<float>(commands.data(arcEnd)), 1);
    // A float of 0 has only zero bits, so it can be compared without a cast. The start was 1 and
    // the end 0; after the swap the end is 1 and the start 0.
    EXPECT_EQ(commands.data(arcStart), 0);
    commands.invoke(wholeEllipse);
    EXPECT_EQ(commands.data(arcEnd), 0);
    // Start and end are both 0 now, so there is nothing to swap.
    EXPECT_FALSE(commands.isEnabled(swapArc));
    put(arcEnd, 0);
    EXPECT_FALSE(commands.isEnabled(wholeEllipse)) << "nothing is cut out";
}

// Each tool draws after a drag. Tools for a single object are then followed by the default tool.
TEST(StandardTools, StartWhatDraws) {
    const struct {
        int command, data;
    } tools[] = {{drawLine, int(LineKind::straightSegment)},
                 {drawLine, int(LineKind::freehand)},

                 {drawText, 0},
                 {drawTable, 0}};
    for (const auto& [command, data] : tools) {
        // A new page for each tool, so that the count of objects starts at 0.
        StandardPage page;
        // A tool whose command is disabled is skipped and doesn't fail the test.
        if (!page.commands.isEnabled(command)) continue;
        // The data must be there before the command is invoked, because it chooses the kind of
        // line to start.
        page.commands.put(command, data);
        page.commands.invoke(command);
        EXPECT_EQ(page.commands.data(currentTool), command);
        memoryHost().drag(page.window, {40, 40}, {150, 120});
        EXPECT_EQ(page.objects(), 1u) << command << ' ' << data;
        page.commands.invoke(defaultTool);
        EXPECT_EQ(page.commands.data(currentTool), defaultTool);
        // With the default tool a drag must add nothing, so the count stays at 1. The drag starts
        // outside the area of the first one.
        memoryHost().drag(page.window, {160, 160}, {190, 190});
        EXPECT_EQ(page.objects(), 1u) << command << ' ' << data;
    }
}

TEST(StandardTools, AnUnknownKindOfLineEndsTheToolBeforeAndStartsNone) {
    StandardPage page;
    page.commands.invoke(drawTable);
    // One more than the last kind used here. The command still becomes the current tool, but no
    // tool is started for it. As the drag then draws nothing, the table tool must have ended, too.
    page.commands.put(drawLine, int(LineKind::freehand) + 1);
    page.commands.invoke(drawLine);
    EXPECT_EQ(page.commands.data(currentTool), drawLine);
    memoryHost().drag(page.window, {40, 40}, {150, 120});
    EXPECT_EQ(page.objects(), 0u);
}

TEST(StandardTools, EditATextOnAndOff) {
    StandardPage page;
    page.commands.invoke(defaultTool);
    addText(page, "text");
    // Each call of editText switches between editing and the default tool: on, off, on. The odd
    // number of calls leaves editing on for the typing below, and the fourth call ends it before
    // the text is read.
    for (const int tool : {int(editObject), int(defaultTool), int(editObject)}) {
        page.commands.invoke(editText);
        EXPECT_EQ(page.commands.data(currentTool), tool);
    }
    memoryHost().type("more ");
    page.commands.invoke(editText);
    const int32_t style = page.selectedObject()->GetStyle(textRole);
    char* const written = textExtractPlainTextFromHSTYLE(page.document.get(), style);
    EXPECT_NE(std::string(written).find("more"), std::string::npos) << written;
    KmfFreeLoadedString(written);
}

TEST(StandardTools, WriteNothingOnLayersThatAreLockedOrHidden) {
    // One run locks the layer, the other hides it. Either must stop an edit that is already under
    // way.
    for (const auto& [property, value] : {std::pair(IVnxVirtualLayers::locked, 1), {IVnxVirtualLayers::visible, 0}}) {
        StandardPage page;
        addText(page, "text");
        page.commands.invoke(editText);
        // Moves the caret to the start, so that "my " comes before "text".
        memoryHost().press(VK_HOME);
        memoryHost().type("my ");
        // Held from before the change of the layer, so that the check below doesn't depend on what
        // is selected by then.
        const Holder<IVnxDrawObject> object(page.selectedObject());
        Holder<IVnxVirtualLayers> layers;
        page.document->GetVirtualLayers(layers.out());
        const int id = property;
        intptr_t wanted = value;
        EXPECT_EQ(layers->AccessLayerProperties(true, 0, &id, &wanted, 1), S_OK);
        memoryHost().type("lost ");
        page.document->RefreshTools();
        char* const written = textExtractPlainTextFromHSTYLE(page.document.get(), object->GetStyle(textRole));
        // What was typed before the change is kept, and "lost " has not arrived.
        EXPECT_STREQ(written, "my text") << property;
        KmfFreeLoadedString(written);
        page.settle();
    }
}

TEST(StandardTools, LeaveADrawingAsItWasWhileItIsOnlyLookedAt) {
    // Static, because the callback below is a lambda without captures and can't reach a local
    // variable of the test.
    static int changes;
    TestPage page;
    page.addRectangle({40, 40, 120, 120});
    // Reset after the rectangle is added, so that only what the tools do is counted.
    changes = 0;
    page.document->UpdateDocument([](int modified, intptr_t) { changes += modified; }, 0);
    ToolPosition position = nullptr;
    Holder<IVnxToolProvider>::query(toolServer().make(CLSID_ShapeToolProvider).get())
        ->LoadTools(page.tools.get(), &position);
    activateView(page);
    for (const POINT at : {POINT{80, 80}, POINT{80, 80}, POINT{200, 200}, POINT{80, 80}})
        memoryHost().click(page.window, at);
    memoryHost().drag(page.window, {10, 10}, {150, 150});
    memoryHost().drag(page.window, {80, 80}, {90, 90}, 3);
    EXPECT_EQ(changes, 0);
    // A real change must raise the counter. Otherwise the 0 above could also come from a callback
    // that is never called.
    page.addRectangle({40, 40, 120, 120});
    EXPECT_GT(changes, 0);
    // Ends what activateView() began, while the page still exists.
    ViewEvent active{.view = page.view.get()};
    page.tools->SendEvent(nullptr, ToolEvent::viewDeactivated, &active);
}
} // namespace
