// Colour spaces of PostScript, towards red, green and blue.
#pragma once

#include <memory>

#include "graphic_filters/import/psimport/calibrated_color.h"

class ColorSpace {
public:
    // One that isn't known counts by its number of components: 1 gray, 3 red, green and blue, 4 the inks of print.
    explicit ColorSpace(const Value& definition, size_t components = 1);

    size_t components() const { return count; }
    bool isRgb() const { return kind == Rgb; }
    bool isIndexed() const { return kind == Indexed; } // its component is a place in a table
    ColorValue color(std::span<const double> parts) const;

private:
    ColorSpace(const Value& definition, size_t components, int depth);
    void readTable(const Value& definition, int depth);

    enum Kind { Gray, Rgb, Cmyk, Indexed, Tinted, Calibrated } kind = Gray;
    size_t count = 1;
    std::vector<ColorValue> table;
    std::shared_ptr<const ColorSpace> base; // of tints
    Function tint;
    std::shared_ptr<const CalibratedColor> calibrated;
};
