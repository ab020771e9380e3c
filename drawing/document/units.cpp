/*
 * Converts between document units and units of length, proposes distances of ruler marks, and
 * evaluates typed lengths. A constant table holds the facts about each unit; a unit object adds
 * its names and does the arithmetic, and the manager keeps one such object per row. Positions in
 * the table tie these together: the manager's array, its lookups and the class list at the end
 * rely on the same order.
 */
#include "drawing/document/units.h"

#include <array>
#include <cmath>

#include "KVect5Res_units_ids.h"
#include "common/drawing/mapper.h"
#include "common/drawing/units.h"
#include "drawing/services/class_table.h"
#include "drawing/services/expression.h"
#include "drawing/services/host.h"
#include "platform/base/numbers.h"
#include "platform/objects/component.h"

namespace {
constexpr double inch = 25400; // in document units

struct RulerSteps {
    double step, first, second, third; // distance of the main marks, and their subdivisions; 0: none
};

// Splits a value into a number from 1 to 10 and a power of the base.
struct Scaled {
    // The value must be positive and finite, or the loops wouldn't end. In base 10, 700 becomes 7
    // with power 2, and 0.03 becomes 3 with power -2. The limits stay 1 and 10 in base 2 as well:
    // 100 becomes 6.25 with power 4.
    Scaled(double value, int base)
        : number(value) {
        for (; number < 1; number *= base)
            --power;
        for (; number > 10; number /= base)
            ++power;
    }
    double number;
    int power = 0;
};

// Rounds up to 2, 5 or 10 times a power of ten: 700 gives 1000, and 0.03 gives 0.05.
RulerSteps decimalSteps(double value) {
    const Scaled scaled(value, 10);
    const RulerSteps steps = scaled.number <= 2  ? RulerSteps{2, 2, 0, 5}
                             : scaled.number > 5 ? RulerSteps{10, 2, 0, 5}
                                                 : RulerSteps{5, 0, 5, 2};
    // A negative power is applied by division, as 100 is exact in binary and 0.01 isn't; so 5 /
    // 100 gives the double closest to 0.05.
    const double scale = std::pow(10.0, std::abs(scaled.power));
    return {scaled.power < 0 ? steps.step / scale : steps.step * scale, steps.first, steps.second, steps.third};
}

double binaryStep(double value) {
    const Scaled scaled(value, 2);
    return std::ldexp(scaled.number <= 2 ? 2 : scaled.number <= 4 ? 4 : scaled.number <= 8 ? 8 : 16, scaled.power);
}

RulerSteps inchSteps(double value) { return {binaryStep(value), 2, 2, 2}; }
RulerSteps picaSteps(double value) {
    const double step = binaryStep(value);
    // A pica has 12 points. With the 3 first below one pica, marks meet whole points: a step of
    // 0.25 is 3 points, and its thirds are single points.
    return step >= 1 ? RulerSteps{step, 2, 2, 3} : RulerSteps{step, 3, 2, 2};
}
RulerSteps pointSteps(double value) {
    // Up to one point the steps are binary, up to 72 they come from the table, and beyond that
    // they double from 144. So 20 gives 36, and 100 gives 144.
    if (value <= 1) {
        const double step = binaryStep(value);
        return {step, 0, 2, step >= 1 ? 3.0 : 2.0};
    }
    constexpr struct {
        double upTo;
        RulerSteps steps;
    } table[] = {{3, {3, 0, 2, 3}}, {6, {6, 0, 2, 3}}, {12, {12, 0, 2, 3}}, {36, {36, 0, 3, 2}}, {72, {72, 0, 2, 3}}};
    for (const auto& row : table)
        if (value <= row.upTo) return row.steps;
    double step = 144;
    while (step < value)
        step *= 2;
    return {step, 0, 2, 2};
}

struct Precision {
    int decimals;
    float increment;
};

struct Unit {
    CLSID id;
    uint32_t name, abbreviation;
    double length; // in document units
    // The reciprocal of length, with which ToUnits() multiplies; change both together.
    double perLength;
    bool imperial;
    RulerSteps (*rulerSteps)(double value);
    Precision fine, coarse;
};
using namespace KVect5Res_ids;
// The order matters: makeUnit<0> to makeUnit<5> and the manager's array refer to units by
// position.
constexpr Unit units[] = {
    {CLSID_VnxMillimetre, Millimetres, Millimetre, 1000, 0.001, false, decimalSteps, {2, 0.1f}, {2, 1}},
    {CLSID_VnxCentimetre, Centimetres, Centimetre, 10000, 0.0001, false, decimalSteps, {3, 0.01f}, {2, 0.1f}},
    {CLSID_VnxInch, Inches, Inch, inch, 1 / inch, true, inchSteps, {3, 0.01f}, {3, 0.25f}},
    {CLSID_VnxPoint, Points, Point, inch / 72, 72 / inch, true, pointSteps, {2, 0.1f}, {1, 1}},
    {CLSID_VnxPica, Picas, Pica, inch / 6, 6 / inch, true, picaSteps, {2, 0.1f}, {1, 1}},
    {CLSID_VnxPixel, Pixels, Pixel, inch / 96, 96 / inch, false, decimalSteps, {1, 1}, {0, 5}},
};

const Unit* unitWithId(const CLSID& id) {
    for (const Unit& unit : units)
        if (unit.id == id) return &unit;
    return nullptr;
}

class CUnit final : public Component<IVnxUnit> {
public:
    explicit CUnit(const Unit& unit)
        : unit(unit)
        , name(libraryText(unit.name))
        , abbreviation(libraryText(unit.abbreviation)) {}

