// Weighted sums of the pixels around each, in whole numbers.
#pragma once

#include <array>
#include <span>

#include "imaging/effects/bordered_rows.h"

struct WeightedWindow {
    std::span<const int> weights; // 3 x 3, 5 x 5 or 7 x 7, the row of the view that comes first in front
    int side;
    double divisor = 1;              // the quotient is cut toward zero
    std::array<int, 3> offsets = {}; // for blue, green and red, added after that
    bool grey = false;               // all channels get the mean of their sums
};

class WeighedRows {
public:
    // The views are of one size and don't share memory; rows are as in BorderedRows.
    WeighedRows(const WeightedWindow& window, const ImageView& target, BorderedRows rows);
    void work(int y);

private:
    void addRow(const uint8_t* line, const int* weights, int count);
    void mixChannels();

    const WeightedWindow& window;
    ImageView target;
    BorderedRows rows;
    std::vector<int> sums, offsets; // of all samples of a row
    std::vector<uint8_t> results;
};
