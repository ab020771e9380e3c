// Lines that are one pixel wide. Their last pixel isn't drawn.
#pragma once

#include <span>

#include "platform/graphics/fixed.h"
#include "platform/graphics/runs.h"

struct POINT;
struct RECT;

// Lengths of dashes and gaps in turn, in pixels along the longer axis; at least one is above 0. A following line
// continues the pattern.
struct DashState {
    std::span<const int> lengths;
    size_t current = 0;
    int left = 0; // what is left of the current dash or gap

    explicit DashState(std::span<const int> lengths = {})
        : lengths(lengths)
        , left(lengths.empty() ? 0 : lengths[0]) {
        if (!lengths.empty()) advance(0);
    }
    bool inGap() const { return current & 1; }
    void advance(int64_t pixels);
};

// Appends the line's pixels within the box. Where a line runs exactly between two pixels, the one with the smaller
// coordinate is taken, so that a line covers the same pixels in both directions.
void addLine(Runs& runs, POINT from, POINT to, const RECT& box);
void addDashedLine(Runs& dashes, Runs& gaps, POINT from, POINT to, const RECT& box, DashState& state);
