/*
 * Checks the histogram's numbers with pictures whose distribution can be worked out by hand, then
 * its mouse handling and painting in a window. The first tests need no window, since counting and
 * statistics work without one. The mouse test sends the pointer through the memory host and reads
 * the result in three places: the statistics, the message heard by the parent and the painted
 * pixels.
 */
#include "interface/histogram_ctrl.h"

#include "interface/test_ground.h"
#include "interface/test_image.h"
#include "platform/windows/theme.h"

#include <gtest/gtest.h>

namespace {
OwnedImage filled(int width, int height, COLORREF color) {
    OwnedImage image = placeImage(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            uint8_t* pixel = KBLGetBits(image.get()) + y * KBLGetScanBytes(image.get()) + x * 3;
            pixel[0] = GetBValue(color), pixel[1] = GetGValue(color), pixel[2] = GetRValue(color);
        }
    return image;
}

TEST(Histogram, ComputesTheNumbersOfEachChannel) {
    CHistogramCtrl histogram;
    histogram.SetImage(placeImage(256, 200, 7).get()); // each row contains red from 0 to 255; green runs from 0 to 199
    // Evenly spread levels from 0 to 255 have the mean 127.5, but the median is 127, where exactly
    // half of the pixels are reached. For green, 100 of 200 rows are reached at 99. The cumulative
    // display must not change the statistics.
    const struct {
        BYTE channel;
        double mean, deviation;
        int median;
    } cases[] = {
        {CHistogramCtrl::Red, 127.5, 73.901, 127},
        {CHistogramCtrl::Green, 99.5, 57.735, 99},
        {CHistogramCtrl::Blue, 7, 0, 7},
        {CHistogramCtrl::Blue | CHistogramCtrl::Cumulative, 7, 0, 7},
    };
    for (const auto& each : cases) {
        histogram.SetChannel(each.channel);
        const auto numbers = histogram.GetStatistics();
        EXPECT_NEAR(numbers.mean, each.mean, 0.001);
        EXPECT_NEAR(numbers.deviation, each.deviation, 0.001);
        EXPECT_EQ(numbers.median, each.median);
        EXPECT_EQ(numbers.pixels, 51200);
    }
}

TEST(Histogram, CountsOneColourAtItsLightness) {
    // The expected levels follow from the weights: green gives (587 * 255 + 500) / 1000 = 150,
    // blue (114 * 255 + 500) / 1000 = 29.
    const std::pair<COLORREF, int> colors[] = {{RGB(0, 0, 0), 0},
                                               {RGB(255, 255, 255), 255},
                                               {RGB(255, 0, 0), 76},
                                               {RGB(0, 255, 0), 150},
                                               {RGB(0, 0, 255), 29}};
    for (const auto& [color, level] : colors) {
        CHistogramCtrl histogram;
        // 130 rows are counted in three strips, the last with only 2 rows, so a lost or doubled
        // strip would show in the numbers.
        histogram.SetImage(filled(30, 130, color).get());
        EXPECT_EQ(histogram.GetStatistics().median, level);
        EXPECT_EQ(histogram.GetStatistics().mean, level);
    }
    CHistogramCtrl black;
    black.SetImage(filled(10, 10, 0).get());
    EXPECT_EQ(black.GetLevelStatistics().percent, 100) << "of all pixels up to level 0";
}

struct Dialog : ControlGround {
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // Keeps the last place that the control reported and then lets the message go its normal
        // way.
        if (message == WM_LBUTTONDOWN || message == WM_MOUSEMOVE) place = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        return CWnd::WindowProc(message, wParam, lParam);
    }
    POINT place;
};

TEST(Histogram, MarksLevelsWithTheMouse) {
    Dialog dialog;
    CHistogramCtrl histogram;
    // The control is 256 pixels wide, so x equals the level. Its corner at (20, 30) turns the
    // point (40, 10) into (60, 40) for the parent.
    histogram.Create(dialog, 1, {20, 30, 276, 130}, WS_CHILD | WS_VISIBLE | BS_OWNERDRAW);
    histogram.SetImage(placeImage(256, 100).get());
    histogram.SetChannel(CHistogramCtrl::Red);

    memoryHost().moveTo(histogram, {40, 10});
    EXPECT_EQ(dialog.place, (POINT{60, 40})) << "the dialog hears it in its own coordinates";
    auto levels = histogram.GetLevelStatistics();
    EXPECT_EQ(levels.first, 40);
    EXPECT_EQ(levels.last, -1);
    EXPECT_EQ(levels.pixels, 100);
    EXPECT_NEAR(levels.percent, 100 * 41 / 256.0, 0.001);

    memoryHost().buttonDown();
    // The anchor stays at 40 while the pointer goes to both sides of it and beyond both edges.
    // Each level has one column of 100 pixels. The last step leaves 40 to 255 selected, so the
    // pixel at x = 100 below is marked.
    for (const auto& [x, first, last] : {std::tuple(49, 40, 49), {31, 31, 40}, {-5, 0, 40}, {400, 40, 255}}) {
        memoryHost().moveTo(histogram, {x, 10});
        levels = histogram.GetLevelStatistics();
        EXPECT_EQ(levels.first, first) << x;
        EXPECT_EQ(levels.last, last) << x;
        EXPECT_EQ(levels.pixels, 100 * (last - first + 1)) << x;
    }
    EXPECT_EQ(pixelAt(histogram, 100, 0), GetSysColor(COLOR_HIGHLIGHT));
    memoryHost().buttonUp();
    EXPECT_FALSE(histogram.IsSelecting());
    EXPECT_EQ(pixelAt(histogram, 100, 0), GetSysColor(COLOR_WINDOW));
    EXPECT_EQ(pixelAt(histogram, 100, 99), GetSysColor(COLOR_WINDOWTEXT));
    memoryHost().moveTo(histogram, {40, 10});
    memoryHost().buttonDown();
    EXPECT_TRUE(histogram.IsSelecting());
    // Losing the capture must end the selection even though the button is still down.
    ReleaseCapture();
    EXPECT_FALSE(histogram.IsSelecting());
    memoryHost().buttonUp();
}
} // namespace
