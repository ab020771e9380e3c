/*
 * Records small pages and plays their metafiles on a canvas whose pixels are compared as
 * characters: '#' is ink, 'o' the paint colour and '.' the background. pageOf() supplies the
 * operations around those of a case, and drawn() plays the result. The table thus tests the whole
 * way from an operation to the picture. Two further tests measure where text stands and which size
 * a page states.
 */
#include "graphic_filters/framework/picture_recorder.h"

#include <gtest/gtest.h>

#include "platform/graphics/test_canvas.h"

namespace {
// With 8 x 6 pixels for a page of 8 x 6 units, one character stands for one unit. Rows go from top
// to bottom and are separated by '|'.
std::string drawn(const GraphicPage& page, int width, int height) {
    const TestCanvas canvas(width, height);
    PlayEnhMetaFile(canvas.dc, page.picture, {0, 0, width, height});
    return canvas.picture();
}

// The page has 8 x 6 units, with 10 units per inch.
std::vector<GraphicPage> pageOf(const std::vector<Operation>& operations) {
    PictureRecorder recorder;
    recorder.perform({Element::BeginPicture, "Page 1"});
    recorder.perform({Element::ViewportMode, ViewportUnit{1, 2.54}});
    recorder.perform({Element::BeginPictureBody});
    recorder.perform({Element::FillColor, ColorValue::rgb(TestCanvas::paint)});
    recorder.perform({Element::InteriorStyle, Interior::Solid});
    for (const Operation& operation : operations)
        EXPECT_EQ(recorder.perform(operation), 0);
    // Comes after the drawing, so each case also shows that the box needn't be known before.
    recorder.perform({Element::VdcExtent, Points{{0, 0}, {8, 6}}});
    recorder.perform({Element::EndPicture});
    return recorder.takePages();
}

Operation rectangle(double left, double bottom, double right, double top) {
    return {Element::Rectangle, Points{{left, bottom}, {right, top}}};
}

// Four cells: ink and `paint` in the first row, background and ink in the second.
Cells fourCells(RealPoint first, RealPoint last, RealPoint rowEnd) {
    // A row takes 8 bytes: 2 cells of 3 bytes, filled up to a multiple of 4. `first` is the corner
    // where the first row begins, `rowEnd` the one where it ends, and `last` is opposite to
    // `first`. Their positions alone can mirror or turn the picture.
    return {first, last, rowEnd, 2, 2, 24, false, {0, 0, 0, 255, 0, 0, 0, 0, 255, 255, 255, 0, 0, 0, 0, 0}};
}

// The same picture, in two bands.
std::vector<Operation> inBands() {
    const RealPoint first{1, 5}, last{5, 1}, rowEnd{5, 5};
    const Cells whole = fourCells(first, last, rowEnd);
    std::vector<Operation> operations{
        {Element::Primitive,
         Shape{.kind = Shape::BeginBands, .points = {first, last, rowEnd}, .columns = 2, .rows = 2, .bits = 24}}};
    for (int row : {0, 1}) {
        // A band keeps the corners of the whole picture. Only its number of rows and its data
        // differ: bytes 0 to 7 for the first band, 8 to 15 for the second.
        Cells band = whole;
        band.rows = 1;
        band.data.assign(whole.data.begin() + row * 8, whole.data.begin() + (row + 1) * 8);
        operations.push_back({Element::CellArray, band});
    }
    operations.push_back({Element::Primitive, Shape{.kind = Shape::EndBands}});
    return operations;
}

// Without intermediate colours.
const Stops halfAndHalf{2,
                        {0.5, 0.5, 1},
                        {ColorValue::rgb(TestCanvas::paint), ColorValue::rgb(TestCanvas::paint),
                         ColorValue::rgb(TestCanvas::ink), ColorValue::rgb(TestCanvas::ink)}};

struct Case {
    const char* name;
    std::vector<Operation> operations;
    std::string picture;
};
// y counts from below but the rows from above, so an area from y = 1 to 3 fills the fourth and
// fifth row. In the clip case, the rectangle inside the protection region isn't drawn, but limits
// the next one to x < 2. The mask's bits 0x80 and 0x40 mean the left cell of its first row and the
// right cell of its second. In the last case, 0x66 is 01 10 01 10; as the table begins at index 1,
// this gives ink, paint, ink, paint.
const Case cases[] = {
    {"an area, y upwards", {rectangle(1, 1, 4, 3)}, "........|........|........|.ooo....|.ooo....|........"},
    {"a figure with a hole",
     {{Element::BeginFigure}, rectangle(1, 1, 7, 6), {Element::NewRegion}, rectangle(3, 2, 5, 4), {Element::EndFigure}},
     ".oooooo.|.oooooo.|.oo..oo.|.oo..oo.|.oooooo.|........"},
    {"a clip, switched off again",
     {{Element::BeginProtectionRegion, 1},
      rectangle(0, 0, 2, 6),
      {Element::EndProtectionRegion},
      {Element::RegionIndicator, RegionSwitch{1, 2}},
      rectangle(1, 4, 8, 5),
      {Element::RegionIndicator, RegionSwitch{1, 1}},
      rectangle(1, 1, 8, 2)},
     "........|.o......|........|........|.ooooooo|........"},
    {"a picture",
     {{Element::CellArray, fourCells({1, 5}, {5, 1}, {5, 5})}},
     "........|.##oo...|.##oo...|...##...|...##...|........"},
    {"a picture in bands", inBands(), "........|.##oo...|.##oo...|...##...|...##...|........"},
    {"a mirrored picture",
     {{Element::CellArray, fourCells({5, 5}, {1, 1}, {1, 5})}},
     "........|.oo##...|.oo##...|.##.....|.##.....|........"},
    {"a picture turned to the left",
     {{Element::CellArray, fourCells({1, 1}, {5, 5}, {1, 5})}},
     "........|.oo##...|.oo##...|.##.....|.##.....|........"},
    {"a mask shows what lies below",
     {rectangle(0, 0, 8, 2),
      {Element::FillColor, ColorValue::rgb(TestCanvas::ink)},
      {Element::CellArray, Cells{{0, 4}, {4, 0}, {4, 4}, 2, 2, 1, true, {0x80, 0, 0, 0, 0x40, 0, 0, 0}}}},
     "........|........|##......|##......|oo##oooo|oo##oooo"},
    {"a gradient from the left",
     {{Element::InteriorStyle, Interior::Gradient},
      {Element::GradientAngle, 2700},
      {Element::GradientStops, halfAndHalf},
      rectangle(1, 1, 7, 3)},
     "........|........|........|.ooo###.|.ooo###.|........"},
    {"one from the middle",
     {{Element::InteriorStyle, Interior::Gradient},
      {Element::GradientKind, Setting{.value = 3, .x = 1}},
      {Element::GradientStops, halfAndHalf},
      rectangle(1, 1, 5, 5)},
     "........|.oooo...|.o##o...|.o##o...|.oooo...|........"},
    {"indexed colours",
     {{Element::ColorTable, Colors{1, {ColorValue::rgb(TestCanvas::ink), ColorValue::rgb(TestCanvas::paint)}}},
      {Element::CellArray, Cells{{0, 6}, {4, 4}, {4, 6}, 4, 2, 2, false, {0x66, 0, 0, 0, 0x99, 0, 0, 0}}}},
     "#o#o....|o#o#....|........|........|........|........"},
};
} // namespace

