/*
 * Finds the most frequent value in the square window around each pixel of an 8-bit plane and
 * passes it to a callback. The plane is divided into ranges of rows and these into strips of
 * columns, each strip with its own histograms. A strip is prepared once for its first row and then
 * has to process its rows in sequence, since each step adds the row that enters and removes the
 * one that leaves. If several values are equally frequent, the one whose last occurrence comes
 * first is chosen, which is the first to reach the highest count when the window is read row by
 * row.
 */
#include "imaging/effects/pixel_effects/mode_filter.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <vector>

#include "imaging/effects/parallel_rows.h"
#include "platform/base/vector_loops.h"

namespace {
// Moves the window of a histogram by a column and returns the highest count.
#define SLIDE(Count)                                                                                                   \
    VECTOR_LOOP Count slide(Count* __restrict window, const Count* __restrict enters,                                  \
                            const Count* __restrict leaves) {                                                          \
        Count most = 0;                                                                                                \
        for (int i = 0; i < 256; ++i) {                                                                                \
            window[i] = Count(window[i] + enters[i] - leaves[i]);                                                      \
            most = window[i] > most ? window[i] : most;                                                                \
        }                                                                                                              \
        return most;                                                                                                   \
    }
// 16-bit counts let a vector instruction process twice as many values, but suffice only for
// windows of fewer than 65536 pixels.
SLIDE(uint16_t)
SLIDE(uint32_t)

struct Matches {
    // If count is 1, sum is the matching value itself, so no search is needed.
    int count, sum; // sum: of the matching values
};
// Marks the values whose count is `most`.
#define MATCH(Count)                                                                                                   \
    VECTOR_LOOP Matches match(const Count* __restrict window, Count most, uint8_t* __restrict marks) {                 \
        Count count = 0, sum = 0;                                                                                      \
        for (int i = 0; i < 256; ++i) {                                                                                \
            const Count same = Count(-(window[i] == most));                                                            \
            marks[i] = uint8_t(same);                                                                                  \
            count = Count(count - same);                                                                               \
            sum = Count(sum + (same & Count(i)));                                                                      \
        }                                                                                                              \
        return {int(count), int(sum)};                                                                                 \
    }
// A match gives a number with all bits set, which is -1 when subtracted and a mask for the value.
// If 10 and 12 are the most frequent, count is 2 and sum 22. Even 0 + ... + 255 = 32640 fits into
// 16 bits.
MATCH(uint16_t)
MATCH(uint32_t)

// Returns the position in the last row, and there in the last column.
VECTOR_LOOP uint32_t lastPlace(const uint16_t* rows, int from, int to) {
    uint32_t last = 0;
    for (int i = from; i < to; ++i) {
        // With the row in the upper half, a plain maximum compares rows first and columns second.
        const uint32_t place = uint32_t(rows[i]) << 16 | uint32_t(i);
        last = place > last ? place : last;
    }
    return last;
}

// Processes a strip of columns that fits into the cache, including the columns that its windows reach. There is a
// histogram for each column; when moving to the next row, each changes by two pixels. The histogram of a window is the
// sum of its columns.
template <typename Count>
class Strip {
public:
    // first and the numbers of columns are clipped to the plane. With radius 2, left 256, right
    // 512 and a wide plane, first is 254, columns is 260 and started is 5.
    Strip(const ImageView& plane, int radius, int left, int right)
        : plane(plane)
        , radius(radius)
        , left(left)
        , right(right)
        , first(std::max(left - radius, 0))
        , columns(std::min(right + radius, plane.w) - first)
        , started(std::min(left + radius + 1, plane.w) - first)
        , counts(size_t(columns) * 256)
        , latest(counts.size()) {}

    // Adds the rows of the window except the lowest, which work() adds itself. Must be called
    // once, before work() for the same y.
    void begin(int y) {
        for (int row = std::max(y - radius, 0); row < std::min(y + radius, plane.h); ++row)
            change(row, 1);
    }

