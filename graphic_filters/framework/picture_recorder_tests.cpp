#include "graphic_filters/framework/picture_recorder.h"

#include <gtest/gtest.h>

#include "platform/graphics/test_canvas.h"

namespace {
std::string drawn(const GraphicPage& page, int width, int height) {
    const Canvas canvas(width, height);
    PlayEnhMetaFile(canvas.dc, page.picture, {0, 0, width, height});
    return canvas.picture();
}

// On a page of 8 x 6 units, 10 of them to the inch.
std::vector<GraphicPage> pageOf(const std::vector<Operation>& operations) {
    PictureRecorder recorder;
    recorder.perform({Element::BeginPicture, "Page 1"});
    recorder.perform({Element::ViewportMode, ViewportUnit{1, 2.54}});
    recorder.perform({Element::BeginPictureBody});
    recorder.perform({Element::FillColor, ColorValue::rgb(Canvas::paint)});
    recorder.perform({Element::InteriorStyle, Interior::Solid});
    for (const Operation& operation : operations)
        EXPECT_EQ(recorder.perform(operation), 0);
    recorder.perform({Element::VdcExtent, Points{{0, 0}, {8, 6}}});
    recorder.perform({Element::EndPicture});
    return recorder.takePages();
}

Operation rectangle(double left, double bottom, double right, double top) {
    return {Element::Rectangle, Points{{left, bottom}, {right, top}}};
}

struct Case {
    const char* name;
    std::vector<Operation> operations;
    std::string picture;
};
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
};
} // namespace

TEST(PictureRecorder, drawsWhatIsPerformed) {
    for (const Case& each : cases) {
        const auto pages = pageOf(each.operations);
        ASSERT_EQ(pages.size(), 1u);
        EXPECT_EQ(drawn(pages[0], 8, 6), each.picture) << each.name;
    }
}

TEST(PictureRecorder, pagesHaveTheirTrueSize) {
    const auto pages = pageOf({});
    ASSERT_EQ(pages.size(), 1u);
    EXPECT_EQ(pages[0].name, "Page 1");
    EXPECT_EQ(pages[0].box, (RECT{0, 0, 8 * 2540, 6 * 2540}));
    EXPECT_EQ(pages[0].unitsPerInch, 25400);
    RECT frame;
    ASSERT_TRUE(GetEnhMetaFileFrame(pages[0].picture, &frame, nullptr));
    EXPECT_EQ(frame.width(), 2032); // hundredths of a millimetre
    EXPECT_EQ(frame.height(), 1524);
}