TEST(PictureRecorder, drawsWhatIsPerformed) {
    for (const Case& each : cases) {
        const auto pages = pageOf(each.operations);
        ASSERT_EQ(pages.size(), 1u);
        EXPECT_EQ(drawn(pages[0], 8, 6), each.picture) << each.name;
    }
}

TEST(PictureRecorder, textsStandWhereTheyShould) {
    // Draws a tall "H" of 8 units, and checks only which part of the page has ink.
    struct Place {
        const char* name;
        std::vector<Operation> before;
        RealPoint at;
        double left, bottom, right, top; // the box that contains the ink, which fills most of it
    };
    // Usually the letter extends to the right of its place and above it. Alignment{3, 2} puts it
    // to the left and below. In the last case, the letter's upward direction points to the left,
    // so its height reaches from x = 20 to 12.
    const Place places[] = {
        {"on the base line", {}, {10, 10}, 10, 10, 18, 18},
        {"below its place", {{Element::TextAlignment, Alignment{3, 2}}}, {30, 30}, 22, 22, 30, 30},
        {"upwards", {{Element::CharacterOrientation, Points{{-1, 0}, {0, 1}}}}, {20, 10}, 12, 10, 20, 18},
    };
    for (const Place& each : places) {
        PictureRecorder recorder;
        recorder.perform({Element::BeginPicture});
        recorder.perform({Element::VdcExtent, Points{{0, 0}, {40, 40}}});
        recorder.perform({Element::BeginPictureBody});
        // The body has begun already, so this reaches the painter directly and not through the
        // recorder's copy.
        recorder.perform({Element::FontList, Names{"Swiss:Arial Bold"}});
        recorder.perform({Element::CharacterHeight, 8.0});
        for (const Operation& operation : each.before)
            recorder.perform(operation);
        recorder.perform({Element::Text, TextPiece{.at = each.at, .text = "H"}});
        recorder.perform({Element::EndPicture});
        const auto pages = recorder.takePages();
        ASSERT_EQ(pages.size(), 1u);
        const TestCanvas canvas(400, 400);
        PlayEnhMetaFile(canvas.dc, pages[0].picture, {0, 0, 400, 400});
        // Begins inside out, so that the first pixel of ink sets all sides. Without any ink it
        // stays so, and the comparisons fail.
        RECT ink{400, 400, 0, 0};
        for (int y = 0; y < 400; ++y)
            for (int x = 0; x < 400; ++x)
                if (canvas.at(x, y) == '#')
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x),
                           std::max(ink.bottom, y)};
        // In pixels, of which a unit has 10. The ink needn't fill the letter's box exactly.
        constexpr int near = 12;
        EXPECT_NEAR(ink.left, each.left * 10, near) << each.name;
        EXPECT_NEAR(ink.right, each.right * 10, near) << each.name;
        // Pixels count from above: a top at 18 units is expected at 400 - 180 = 220.
        EXPECT_NEAR(ink.top, 400 - each.top * 10, near) << each.name;
        EXPECT_NEAR(ink.bottom, 400 - each.bottom * 10, near) << each.name;
    }
}

TEST(PictureRecorder, pagesHaveTheirTrueSize) {
    const auto pages = pageOf({});
    ASSERT_EQ(pages.size(), 1u);
    EXPECT_EQ(pages[0].name, "Page 1");
    // A unit is a tenth of an inch, which is 2540 of the 25400 metafile units per inch.
    EXPECT_EQ(pages[0].box, (RECT{0, 0, 8 * 2540, 6 * 2540}));
    EXPECT_EQ(pages[0].unitsPerInch, 25400);
    RECT frame;
    ASSERT_TRUE(GetEnhMetaFileFrame(pages[0].picture, &frame, nullptr));
    // 8 units of 2.54 mm are 20.32 mm. Nothing was drawn, so the frame comes from the box alone.
    EXPECT_EQ(frame.width(), 2032); // hundredths of a millimetre
    EXPECT_EQ(frame.height(), 1524);
}
