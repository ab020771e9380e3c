/*
 * Converts lengths between document units and the unit of a drawing, and evaluates typed
 * expressions through the stock unit manager. Without a unit, lengths pass through unchanged, the
 * format has no decimals and the step is 1. Both public calculations end in calculated(), which
 * returns nothing on failure.
 */
#include "tools/KVect5/values/length_unit.h"

#include <cmath>

#include <fmt/format.h>

#include "drawing/document/units.h"
#include "drawing/services/stock_objects.h"

namespace {
std::optional<float> calculated(const std::string& text, IVnxUnit* unit) {
    Holder<IVnxUnitManager> units;
    double result = 0;
    KmfGetStockClassObjectQuery(CLSID_VnxUnitManager, IVnxUnitManager::iid, units.outVoid(), true);
    // Infinity and NaN count as failures too, even if the manager reports S_OK.
    if (!units || units->Calculate(text, unit, &result) != S_OK || !std::isfinite(result)) return std::nullopt;
    return float(result);
}
} // namespace

double LengthUnit::fromDocument(int32_t length) const {
    double value = length;
    if (unit) unit->ToUnits(&length, &value, 1, nullptr, 0);
    return value;
}

int32_t LengthUnit::toDocument(double value) const {
    int32_t length = 0;
    // Avoids rounding errors of float values, since FromUnits() truncates.
    const double nearest = value + std::copysign(1e-4, value);
    // With millimetres shown, a typed 2.3 arrives as the float 2.29999995. Truncation would make
    // it 2299 document units, while the nudged 2.30009995 gives 2300.
    if (unit) unit->FromUnits(&nearest, &length, 1, nullptr, 0);
    return length;
}

std::string LengthUnit::format() const {
    const char* name = "";
    int decimals = 0;
    if (unit) unit->GetAbbreviation(&name);
    if (unit) unit->GetPrecision(IVnxUnit::fine, nullptr, &decimals);
    return fmt::format("%.{}f {}", decimals, name);
}

float LengthUnit::step() const {
    float increment = 1;
    if (unit) unit->GetPrecision(IVnxUnit::coarse, &increment, nullptr);
    return increment;
}

std::optional<float> LengthUnit::calculate(const std::string& text) const { return calculated(text, unit.get()); }
std::optional<float> calculateNumber(const std::string& text) { return calculated(text, nullptr); }
