/*
 * Turns rows of colours into palette indices and spreads the error of each pixel over its
 * neighbours, or shifts the colours by a pattern. Two rows of levels are kept: the current one,
 * which already contains the errors from above, and the one below, which collects new ones. The
 * constructor loads row 0, and each call of next loads one row ahead, converts the current row and
 * exchanges the two buffers.
 */
#include "imaging/effects/colors/index_dither.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {
// Burkes reaches two pixels to both sides. The margin takes what falls outside the row, so the
// passes need no checks at the edges.
constexpr int margin = 2 * 4;

using Levels = int16_t __attribute__((vector_size(8))); // the channels of a pixel

Levels load(const int16_t* pixel) {
    Levels levels;
    std::memcpy(&levels, pixel, sizeof levels);
    return levels;
}

void add(int16_t* pixel, Levels part) {
    part += load(pixel);
    std::memcpy(pixel, &part, sizeof part);
}

// Added errors can exceed the range of a channel. The excess isn't passed on.
Levels shown(const int16_t* pixel) {
    Levels levels = load(pixel);
    levels = levels < 0 ? Levels{} : levels;
    return levels > 255 ? Levels{255, 255, 255, 255} : levels;
}

// An evenly distributed pattern of 8 x 8 thresholds from 0 to 63.
int threshold(int x, int y) {
    int value = 0;
    for (int bit = 0; bit < 3; ++bit) {
        const int column = x >> bit & 1, row = y >> bit & 1;
        value = value << 2 | (row ? 3 - 2 * column : 2 * column);
    }
    return value;
}
} // namespace

IndexDither::IndexDither(int width, int height, std::span<const RGBQUAD> palette, int transparent, Spreading kind,
                         LoadRow load)
    : width(width)
    , height(height)
    , transparent(transparent)
    , entries(palette.size())
    , kind(kind)
    , loadRow(std::move(load))
    , nearest(palette, transparent)
    , loaded(size_t(width) * 3)
    , current(size_t(width) * 4 + 2 * margin)
    , below(current) {
    for (size_t i = 0; i < entries.size(); ++i)
        entries[i] = {palette[i].rgbBlue, palette[i].rgbGreen, palette[i].rgbRed, 0};
    fetch(0, current);
}

// The levels must be from 0 to 255, since the casts would wrap others. pass limits them first;
// push needn't, as no errors are added to ordered rows.
template <typename Levels>
int IndexDither::nearestTo(const Levels& levels) {
    const uint8_t pixel[] = {uint8_t(levels[0]), uint8_t(levels[1]), uint8_t(levels[2])};
    return nearest(pixel);
}

void IndexDither::fetch(int row, std::vector<int16_t>& line) {
    if (row >= height) return;
    loadRow(row, loaded.data());
    const uint8_t* from = loaded.data();
    int16_t* out = line.data() + margin;
    for (int x = 0; x < width; ++x, from += 3, out += 4) {
        out[0] = from[0];
        out[1] = from[1];
        out[2] = from[2];
    }
}

void IndexDither::next(const uint8_t* hidden, uint8_t* indices) {
    // Must come before the pass, which adds errors to this row. Loading it later would overwrite
    // them.
    fetch(y + 1, below);
    switch (kind) {
    case Spreading::floydSteinberg: pass<Spreading::floydSteinberg>(hidden, indices); break;
    case Spreading::burkes: pass<Spreading::burkes>(hidden, indices); break;
    case Spreading::ordered: push(current.data() + margin); [[fallthrough]];
    default: pass<Spreading::none>(hidden, indices);
    }
    current.swap(below);
    ++y;
}

// Where the error exceeds the threshold, moves the colour away from the palette entry, so that another one may be
// nearer.
void IndexDither::push(int16_t* line) {
    for (int x = 0; x < width; ++x, line += 4) {
        // For level 100 and entry level 90, a threshold below 10 moves the level to 110.
        const Levels levels = load(line), apart = levels - load(entries[size_t(nearestTo(levels))].data());
        const int most = threshold(y & 7, x & 7);
        for (int i = 0; i < 3; ++i)
            if (std::abs(apart[i]) > most) line[i] = int16_t(std::clamp(levels[i] + apart[i], 0, 255));
    }
}

template <Spreading kind>
void IndexDither::pass(const uint8_t* hidden, uint8_t* indices) {
    const int step = y % 2 ? -1 : 1, ahead = 4 * step;
    for (int i = 0, x = y % 2 ? width - 1 : 0; i < width; ++i, x += step) {
        // Errors that reached a hidden pixel end here, as it passes nothing on.
        if (hidden && hidden[x]) {
            indices[x] = uint8_t(transparent);
            continue;
        }
        int16_t *here = current.data() + margin + 4 * x, *under = below.data() + margin + 4 * x;
        const Levels wanted = shown(here);
        const int index = nearestTo(wanted);
        indices[x] = uint8_t(index);
        if constexpr (kind == Spreading::none) continue;
        const Levels error = wanted - load(entries[size_t(index)].data());
        // The last pixel gets the remaining error, since rounding losses would darken the picture.
        if constexpr (kind == Spreading::floydSteinberg) {
            // An error of 10 is split into 4, 2 and 3, and the remaining 1.
            const Levels next = (error * 7 + 8) >> 4, behind = (error * 3 + 8) >> 4, down = (error * 5 + 8) >> 4;
            add(here + ahead, next);
            add(under - ahead, behind);
            add(under, down);
            add(under + ahead, error - next - behind - down);
        } else {
            // The shares below are symmetric, so unlike those in the row they need no direction.
            // An error of 10 gives shares of 3, 1 and 1, and the pixel directly below gets 10 - 3
            // - 3 - 2 = 2.
            const Levels quarter = (error + 2) >> 2, eighth = (error + 4) >> 3, sixteenth = (error + 8) >> 4;
            add(here + ahead, quarter);
            add(here + 2 * ahead, eighth);
            add(under - 8, sixteenth);
            add(under - 4, eighth);
            add(under, error - quarter - 3 * eighth - 2 * sixteenth);
            add(under + 4, eighth);
            add(under + 8, sixteenth);
        }
    }
}
