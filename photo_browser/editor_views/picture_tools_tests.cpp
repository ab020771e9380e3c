/*
 * Drives the picture tools with simulated mouse and keyboard input, then checks the selection, the
 * status text and the pixels that come out. A test opens a generated picture or a fixture with a
 * tool selected, drags in it, and sends commands through run(), which pumps the desktop before
 * results are read. Geometry is judged by finding where dark meets light along rows and columns.
 * Colours are read from the picture, or from the desktop where the view's painting matters.
 */
#include <cmath>
#include <cstring>
#include <numbers>

#include "imaging/core/loading.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/transparency.h"
#include "photo_browser/editor_views/test_editor.h"
#include "photo_browser/widgets/editor_rebar.h"

#include <gtest/gtest.h>

namespace {
struct PictureToolsTest : testing::Test {
    MemoryHost& desktop = memoryHost();
    // The editor has to be declared before `view`, because members are initialised in that order
    // and `view` refers into it.
    TestEditor editor{700, 500};
    CKpxEditorViewBmp& view = editor.view;

    void open(OwnedImage image, int tool) {
        ASSERT_TRUE(view.OpenImage(std::move(image)));
        ASSERT_TRUE(editor.SelectTool(tool));
        desktop.pump();
    }
    void openFixture(const std::string& name, int tool) {
        const std::string path = "photo_browser/editor_views/fixtures/" + name;
        open(OwnedImage(KBLLoadImage(nullptr, path.c_str(), nullptr)), tool);
    }
    void run(ViewCommand command, intptr_t argument = 0) {
        view.DoCommand(command, argument);
        desktop.pump();
    }
    SIZE size() { return {KBLWidth(view.GetImage()), KBLHeight(view.GetImage())}; }

