// Zooming, scrolling, and picking colours from the page.
#include "common/drawing/layers.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/standard/eyedropper_tool.h"
#include "drawing_tools/standard/standard_page.h"
#include "drawing_tools/standard/zoom_tool.h"

namespace {
const MarkedTool zoomFrame("ZoomFrame", [](TestPage& page) { page.start<CZoomTool>(); });

class Navigation : public testing::Test {
protected:
    // The document calls back with the address of isChanged, and the callback sets that flag. A
    // test that has to change the document while it prepares the page must therefore clear the
    // flag afterwards, or the check in the destructor fails.
    Navigation() {
        page.document->UpdateDocument([](int, intptr_t flag) { *reinterpret_cast<bool*>(flag) = true; },
                                      intptr_t(&isChanged));
    }
    ~Navigation() override { EXPECT_FALSE(isChanged) << "the drawing was only looked at"; }
    // The document point under one fixed window pixel. It shifts when the view scrolls, so
    // comparing two results shows the direction of the scrolling.
    POINT middle() const { return page.documentPoint({120, 120}); }
    RECT shown() const {
        tagVNXZOOMSTATE state;
        page.view->GetZoomState(&state);
        return state.shown;
    }
    // Pointer positions are whole pixels, so a difference of up to 500 document units, counted
    // here as one pixel, is accepted on both axes.
    void expectNear(POINT a, POINT b, const char* what) const {
        constexpr int pixel = 500;
        EXPECT_NEAR(a.x, b.x, pixel) << what;
        EXPECT_NEAR(a.y, b.y, pixel) << what;
    }
    StandardPage page;
    bool isChanged = false;
};

// Panning must keep the grabbed document point under the pointer. The point at pixel (100, 100) is
// read before the drag and must be found at (70, 130) afterwards. The Alt drag runs the same way
// backwards, so the point returns to (100, 100), and the last drag, with the left button alone,
// must leave it there.
TEST_F(Navigation, MovesThePageWithTheMiddleButtonOrAlt) {
    const POINT held = page.documentPoint({100, 100});
    memoryHost().drag(page.window, {100, 100}, {70, 130}, 3);
    expectNear(page.documentPoint({70, 130}), held, "it stays under the mouse");
    memoryHost().holdKey(VK_MENU);
    EXPECT_EQ(memoryHost().cursor, int(StockCursor::SizeAll));
    memoryHost().drag(page.window, {70, 130}, {100, 100}, 1, MK_ALT);
    memoryHost().releaseKey(VK_MENU);
    expectNear(page.documentPoint({100, 100}), held, "and goes back");
    memoryHost().drag(page.window, {100, 100}, {70, 130});
    expectNear(page.documentPoint({100, 100}), held, "others have the left button alone");
}

// A wheel step of -120 shows a lower part of the page, and +120 must undo it exactly, without
// rounding drift. With Shift the same step moves the page sideways and leaves y alone.
TEST_F(Navigation, ScrollsWithTheWheel) {
    const POINT before = middle();
    memoryHost().wheel(page.window, {60, 60}, -120);
    EXPECT_GT(middle().y, before.y);
    EXPECT_EQ(middle().x, before.x);
    memoryHost().wheel(page.window, {60, 60}, 120);
    EXPECT_EQ(middle(), before);
    memoryHost().holdKey(VK_SHIFT);
    memoryHost().wheel(page.window, {60, 60}, 120, MK_SHIFT);
    memoryHost().releaseKey(VK_SHIFT);
    EXPECT_NE(middle().x, before.x);
    EXPECT_EQ(middle().y, before.y);
}

TEST_F(Navigation, ZoomsWhereTheMouseIs) {
    const RECT before = shown();
    // The pointer is well away from the middle of the window, so that zooming around the middle
    // would move this point and fail the test.
    const POINT held = page.documentPoint({60, 170});
    memoryHost().holdKey(VK_CONTROL);
    memoryHost().wheel(page.window, {60, 170}, 120, MK_CONTROL);
    expectNear(page.documentPoint({60, 170}), held, "wheel in");
    // One wheel step of 120 halves the visible width, and the step of -120 below doubles it again.
    EXPECT_NEAR(shown().width(), before.width() / 2, 500);
    memoryHost().wheel(page.window, {60, 170}, -120, MK_CONTROL);
    expectNear(page.documentPoint({60, 170}), held, "wheel out");
    EXPECT_NEAR(shown().width(), before.width(), 500);
    for (const bool isNear : {true, false}) { // zooms in, then out again
        memoryHost().click(page.window, {60, 170}, 2, MK_CONTROL);
        EXPECT_EQ(shown().width() < page.page.width() / 2, isNear);
    }
    memoryHost().releaseKey(VK_CONTROL);
}

TEST_F(Navigation, ZoomsToAFrameOnce) {
    for (const bool byKeys : {false, true}) {
        // Both rounds have to start from the whole page, because the second would otherwise begin
        // inside the frame of the first.
        page.view->Zoom(IVnxView::wholePage, nullptr);
        // The corners are converted before the drag, since zooming changes which document point
        // belongs to a pixel.
        const POINT corners[] = {page.documentPoint({60, 60}), page.documentPoint({120, 120})};
        if (byKeys) {
            memoryHost().holdKey(VK_CONTROL);
            memoryHost().holdKey(VK_SPACE);
        } else {
            page.commands.invoke(ObjectCommands::zoomByFrame);
        }
        memoryHost().drag(page.window, {60, 60}, {120, 120}, 1, byKeys ? unsigned(MK_CONTROL) : 0);
        if (byKeys) {
            memoryHost().releaseKey(VK_SPACE);
            memoryHost().releaseKey(VK_CONTROL);
        }
        const RECT zoomed = shown();
        EXPECT_NEAR(zoomed.left, corners[0].x, zoomed.width() / 50) << byKeys;
        EXPECT_NEAR(zoomed.bottom, corners[1].y, zoomed.width() / 50) << byKeys;
        // The same drag without the command or the keys must not zoom again: the tool serves for
        // one frame.
        memoryHost().drag(page.window, {60, 60}, {120, 120});
        EXPECT_EQ(shown(), zoomed) << "it has left";
    }
    page.viewCommands.invoke(ViewCommands::previousZoom);
    EXPECT_GT(shown().width(), 50000);
}

TEST_F(Navigation, AltFreesPointsDuringADrag) {
    Holder<IVnxVirtualLayers> layers;
    page.document->GetVirtualLayers(layers.out());
    constexpr int ids[] = {IVnxVirtualLayers::visible, IVnxVirtualLayers::snap};
    intptr_t on[] = {1, 1};
    // Showing the grid and making it snap goes through the document, so the flag is cleared on the
    // next line.
    layers->AccessLayerProperties(true, IVnxVirtualLayers::grid, ids, on, 2);
    isChanged = false;
    // Asks the document to snap a point 1234 units right of and below the page's corner. S_OK
    // means that it was snapped.
    const auto snaps = [this] {
        Holder<IVnxMapper> mapper;
        POINT point = {page.page.left + 1234, page.page.top + 1234}, out;
        page.view->GetDefaultMapper(mapper.out());
        return page.document->SnapPoint({mapper.get(), 1, IVnxDocument::notToPixels}, &point, &out, nullptr) == S_OK;
    };
    memoryHost().moveTo(page.window, {60, 60});
    // The button goes down before Alt. In the other order the press would start moving the page
    // instead of a drag by another tool.
    memoryHost().buttonDown();
    EXPECT_TRUE(snaps());
    memoryHost().holdKey(VK_MENU);
    EXPECT_FALSE(snaps());
    memoryHost().releaseKey(VK_MENU);
    EXPECT_TRUE(snaps());
    memoryHost().buttonUp();
}

// Both fillRole and penRole are tried in the middle of the white rectangle. penRole must still
// give black there, so the colour comes from the object's outline and not from the pixel under the
// mouse.
TEST_F(Navigation, TakesColorsFromThePage) {
    using namespace ObjectCommands;
    page.addRectangle({30, 40, 110, 100}, whiteFill);
    isChanged = false;
    page.settle();
    const struct {
        int part;
        POINT at;
        COLORREF color;
    } picks[] = {{0, {70, 70}, RGB(255, 255, 255)},
                 {fillRole, {70, 70}, RGB(255, 255, 255)},
                 {penRole, {70, 70}, RGB(0, 0, 0)},
                 {fillRole, {200, 200}, RGB(1, 2, 3)}}; // no object here, so the colour doesn't change
    for (const auto& [part, at, color] : picks) {
        // A colour that isn't on the page, so that the pick beside the object can show that the
        // value was left alone.
        page.commands.put(pickedColor, RGB(1, 2, 3));
        page.commands.put(pickedPart, part);
        page.commands.invoke(pickColor);
        memoryHost().click(page.window, at);
        EXPECT_EQ(uint32_t(page.commands.data(pickedColor)), color) << part;
    }
}
} // namespace
