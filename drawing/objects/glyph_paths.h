// Letters gathered into outlines. Letters that reach into each other come into different ones: where an outline crosses
// itself it has a hole.
#pragma once

#include <functional>

#include "drawing/geometry/path.h"
#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

class GlyphPaths {
public:
    // From the letters' own units, in which y points up, to those of the document.
    using Place = std::function<POINT(const RealPoint&)>;
    void add(const Outline& glyph, const Place& place);
    void addBox(double left, double top, double right, double bottom, const Place& place); // y pointing up, too
    std::vector<OutlineHolder> take();

private:
    struct Layer {
        std::vector<Path> paths;
        RECT last{0, 0, 0, 0}; // around the latest letter
    };
    void put(std::vector<Path> paths);
    Layer layers[2];
};

#pragma GCC visibility pop
