// The horizontal or vertical half of a stretched copy: for each target pixel, the nearest source pixel.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

struct Axis {
    int first = 0, last = 0; // the target pixels that have a source pixel
    std::vector<int> places; // their source pixels
    bool plain = false;      // unscaled: source pixels are consecutive

    struct Span {
        int from, size;
    };
    // Considers only visibleFirst to visibleLast of the target, and only low to high of the source.
    Axis(Span source, Span target, bool mirror, int visibleFirst, int visibleLast, int low, int high)
        : first(visibleFirst)
        , last(visibleLast)
        , plain(source.size == target.size && !mirror) {
        // The place is (2 * (at - target.from) + 1) * source.size / (2 * target.size), calculated in steps from pixel
        // to pixel.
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
