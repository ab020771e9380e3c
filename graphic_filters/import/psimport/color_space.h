// Converts colours from the colour spaces of PostScript.
#pragma once

#include <memory>

#include "graphic_filters/import/psimport/calibrated_color.h"

class ColorSpace {
public:
    // Unknown spaces are replaced according to their number of components: 1 grey, 3 RGB, 4 CMYK.
    explicit ColorSpace(const Value& definition, size_t components = 1);

    size_t components() const { return count; }
    bool isRgb() const { return kind == Rgb; }
    bool isIndexed() const { return kind == Indexed; } // the component is an index of a table
    ColorValue color(std::span<const double> parts) const;

private:
    ColorSpace(const Value& definition, size_t components, int depth);
    void readTable(const Value& definition, int depth);

    enum Kind { Gray, Rgb, Cmyk, Indexed, Tinted, Calibrated } kind = Gray;
    size_t count = 1;
    std::vector<ColorValue> table;
    std::shared_ptr<const ColorSpace> base; // the space that tints are converted to
    Function tint;
    std::shared_ptr<const CalibratedColor> calibrated;
};
