// The unit in which a drawing shows lengths, and texts of numbers that people type: "2 + 3", "1in - 5mm".
#pragma once

#include <optional>
#include <string>

#include "common/drawing/units.h"

class LengthUnit {
public:
    explicit LengthUnit(Holder<IVnxUnit> unit = {})
        : unit(std::move(unit)) {}

    double fromDocument(int32_t length) const;
    int32_t toDocument(double value) const;
    std::string format() const; // of a number field: "%.2f mm"
    float step() const;

    // In the unit. Nothing: it can't be calculated.
    std::optional<float> calculate(const std::string& text) const;

private:
    Holder<IVnxUnit> unit;
};

std::optional<float> calculateNumber(const std::string& text); // without units
