// The pixels of a shape as horizontal runs.
#pragma once

#include <vector>

struct Run {
    int y, left, right; // right is excluded
};
using Runs = std::vector<Run>;

// Sorts the runs from the top left and merges them, so that each pixel occurs once.
void normalize(Runs& runs);

// The pixels of `runs` that aren't in `taken`; both must be normalized.
Runs difference(const Runs& runs, const Runs& taken);
