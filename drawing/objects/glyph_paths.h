// Collects letters into outlines. Overlapping letters are put into different outlines, as an outline has a hole where
// it overlaps itself.
#pragma once

#include <functional>
#include <span>

#include "drawing/geometry/path.h"
#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

// Unites the contours of a letter where they overlap, like the ring and the A of an Å. Fonts rely on the winding rule,
// but outlines have a hole there. Other letters are returned unchanged.
Outline wholeLetter(const Outline& glyph);

class GlyphPaths {
public:
    // Converts from the units of the letters, where y points up, to document units.
    using Place = std::function<POINT(const RealPoint&)>;
    void add(const Outline& glyph, const Place& place);
    void addBox(double left, double top, double right, double bottom, const Place& place); // y points up here too
    // A box that may be bent: it has corners at each x.
    void addBand(std::span<const double> x, double top, double bottom, const Place& place);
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
