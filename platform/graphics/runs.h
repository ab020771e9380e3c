// Pixels of a shape, row by row.
#pragma once

#include <vector>

struct Run {
    int y, left, right; // right lies just outside
};
using Runs = std::vector<Run>;

// Sorted from the top left, each pixel once.
void normalize(Runs& runs);

// What of the first isn't in the second; both normalized.
Runs difference(const Runs& runs, const Runs& taken);