    // Returns where dark and light meet along a row or a column, with fractions of pixels.
    std::vector<double> edgesAcross(int row) {
        return edges(size().cx, [&](int x) { return GetGValue(colorAt(view.GetImage(), x, row)); });
    }
    std::vector<double> edgesDown(int column) {
        return edges(size().cy, [&](int y) { return GetGValue(colorAt(view.GetImage(), column, y)); });
    }
    // Returns the places where the values cross 128, interpolated between two neighbours and
    // counted from pixel centres. Values of 28 at pixel 4 and 228 at pixel 5 give before = -100
    // and now = 100, so the edge is at 4.5 + 0.5 - 0.5 = 4.5. The signs differ there, so the
    // divisor can't be zero.
    template <typename Value>
    static std::vector<double> edges(int length, Value valueAt) {
        std::vector<double> found;
        for (int at = 1; at < length; ++at) {
            const int before = valueAt(at - 1) - 128, now = valueAt(at) - 128;
            if ((before < 0) != (now < 0)) found.push_back(at - 0.5 + double(before) / (before - now) - 0.5);
        }
        return found;
    }
};

TEST_F(PictureToolsTest, SelectsAsItIsTold) {
    open(placeImage(300, 200), SelectionTool);
    const CropSpec free, ratio{CropSpec::Ratio, 3, 2}, fixed{CropSpec::Size, 120, 90};
    // The rows build on each other: each drag starts from the selection that the row before has
    // left. The first leaves 20, 10 to 120, 90, so a press at 119, 89 takes hold of its lower
    // right corner, and pulling by 20, 10 moves that corner to 140, 100. Reordering the rows
    // changes what they test.
    const struct {
        const char* what;
        const CropSpec& shape;
        POINT from, to;
        unsigned keys;
        std::optional<RECT> selected;
        const char* status;
    } cases[] = {
        {"free", free, {20, 10}, {120, 90}, 0, RECT{20, 10, 120, 90}, "20, 10: 100 x 80"},
        {"at its corner", free, {119, 89}, {139, 99}, 0, RECT{20, 10, 140, 100}, "20, 10: 120 x 90"},
        {"at its left side", free, {20, 50}, {40, 80}, 0, RECT{40, 10, 140, 100}, "40, 10: 100 x 90"},
        {"moved, as far as the border", free, {90, 50}, {290, 60}, 0, RECT{200, 20, 300, 110}, "200, 20: 100 x 90"},
        {"a click that slips", free, {20, 150}, {24, 152}, 0, {}, "No selection"},
        {"in proportion", ratio, {10, 10}, {100, 70}, 0, RECT{10, 10, 100, 70}, "10, 10: 90 x 60"},
        {"in proportion at a side", ratio, {99, 40}, {129, 20}, 0, RECT{10, 10, 130, 90}, "10, 10: 120 x 80"},
        {"freed by Ctrl", ratio, {150, 100}, {160, 190}, MK_CONTROL, RECT{150, 100, 160, 190}, "150, 100: 10 x 90"},
        {"a fixed size at the border", fixed, {10, 10}, {250, 10}, 0, RECT{180, 10, 300, 100}, "180, 10: 120 x 90"},
        {"which stays at its corners", fixed, {180, 10}, {150, 30}, 0, RECT{150, 30, 270, 120}, "150, 30: 120 x 90"},
        {"and comes by a click", fixed, {10, 20}, {10, 20}, 0, RECT{10, 20, 130, 110}, "10, 20: 120 x 90"},
    };
    for (const auto& each : cases) {
        run(ViewCommand::SelectionShape, intptr_t(&each.shape));
        // The tool asks GetKeyState for Ctrl, so the key must be down on the desktop for the whole
        // drag.
        if (each.keys) desktop.holdKey(VK_CONTROL);
        editor.drag(each.from, each.to, each.keys);
        if (each.keys) desktop.releaseKey(VK_CONTROL);
        const auto selected = view.GetSelection();
        EXPECT_EQ(selected.has_value(), each.selected.has_value()) << each.what;
        if (selected && each.selected) {
            EXPECT_EQ(*selected, *each.selected) << each.what << ": " << selected->left << ", " << selected->top << ", "
                                                 << selected->right << ", " << selected->bottom;
            EXPECT_EQ(editor.status[2], each.status);
        }
    }
    // Leaving the tool empties its status text but keeps the selection, which is why Crop can use
    // it after the tool is selected again.
    editor.SelectTool(ZoomTool);
    EXPECT_FALSE(view.IsCommandEnabled(ViewCommand::Crop)) << "only its own tool offers a selection";
    EXPECT_EQ(editor.status[2], "");
    editor.SelectTool(SelectionTool);
    run(ViewCommand::Crop);
    EXPECT_EQ(size(), (SIZE{120, 90}));
    // The last row selected from 10, 20, and the expected red and green are those two numbers, so
    // this shows that the crop began at the right pixel.
    EXPECT_EQ(colorAt(view.GetImage(), 0, 0), RGB(10, 20, 0));
    // The crop changes the size of the picture, and a selection made for the old size is dropped.
    EXPECT_FALSE(view.GetSelection());
    run(ViewCommand::SelectAll);
    EXPECT_EQ(view.GetSelection(), (RECT{0, 0, 120, 90}));
}

TEST_F(PictureToolsTest, MovesASelectionByKeys) {
    open(placeImage(300, 200), SelectionTool);
    editor.drag({100, 100}, {150, 150});
    // Sends the key while its modifiers are held and returns whether the view used it. The
    // modifiers are released again so that they don't affect the next press.
    const auto press = [&](int key, unsigned keys = 0) {
        const std::pair<unsigned, int> modifiers[] = {{MK_SHIFT, VK_SHIFT}, {MK_CONTROL, VK_CONTROL}};
        for (const auto& [flag, modifier] : modifiers)
            if (keys & flag) desktop.holdKey(modifier);
        SendMessage(view, WM_KEYDOWN, WPARAM(key), 0);
        for (const auto& [flag, modifier] : modifiers)
            if (keys & flag) desktop.releaseKey(modifier);
        return view.IsKeyConsumed();
    };
    EXPECT_TRUE(press(VK_LEFT));
    EXPECT_TRUE(press(VK_DOWN, MK_CONTROL));
    // Left moves by 1 and Ctrl+Down by 5: 100, 100 to 150, 150 becomes 99, 105 to 149, 155. Shift
    // then moves just the right side, from 149 to 154.
    EXPECT_EQ(view.GetSelection(), (RECT{99, 105, 149, 155}));
    EXPECT_TRUE(press(VK_RIGHT, MK_SHIFT | MK_CONTROL));
    EXPECT_EQ(view.GetSelection(), (RECT{99, 105, 154, 155}));
    EXPECT_TRUE(press('A', MK_CONTROL));
    // The whole picture is selected by now, so the move is limited to nothing and the key must be
    // left to others.
    EXPECT_FALSE(press(VK_UP)) << "nothing moves at the border";
    EXPECT_FALSE(press('A'));
    EXPECT_TRUE(press(VK_ESCAPE));
    EXPECT_FALSE(view.GetSelection());
    // The first Escape removed the selection, so the second finds nothing to cancel.
    EXPECT_FALSE(press(VK_ESCAPE));
}

TEST_F(PictureToolsTest, AClickThatSlipsDoesntStraighten) {
    open(placeImage(300, 200), StraightenTool);
    // Taken as a line, a drag by 4, 2 would have an angle of about -27 degrees, and the tool would
    // offer to apply it.
    editor.drag({100, 150}, {104, 152});
    EXPECT_EQ(view.GetOpenStep(), 0u);
}

// The grid was rotated by 7.3 degrees about its centre by another program.
TEST_F(PictureToolsTest, StraightensATurnedGrid) {
    const double angle = 7.3 * std::numbers::pi / 180;
    // Turns a point given relative to the centre, 300, 200, in the same way as the grid, so that
    // drags follow its lines. For example, -250, 50 becomes 46, 218 and 250, 50 becomes 542, 281,
    // a fall of 63 pixels over 496, or about 7.2 degrees after rounding.
    const auto turned = [&](double x, double y) {
        return POINT{int(std::lround(300 + x * std::cos(angle) - y * std::sin(angle))),
                     int(std::lround(200 + x * std::sin(angle) + y * std::cos(angle)))};
    };
    for (const bool isUpright : {false, true}) {
        openFixture("turned_grid.png", StraightenTool);
        isUpright ? editor.drag(turned(100, -160), turned(100, 160)) : editor.drag(turned(-250, 50), turned(250, 50));
        run(ViewCommand::ApplyCorrection, 1);
        // With the argument 1 the result must be narrower than the turned picture. The test that
        // passes 0 finds transparent corners instead.
        EXPECT_LT(size().cx, 600);
        EXPECT_FALSE(view.IsCommandEnabled(ViewCommand::ApplyCorrection)) << "the line has done its work";
        // The same line of the grid near both sides of the picture.
        const int near = 20, far = size().cx - 20;
        const auto left = edgesDown(near), right = edgesDown(far);
        ASSERT_FALSE(left.empty());
        // Equal counts are needed for comparing the first edges, as otherwise they could belong to
        // different lines of the grid.
        ASSERT_EQ(left.size(), right.size());
        const double slope = std::atan2(right[0] - left[0], far - near) * 180 / std::numbers::pi;
        // Over 500 pixels, 0.2 degrees allow a difference of about 1.7 pixels between both sides.
        EXPECT_NEAR(slope, 0, 0.2) << isUpright;
    }
}

// The board was made narrower at the top by another program.
TEST_F(PictureToolsTest, SquaresAKeystonedBoard) {
    openFixture("keystoned_board.png", PerspectiveTool);
    run(ViewCommand::ApplyCorrection, 1);
    EXPECT_FALSE(editor.isModified) << "upright lines correct nothing";
    // The guides start upright at a third and two thirds of the width, 133 and 266 of 400. The
    // drags put their ends on the sides of the board: 40 and 359 at the top, 0 and 399 at the
    // bottom.
    const std::pair<POINT, POINT> ends[] = {
        {{133, 0}, {40, 0}}, {{133, 399}, {0, 399}}, {{266, 0}, {359, 0}}, {{266, 399}, {399, 399}}};
    for (const auto& [from, to] : ends)
        editor.drag(from, to);
    run(ViewCommand::ApplyCorrection, 1);
    ASSERT_TRUE(editor.isModified);
    const auto top = edgesAcross(30), bottom = edgesAcross(size().cy - 20);
    // Seven edges part eight fields of a row. The check also keeps areEven() from dividing by zero
    // for this row.
    ASSERT_GE(top.size(), 7U);
    ASSERT_EQ(top.size(), bottom.size());
    // Compares each edge with its place at the average distance, counted from the first edge.
    // Fields that still shrink towards one side would drift from it by more than a pixel.
    const auto areEven = [](const std::vector<double>& edges) {
        const double step = (edges.back() - edges.front()) / double(edges.size() - 1);
        for (size_t i = 0; i < edges.size(); ++i)
            EXPECT_NEAR(edges[i], edges.front() + step * double(i), 1);
    };
    // An edge at the same x near the top and near the bottom means that the column is upright
    // again.
    for (size_t i = 0; i < top.size(); ++i)
        EXPECT_NEAR(top[i], bottom[i], 1);
    areEven(top);
    areEven(edgesDown(30));
    areEven(edgesDown(size().cx - 30));
}

TEST_F(PictureToolsTest, KeepsTransparentPartsTransparent) {
    // A black picture.
    OwnedImage image(KBLCreateImageFast(300, 200, 24, 0)), alpha(KBLCreateImageFast(300, 200, 8, 1));
    // The rows are stored from the bottom upwards, so the first half of the memory is the lower
    // half of the picture.
    std::memset(KBLGetBits(alpha.get()), 255, KBLSizeImage(alpha.get()) / 2); // makes the lower half opaque
    // release() gives up the mask here, so from now on it is reached through the picture.
    ASSERT_TRUE(KBLSetImageTransparentEx(image.get(), alpha.release()));
    open(std::move(image), StraightenTool);
    EXPECT_EQ(desktop.pixel(view, editor.pointOf({150, 30})), RGB(255, 255, 255)) << "shown over white";
    EXPECT_EQ(desktop.pixel(view, editor.pointOf({150, 170})), RGB(0, 0, 0));
    // The line rises by 40 over 200 pixels, about 11 degrees, which is enough to leave free
    // corners.
    editor.drag({50, 180}, {250, 140});
    run(ViewCommand::ApplyCorrection, 0);
    const HIMAGE mask = KBLGetImageTransparentImageEx(view.GetImage());
    ASSERT_TRUE(mask);
    EXPECT_EQ(KBLWidth(mask), size().cx);
    // Counts y from the top, as the view does, and turns it round for the mask's rows: y = 0 reads
    // the last row in memory.
    const auto opacity = [&](int x, int y) {
        return KBLGetBits(mask)[(size().cy - 1 - y) * KBLGetScanBytes(mask) + x];
    };
    // These two points lie well away from the turned border between both halves, where opacities
    // may be mixed.
    EXPECT_EQ(opacity(size().cx / 2, size().cy / 4), 0);
    EXPECT_EQ(opacity(size().cx / 2, size().cy * 3 / 4), 255);
    // This corner belongs to the lower half, so it would be opaque if the mask weren't turned and
    // extended with the picture.
    EXPECT_EQ(opacity(size().cx - 1, size().cy - 1), 0) << "so are the corners that became free";

    // Painting on a picture with a palette gives it true colours.
    OwnedImage red(KBLCreateImageFast(300, 200, 24, 0)), clear(KBLCreateImageFast(300, 200, 8, 1));
    std::memset(KBLGetBits(clear.get()), 128, KBLSizeImage(clear.get()));
    KBLFillImageByRGBColor(red.get(), RGB(220, 40, 30));
    // The picture now has 8 bits and a palette, so the 24 bits expected after the stroke must come
    // from the painting.
    red = convertColors(red.get(), 8, {.ownPalette = true});
    ASSERT_TRUE(KBLSetImageTransparentEx(red.get(), clear.release()));
    open(std::move(red), RedEyeTool);
    editor.drag({100, 100}, {150, 100});
    EXPECT_EQ(KBLbpp(view.GetImage()), 24);
    EXPECT_TRUE(KBLGetImageTransparentImageEx(view.GetImage()));
}

TEST_F(PictureToolsTest, RefusesLinesThatCross) {
    open(placeImage(300, 200), PerspectiveTool);
    // The guides start at 100 and 200. Moving the left one's upper end to 250 would put it to the
    // right of the other at the top but not at the bottom.
    editor.drag({100, 0}, {250, 0}); // beyond the right line
    editor.drag({200, 199}, {20, 199});
    run(ViewCommand::ApplyCorrection, 0);
    // Guides that almost meet would ask for an enormous stretch, so the width must stay limited
    // whatever the tool makes of these drags.
    EXPECT_LE(size().cx, 1000);
    EXPECT_EQ(size().cy, 200);
}

TEST_F(PictureToolsTest, TakesTheRedOutOfEyes) {
    const COLORREF red = RGB(220, 40, 30), mended = RGB(73, 40, 30);
    const auto plain = [](COLORREF color) {
        OwnedImage image(KBLCreateImageFast(300, 200, 24, 0));
        KBLFillImageByRGBColor(image.get(), color);
        return image;
    };
    // The points are 50 pixels apart, so a brush of radius 10 at one doesn't reach the other.
    const POINT at{100, 50}, outside{150, 50};
    const auto press = [&] {
        desktop.moveTo(view, editor.pointOf(at));
        desktop.buttonDown();
    };
    open(plain(RGB(60, 110, 140)), RedEyeTool);
    run(ViewCommand::RedEyeSize, 10);
    editor.drag(at, outside);
    EXPECT_FALSE(editor.isModified) << "nothing there is red";
    open(plain(red), RedEyeTool);
    // The button stays down, so the colour on the desktop is that of an unfinished stroke.
    press();
    EXPECT_EQ(desktop.pixel(view, editor.pointOf(at)), mended) << "at once";
    EXPECT_EQ(desktop.pixel(view, editor.pointOf(outside)), red);
    // Escape during the stroke must bring the red back and leave nothing to undo, and the release
    // that follows must not commit anything.
    SendMessage(view, WM_KEYDOWN, VK_ESCAPE, 0);
    desktop.buttonUp();
    EXPECT_EQ(colorAt(view.GetImage(), at.x, at.y), red);
    EXPECT_FALSE(view.IsCommandEnabled(ViewCommand::Undo));

    press();
    desktop.moveTo(view, editor.pointOf(outside));
    // Changing the tool ends the drag without a release, and what was painted so far has to be
    // kept as one finished change.
    editor.SelectTool(ZoomTool); // in the middle of a stroke
    EXPECT_TRUE(editor.isModified);
    desktop.buttonUp();
    EXPECT_EQ(colorAt(view.GetImage(), at.x, at.y), mended);
    EXPECT_EQ(colorAt(view.GetImage(), outside.x, outside.y), mended);
    // One Undo restores both ends, because the whole stroke was committed at once.
    run(ViewCommand::Undo);
    EXPECT_EQ(colorAt(view.GetImage(), at.x, at.y), red);
    EXPECT_EQ(colorAt(view.GetImage(), outside.x, outside.y), red);
}
} // namespace
