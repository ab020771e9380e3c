/*
 * Checks the calculations of PicturePlace and the image geometry without a window. Most cases
 * build a place with placed() and compare its display, zoom steps or converted points with numbers
 * worked out by hand or with the point they started from.
 */
#include "interface/picture_place.h"

#include <cmath>

#include <gtest/gtest.h>

namespace {
constexpr int barWidth = 14;

// Picture and room must be set before the zoom, since SetZoom() calculates the display from them.
// A zoom of 0 leaves the place fitted, as it is at the start.
PicturePlace placed(SIZE picture, SIZE room, float zoom) {
    PicturePlace place;
    place.SetPicture(picture);
    place.SetRoom(room, barWidth, 2);
    place.SetZoom(zoom, {}, {});
    return place;
}

TEST(PicturePlace, MapsPointsThereAndBackAtAllZooms) {
    for (const float zoom : {0.F, 0.1F, 0.25F, 0.37F, 0.5F, 1.F, 1.3F, 2.F, 4.F, 16.F}) {
        // These sizes don't divide evenly, so the fitted and reduced displays involve rounding.
        PicturePlace place = placed({6001, 3999}, {1017, 673}, zoom);
        place.ScrollTo({1234, 777});
        const CImageGeometry geometry = place.GetGeometry();
        // In a reduced picture several image pixels share a screen pixel, so only the way from the
        // screen to the image and back can be exact. From the original size upwards it is the
        // reverse.
        const bool isReduced = geometry.display.width() < geometry.size.cx;
        for (int at = 0; at < 600; ++at) {
            // Converting from the coarser unit to the finer one and back must give the same value.
            const POINT pixel{at * 10 + 1, at * 6 + 1}, point{at, at};
            if (!isReduced) {
                EXPECT_EQ(geometry.ScreenToImage(geometry.ImageToScreenPoint(pixel)), pixel) << zoom;
                const RECT cell = geometry.ImageToScreenRect({pixel.x, pixel.y, pixel.x + 1, pixel.y + 1});
                EXPECT_TRUE(cell.contains(geometry.ImageToScreenPoint(pixel))) << zoom;
            } else if (geometry.display.contains(point)) {
                EXPECT_EQ(geometry.ImageToScreenPoint(geometry.ScreenToImage(point)), point) << zoom;
            }
        }
        EXPECT_EQ(geometry.ImageToScreenRect(geometry.GetBounds()), geometry.display);
        // A corner lies between pixels, so the limit is the full size and not the last pixel, 6000
        // and 3998.
        EXPECT_EQ(geometry.ScreenToCorner({100'000, 100'000}), (POINT{6001, 3999}));
    }
}

TEST(PicturePlace, FitsWithoutEnlargingAndCentresWhatIsSmaller) {
    // In the first case the margin of 2 leaves 300 x 300. The picture is halved to 300 x 200 and
    // starts at (304 - 200) / 2 = 52. The second would have space to grow but keeps its size.
    const struct {
        SIZE picture, room;
        float zoom;
        RECT display;
    } cases[] = {
        {{600, 400}, {304, 304}, 0, {2, 52, 302, 252}},
        {{100, 50}, {300, 200}, 0, {100, 75, 200, 125}},
        {{100, 50}, {300, 200}, 2, {50, 50, 250, 150}},
        {{100, 50}, {300, 200}, 4, {0, -7, 400, 193}}, // the lower scroll bar takes space that the picture needs
        {{100, 50}, {0, 0}, 0, {}},
        {{0, 0}, {300, 200}, 1, {}},
    };
    for (const auto& each : cases) {
        PicturePlace place = placed(each.picture, each.room, each.zoom);
        // The client height is 200 - 14 = 186 for a picture of 200, so 7 is halfway through the 14
        // pixels that can be scrolled.
        if (each.zoom == 4) place.ScrollTo({0, 7});
        EXPECT_EQ(place.GetDisplay(), each.display) << each.zoom;
    }
    EXPECT_TRUE(placed({100, 50}, {0, 0}, 0).GetGeometry().IsEmpty());
}

TEST(PicturePlace, KeepsWhatIsUnderThePointerWhileBarsComeAndGo) {
    PicturePlace place = placed({3000, 2000}, {900, 600}, 0);
    const POINT pointer{700, 200};
    const POINT before = place.GetGeometry().ScreenToImage(pointer);
    // Each zoom continues from the previous one, so rounding errors could add up. The first change
    // brings up both scroll bars, which the fitted picture doesn't have.
    for (const float zoom : {0.5F, 1.F, 4.F, 16.F, 2.F, 0.5F}) {
        place.SetZoom(zoom, pointer, pointer);
        const POINT now = place.GetGeometry().ScreenToImage(pointer);
        // At the fitted scale of about 0.3, one screen pixel covers more than 3 image pixels, so
        // the starting point itself is no more exact than that.
        EXPECT_NEAR(now.x, before.x, 4) << zoom;
        EXPECT_NEAR(now.y, before.y, 4) << zoom;
    }
}

TEST(PicturePlace, GoesFromStepToStep) {
    const struct {
        float zoom, larger, smaller;
    } cases[] = {
        {0.1F, 0.25F, 0.05F}, {0.25F, 0.5F, 0.1F}, {1, 2, 0.5F}, {0, 0.5F, 0.25F}, // the fitted size is 0.3
    };
    for (const auto& each : cases) {
        const PicturePlace place = placed({1000, 1000}, {304, 304}, each.zoom);
        // The results are those before SetZoom() limits them, hence 0.05 below the smallest zoom
        // of 0.1.
        EXPECT_FLOAT_EQ(place.GetLargerZoom(), each.larger);
        EXPECT_FLOAT_EQ(place.GetSmallerZoom(), each.smaller);
    }
    // A small picture isn't enlarged to fit, so its scale is 1 and the neighbouring steps are 2
    // and 0.5.
    EXPECT_FLOAT_EQ(placed({100, 100}, {304, 304}, 0).GetLargerZoom(), 2);
    EXPECT_FLOAT_EQ(placed({100, 100}, {304, 304}, 0).GetSmallerZoom(), 0.5F);
    // 32 is limited to 16, the zoom that the place has already.
    EXPECT_FALSE(placed({100, 100}, {304, 304}, 16).SetZoom(32, {}, {}));
    // At 5 times its size it wouldn't fit.
    EXPECT_FLOAT_EQ(placed({1000, 1000}, {304, 304}, 1).GetZoomFor({0, 0, 60, 60}), 4);
}

TEST(ImageGeometry, ExtendsLinesToTheBorder) {
    const RECT bounds{0, 0, 100, 50};
    // The ends keep the direction from a to b, so the upward line begins at the bottom. A line
    // outside of the bounds and two equal points give no result.
    const struct {
        POINT a, b;
        std::optional<std::pair<POINT, POINT>> ends;
    } cases[] = {
        {{10, 10}, {20, 10}, std::pair(POINT{0, 10}, POINT{100, 10})},
        {{30, 40}, {30, 20}, std::pair(POINT{30, 50}, POINT{30, 0})},
        {{0, 0}, {10, 10}, std::pair(POINT{0, 0}, POINT{50, 50})},
        {{0, 60}, {10, 60}, {}},
        {{5, 5}, {5, 5}, {}},
    };
    for (const auto& each : cases)
        EXPECT_EQ(ExtendedLine(each.a, each.b, bounds), each.ends);
}
} // namespace
