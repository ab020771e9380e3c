// Distributes the length of a line among the panes in it.
#pragma once

#include <vector>

struct DockLength {
    int length = 0, minimum = 0;
    bool fixed = false; // only changed if there is no other way
};
using DockLengths = std::vector<DockLength>;

int sumOf(const DockLengths& all);

// Reduces the lengths by `amount` pixels in total, or increases them if it is negative: one pixel from each in turn, so
// that all change equally. Returns the rest if the lengths can't be reduced further.
int takePixels(DockLengths& all, int amount);

// Scales the lengths in proportion so that their sum is `total`. The last one that isn't fixed gets the rounding error.
void fitLengths(DockLengths& all, int total);

// Returns the maximum length for an additional pane.
int availableLength(const DockLengths& all, int total);
