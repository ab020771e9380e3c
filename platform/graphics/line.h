// Lines of one pixel width. They leave out their last pixel.
#pragma once

#include <span>

#include "platform/graphics/fixed.h"
#include "platform/graphics/runs.h"

struct POINT;
struct RECT;

// Lengths of dashes and gaps in turn, in pixels along the longer axis, not all of them 0; the phase goes on from line
// to line.
struct DashState {
    std::span<const int> lengths;
    size_t current = 0;
    int left = 0; // of the current length

    explicit DashState(std::span<const int> lengths = {})
        : lengths(lengths)
        , left(lengths.empty() ? 0 : lengths[0]) {
        if (!lengths.empty()) advance(0);
    }
    bool inGap() const { return current & 1; }
    void advance(int64_t pixels);
};

// Appends the pixels within the box. Ties between two pixels go to the smaller coordinate in both directions, so that a
// line drawn backwards covers the same ones.
void addLine(Runs& runs, POINT from, POINT to, const RECT& box);
void addDashedLine(Runs& dashes, Runs& gaps, POINT from, POINT to, const RECT& box, DashState& state);
