/*
 * Checks the conversions of CV3Mapper against numbers that can be worked out by hand. The page
 * uses the default resolution of 25400 units per inch, so a millimetre is 1000 units and a scale
 * of 25400/1 is one pixel per unit. Tests of lengths, rulers and steps set the scale directly;
 * tests of views give the mapper a device rectangle and let it find the scale for the part
 * requested.
 */
#include "v3_engine/geometry/mapper.h"

#include <gtest/gtest.h>

namespace {
const CV3Unit& millimetres = CV3Unit::Of(CV3Unit::millimetres);

// The page lies in the middle of the default area: 2013420 + 2229220 = 4242640 and 1360300 +
// 1639700 = 3000000.
CV3Measure letter() { return {.page = {2013420, 1360300, 2229220, 1639700}}; }

CV3Mapper withScale(uint32_t numerator, uint32_t denominator, const CV3Unit& unit = millimetres) {
    CV3Mapper mapper(letter(), unit);
    mapper.SetScale(numerator, denominator);
    return mapper;
}

// `now` keeps the last origin reported, so an unchanged value shows that no further notification
// arrived.
struct Counter : CV3MapperListener {
    int changes = 0;
    POINT before, now;
    void OnMapperChanged() override { ++changes; }
    void OnOriginChanged(POINT from, POINT to) override { before = from, now = to; }
};
} // namespace

// Fractions are lost towards zero: a point is 25400 / 72 = 352.78 units, which gives 352, and -1
// gives -352. Converted back, 352 units are 0.9978 points, hence the tolerance.
TEST(Mapper, units) {
    const CV3Mapper mapper = withScale(96, 1);
    struct {
        CV3Unit::Code unit;
        double value;
        int length;
    } const cases[] = {{CV3Unit::millimetres, 1, 1000}, {CV3Unit::centimetres, 2.54, 25400},
                       {CV3Unit::inches, 1, 25400},     {CV3Unit::points, 1, 352},
                       {CV3Unit::picas, 6, 25400},      {CV3Unit::points, -1, -352}};
    for (const auto& [code, value, length] : cases) {
        const CV3Unit& unit = CV3Unit::Of(code);
        EXPECT_EQ(length, mapper.FromUnitsX(value, &unit)) << code;
        EXPECT_NEAR(value, mapper.ToUnitsY(length, &unit), 0.003) << code;
    }
    EXPECT_EQ(CV3Unit::millimetres, CV3Unit::Of(0).code);
}

TEST(Mapper, rulers) {
    CV3Mapper mapper = withScale(96, 1);
    Counter listener;
    mapper.AddListener(&listener);
    mapper.SetRulerOrigin({1000, 2000});
    EXPECT_EQ((POINT{1000, 2000}), listener.now);
    // The fields are left, right, top, bottom, so x runs from 1 to 2 and y from 3 to 4. The left
    // is 1 * 1000 + 1000 = 2000, the top 3 * 1000 + 2000 = 5000.
    EXPECT_EQ((RECT{2000, 5000, 3000, 6000}), mapper.FromRulerRect({1, 2, 3, 4}));
    EXPECT_DOUBLE_EQ(-1, mapper.ToRulerX(0));
    mapper.RemoveListener(&listener);
    mapper.SetRulerOrigin({});
    EXPECT_EQ((POINT{1000, 2000}), listener.now);
}

TEST(Mapper, listenersThatHaveLeftHearNothing) {
    struct Leader : Counter { // removes another listener when it is notified
        Leader(CV3Mapper& mapper, Counter& other)
            : mapper(mapper)
            , other(other) {}
        CV3Mapper& mapper;
        Counter& other;
        void OnMapperChanged() override { mapper.RemoveListener(&other); }
        void OnOriginChanged(POINT, POINT) override { mapper.RemoveListener(&other); }
    };
    CV3Mapper mapper = withScale(96, 1);
    Counter other;
    Leader leader(mapper, other);
    mapper.AddListener(&other);
    mapper.AddListener(&leader); // is notified first
    mapper.SetScale(72, 1);
    EXPECT_EQ(0, other.changes);
    mapper.AddListener(&other);
    // The listener added last is notified first. Registering the leader again puts it behind
    // `other`, so that it can remove `other` before its turn comes.
    mapper.RemoveListener(&leader);
    mapper.AddListener(&leader);
    mapper.SetRulerOrigin({1, 2});
    EXPECT_EQ((POINT{}), other.now);
}

