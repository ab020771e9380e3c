// Collects letters into outlines. Overlapping letters are put into different outlines, as an outline has a hole where
// it overlaps itself.
#pragma once

#include <functional>

#include "drawing/geometry/path.h"
#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

class GlyphPaths {
public:
    // Converts from the units of the letters, where y points up, to document units.
    using Place = std::function<POINT(const RealPoint&)>;
    void add(const Outline& glyph, const Place& place);
    void addBox(double left, double top, double right, double bottom, const Place& place); // y points up here too
    std::vector<OutlineHolder> take();

private:
    struct Layer {
        std::vector<Path> paths;
        RECT last{0, 0, 0, 0}; // bounds of the latest letter
    };
    void put(std::vector<Path> paths);
    Layer layers[2];
};

#pragma GCC visibility pop