    HRESULT GetClassId(CLSID* id) override { return tell(id, unit.id); }
    HRESULT GetUnitName(const char** text) override { return tell(text, name.c_str()); }
    HRESULT GetAbbreviation(const char** text) override { return tell(text, abbreviation.c_str()); }
    HRESULT ToUnits(const int32_t* lengths, double* out, int count, const POINT* origin, uint32_t flags) override {
        return convert(lengths, out, count, flags, [&](int32_t length, LONG POINT::*axis) {
            // Subtracting as double keeps lengths at the ends of the integer range from
            // overflowing. With origin 1000, 26400 becomes 25400, which is 72 points.
            return (double(length) - (origin ? origin->*axis : 0)) * unit.perLength;
        });
    }
    HRESULT FromUnits(const double* values, int32_t* out, int count, const POINT* origin, uint32_t flags) override {
        return convert(values, out, count, flags, [&](double value, LONG POINT::*axis) {
            // The fraction is dropped towards zero before the origin is added: 0.0015 mm is 1.5
            // units, becomes 1, and gives 1001 with an origin of 1000. cut() limits what doesn't
            // fit: 1e300 becomes INT32_MAX.
            return cut(std::trunc(unit.length * value) + (origin ? origin->*axis : 0));
        });
    }
    HRESULT GetRulerSteps(double value, double* step, double* first, double* second, double* third) override {
        if (!step || !first || !second || !third) return E_INVALIDARG;
        // NaN fails the first comparison. Invalid values never reach the loops in Scaled, and all
        // four results become 0.
        const bool valid = value > 0 && std::isfinite(value);
        const RulerSteps steps = valid ? unit.rulerSteps(value) : RulerSteps{};
        *step = steps.step;
        *first = steps.first;
        *second = steps.second;
        *third = steps.third;
        return valid ? S_OK : E_INVALIDARG;
    }
    HRESULT IsImperial(int* imperial) override { return tell(imperial, int(unit.imperial)); }
    HRESULT GetPrecision(int use, float* increment, int* decimals) override {
        const Precision& precision = use == fine ? unit.fine : unit.coarse;
        tell(increment, precision.increment);
        tell(decimals, precision.decimals);
        return S_OK;
    }

private:
    template <typename T>
    static HRESULT tell(T* out, const T& value) {
        if (!out) return E_INVALIDARG;
        *out = value;
        return S_OK;
    }
    template <typename From, typename To, typename Conversion>
    static HRESULT convert(const From* values, To* out, int count, uint32_t flags, Conversion conversion) {
        if (!values || !out) return E_INVALIDARG;
        bool isY = flags & IVnxMapper::firstIsY;
        for (int i = 0; i < count; ++i) {
            out[i] = conversion(values[i], isY ? &POINT::y : &POINT::x);
            // Without alternateXY all values belong to the axis of the first one; with it, x and y
            // take turns.
            isY ^= (flags & IVnxMapper::alternateXY) != 0;
        }
        return S_OK;
    }

