// How panes that stand in one line share its length.
#pragma once

#include <vector>

struct DockLength {
    int length = 0, minimum = 0;
    bool fixed = false; // changes only when nothing else can
};
using DockLengths = std::vector<DockLength>;

int sumOf(const DockLengths& all);

// Takes pixels away, or hands them out when the amount is negative: one from each in turn, so that all change alike.
// Gives what is left of the amount when nobody can change any more.
int takePixels(DockLengths& all, int amount);

// Makes them fill the line, in proportion. The last one takes what rounding leaves.
void fitLengths(DockLengths& all, int total);

// What a new one can get at most.
int availableLength(const DockLengths& all, int total);
