// Guidelines and the origin of the rulers, moved with the mouse.
#include <fmt/format.h>

#include "common/drawing/layers.h"
#include "drawing/document/guidelines.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/selecting/guideline_tool.h"
#include "drawing_tools/selecting/test_selecting.h"

namespace {
using Layers = IVnxVirtualLayers;

// Drives the guideline tool with simulated mouse, key and command input and reads the results back
// from the document, not from the tool. Guidelines are added through a page cursor at document
// positions converted from pixels, and the fixture converts them back, so that the tests can state
// pixels throughout. The page is settled after an addition, before input is sent to it. The
// fixture also registers a callback that records the modified state of the document, which shows
// whether a cancelled drag has changed anything.
void addGuideline(const TestPage& page, bool horizontal, int pixel) {
    Holder<IVnxGuidelines> lines;
    GuidelineCursor* cursor = nullptr;
    const RECT place = page.at({pixel, pixel, 0, 0});
    page.document->GetGuidelines(lines.out());
    lines->OpenPageCursor(1, &cursor);
    lines->AddGuideline(cursor, horizontal, horizontal ? place.top : place.left, nullptr);
    lines->CloseCursor(cursor);
    page.settle();
}

const MarkedTool guideline("Guideline", [](TestPage& page) {
    addGuideline(page, true, 70);
    page.start<CGuidelineTool>();
});

class Guidelines : public testing::Test {
protected:
    Guidelines() {
        page.document->GetGuidelines(lines.out());
        page.document->GetVirtualLayers(layers.out());
        // The lambda captures nothing, so the address of isModified travels through the integer
        // argument and is cast back in the callback.
        page.document->UpdateDocument([](int modified, intptr_t value) { *reinterpret_cast<int*>(value) = modified; },
                                      reinterpret_cast<intptr_t>(&isModified));
    }
    void add(bool horizontal, int pixel) const { addGuideline(page, horizontal, pixel); }
    std::string all() const { // "h 100 v 50 ", in pixels
        std::string text;
        int horizontal = 0, position = 0;
        GuidelineCursor* cursor = nullptr;
        const RECT origin = page.at({0, 0, 0, 0});
        lines->OpenPageCursor(1, &cursor);
        // One pixel is 500 document units here: a horizontal guideline 25000 units below the
        // origin of the view gives "h 50 ". Rounding to whole pixels hides small differences from
        // the conversion.
        while (lines->NextGuideline(cursor, nullptr, &horizontal, &position) == S_OK)
            text += fmt::format("{} {:.0f} ", horizontal ? 'h' : 'v',
                                (position - (horizontal ? origin.top : origin.left)) / 500.0);
        lines->CloseCursor(cursor);
        return text;
    }
    SelectingPage page;
    Holder<IVnxGuidelines> lines;
    Holder<Layers> layers;
    int isModified = 0;
};

TEST_F(Guidelines, FollowTheMouseAndLeaveWithIt) {
    page.addRectangle({20, 20, 200, 200});
    // With an empty selection at the start, an object found selected after the drag could only
    // have been selected by that press, which lies on the rectangle as well as near the guideline.
    page.selection->DeselectAll();
    add(true, 50);
    add(false, 100);
    page.drag({150, 51}, {150, 80});
    EXPECT_EQ(all(), "h 80 v 100 ");
    EXPECT_EQ(page.selection->GetFirstPosition(), nullptr) << "the press is the guideline's";
    // The release at x = -5 is outside the view, which deletes the vertical guideline.
    page.drag({100, 150}, {-5, 150});
    EXPECT_EQ(all(), "h 80 ");

    page.commands.put(ObjectCommands::currentTool, ObjectCommands::drawLine);
    page.drag({150, 80}, {150, 90});
    EXPECT_EQ(all(), "h 80 ") << "another tool has the mouse";
    page.commands.put(ObjectCommands::currentTool, ObjectCommands::defaultTool);
    constexpr int locked = Layers::locked;
    intptr_t yes = true;
    // The first argument is true to write the property; the test of the origin passes false to
    // read it.
    layers->AccessLayerProperties(true, Layers::pageGuidelines, &locked, &yes, 1);
    page.drag({150, 80}, {150, 90});
    EXPECT_EQ(all(), "h 80 ");
}

TEST_F(Guidelines, ComeByCommands) {
    page.addRectangle({0, 0, 100, 100}); // with a handle in the corner of the view
    const auto corners = page.selectedCorners();
    page.viewCommands.invoke(ViewCommands::newHorizontalGuideline);
    // No button is down during these moves. After the command, the guideline follows the bare
    // pointer until the click puts it down at 70.
    memoryHost().moveTo(page.window, {100, 60});
    memoryHost().moveTo(page.window, {100, 70});
    memoryHost().click(page.window, {100, 70});
    EXPECT_EQ(all(), "h 70 ");
    page.viewCommands.invoke(ViewCommands::newVerticalGuideline);
    memoryHost().moveTo(page.window, {100, 60});
    memoryHost().press(VK_ESCAPE);
    EXPECT_EQ(all(), "h 70 ");
    EXPECT_EQ(page.selectedCorners(), corners);
    page.drag({50, 50}, {80, 50});
    EXPECT_NE(page.selectedCorners(), corners) << "the mouse is free again";
}

TEST_F(Guidelines, LeaveTheSettingsAlone) {
    add(true, 50);
    // Adding the guideline may have set the flag, so it is cleared before the drag that must leave
    // it alone.
    page.document->SetModified(false);
    memoryHost().moveTo(page.window, {150, 50});
    memoryHost().buttonDown();
    memoryHost().moveTo(page.window, {150, 52});
    // Escape comes before the button is released, so the release has nothing left to store.
    memoryHost().press(VK_ESCAPE);
    memoryHost().buttonUp();
    EXPECT_FALSE(isModified);
    EXPECT_EQ(all(), "h 50 ");
}

TEST_F(Guidelines, LeadTheOriginOfTheRulers) {
    constexpr int origin = Layers::absoluteOrigin;
    intptr_t place = 0;
    page.viewCommands.invoke(ViewCommands::moveOrigin);
    memoryHost().moveTo(page.window, {100, 60});
    memoryHost().click(page.window, {120, 70});
    layers->AccessLayerProperties(false, Layers::documentGeometry, &origin, &place, 1);
    // The property holds a pointer to a POINT. The origin belongs at the click, x = 120, not at
    // the earlier move to 100; the tolerance of 3 units is far below one pixel.
    EXPECT_NEAR(reinterpret_cast<const POINT*>(place)->x, page.at({120, 0, 0, 0}).left, 3);
}
} // namespace
