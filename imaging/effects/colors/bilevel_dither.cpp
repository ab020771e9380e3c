/*
 * Turns rows of greys into bits, either by comparing them with a threshold or by also passing the
 * rounding error on to neighbouring pixels. The object keeps the current row and the one below,
 * both with errors already added, and swaps them after each row. So next() must be called for
 * consecutive rows from the first one, and each picture needs a new object.
 */
#include "imaging/effects/colors/bilevel_dither.h"

#include <algorithm>

namespace {
// Errors are spread up to two pixels sideways. The spare pixels at both ends take them in, so
// spread() needs no checks at the borders.
constexpr int margin = 2;
constexpr int firstPattern = 5;
constexpr uint8_t bases[4][16] = {{0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5},
                                  {0, 8, 2, 10, 4, 12, 6, 14, 3, 11, 1, 9, 7, 15, 5, 13},
                                  {0, 12, 3, 15, 8, 4, 11, 7, 2, 14, 1, 13, 10, 6, 9, 5},
                                  {1, 5, 9, 2, 8, 12, 13, 6, 4, 15, 14, 10, 0, 11, 7, 3}};

// Doubles the pattern in both directions. The thresholds of the four copies are interleaved.
std::vector<uint8_t> doubled(const std::vector<uint8_t>& pattern, size_t side) {
    std::vector<uint8_t> result(pattern.size() * 4);
    for (size_t row = 0; row < 2 * side; ++row)
        for (size_t column = 0; column < 2 * side; ++column) {
            const bool right = column >= side, low = row >= side;
            const int between = low ? (right ? 1 : 2) : (right ? 3 : 0);
            // A threshold of 5 becomes 20, 23, 22 and 21 in the upper left, upper right, lower
            // left and lower right copy. Doubling twice takes the largest one from 15 to 63 to
            // 255, which just fits a byte.
            result[row * 2 * side + column] = uint8_t(4 * pattern[row % side * side + column % side] + between);
        }
    return result;
}

void add(uint8_t& level, int part) { level = uint8_t(std::clamp(level + part, 0, 255)); }
} // namespace

BilevelDither::BilevelDither(int width, int kind)
    : width(width)
    , kind(kind)
    , current(size_t(width) + 2 * margin)
    , under(current) {
    // An empty pattern tells isWhite() to use another threshold.
    if (kind < firstPattern || kind > firstPattern + 3) return;
    const uint8_t* base = bases[kind - firstPattern];
    pattern = doubled(doubled({base, base + 16}, 4), 8);
}

bool BilevelDither::isWhite(int level, int x) {
    // The largest threshold is 255, which no level exceeds, so white needs its own test to stay
    // white everywhere.
    if (!pattern.empty()) return level == 255 || level > pattern[size_t((x & 15) * 16 + (y & 15))];
    return level > (kind == 4 ? random.next() % 255 : 128);
}

void BilevelDither::next(const uint8_t* row, const uint8_t* following, uint8_t* bits) {
    // Later rows are already in `current`, with their errors, as they were passed as `following`
    // before.
    if (y == 0) std::copy_n(row, width, current.begin() + margin);
    if (following) std::copy_n(following, width, under.begin() + margin);
    const int step = y % 2 ? -1 : 1;
    for (int i = 0, x = y % 2 ? width - 1 : 0; i < width; ++i, x += step) {
        uint8_t* here = current.data() + margin + x;
        bits[x] = isWhite(*here, x);
        if (kind == 2 || kind == 3) spread(*here - (bits[x] ? 255 : 0), here, under.data() + margin + x, step);
    }
    current.swap(under);
    ++y;
}

void BilevelDither::spread(int error, uint8_t* here, uint8_t* below, int step) const {
    if (kind == 2) {
        // The shares are about 7, 3, 5 and 1 sixteenths. The last is what remains, so nothing is
        // lost: an error of 100 gives 44, 19, 31 and 6.
        const int half = error >> 1, sixteenth = half >> 3, quarter = half >> 1;
        add(here[step], half - sixteenth);
        add(below[-step], quarter - sixteenth);
        add(below[0], quarter + sixteenth);
        add(below[step], error - half - 2 * quarter + sixteenth);
    } else {
        const int quarter = error >> 2, eighth = quarter >> 1, sixteenth = eighth >> 1;
        add(here[step], quarter);
        add(here[2 * step], eighth);
        for (const int x : {-2, 2})
            add(below[x], sixteenth);
        for (const int x : {-1, 1})
            add(below[x], eighth);
        add(below[0], quarter);
    }
}