    // To be called for each row in turn.
    void work(int y, bool withPlaces, const StoreFrequent& store) {
        if (y + radius < plane.h) change(y + radius, 1);
        // start already is the sum of the first columns, so it needn't be added up for each row.
        alignas(32) std::array<Count, 256> window = start;
        Count most = *std::max_element(window.begin(), window.end());
        for (int x = left; x < right; ++x) {
            // Relative to first. At the edges of the plane the window is smaller; missing pixels
            // aren't replaced.
            from = std::max(x - radius, 0) - first;
            to = std::min(x + radius + 1, plane.w) - first;
            const Matches matches = match(window.data(), most, marks.data());
            FrequentValue found{uint8_t(matches.sum), 0, 0};
            // A tie is decided by places, so these are passed on even without withPlaces.
            // Otherwise they are 0 unless requested.
            if (matches.count > 1)
                found = earliest();
            else if (withPlaces)
                found = at(found.value, placeOf(found.value));
            store(x, y, found);
            // No column enters at the right edge of the plane or after the last pixel of the
            // strip, whose next column may lie outside of counts. Then zeros are added instead.
            most = slide(window.data(), x + radius + 1 < plane.w && x + 1 < right ? column(to) : nothing.data(),
                         x - radius >= 0 ? column(from) : nothing.data());
        }
        // Only after the row has been processed, because y - radius still belongs to its window.
        if (y - radius >= 0) change(y - radius, -1);
    }

private:
    const Count* column(int i) const { return counts.data() + size_t(i) * 256; }
    // latest is ordered by value and then by column, so the columns of one value are adjacent.
    // Rows above the window may still be recorded, but can't win: a marked value occurs in the
    // window, and that row is later.
    uint32_t placeOf(size_t value) const { return lastPlace(latest.data() + value * size_t(columns), from, to); }
    FrequentValue at(size_t value, uint32_t place) const {
        return {uint8_t(value), first + int(place & 0xFFFF), int(place >> 16) - 1};
    }

    void change(int row, int by) {
        const uint8_t* in = plane.row(row) + ptrdiff_t(first) * plane.stepX;
        for (int i = 0; i < columns; ++i, in += plane.stepX) {
            Count& count = counts[size_t(i) * 256 + *in];
            count = Count(count + by);
            if (i < started) start[*in] = Count(start[*in] + by);
            // A row that leaves changes nothing here. The + 1 keeps 0 free for values that haven't
            // occurred in the column.
            if (by > 0) latest[size_t(*in) * size_t(columns) + size_t(i)] = uint16_t(row + 1);
        }
    }

    // Searches the marked values.
    FrequentValue earliest() const {
        uint32_t place = ~0u;
        size_t value = 0;
        // Looks at eight marks at once, as most are usually 0, and then clears one marked byte
        // after the other. If bits 8 to 15 and 48 to 55 are set, the values are i + 1 and i + 6.
        // Two values can't have the same last place, so the order of the search doesn't matter.
        for (size_t i = 0; i < 256; i += 8) {
            uint64_t eight;
            std::memcpy(&eight, marks.data() + i, 8);
            for (; eight; eight &= ~(uint64_t(255) << (std::countr_zero(eight) & ~7))) {
                const size_t marked = i + size_t(std::countr_zero(eight)) / 8;
                if (const uint32_t last = placeOf(marked); last < place) {
                    place = last;
                    value = marked;
                }
            }
        }
        return at(value, place);
    }

    const ImageView plane;
    const int radius, left, right;
    const int first, columns; // the columns of the plane that all windows reach
    const int started;        // number of columns in the first window
    int from = 0, to = 0;     // columns of the current window
    std::vector<Count> counts;
    std::vector<uint16_t> latest; // for each value and column: the last row with this value, + 1
    alignas(32) std::array<Count, 256> start{};
    const std::array<Count, 256> nothing{};
    alignas(32) std::array<uint8_t, 256> marks;
};

template <typename Count>
void work(const ImageView& plane, int radius, bool withPlaces, const StoreFrequent& store) {
    // Neighbouring strips both count the columns around their boundary. At four times the radius,
    // these add at most half to the width: 200 to 400 for radius 100.
    const int width = std::max(256, 4 * radius);
    parallelRows(plane.h, size_t(plane.w) * 256, [&](int from, int to) {
        for (int left = 0; left < plane.w; left += width) {
            Strip<Count> strip(plane, radius, left, std::min(left + width, plane.w));
            // Each range of rows builds its histograms anew from the rows above it and so doesn't
            // depend on other ranges.
            strip.begin(from);
            for (int y = from; y < to; ++y)
                strip.work(y, withPlaces, store);
        }
    });
}
} // namespace

void mostFrequent(const ImageView& plane, int radius, bool withPlaces, const StoreFrequent& store) {
    // A larger radius would cover the same pixels, and the limit keeps 2 * radius + 1 small.
    // Negative ones become 0, a window of one pixel.
    radius = std::clamp(radius, 0, std::max(plane.w, plane.h));
    // Only pixels inside the plane count. Radius 127 gives at most 255 * 255 = 65025 and 16-bit
    // counts; radius 128 can give 257 * 257 = 66049, which needs 32 bits.
    const int64_t side = 2 * radius + 1, pixels = std::min<int64_t>(side, plane.w) * std::min<int64_t>(side, plane.h);
    (pixels < 65536 ? work<uint16_t> : work<uint32_t>)(plane, radius, withPlaces, store);
}
