// Smooth curves drawn with the mouse.
#include "drawing_tools/curves/freehand_tool.h"

#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/curves/test_curves.h"

namespace {
const MarkedTool freehand("Freehand", [](TestPage& page) { page.start<CFreehandTool>(); });

// The first place comes twice, before and after the press. The tool skips the repetition, so a way
// with one place is a click.
void draw(const TestPage& page, const std::vector<POINT>& way) {
    memoryHost().moveTo(page.window, way.front());
    memoryHost().buttonDown();
    for (const POINT& place : way)
        memoryHost().moveTo(page.window, place);
    memoryHost().buttonUp();
}

TEST(Freehand, BecomesASmoothCurve) {
    TestPage page;
    page.start<CFreehandTool>();
    draw(page, {{50, 50}});
    EXPECT_EQ(page.objects(), 0u) << "a click draws nothing";

    std::vector<POINT> arc, circle;
    // Steps of 5 degrees give 73 points for the circle and 37 for the arc. The circle ends where
    // it began, at 200,120, while the ends of the arc are 160 apart.
    for (int degrees = 0; degrees <= 360; degrees += 5) {
        const double angle = degrees * M_PI / 180;
        const POINT place = {120 + int(std::lround(80 * std::cos(angle))),
                             120 + int(std::lround(80 * std::sin(angle)))};
        circle.push_back(place);
        if (degrees <= 180) arc.push_back(place);
    }
    for (const auto& way : {arc, circle}) {
        draw(page, way);
        const std::string outline = selectedOutline(page);
        // The number of points tells which way was drawn. Only the circle may be closed.
        EXPECT_EQ(outline.ends_with("Z"), way.size() == circle.size()) << outline;
        // So few curves for up to 73 points show that the stroke was smoothed.
        EXPECT_LE(std::count(outline.begin(), outline.end(), 'C'), 8) << outline;
    }
    EXPECT_EQ(page.objects(), 2u);
    // Each stroke is a step of its own, so the arc remains.
    EXPECT_EQ(page.undo->Undo(), S_OK);
    EXPECT_EQ(page.objects(), 1u);
}
} // namespace
