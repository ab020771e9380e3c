// One direction of a stretched copy.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// Nearest neighbour by pixel centres. The columns or rows from -> to, of which only first to last are needed; entries
// outside of the source's low to high are cut off at both ends.
struct Axis {
    int first = 0, last = 0; // target
    std::vector<int> places; // source, for each of them
    bool plain = false;      // the source follows step by step

    Axis(int from, int fromSize, int to, int toSize, bool mirror, int first, int last, int low, int high)
        : first(first)
        , last(last)
        , plain(fromSize == toSize && !mirror) {
        auto placeOf = [&](int at) {
            int64_t step = (2 * (int64_t(at) - to) + 1) * fromSize / (2 * int64_t(toSize));
            return from + (mirror ? fromSize - 1 - step : step);
        };
        auto outside = [&](int at) {
            int64_t place = placeOf(at);
            return place < low || place >= high;
        };
        while (this->first < this->last && outside(this->first))
            ++this->first;
        while (this->first < this->last && outside(this->last - 1))
            --this->last;
        places.reserve(size_t(this->last - this->first));
        for (int at = this->first; at < this->last; ++at)
            places.push_back(int(placeOf(at)));
    }
};
