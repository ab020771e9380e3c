/*
 * Replaces samples by table entries, and counts how often each level occurs. The picture version
 * of applyTables tries the paths from the most restricted to the most general: WideTables for
 * dense rows, one table for all samples, and finally a table for each channel. The results are the
 * same, so a change to one path must be made in the others.
 */
#include "imaging/effects/point_filters.h"

#include <mutex>

#include "imaging/effects/table_rows.h"

void applyTables(const ImageView& source, ImageView target, const Tables& tables) {
    if (WideTables::supported() && source.dense() && target.dense() && (target.channels == 1 || target.channels == 3)) {
        const WideTables wide(tables, target.channels);
        parallelRows(target.h, size_t(target.w) * size_t(target.stepX), [&](int from, int to) {
            for (int y = from; y < to; ++y)
                wide.apply(source.row(y), ImageView(target).row(y), size_t(target.w) * size_t(target.channels));
        });
        return;
    }
    // With equal tables the channel of a sample doesn't matter, so mapSamples can treat a dense
    // row as one run of bytes. A single channel uses table 0 only.
    if (target.channels == 1 || (tables[0] == tables[1] && tables[1] == tables[2])) {
        mapSamples(source, target, [&](uint8_t value) { return tables[0][value]; });
        return;
    }
    mapPixels(source, target, [&](const uint8_t* in, uint8_t* out) {
        out[0] = tables[0][in[0]];
        out[1] = tables[1][in[1]];
        out[2] = tables[2][in[2]];
    });
}

// Expects three channels without gaps between the pixels; the width counts pixels, not bytes.
void applyTables(const uint8_t* source, uint8_t* target, int width, const Tables& tables) {
    if (WideTables::supported()) return WideTables(tables, 3).apply(source, target, size_t(width) * 3);
    for (int at = 0; at < width * 3; at += 3)
        for (int i = 0; i < 3; ++i)
            target[at + i] = tables[size_t(i)][source[at + i]];
}

// Adds to the counts without clearing them, so the caller must initialise them.
void countLevels(const ImageView& picture, std::array<std::span<int, 256>, 3> counts) {
    std::mutex mutex;
    parallelRows(picture.h, size_t(picture.w) * size_t(picture.stepX) * 2, [&](int from, int to) {
        // Neighbouring pixels are often equal; with one table, each increment would have to wait for the previous one.
        std::array<std::array<std::array<int, 256>, 3>, 2> own{};
        for (int y = from; y < to; ++y) {
            const uint8_t* in = picture.row(y);
            if (picture.channels == 3) {
                for (int x = 0; x < picture.w; ++x, in += picture.stepX) {
                    // Even and odd columns go to separate tables: three equal pixels in columns 0
                    // to 2 count 2 in the first and 1 in the second.
                    auto& part = own[size_t(x & 1)];
                    ++part[0][in[0]];
                    ++part[1][in[1]];
                    ++part[2][in[2]];
                }
                continue;
            }
            for (int x = 0; x < picture.w; ++x, in += picture.stepX)
                for (int i = 0; i < picture.channels; ++i)
                    ++own[size_t(x & 1)][size_t(i)][in[i]];
        }
        // Each block of rows counts in its own tables and needs the lock just once, for adding up.
        // The additions run one after another, so all three spans may refer to the same array.
        std::lock_guard guard(mutex);
        for (size_t i = 0; i < size_t(picture.channels); ++i)
            for (size_t level = 0; level < 256; ++level)
                counts[i][level] += own[0][i][level] + own[1][i][level];
    });
}
