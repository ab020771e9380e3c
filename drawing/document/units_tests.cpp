/*
 * Checks unit conversion, ruler steps, typed expressions and the list of units through the public
 * interfaces of the manager and its units. The fixture starts the library for each test and takes
 * the manager from its stock objects; tests then look units up by class id. Expected results are
 * plain numbers, so a change in the table of units or in rounding shows up here.
 */
#include "common/drawing/mapper.h"
#include "common/drawing/units.h"
#include "drawing/document/units.h"

#include <gtest/gtest.h>

#include <cmath>

#include "drawing/services/library.h"
#include "drawing/services/stock_objects.h"

namespace {
struct Units : testing::Test {
    ~Units() override { KmfDone(0); }
    Holder<IVnxUnit> unit(const CLSID& id) const {
        Holder<IVnxUnit> found;
        EXPECT_EQ(manager->FindUnit(id, found.out()), S_OK);
        return found;
    }
    // Members are initialised in this order, and the manager is fetched only after the library has
    // been started.
    const HRESULT started = KmfInit(0, 0, nullptr);
    const Holder<IVnxUnitManager> manager = stockObject<IVnxUnitManager>(CLSID_VnxUnitManager);
};

TEST_F(Units, ConvertLengthsAndCoordinates) {
    const double values[] = {1.5, 0.0015, 1e300, -2.0005};
    const POINT origin = {100, 1000};
    int32_t lengths[4];
    const auto millimetre = unit(CLSID_VnxMillimetre);
    EXPECT_EQ(millimetre->FromUnits(values, lengths, 4, nullptr, 0), S_OK);
    EXPECT_EQ(std::vector(lengths, lengths + 4), (std::vector<int32_t>{1500, 1, INT32_MAX, -2000}));
    // The first value is an x and the second a y, so the results are 1500 + 100 and 1 + 1000.
    EXPECT_EQ(millimetre->FromUnits(values, lengths, 2, &origin, IVnxMapper::alternateXY), S_OK);
    EXPECT_EQ(lengths[0], 1600);
    EXPECT_EQ(lengths[1], 1001);
    // One inch beyond the origin's y.
    const int32_t inch = 25400 + 1000;
    double back = 0;
    EXPECT_EQ(unit(CLSID_VnxPoint)->ToUnits(&inch, &back, 1, &origin, IVnxMapper::firstIsY), S_OK);
    EXPECT_DOUBLE_EQ(back, 72);
    EXPECT_EQ(manager->FindUnit(CLSID{}, Holder<IVnxUnit>().out()), E_FAIL);
}

TEST_F(Units, ProposeRulerSteps) {
    const struct {
        CLSID unit;
        double value;
        // In the order step, first, second, third; a 0 means that this subdivision is absent.
        std::vector<double> steps;
    } cases[] = {
        {CLSID_VnxMillimetre, 3, {5, 0, 5, 2}},
        {CLSID_VnxMillimetre, 0.03, {0.05, 0, 5, 2}},
        {CLSID_VnxCentimetre, 700, {1000, 2, 0, 5}},
        {CLSID_VnxPixel, 1e300, {2e300, 2, 0, 5}},
        {CLSID_VnxInch, 3, {4, 2, 2, 2}},
        {CLSID_VnxInch, 0.3, {0.5, 2, 2, 2}},
        {CLSID_VnxInch, 100, {128, 2, 2, 2}},
        {CLSID_VnxPoint, 100, {144, 0, 2, 2}},
        {CLSID_VnxPoint, 0.3, {0.5, 0, 2, 2}},
        {CLSID_VnxPoint, 20, {36, 0, 3, 2}},
        {CLSID_VnxPica, 3, {4, 2, 2, 3}},
        {CLSID_VnxPica, 0.2, {0.25, 3, 2, 2}},
    };
    std::vector<double> out(4);
    for (const auto& test : cases) {
        EXPECT_EQ(unit(test.unit)->GetRulerSteps(test.value, &out[0], &out[1], &out[2], &out[3]), S_OK);
        EXPECT_EQ(out, test.steps) << test.value;
    }
    for (const double bad : {0.0, -1.0, HUGE_VAL, std::nan("")})
        EXPECT_EQ(unit(CLSID_VnxInch)->GetRulerSteps(bad, &out[0], &out[1], &out[2], &out[3]), E_INVALIDARG);
}

TEST_F(Units, CalculateWhatIsTyped) {
    const auto inch = unit(CLSID_VnxInch), point = unit(CLSID_VnxPoint);
    // (1+1)pc is 2 picas of 12 points each. The comma in 2,54CM acts as a decimal point, and
    // capitals are accepted. With w as 2.5, 96px*w is one inch times 2.5. A null target leaves
    // 10mm at 10, and the unknown word apples doesn't disturb the 2.
    const struct {
        const char* text;
        IVnxUnit* target;
        double result;
    } cases[] = {
        {"10mm+1in", inch.get(), 10 / 25.4 + 1},
        {"1 pt", point.get(), 1},
        {"(1+1)pc", point.get(), 24},
        {"2,54CM", inch.get(), 1},
        {"10mm", nullptr, 10},
        {"w*2", nullptr, 5},
        {"96px*w", inch.get(), 2.5},
        {"2 apples", point.get(), 2},
    };
    for (const auto& test : cases) {
        // Starts at a wrong value, so a result that was never written would be noticed.
        double result = -1;
        EXPECT_EQ(manager->Calculate(test.text, test.target, &result, {{"w", 2.5}}), S_OK) << test.text;
        EXPECT_NEAR(result, test.result, 1e-12) << test.text;
    }
    double result = -1;
    EXPECT_EQ(manager->Calculate("2*", inch.get(), &result), S_FALSE);
    // A failed evaluation still writes the result, as the -1 has gone.
    EXPECT_EQ(result, 0);
}

TEST_F(Units, AreListedWithTheirNames) {
    std::string names;
    size_t position = 0;
    IVnxUnit* each = nullptr;
    for (HRESULT more = manager->GetFirstUnit(&position, nullptr, &each); more == S_OK;
         more = manager->GetNextUnit(&position, nullptr, &each)) {
        const char* text = nullptr;
        int imperial = 0, decimals = 0;
        float increment = 0;
        each->GetAbbreviation(&text);
        each->IsImperial(&imperial);
        each->GetPrecision(IVnxUnit::fine, &increment, &decimals);
        // Marks imperial units with "!"; pixels have none, although their length is derived from
        // the inch.
        names += text + std::string(imperial ? "! " : " ") + std::to_string(decimals) + ", ";
    }
    EXPECT_EQ(names, "mm 2, cm 3, in! 3, pt! 2, pc! 2, px 1, ");
}
} // namespace
