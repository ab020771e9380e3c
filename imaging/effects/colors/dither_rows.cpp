/*
 * Turns rows of grey or coloured pixels into palette indices, either by comparing with a repeating
 * pattern of thresholds or by passing the error of each pixel on to its neighbours. The two
 * factories at the end choose the class from the kind of dithering and the size of the palette.
 * Each object keeps state between calls, a row counter or two line buffers with errors, so it
 * serves one picture and needs the rows one after the other. The colour classes only refer to the
 * palette and the table, which have to outlive them.
 */
#include "imaging/effects/colors/dither_rows.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace {
// Thresholds from 0 to 63, each of them once. The first index comes from x and the second from y,
// both modulo 8.
constexpr uint8_t matrix[8][8] = {{0, 32, 8, 40, 2, 34, 10, 42},  {48, 16, 56, 24, 50, 18, 58, 26},
                                  {12, 44, 4, 36, 14, 46, 6, 38}, {60, 28, 52, 20, 62, 30, 54, 22},
                                  {3, 35, 11, 43, 1, 33, 9, 41},  {51, 19, 59, 27, 49, 17, 57, 25},
                                  {15, 47, 7, 39, 13, 45, 5, 37}, {63, 31, 55, 23, 61, 29, 53, 21}};

// Limits before narrowing, as 260 would otherwise wrap to 4.
uint8_t bounded(int value) { return uint8_t(std::clamp(value, 0, 255)); }

// ---- ordered ----------------------------------------------------------------------------------------------------

class OrderedGrey : public RowDither {
public:
    explicit OrderedGrey(int width)
        : width(width) {}
    void next(const uint8_t* row, const uint8_t*, uint8_t* indices) override {
        // A level of 150 gives 37 after the shift and sets the 37 cells of 64 with lower
        // thresholds. Without the two limits, white would miss the cell with 63, and a level of 4
        // would still set the cell with 0.
        for (int x = 0; x < width; ++x)
            indices[x] = row[x] > 250 || (row[x] >= 5 && row[x] >> 2 > matrix[x & 7][y & 7]);
        ++y;
    }

private:
    const int width;
    // Counts calls, not rows of the picture, so the pattern starts at whichever row comes first.
    int y = 0;
};

// Increases the difference between a pixel and its palette entry by a pattern, so that some pixels get another entry.
class OrderedColors : public RowDither {
public:
    OrderedColors(int width, std::span<const RGBQUAD> palette, const NearestTable& nearest)
        : width(width)
        , palette(palette)
        , nearest(nearest) {}
    void next(const uint8_t* row, const uint8_t*, uint8_t* indices) override {
        for (int x = 0; x < width; ++x, row += 3) {
            const RGBQUAD& entry = palette[nearest(row)];
            const int apart[] = {row[0] - entry.rgbBlue, row[1] - entry.rgbGreen, row[2] - entry.rgbRed};
            uint8_t pushed[3];
            // Where the threshold is low enough, the difference is doubled before the second
            // search. A level of 120 with an entry of 100 becomes 140 in cells below 20, which may
            // be nearer to another entry. An exact match is never pushed.
            for (int i = 0; i < 3; ++i)
                pushed[i] = std::abs(apart[i]) > matrix[x & 7][y & 7] ? bounded(row[i] + apart[i]) : row[i];
            indices[x] = nearest(pushed);
        }
        ++y;
    }

private:
    const int width;
    const std::span<const RGBQUAD> palette;
    const NearestTable& nearest;
    int y = 0;
};

// With 16 colours, the nearest entry often differs a lot. Alternates between it and the next brighter or darker one.
class OrderedNeighbours : public RowDither {
public:
    OrderedNeighbours(int width, std::span<const RGBQUAD> palette, const NearestTable& nearest)
        : width(width)
        , palette(palette)
        , nearest(nearest) {
        // Finds the neighbours once for each entry, so that a pixel needs only one search. The
        // arrays have room for 256 entries.
        for (size_t i = 0; i < palette.size(); ++i) {
            brighter[i] = neighbour(i, true);
            darker[i] = neighbour(i, false);
        }
    }
    void next(const uint8_t* row, const uint8_t*, uint8_t* indices) override {
        for (int x = 0; x < width; ++x, row += 3) {
            const uint8_t own = nearest(row);
            const RGBQUAD& entry = palette[own];
            const int blue = row[0] - entry.rgbBlue, green = row[1] - entry.rgbGreen, red = row[2] - entry.rgbRed;
            const int apart = (std::abs(blue) + std::abs(green) + std::abs(red)) / 3;
            // The mean difference, at most 255, is reduced to the range of the thresholds. A pixel
            // of 100 with an entry of 128 is 28 apart, which gives 7, so 7 of 64 cells take the
            // darker neighbour.
            const bool change = apart >> 2 > matrix[x & 7][y & 7];
            indices[x] = !change ? own : blue + green + red < 0 ? darker[own] : brighter[own];
        }
        ++y;
    }

private:
    // Returns the entry itself if no other is nearer than 300 in the wanted direction, as for
    // black and white alone, which are 765 apart. Such entries are then never exchanged.
    uint8_t neighbour(size_t own, bool wantBrighter) const {
        size_t best = own;
        int bestDistance = 300;
        for (size_t i = 0; i < palette.size(); ++i) {
            const int red = palette[i].rgbRed - palette[own].rgbRed,
                      green = palette[i].rgbGreen - palette[own].rgbGreen,
                      blue = palette[i].rgbBlue - palette[own].rgbBlue;
            const int distance = std::abs(red) + std::abs(green) + std::abs(blue);
            // Skips the entry itself and its duplicates. A different colour with the same sum
            // counts as darker, and among equally near ones the first wins.
            if (distance == 0 || distance >= bestDistance || (red + green + blue >= 1) != wantBrighter) continue;
            bestDistance = distance;
            best = i;
        }
        return uint8_t(best);
    }

