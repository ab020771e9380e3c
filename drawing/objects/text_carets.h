// Where the places in a text stand on the page, and which one lies at a point. For one layout.
#pragma once

#include <optional>
#include <utility>

#include "drawing/objects/text_layout.h"
#include "drawing/objects/text_placement.h"

class TextCarets {
public:
    TextCarets(const TextLayout& layout, const StyledText& text, const tagTEXTPLACEMENT& frame); // which was laid out

    struct Spot {
        size_t line;
        double x; // in the text's own units, along the line
    };
    Spot spotOf(size_t place) const;
    size_t placeIn(size_t line, double x) const;
    size_t startOf(size_t line) const;
    size_t endOf(size_t line) const;                       // where a caret still stands in it
    std::pair<size_t, size_t> borders(size_t place) const; // around it; the place itself where it parts no letter
    std::optional<size_t> placeAt(POINT point) const;      // nothing: the point lies outside of the text

    // A part of a line as the document sees it.
    std::array<POINT, 4> box(size_t line, double left, double right) const;
    // Of all letters between two places.
    std::vector<std::array<POINT, 4>> boxes(size_t from, size_t to) const;

private:
    using Line = TextLayout::Line;
    size_t runStart(const Line& line, size_t run) const { return runs[line.paragraph][run]; }
    RealPoint onPath(double along, double down) const;
    std::optional<size_t> placeOnPath(RealPoint at) const;

    const TextLayout& layout;
    const tagTEXTPLACEMENT& frame;
    tagTRANSFORMMATRIX2D toDocument;
    std::vector<std::vector<size_t>> runs; // where each paragraph's runs begin
    bool isOnPath;
};
