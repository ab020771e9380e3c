// Filters that process each pixel on its own. Views must contain bytes and have the same size and channels; they may
// use the same memory.
#pragma once

#include <algorithm>
#include <array>
#include <span>

#include "imaging/effects/image_view.h"
#include "imaging/effects/parallel_rows.h"
#include "platform/base/vector_loops.h"

// Calls operation(byte) for every sample; the compiler vectorises simple operations.
template <typename Operation>
void mapSamples(const ImageView& source, ImageView target, Operation operation) {
    parallelRows(target.h, size_t(target.w) * size_t(target.stepX), [&](int from, int to) {
        const Operation own = operation; // a local copy can't be changed by the stored bytes, so it stays in registers
        for (int y = from; y < to; ++y) {
            const uint8_t* in = source.row(y);
            uint8_t* out = ImageView(target).row(y);
            if (source.dense() && target.dense()) {
                for (int i = 0, count = target.w * target.channels; i < count; ++i)
                    out[i] = own(in[i]);
            } else {
                for (int x = 0; x < target.w; ++x, in += source.stepX, out += target.stepX)
                    for (int i = 0; i < target.channels; ++i)
                        out[i] = own(in[i]);
            }
        }
    });
}

// The same for the samples of two pictures.
template <typename Operation>
void mapSamples(const ImageView& first, const ImageView& second, ImageView target, Operation operation) {
    parallelRows(target.h, size_t(target.w) * size_t(target.stepX) * 2, [&](int from, int to) {
        const Operation own = operation; // a local copy can't be changed by the stored bytes, so it stays in registers
        for (int y = from; y < to; ++y) {
            const uint8_t *a = first.row(y), *b = second.row(y);
            uint8_t* out = ImageView(target).row(y);
            if (first.dense() && second.dense() && target.dense()) {
                for (int i = 0, count = target.w * target.channels; i < count; ++i)
                    out[i] = own(a[i], b[i]);
            } else {
                for (int x = 0; x < target.w; ++x, a += first.stepX, b += second.stepX, out += target.stepX)
                    for (int i = 0; i < target.channels; ++i)
                        out[i] = own(a[i], b[i]);
            }
        }
    });
}

// Calls operation(in, out) with the channels of each pixel; `in` and `out` may be the same.
template <typename Operation>
void mapPixels(const ImageView& source, ImageView target, Operation operation) {
    parallelRows(target.h, size_t(target.w) * size_t(target.stepX) * 4, [&](int from, int to) {
        const Operation own = operation; // a local copy can't be changed by the stored bytes, so it stays in registers
        for (int y = from; y < to; ++y) {
            const uint8_t* in = source.row(y);
            uint8_t* out = ImageView(target).row(y);
            for (int x = 0; x < target.w; ++x, in += source.stepX, out += target.stepX)
                own(in, out);
        }
    });
}

template <typename Operation>
VECTOR_LOOP void changeDenseColors(uint8_t* __restrict pixels, int count, const Operation& operation) {
    const Operation own = operation; // a local copy can't be changed by the stored bytes, so it stays in registers
    for (int x = 0; x < count; ++x)
        own(pixels + 3 * x);
}

// Calls operation(pixel) with the three channels of each pixel of a row. Operations without branches and tables are
// vectorised.
template <typename Operation>
void changeColors(ImageView picture, int y, const Operation& operation) {
    if (picture.dense()) return changeDenseColors(picture.row(y), picture.w, operation);
    for (int x = 0; x < picture.w; ++x)
        operation(picture.row(y) + x * picture.stepX);
}

constexpr uint8_t saturated(int value) { return uint8_t(std::clamp(value, 0, 255)); }
// Returns product / 255, rounded.
constexpr uint8_t by255(int product) { return uint8_t((product + 128 + ((product + 128) >> 8)) >> 8); }

// A table for each channel, in the order blue, green, red.
using Tables = std::array<std::array<uint8_t, 256>, 3>;
void applyTables(const ImageView& source, ImageView target, const Tables& tables);
inline void applyTables(ImageView picture, const Tables& tables) { applyTables(picture, picture, tables); }
// Converts a row of 24-bit pixels.
void applyTables(const uint8_t* source, uint8_t* target, int width, const Tables& tables);

// Counts the levels of each channel. To add up all channels, pass the same array three times.
void countLevels(const ImageView& picture, std::array<std::span<int, 256>, 3> counts);
