/*
 * Calculates places for selected rectangles, one axis after the other, so that the same formulas
 * serve for x and y. An axis picks its four bits out of the flags, reads lengths as 64-bit numbers
 * and writes the result back through its two member pointers. An axis whose bits are zero is left
 * alone. Aligning and resizing treat the rectangles independently, while distributing depends on
 * their order, which orderOfPlaces() can provide.
 */
#include "drawing/editing/arranging.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <numeric>

#include "platform/base/numbers.h"

namespace {
// One axis of a rectangle. Both have the same flags, which are shifted for the second one.
struct Axis {
    LONG RECT::*from;
    LONG RECT::*to;
    int shift;
    // With `base` 0, x uses bits 0 to 3 and y bits 4 to 7. The size flags start at 8, so the width
    // uses bits 8 to 11 and the height 12 to 15.
    uint32_t flag(uint32_t flags, int base = 0) const { return flags >> (base + shift) & 0xF; }
    // Subtracts in 64 bits, since the difference of two LONG coordinates may not fit into one. A
    // reversed rectangle has a positive length as well.
    int64_t length(const RECT& place) const { return std::abs(int64_t(place.*to) - place.*from); }
    void put(RECT& place, int64_t start, int64_t size) const {
        place.*from = cut(double(start));
        place.*to = cut(double(start + size));
    }
};
constexpr Axis axes[] = {{&RECT::left, &RECT::right, 0}, {&RECT::top, &RECT::bottom, 4}};

// The values of one axis after its bits were shifted down. They are compared as a whole, so a
// combination such as low with high matches none of them.
enum Edge : uint32_t { low = 1, center = 2, high = 4, equalGaps = 8 };
enum Size : uint32_t { average = 1, largest = 2, smallest = 4 };
} // namespace

void alignPlaces(Places& places, uint32_t flags, const RECT& within) {
    for (const Axis& axis : axes)
        for (RECT& place : places) {
            const int64_t size = axis.length(place), room = axis.length(within);
            switch (axis.flag(flags)) {
            case low: axis.put(place, within.*axis.from, size); break;
            // Both halves are rounded down separately: a width of 10 in a room of 200 starts at
            // 100 - 5 = 95.
            case center: axis.put(place, within.*axis.from + room / 2 - size / 2, size); break;
            case high: axis.put(place, within.*axis.to - size, size); break;
            default: break;
            }
        }
}

void resizePlaces(Places& places, uint32_t flags) {
    constexpr int sizeFlags = 8;
    for (const Axis& axis : axes) {
        int64_t sum = 0, most = 0, least = INT64_MAX;
        for (const RECT& place : places) {
            const int64_t size = axis.length(place);
            sum += size;
            most = std::max(most, size);
            least = std::min(least, size);
        }
        const uint32_t flag = axis.flag(flags, sizeFlags);
        // Without exactly one known flag the sizes on this axis stay as they are.
        if (flag != average && flag != largest && flag != smallest) continue;
        const int64_t wanted = flag == average ? sum / int64_t(places.size()) : flag == largest ? most : least;
        // Moves the start by half of the difference, which keeps the centre: 10 to 20 with a
        // wanted length of 30 becomes 0 to 30.
        for (RECT& place : places)
            axis.put(place, place.*axis.from + axis.length(place) / 2 - wanted / 2, wanted);
    }
}

void distributePlaces(Places& places, uint32_t flags, const RECT& within) {
    const int64_t last = int64_t(places.size()) - 1;
    // The formulas divide by the number of gaps, which is zero for a single rectangle.
    if (last < 1) return;
    for (const Axis& axis : axes) {
        const uint32_t flag = axis.flag(flags);
        if (!flag) continue;
        const int64_t start = within.*axis.from, room = axis.length(within);
        const int64_t firstSize = axis.length(places.front()), lastSize = axis.length(places.back());
        const int64_t sum = std::accumulate(places.begin(), places.end(), int64_t(0),
                                            [&](int64_t all, const RECT& place) { return all + axis.length(place); });
        // Runs upwards because equal gaps start from the new end of the previous rectangle. The
        // first and last ones go to the edges of `within` for any flag. For widths of 10, 30 and
        // 20 in a room of 200, the middle one starts at 90 for low edges, 5 + 92 - 15 = 82 for
        // centres, 10 + 95 - 30 = 75 for high edges and 10 + 70 = 80 for gaps.
        for (int64_t i = 0; i <= last; ++i) {
            RECT& place = places[size_t(i)];
            const int64_t size = axis.length(place);
            if (i == 0)
                axis.put(place, start, size);
            else if (i == last)
                axis.put(place, within.*axis.to - size, size);
            else if (flag == low)
                axis.put(place, start + (room - lastSize) * i / last, size);
            else if (flag == center)
                axis.put(place, start + firstSize / 2 + (room - lastSize / 2 - firstSize / 2) * i / last - size / 2,
                         size);
            else if (flag == high)
                axis.put(place, start + firstSize + (room - firstSize) * i / last - size, size);
            else if (flag == equalGaps)
                axis.put(place, places[size_t(i) - 1].*axis.to + (room - sum) / last, size);
        }
    }
}

std::vector<size_t> orderOfPlaces(const Places& places, uint32_t flags) {
    std::vector<size_t> order(places.size());
    std::iota(order.begin(), order.end(), size_t(0));
    // The low byte holds the position flags of both axes; one bit in it names one axis and one
    // edge.
    if (std::popcount(flags & 0xFF) != 1) return order;
    const Axis& axis = axes[axes[0].flag(flags) ? 0 : 1];
    const uint32_t flag = axis.flag(flags);
    // The sum of both edges is twice the centre, which avoids rounding; the other keys are doubled
    // to the same scale. Equal gaps sort by the centre too.
    auto key = [&](size_t index) {
        const RECT& place = places[index];
        return flag == low    ? 2 * int64_t(place.*axis.from)
               : flag == high ? 2 * int64_t(place.*axis.to)
                              : int64_t(place.*axis.from) + place.*axis.to;
    };
    std::ranges::stable_sort(order, {}, key);
    return order;
}
