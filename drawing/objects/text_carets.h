// Converts between positions in a laid out text and places on the page.
#pragma once

#include <optional>
#include <utility>

#include "drawing/objects/text_layout.h"
#include "drawing/objects/text_placement.h"

class TextCarets {
public:
    // `text` is the one that `layout` was made from.
    TextCarets(const TextLayout& layout, const StyledText& text, const tagTEXTPLACEMENT& frame);

    struct Spot {
        size_t line;
        double x; // in the text's own units, along the line
    };
    Spot spotOf(size_t place) const;
    size_t placeIn(size_t line, double x) const;
    size_t startOf(size_t line) const;
    size_t endOf(size_t line) const; // the last caret position of the line
    // The letter's start and end around it; twice the place itself if it is between letters.
    std::pair<size_t, size_t> borders(size_t place) const;
    std::optional<size_t> placeAt(POINT point) const; // no value if the point is outside of the text

    // A part of a line in document coordinates.
    std::array<POINT, 4> box(size_t line, double left, double right) const;
    // The boxes of all letters between two places.
    std::vector<std::array<POINT, 4>> boxes(size_t from, size_t to) const;

private:
    using Line = TextLayout::Line;
    size_t runStart(const Line& line, size_t run) const { return runs[line.paragraph][run]; }
    static RealPoint onPath(const Line& line, double along, double down);
    std::optional<size_t> placeOnPath(RealPoint at) const;

    const TextLayout& layout;
    const tagTEXTPLACEMENT& frame;
    tagTRANSFORMMATRIX2D toDocument;
    std::vector<std::vector<size_t>> runs; // for each paragraph: start of each run
    bool isOnPath;
};
