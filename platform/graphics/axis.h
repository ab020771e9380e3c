// One direction of a stretched copy: nearest neighbour by pixel centres.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

struct Axis {
    int first = 0, last = 0; // of the target, where there is a source
    std::vector<int> places; // in the source, for each of them
    bool plain = false;      // the source follows step by step

    struct Span {
        int from, size;
    };
    // Of the target only visibleFirst to visibleLast, of the source only low to high.
    Axis(Span source, Span target, bool mirror, int visibleFirst, int visibleLast, int low, int high)
        : first(visibleFirst)
        , last(visibleLast)
        , plain(source.size == target.size && !mirror) {
        // (2 * (at - target.from) + 1) * source.size / (2 * target.size), carried on from pixel to pixel
        int64_t size = 2 * int64_t(target.size), step = 2 * int64_t(source.size);
        __int128 start = __int128(2 * (int64_t(first) - target.from) + 1) * source.size;
        int64_t place = int64_t(start / size), rest = int64_t(start % size);
        places.reserve(size_t(last - first));
        int leading = 0;
        for (int at = visibleFirst; at < visibleLast; ++at) {
            int64_t column = mirror ? int64_t(source.from) + source.size - 1 - place : source.from + place;
            if (column >= low && column < high)
                places.push_back(int(column));
            else if (places.empty())
                ++leading;
            else
                break;
            place += step / size;
            rest += step % size;
            if (rest >= size) {
                rest -= size;
                ++place;
            }
        }
        first += leading;
        last = first + int(places.size());
    }
};
