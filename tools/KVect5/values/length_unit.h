// The unit in which a drawing shows lengths. Also calculates typed expressions such as "2 + 3" and "1in - 5mm".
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
    std::string format() const; // for number fields, for example "%.2f mm"
    float step() const;

    // The result is in this unit. Nothing if the text is invalid.
    std::optional<float> calculate(const std::string& text) const;

private:
    Holder<IVnxUnit> unit;
};

std::optional<float> calculateNumber(const std::string& text); // for expressions without units