TEST(Mapper, cleanSteps) {
    const std::tuple<uint32_t, uint32_t, int> cases[] = {
        {25400, 260, 200}, {254, 100, 5000}, {254, 10, 1000}, {96, 1, 200}, {25400, 1, 1}};
    for (const auto& [numerator, denominator, step] : cases)
        EXPECT_EQ(step, withScale(numerator, denominator).GetRoundingStep()) << numerator << "/" << denominator;

    const CV3Mapper mapper = withScale(25400, 260);
    // The next multiple is strictly greater, even if the coordinate is a multiple already: 200
    // becomes 400. Negative ones move up too.
    for (const auto& [from, to] : {std::pair{0, 200}, {199, 200}, {200, 400}, {-1, 0}, {-250, -200}}) {
        POINT point = {from, from};
        EXPECT_TRUE(mapper.SnapToStep(point, true, false));
        EXPECT_EQ((POINT{to, from}), point);
    }
    POINT point;
    EXPECT_FALSE(mapper.SnapToStep(point, false, false));
}

TEST(Mapper, pixels) {
    const CV3Mapper tenth = withScale(2540, 1);
    // Just under a half is added to negative lengths as well: -1.6 pixels become about -1.1, which
    // is truncated to -1, not -2.
    for (const auto& [length, pixels] : {std::pair{5, 0}, {6, 1}, {-6, 0}, {-16, -1}, {100, 10}})
        EXPECT_EQ(pixels, tenth.DocToDeviceLengthX(length)) << length;
    EXPECT_EQ(30, tenth.DeviceToDocLengthY(3));

    CV3Mapper whole = withScale(25400, 1);
    const POINT points[] = {{0, 0}, {10, 0}, {10, 0}, {11, 0}, {12, 1}, {50, 50}};
    using Points = std::vector<POINT>;
    EXPECT_EQ(6u, whole.DocToDevicePoints(points).size());
    EXPECT_EQ((Points{{0, 0}, {10, 0}, {11, 0}, {12, 1}, {50, 50}}),
              whole.DocToDevicePoints(points, CV3Mapper::Points::noRepeats));
    EXPECT_EQ((Points{{0, 0}, {10, 0}, {12, 1}, {50, 50}}), whole.DocToDevicePoints(points, CV3Mapper::Points::merged));
    EXPECT_EQ((POINT{106, 208}), whole.DocToDevicePoints(points, CV3Mapper::Points::all, {100, 200}, {6, 8})[0]);

    whole.SetShownRect({1000, 2000, 1100, 2100});
    // The distance from the shown corner is rounded like a length: 10 - 1000 = -990, plus just
    // under a half is about -989.5, truncated to -989.
    EXPECT_EQ((POINT{-989, -1989}), whole.DocToDevicePoint({10, 10}));
    EXPECT_EQ((POINT{1010, 2010}), whole.DeviceToDocPoint({10, 10}));
    const CV3Mapper fine = whole.Supersampled({1010, 2010});
    EXPECT_EQ((POINT{0, 0}), fine.DocToDevicePoint({1010, 2010}));
    EXPECT_EQ((POINT{8, 12}), fine.DocToDevicePoint({1012, 2013}));
}

TEST(Mapper, scaleStaysAFraction) {
    CV3Mapper mapper = withScale(96, 1);
    mapper.MulScale(600, 96);
    EXPECT_EQ(600u, mapper.GetScaleNumerator());
    EXPECT_EQ(1u, mapper.GetScaleDenominator());
    // The product of the numerators, about 12 * 10^9, exceeds 32 bits. The fraction may lose
    // precision then, but its ratio must stay near 0.6.
    mapper.SetScale(4000000007u, 4000000009u);
    mapper.MulScale(3, 5);
    EXPECT_NEAR(0.6, double(mapper.GetScaleNumerator()) / mapper.GetScaleDenominator(), 1e-8);
}

