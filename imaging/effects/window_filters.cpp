#include "imaging/effects/window_filters.h"

#include <algorithm>
#include <array>

#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/snapshot.h"
#include "platform/base/vector_loops.h"

namespace {
using Sums = std::vector<int32_t>;

VECTOR_LOOP void add(int32_t* __restrict sums, const uint8_t* __restrict row, int count) {
    for (int i = 0; i < count; ++i)
        sums[i] += row[i];
}

VECTOR_LOOP void replace(int32_t* __restrict sums, const uint8_t* __restrict added, const uint8_t* __restrict removed,
                         int count) {
    for (int i = 0; i < count; ++i)
        sums[i] += added[i] - removed[i];
}

VECTOR_LOOP void keepHighest(uint8_t* __restrict kept, const uint8_t* __restrict row, int count) {
    for (int i = 0; i < count; ++i)
        kept[i] = std::max(kept[i], row[i]);
}

VECTOR_LOOP void keepLowest(uint8_t* __restrict kept, const uint8_t* __restrict row, int count) {
    for (int i = 0; i < count; ++i)
        kept[i] = std::min(kept[i], row[i]);
}

const uint8_t* rowAt(const ImageView& source, int y) { return source.row(std::clamp(y, 0, source.h - 1)); }

void copyPixel(uint8_t* out, const uint8_t* from, int channels) {
    for (int i = 0; i < channels; ++i)
        out[i] = from[i];
}

// Computes one row from the sums of its columns, by moving the window along it.
template <int channels>
void blurRow(const Sums& columns, const ImageView& source, uint8_t* out, Window window) {
    const int step = source.stepX, last = source.w - 1;
    const float area = float(window.columns) * float(window.rows);
    const auto at = [&](int x) { return columns.data() + ptrdiff_t(std::clamp(x, 0, last)) * step; };
    std::array<int32_t, channels> sum{};
    for (int x = -window.anchorX; x < window.columns - window.anchorX; ++x)
        for (int i = 0; i < channels; ++i)
            sum[size_t(i)] += at(x)[i];
    for (int x = 0; x <= last; ++x, out += step) {
        const int32_t* added = at(x + window.columns - window.anchorX);
        const int32_t* removed = at(x - window.anchorX);
        for (int i = 0; i < channels; ++i) {
            out[i] = uint8_t(float(sum[size_t(i)]) / area + 0.5f);
            sum[size_t(i)] += added[i] - removed[i];
        }
    }
}

using Keep = void (*)(uint8_t*, const uint8_t*, int);

// Computes the maximum or minimum of each column in the window, and then that of these values along the row.
void extreme(const ImageView& source, ImageView target, Window window, Keep keep) {
    const Snapshot snapshot(source, target);
    const ImageView& from = snapshot.view();
    const int step = from.stepX, samples = from.w * step;
    const int before = window.anchorX, after = window.columns - 1 - window.anchorX;
    parallelRows(target.h, size_t(samples) * size_t(window.rows + window.columns) / 8, [&](int first, int end) {
        std::vector<uint8_t> line(size_t(samples + (before + after) * step)), best(line.size());
        uint8_t* middle = line.data() + before * step;
        for (int y = first; y < end; ++y) {
            std::copy_n(rowAt(from, y - window.anchorY), samples, middle);
            for (int i = 1; i < window.rows; ++i)
                keep(middle, rowAt(from, y - window.anchorY + i), samples);
            for (int i = 1; i <= before; ++i)
                std::copy_n(middle, step, middle - i * step);
            for (int i = 0; i < after; ++i)
                std::copy_n(middle + samples - step, step, middle + samples + i * step);
            std::copy_n(line.data(), samples, best.data());
            for (int i = 1; i < window.columns; ++i)
                keep(best.data(), line.data() + i * step, samples);
            uint8_t* out = ImageView(target).row(y);
            for (int x = 0; x < from.w; ++x)
                copyPixel(out + x * target.stepX, best.data() + x * step, target.channels);
        }
    });
}

// The histogram of the window. The median is searched from its previous value, since it changes little from pixel to
// pixel.
class Levels {
public:
    void add(int level, int count) {
        counts[size_t(level)] += count;
        if (level < middle) below += count;
    }
    int median(int half) {
        while (below > half)
            below -= counts[size_t(--middle)];
        while (below + counts[size_t(middle)] <= half)
            below += counts[size_t(middle++)];
        return middle;
    }

private:
    std::array<int, 256> counts{};
    int middle = 0, below = 0; // below: the number of values less than `middle`
};
} // namespace

bool Window::valid() const {
    return columns > 0 && rows > 0 && columns <= largest && rows <= largest && anchorX >= 0 && anchorY >= 0 &&
           anchorX < columns && anchorY < rows;
}

void boxBlur(const ImageView& source, ImageView target, Window window) {
    const Snapshot snapshot(source, target);
    const ImageView& from = snapshot.view();
    const int samples = from.w * from.stepX;
    parallelRows(target.h, size_t(samples) * 3, [&](int first, int end) {
        Sums columns(size_t(samples) + 1);
        for (int i = 0; i < window.rows; ++i)
            add(columns.data(), rowAt(from, first - window.anchorY + i), samples);
        for (int y = first; y < end; ++y) {
            uint8_t* out = ImageView(target).row(y);
            from.channels == 1 ? blurRow<1>(columns, from, out, window) : blurRow<3>(columns, from, out, window);
            replace(columns.data(), rowAt(from, y - window.anchorY + window.rows), rowAt(from, y - window.anchorY),
                    samples);
        }
    });
}

void highest(const ImageView& source, ImageView target, Window window) { extreme(source, target, window, keepHighest); }
void lowest(const ImageView& source, ImageView target, Window window) { extreme(source, target, window, keepLowest); }

void median(const ImageView& source, ImageView target, Window window) {
    const Snapshot snapshot(source, target);
    const ImageView& from = snapshot.view();
    const int half = window.columns * window.rows / 2;
    parallelRows(target.h, size_t(from.w) * size_t(window.rows) * 8, [&](int first, int end) {
        std::vector<const uint8_t*> rows(size_t(window.rows));
        for (int y = first; y < end; ++y) {
            for (int i = 0; i < window.rows; ++i)
                rows[size_t(i)] = rowAt(from, y - window.anchorY + i);
            for (int channel = 0; channel < from.channels; ++channel) {
                Levels levels;
                const auto column = [&](int x, int count) {
                    const ptrdiff_t place = ptrdiff_t(std::clamp(x, 0, from.w - 1)) * from.stepX + channel;
                    for (const uint8_t* row : rows)
                        levels.add(row[place], count);
                };
                for (int x = 0; x < window.columns; ++x)
                    column(x - window.anchorX, 1);
                uint8_t* out = ImageView(target).row(y) + channel;
                for (int x = 0; x < from.w; ++x, out += target.stepX) {
                    *out = uint8_t(levels.median(half));
                    column(x - window.anchorX, -1);
                    column(x - window.anchorX + window.columns, 1);
                }
            }
        }
    });
}