    const int width;
    const std::span<const RGBQUAD> palette;
    const NearestTable& nearest;
    uint8_t brighter[256], darker[256];
    int y = 0;
};

// ---- error diffusion --------------------------------------------------------------------------------------------

// How an error is distributed. own: to the next two pixels of the row; below: to the next row, from two pixels before
// to two pixels after.
struct FloydSteinberg {
    // The shares add up to 16, which is 1 << shift, so they hand on the whole error.
    static constexpr int own[] = {7, 0}, below[] = {0, 3, 5, 1, 0}, shift = 4;
};
struct Burkes {
    // Here the shares add up to 32, again 1 << shift.
    static constexpr int own[] = {8, 4}, below[] = {2, 4, 8, 4, 2}, shift = 5;
};

// The buffers have two additional pixels at each end, so that no range checks are needed.
template <typename Shares, int channels>
void spread(int error, uint8_t* here, uint8_t* below) {
    // The shift rounds down, also for negative errors: -105 with a share of 7 / 16 is -45.9 and
    // becomes -46. What exceeds 0 to 255 after adding is lost.
    for (int i = 0; i < 2; ++i)
        if (Shares::own[i]) {
            uint8_t& level = here[(i + 1) * channels];
            level = bounded(level + (error * Shares::own[i] >> Shares::shift));
        }
    for (int i = 0; i < 5; ++i)
        if (Shares::below[i]) {
            uint8_t& level = below[(i - 2) * channels];
            level = bounded(level + (error * Shares::below[i] >> Shares::shift));
        }
}

template <typename Shares, int channels>
class Diffusion : public RowDither {
public:
    explicit Diffusion(int width)
        : width(width)
        , current(size_t(width + 4) * channels)
        , under(current) {}

    // Only the first call reads `row`. Later ones use the line that was loaded as `following` and
    // has collected errors since, so `following` must be the `row` of the next call.
    void next(const uint8_t* row, const uint8_t* following, uint8_t* indices) override {
        // The first row is processed twice and starts with its own errors, so that it looks like the others.
        if (first) {
            load(current, row);
            load(under, row);
            // These indices are overwritten by the second pass below. Only the errors left in the
            // other buffer matter.
            pass(indices);
            current.swap(under);
            first = false;
        }
        // At the end, the errors go into an old line that isn't read any more.
        if (following) load(under, following);
        pass(indices);
        current.swap(under);
    }

protected:
    virtual void pass(uint8_t* indices) = 0;

    uint8_t* here() { return current.data() + 2 * channels; }
    uint8_t* below() { return under.data() + 2 * channels; }
    const int width;

private:
    // Fills only the pixels. The margins may keep old errors, which no pass reads as pixels.
    void load(std::vector<uint8_t>& line, const uint8_t* row) {
        std::copy_n(row, width * channels, line.begin() + 2 * channels);
    }

    std::vector<uint8_t> current, under;
    bool first = true;
};

template <typename Shares>
class DiffusedGrey : public Diffusion<Shares, 1> {
public:
    using Diffusion<Shares, 1>::Diffusion;

private:
    void pass(uint8_t* indices) override {
        // Fetched anew in each pass, because next() swaps the buffers.
        uint8_t *here = this->here(), *below = this->below();
        for (int x = 0; x < this->width; ++x) {
            indices[x] = here[x] > 127;
            // The level already contains earlier errors. 150 becomes white and leaves -105, which
            // darkens the pixels around it.
            spread<Shares, 1>(here[x] - (indices[x] ? 255 : 0), here + x, below + x);
        }
    }
};

template <typename Shares>
class DiffusedColors : public Diffusion<Shares, 3> {
public:
    DiffusedColors(int width, std::span<const RGBQUAD> palette, const NearestTable& nearest)
        : Diffusion<Shares, 3>(width)
        , palette(palette)
        , nearest(nearest) {}

private:
    void pass(uint8_t* indices) override {
        uint8_t *here = this->here(), *below = this->below();
        for (int x = 0; x < this->width; ++x, here += 3, below += 3) {
            indices[x] = nearest(here);
            const RGBQUAD entry = palette[indices[x]];
            // The channels are spread separately. Each pointer starts at its own byte, and steps
            // of three bytes stay in that channel.
            spread<Shares, 3>(here[0] - entry.rgbBlue, here, below);
            spread<Shares, 3>(here[1] - entry.rgbGreen, here + 1, below + 1);
            spread<Shares, 3>(here[2] - entry.rgbRed, here + 2, below + 2);
        }
    }

    const std::span<const RGBQUAD> palette;
    const NearestTable& nearest;
};
} // namespace

std::unique_ptr<RowDither> ditherColors(Dither kind, int width, std::span<const RGBQUAD> palette,
                                        const NearestTable& nearest) {
    if (kind == Dither::floydSteinberg)
        return std::make_unique<DiffusedColors<FloydSteinberg>>(width, palette, nearest);
    if (kind == Dither::burkes) return std::make_unique<DiffusedColors<Burkes>>(width, palette, nearest);
    // Other kinds, even none, end up with ordered dithering.
    if (palette.size() > 16) return std::make_unique<OrderedColors>(width, palette, nearest);
    return std::make_unique<OrderedNeighbours>(width, palette, nearest);
}

std::unique_ptr<RowDither> ditherGrey(Dither kind, int width) {
    if (kind == Dither::floydSteinberg) return std::make_unique<DiffusedGrey<FloydSteinberg>>(width);
    if (kind == Dither::burkes) return std::make_unique<DiffusedGrey<Burkes>>(width);
    return std::make_unique<OrderedGrey>(width);
}
