/*
 * Drives the control with simulated mouse input on a sheet whose scale makes the expected numbers
 * easy to compute. The fixture creates the window and sets the paper; place() sets a known
 * placement, and dragged() performs a whole drag and returns the result. The numbers hold for
 * unscaled pixels, in which the handles lie 2 pixels outside of the picture's corners.
 */
#include "interface/placement_wnd.h"

#include "interface/test_ground.h"
#include "interface/test_image.h"

#include <gtest/gtest.h>

namespace {
// A sheet of 200 x 200 pixels at (5, 5) with margins of 20 pixels; one pixel is 10 units.
struct Placement : testing::Test {
    Placement() {
        sheet.Create(ground, 1, {0, 0, 210, 210});
        sheet.SetPaper({100, 100, {0, 0, 2000, 2000}, {200, 200, 1800, 1800}});
    }
    void place(const RECT& placement, bool keep = false, bool caption = false) {
        sheet.SetOptions({.keepProportions = keep, .captionOn = caption, .placement = placement});
        // This comes last because it proposes or limits the placement that the options hold.
        sheet.SetImage(image.get());
    }
    RECT dragged(POINT from, POINT to) {
        memoryHost().drag(sheet, from, to);
        return sheet.GetRect();
    }
    ControlGround ground;
    CPlacementWnd sheet;
    const OwnedImage image = placeImage(40, 20);
};

TEST_F(Placement, ProposesTwoThirdsOfThePrintableArea) {
    place({}, true);
    // Two thirds of 160 are 106, and the picture's shape makes the height 53. The left edge lies
    // (160 - 106) / 2 = 27 pixels into the area, at 52.
    EXPECT_EQ(sheet.GetRect(), (RECT{52, 78, 158, 131}));
    EXPECT_EQ(sheet.GetPlacement(), (RECT{470, 730, 1530, 1260}));
}

TEST_F(Placement, MovesAndSizesWithinThePrintableArea) { // the printable area reaches from 25 to 185
    const struct {
        const char* what;
        POINT from, to;
        RECT result;
    } cases[] = {
        {"moved", {100, 80}, {110, 90}, {70, 70, 130, 110}},
        {"to the edge", {100, 80}, {0, 300}, {25, 145, 85, 185}},
        {"top left", {58, 58}, {40, 50}, {42, 52, 120, 100}},
        {"past the other corner", {58, 58}, {200, 200}, {119, 99, 120, 100}},
        {"top right", {122, 58}, {300, 0}, {60, 25, 185, 100}},
        {"bottom left", {58, 102}, {38, 112}, {40, 60, 120, 110}},
        {"bottom right", {122, 102}, {142, 92}, {60, 60, 140, 90}},
        {"beside it", {20, 20}, {90, 90}, {60, 60, 120, 100}},
    };
    for (const auto& each : cases) {
        place({60, 60, 120, 100});
        EXPECT_EQ(dragged(each.from, each.to), each.result) << each.what;
    }
    place({60, 60, 120, 90}, true);
    // The mouse asks for 100 x 125 pixels, as the bottom stops at 185; the picture's shape reduces
    // that to 100 x 50.
    EXPECT_EQ(dragged({122, 92}, {162, 200}), (RECT{60, 60, 160, 110})) << "twice as wide as high";
    // Continues from the last result: the width falls to 60 and the height to 30, so the top moves
    // to 110 - 30.
    EXPECT_EQ(dragged({58, 58}, {98, 58}), (RECT{100, 80, 160, 110})) << "the opposite corner stays";
}

TEST_F(Placement, EndsTheDragWhenItLosesTheMouse) {
    place({60, 60, 120, 100});
    memoryHost().moveTo(sheet, {100, 80});
    memoryHost().buttonDown();
    memoryHost().moveTo(sheet, {110, 80});
    // This ends the drag through WM_CAPTURECHANGED: the first 10 pixels stay, the next 10 are
    // ignored.
    ReleaseCapture();
    memoryHost().moveTo(sheet, {120, 80});
    memoryHost().buttonUp();
    EXPECT_EQ(sheet.GetRect(), (RECT{70, 60, 130, 100}));
}

TEST_F(Placement, LeavesRoomForTheCaption) {
    place({60, 25, 120, 60}, false, true); // the caption is below the picture
    sheet.SetCaptionBelow(false);
    // The caption now takes 12 pixels at the top, so the limit there goes from 25 to 37 and the
    // picture moves down at its full size.
    EXPECT_EQ(sheet.GetRect(), (RECT{60, 37, 120, 72}));
    sheet.SetCaptionBelow(true);
    EXPECT_EQ(dragged({90, 50}, {90, 300}).bottom, 173);
    sheet.SetCaption(false);
    EXPECT_EQ(dragged({90, 150}, {90, 300}).bottom, 185);
}

TEST_F(Placement, GivesEachAxisInItsOwnUnit) {
    // The same square sheet, with different units for both axes.
    sheet.SetPaper({100, 200, {0, 0, 2000, 4000}, {200, 400, 1800, 3600}});
    place({25, 25, 105, 65});
    // The corner is 20 pixels into the sheet: 200 units across, but 400 down, where the resolution
    // is twice as high.
    EXPECT_EQ(sheet.GetPlacement(), (RECT{200, 400, 1000, 1200}));
}

TEST_F(Placement, ShowsThePointerOfWhatCanBeDragged) {
    place({60, 60, 120, 100});
    const std::pair<POINT, StockCursor> places[] = {{{58, 58}, StockCursor::SizeNWSE},
                                                    {{122, 58}, StockCursor::SizeNESW},
                                                    {{90, 80}, StockCursor::SizeAll},
                                                    {{10, 10}, StockCursor::Arrow}};
    for (const auto& [point, cursor] : places) {
        memoryHost().moveTo(sheet, point);
        EXPECT_EQ(memoryHost().cursor, int(cursor)) << point.x;
    }
}
} // namespace