    const Unit& unit;
    const std::string name, abbreviation;
};

template <size_t number>
IUnknown* makeUnit() {
    return new CUnit(units[number]);
}

class CUnitManager final : public Component<IVnxUnitManager> {
public:
    CUnitManager() { Init(); }

    // Called by the constructor, so a new manager is ready at once. Another call replaces all
    // units, so pointers obtained from GetNextUnit() before it must not be used afterwards.
    HRESULT Init() override {
        for (size_t i = 0; i < std::size(units); ++i)
            all[i] = Holder<IVnxUnit>::take(new CUnit(units[i]));
        return S_OK;
    }
    HRESULT FindUnit(const CLSID& id, IVnxUnit** unit) override {
        if (!unit) return E_INVALIDARG;
        // The row's position also finds the object. Releasing a copy of the holder gives the
        // caller a reference of its own, unlike GetNextUnit().
        const Unit* known = unitWithId(id);
        *unit = known ? Holder(all[size_t(known - units)]).release() : nullptr;
        return known ? S_OK : E_FAIL;
    }
    HRESULT GetDefaultUnit(CLSID* id) override {
        if (!id) return E_INVALIDARG;
        *id = defaultUnit;
        return S_OK;
    }
    HRESULT SetDefaultUnit(const CLSID& id) override {
        defaultUnit = id;
        return S_OK;
    }
    HRESULT GetFirstUnit(size_t* position, CLSID* id, IVnxUnit** unit) override {
        if (position) *position = 0;
        return GetNextUnit(position, id, unit);
    }
    // *position is the number of units that were returned.
    HRESULT GetNextUnit(size_t* position, CLSID* id, IVnxUnit** unit) override {
        if (!position) return E_INVALIDARG;
        if (*position >= all.size()) return S_FALSE;
        if (id) *id = units[*position].id;
        if (unit) *unit = all[*position].get();
        ++*position;
        return S_OK;
    }
    HRESULT Calculate(std::string_view text, IVnxUnit* target, double* result,
                      const std::vector<NamedValue>& values) override;

private:
    std::array<Holder<IVnxUnit>, std::size(units)> all;
    CLSID defaultUnit = CLSID_VnxMillimetre;
};

HRESULT CUnitManager::Calculate(std::string_view text, IVnxUnit* target, double* result,
                                const std::vector<NamedValue>& values) {
    if (!result) return E_INVALIDARG;
    CLSID id;
    // Null without a target or if the target's id isn't in the table; then units leave numbers as
    // they are.
    const Unit* wanted = target && SUCCEEDED(target->GetClassId(&id)) ? unitWithId(id) : nullptr;
    std::vector<vnxKWItem> keywords;
    for (size_t i = 0; i < all.size(); ++i) {
        const char* abbreviation = "";
        all[i]->GetAbbreviation(&abbreviation);
        // A unit name scales the number in front of it: for 10mm in inches, 10 is multiplied by
        // 1000 / 25400. The target's own unit is skipped, which keeps its numbers exact.
        keywords.push_back({abbreviation, [wanted, i](const vnxKWItem::Call& call) {
                                if (wanted && wanted != &units[i]) call.top *= units[i].length / wanted->length;
                                call.replaceTop = wanted;
                                return false;
                            }});
    }
    for (const NamedValue& named : values)
        keywords.push_back({named.name, [&named](const vnxKWItem::Call& call) {
                                call.result = named.value;
                                return true;
                            }});
    return vnxCalculate(text, result, keywords) ? S_OK : S_FALSE;
}

const LibraryClasses classes{{CLSID_VnxMillimetre, makeUnit<0>},
                             {CLSID_VnxCentimetre, makeUnit<1>},
                             {CLSID_VnxInch, makeUnit<2>},
                             {CLSID_VnxPoint, makeUnit<3>},
                             {CLSID_VnxPica, makeUnit<4>},
                             {CLSID_VnxPixel, makeUnit<5>},
                             {CLSID_VnxUnitManager, makeComponent<CUnitManager>, LibraryClass::stock}};
} // namespace