TEST(Mapper, fitsWhatIsAskedFor) {
    CV3Mapper mapper(letter(), millimetres, {0, 0, 830, 630});
    Counter listener;
    mapper.AddListener(&listener);
    auto shows = [&](const RECT& rect) {
        const RECT pixels = mapper.DocToDeviceRect(rect);
        EXPECT_GE(pixels.left, 14);
        EXPECT_GE(pixels.top, 14);
        EXPECT_LE(pixels.right, 816);
        EXPECT_LE(pixels.bottom, 616);
        // Centred, and as large as the smaller side of the device allows.
        EXPECT_NEAR(pixels.left, 830 - pixels.right, 2);
        EXPECT_NEAR(pixels.top, 630 - pixels.bottom, 2);
        EXPECT_TRUE(pixels.left <= 16 || pixels.top <= 16);
    };
    mapper.FitPage();
    shows(letter().page);
    EXPECT_TRUE(mapper.GetViewState().fitted);
    EXPECT_EQ(1, listener.changes);

    const RECT view = {1000000, 1000000, 1400000, 1200000};
    mapper.SetView(view, CV3Mapper::Margin::wide);
    shows(view);
    EXPECT_FALSE(mapper.GetViewState().fitted);
    // Zooming doubles or halves the sides about the centre: 400000 by 200000 units become 800000
    // by 400000, still around (1200000, 1100000).
    mapper.ZoomOut();
    EXPECT_EQ((RECT{800000, 900000, 1600000, 1300000}), mapper.GetViewState().view);
    mapper.ZoomIn();
    EXPECT_EQ(view, mapper.GetViewState().view);
    mapper.ZoomInAt({1300000, 1150000});
    EXPECT_EQ((RECT{1200000, 1100000, 1400000, 1200000}), mapper.GetViewState().view);
    EXPECT_EQ(mapper.GetViewState(), mapper.ForDevice({0, 0, 50, 50}).GetViewState());
}

TEST(Mapper, viewsStayOnThePasteboardAndBelowTheLargestZoom) {
    // A view that is too wide is cut to the area. One that sticks out is moved with its size kept,
    // in the third case by 7360 to the left and 10 down. An empty one grows by 3000 units, 15 for
    // each of the 200 pixels.
    const std::pair<RECT, RECT> cases[] = {
        {{1000, 1000, 3000, 4000}, {1000, 1000, 6000, 4000}}, // 10 units a pixel are too few, 15 are enough
        {{-9000000, 0, 9000000, 50000}, {0, 0, 4242640, 50000}},
        {{4200000, -10, 4250000, 50000}, {4192640, 0, 4242640, 50010}},
        {{5, 5, 5, 5}, {5, 5, 3005, 3005}},
    };
    for (const auto& [asked, given] : cases) {
        CV3Mapper mapper(letter(), millimetres, {0, 0, 200, 200});
        mapper.SetView(asked, CV3Mapper::Margin::none);
        EXPECT_EQ(given, mapper.GetViewState().view) << asked.left;
    }
}

TEST(Mapper, windowsNarrowerThanTheMarginShowSomething) {
    CV3Mapper mapper(letter(), millimetres, {0, 0, 10, 10});
    mapper.FitAll();
    EXPECT_LT(mapper.GetShownRect().left, mapper.GetShownRect().right);
    const RECT pixels = mapper.GetDocumentDeviceRect();
    EXPECT_GE(pixels.left, 0);
    EXPECT_LE(pixels.right, 10);
    // A fitted page follows the size of the window. Otherwise the upper left corner stays where it is.
    mapper.SetDeviceRect({0, 0, 500, 500});
    EXPECT_GT(mapper.GetDocumentDeviceRect().width(), 400);
    mapper.Scroll(100, 200);
    // SetView() ends the fitting, so half the pixels show about half the width at the same scale.
    // At roughly 100000 / 500 = 200 units a pixel, the tolerance below is about one pixel.
    mapper.SetView({0, 0, 100000, 100000}, CV3Mapper::Margin::none);
    const RECT shown = mapper.GetShownRect();
    mapper.SetDeviceRect({0, 0, 250, 250});
    EXPECT_EQ(shown.left, mapper.GetShownRect().left);
    EXPECT_NEAR(shown.width() / 2, mapper.GetShownRect().width(), 200);
}
