// Weighted sums of the pixels around each pixel, with integer weights.
#pragma once

#include <array>
#include <span>

#include "imaging/effects/bordered_rows.h"

struct WeightedWindow {
    // 3 x 3, 5 x 5 or 7 x 7 weights; the first row is for the pixels before the centre in the order of the view.
    std::span<const int> weights;
    int side;
    double divisor = 1;              // the quotient is truncated towards zero
    std::array<int, 3> offsets = {}; // added to blue, green and red after the division
    bool grey = false;               // sets all channels to the average of their sums
};

class WeighedRows {
public:
    // The target must have the size of the source and must not share its memory. `rows` contains the source.
    WeighedRows(const WeightedWindow& window, const ImageView& target, BorderedRows rows);
    void work(int y);

private:
    void addRow(const uint8_t* line, const int* weights, int count);
    void mixChannels();

    const WeightedWindow& window;
    ImageView target;
    BorderedRows rows;
    std::vector<int> sums, offsets; // of all samples in a row
    std::vector<uint8_t> results;
};
