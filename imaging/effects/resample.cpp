/*
 * Scales pictures by weighting source pixels along columns and rows separately. The weights for
 * both axes are computed once, then ranges of target rows are processed in parallel; the axes are
 * shared read-only, while each range has its own buffers for sums. Depending on the vertical
 * factor, a target row is made by weighting rows first or columns first, and floats are rounded to
 * bytes only at the end. Nearest pixels are copied without weights.
 */
#include "imaging/effects/resample.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <span>
#include <utility>
#include <vector>

#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/quads.h"
#include "platform/base/vector_loops.h"

namespace {
// Linear is a triangle of reach 1; other values get a cubic curve of reach 2. Halfway between
// pixels the cubic weights are -0.0625, 0.5625, 0.5625 and -0.0625, so sums can leave 0 to 255 and
// must be limited when stored.
double kernel(Sampling sampling, double x) {
    x = std::abs(x);
    if (sampling == Sampling::linear) return std::max(0.0, 1 - x);
    if (x < 1) return 1 + x * x * (1.5 * x - 2.5);
    return x < 2 ? 2 + x * (x * (2.5 - 0.5 * x) - 4) : 0;
}

// The pixels of the source that contribute to each pixel of the target along one axis, and their weights.
class Axis {
public:
    // The first pass finds the ranges and the largest number of taps, the second one computes the
    // weights, since their layout depends on that number. Example for area with a scale of 0.4:
    // the first target pixel covers 0 to 2.5, which gives 1, 1 and 0.5, divided by 2.5.
    Axis(int from, int to, double scale, double begin, Sampling sampling, bool prefilter) {
        const double step = 1 / scale; // source pixels per target pixel
        // When reducing, the prefilter stretches the curve over all source pixels between two
        // target pixels. Without it a linear reduction to a quarter would use two of four pixels
        // and skip the others.
        const double width = prefilter ? std::max(1.0, step) : 1;
        const double reach = sampling == Sampling::area ? step / 2 : width * (sampling == Sampling::linear ? 1 : 2);
        const auto weightOf = [&](int pixel, double centre) {
            if (sampling != Sampling::area) return kernel(sampling, (pixel + 0.5 - centre) / width);
            // The length of the pixel that lies within the area.
            return std::max(0.0, std::min(pixel + 1.0, centre + reach) - std::max<double>(pixel, centre - reach));
        };
        for (int x = 0; x < to; ++x) {
            const double centre = begin + (x + 0.5) * step;
            int low = std::clamp(int(std::floor(centre - reach)), 0, from - 1);
            int high = std::clamp(int(std::ceil(centre + reach)), low + 1, from);
            // Rounding outwards can include pixels without weight. They are dropped because the
            // longest range sets the taps for the whole axis.
            while (low + 1 < high && std::abs(weightOf(low, centre)) < 1e-9)
                ++low;
            while (low + 1 < high && std::abs(weightOf(high - 1, centre)) < 1e-9)
                --high;
            starts.push_back(low);
            taps = std::max(taps, high - low);
        }
        weights.reserve(size_t(to) * size_t(taps));
        std::vector<double> exact(static_cast<size_t>(taps));
        for (int x = 0; x < to; ++x) {
            // Moves ranges near the end to the left so that all taps are within the source. The
            // pixels added there are out of reach and get a weight of 0.
            int pixel = starts[size_t(x)] = std::min(starts[size_t(x)], from - taps);
            for (double& weight : exact)
                weight = weightOf(pixel++, begin + (x + 0.5) * step);
            // At the borders a part of the curve is cut off. Enlarged linearly by 2, the first
            // pixel has only a weight of 0.75, which must become 1, or the border would get
            // darker.
            const double sum = std::accumulate(exact.begin(), exact.end(), 0.0);
            for (const double weight : exact)
                weights.push_back(float(weight / sum));
        }
    }

    int size() const { return int(starts.size()); }
    int start(int x) const { return starts[size_t(x)]; }
    const float* weight(int x) const { return weights.data() + size_t(x) * size_t(taps); }
    int taps = 1; // the same for all pixels, padded with weights of 0, since loops with varying lengths are slow

private:
    std::vector<int> starts;
    std::vector<float> weights;
};

using Sums = std::vector<float>; // sums for the samples of a row

// Padded, since pixels are read as four floats.
Sums sumsFor(const ImageView& picture) { return Sums(size_t(picture.w) * size_t(picture.stepX) + 4); }

// Without adds the old sums are overwritten, so they needn't be cleared. Count is fixed at compile
// time and the pointers and weights are copied to locals, so the inner loop can be unrolled.
template <size_t Count, bool adds, typename Sample>
VECTOR_LOOP void weighSomeRows(const Sample* const* rows, const float* weights, float* __restrict sums, int samples) {
    std::array<const Sample*, Count> own;
    std::array<float, Count> ownWeights;
    std::copy_n(rows, Count, own.begin());
    std::copy_n(weights, Count, ownWeights.begin());
    for (int x = 0; x < samples; ++x) {
        float sum = float(own[0][x]) * ownWeights[0];
        for (size_t i = 1; i < Count; ++i)
            sum += float(own[i][x]) * ownWeights[i];
        sums[x] = adds ? sums[x] + sum : sum;
    }
}

// Processes four rows at a time, which reduces the accesses to the sums.
template <typename Sample>
void weighRows(std::span<const Sample* const> rows, const float* weights, Sums& sums) {
    constexpr std::array first{weighSomeRows<1, false, Sample>, weighSomeRows<2, false, Sample>,
                               weighSomeRows<3, false, Sample>, weighSomeRows<4, false, Sample>};
    const int samples = int(sums.size() - 4);
    // The first call takes 1 to 4 rows so that a multiple of 4 remains: 6 rows are 2 + 4. At least
    // one row is required.
    const size_t odd = (rows.size() - 1) % 4;
    first[odd](rows.data(), weights, sums.data(), samples);
    for (size_t i = odd + 1; i < rows.size(); i += 4)
        weighSomeRows<4, true>(rows.data() + i, weights + i, sums.data(), samples);
}

struct Columns {
    Axis axis;
    int sourceStep, targetStep;

    void weigh(const Sums& in, Sums& sums) const {
        const int taps = axis.taps, step = sourceStep;
        const float* weights = axis.weight(0);
        float* out = sums.data();
        for (int x = 0, width = axis.size(); x < width; ++x, out += targetStep, weights += taps) {
            const float* from = in.data() + ptrdiff_t(axis.start(x)) * step;
            if (step == 1) {
                *out = std::inner_product(from, from + taps, weights, 0.f);
            } else {
                Quad sum{};
                for (int i = 0; i < taps; ++i, from += step)
                    sum += load(from) * weights[i];
                // Writes four floats even if pixels have three. The surplus falls on the next
                // pixel, which is computed afterwards, so x must ascend; after the last pixel it
                // falls on the padding.
                std::memcpy(out, &sum, sizeof sum);
            }
        }
    }
};

VECTOR_LOOP void narrow(const float* __restrict sums, uint8_t* __restrict out, int samples) {
    for (int i = 0; i < samples; ++i)
        out[i] = uint8_t(std::clamp(int(sums[i] + 0.5f), 0, 255));
}

void store(const Sums& sums, ImageView target, int y) {
    uint8_t* out = target.row(y);
    if (target.dense()) return narrow(sums.data(), out, target.w * target.stepX);
    // Writes only the channels and keeps the other bytes of each pixel.
    for (int at = 0; at < target.w * target.stepX; at += target.stepX)
        for (int i = at; i < at + target.channels; ++i)
            out[i] = toByte(sums[size_t(i)]);
}

// Weighting columns takes longer than weighting rows. When a picture is reduced, it is done last, for the rows of the
// target.
void reduceRows(const ImageView& source, ImageView target, const Columns& columns, const Axis& rows, int from, int to) {
    Sums wide = sumsFor(source), sums = sumsFor(target);
    std::vector<const uint8_t*> taken(size_t(rows.taps));
    for (int y = from; y < to; ++y) {
        for (int i = 0; i < rows.taps; ++i)
            taken[size_t(i)] = source.row(rows.start(y) + i);
        weighRows<uint8_t>(taken, rows.weight(y), wide);
        columns.weigh(wide, sums);
        store(sums, target, y);
    }
}

// When a picture is enlarged, columns are weighted first, for the rows of the source. The latest of these rows are
// kept.
void enlargeRows(const ImageView& source, ImageView target, const Columns& columns, const Axis& rows, int from,
                 int to) {
    Sums wide = sumsFor(source), sums = sumsFor(target);
    std::vector<Sums> kept(size_t(rows.taps), sums);
    std::vector<int> keptRows(kept.size(), -1);
    std::vector<const float*> taken(kept.size());
    for (int y = from; y < to; ++y) {
        for (int i = 0; i < rows.taps; ++i) {
            const int row = rows.start(y) + i;
            // Successive rows have different places: with 4 taps, rows 5 to 8 are in 1, 2, 3 and
            // 0, then row 9 replaces row 5. The pointers in taken are in the order of the rows, as
            // the weights require.
            const size_t place = size_t(row) % kept.size();
            if (std::exchange(keptRows[place], row) != row) {
                std::copy_n(source.row(row), source.w * source.stepX, wide.begin());
                columns.weigh(wide, kept[place]);
            }
            taken[size_t(i)] = kept[place].data();
        }
        weighRows<float>(taken, rows.weight(y), sums);
        store(sums, target, y);
    }
}

// The range of source pixels that are needed for a part of the target, including those that only contribute to
// interpolation.
struct Needed {
    // The reach must not be less than that of the axis, or weights would be cut off inside the
    // picture and parts would show seams. Enlarging by 4 from 30 on for 40 pixels needs 27 to 43.
    Needed(int size, int targetSize, double scale, double begin) {
        const double reach = 2 * std::max(1.0, 1 / scale) + 1;
        from = std::clamp(int(begin - reach), 0, size - 1);
        to = std::clamp(int(std::ceil(begin + targetSize / scale + reach)), from + 1, size);
    }
    int from, to;
};

void takeNearest(const ImageView& source, ImageView target, Scale scale) {
    // Uses the centre of the target pixel: enlarged by 2, pixels 0 and 1 fall on 0.25 and 0.75,
    // both in source pixel 0.
    const auto nearest = [](int x, double factor, double begin, int size) {
        return std::clamp(int(begin + (x + 0.5) / factor), 0, size - 1);
    };
    std::vector<int> columns(size_t(target.w));
    for (int x = 0; x < target.w; ++x)
        columns[size_t(x)] = nearest(x, scale.x, scale.left, source.w) * source.stepX;
    parallelRows(target.h, size_t(target.w) * size_t(target.stepX), [&](int from, int to) {
        for (int y = from; y < to; ++y) {
            const uint8_t* row = source.row(nearest(y, scale.y, scale.top, source.h));
            uint8_t* out = ImageView(target).row(y);
            for (const int column : columns) {
                for (int i = 0; i < target.channels; ++i)
                    out[i] = row[column + i];
                out += target.stepX;
            }
        }
    });
}
} // namespace

void resample(const ImageView& source, ImageView target, Sampling sampling) {
    resample(source, target, sampling, {double(target.w) / source.w, double(target.h) / source.h});
}

void resample(const ImageView& whole, ImageView target, Sampling sampling, Scale scale) {
    const auto covered = [](double size, double factor) { return int(std::max(1.0, std::round(size * factor))); };
    // Cuts the target to what the picture covers, so pixels beyond it are kept: 10 columns doubled
    // fill 20 of 30.
    target = target.part(0, 0, std::min(target.w, covered(whole.w - scale.left, scale.x)),
                         std::min(target.h, covered(whole.h - scale.top, scale.y)));
    if (sampling == Sampling::nearest) return takeNearest(whole, target, scale);

    const Needed across(whole.w, target.w, scale.x, scale.left), down(whole.h, target.h, scale.y, scale.top);
    const ImageView source = whole.part(across.from, down.from, across.to - across.from, down.to - down.from);
    // Positions now count from the cut source, hence the subtraction of its first column; the rows
    // do the same.
    const Columns columns{
        {source.w, target.w, scale.x, scale.left - across.from, sampling, scale.prefilter}, source.stepX, target.stepX};
    const Axis rows(source.h, target.h, scale.y, scale.top - down.from, sampling, scale.prefilter);
    const size_t samples = size_t(source.w) * size_t(source.stepX);
    // Estimates the work for one target row: its share of the source samples and the weighting of
    // its columns.
    const size_t work = samples * size_t(source.h) / size_t(target.h) + size_t(target.w) * 6;
    parallelRows(target.h, work, [&](int from, int to) {
        (scale.y > 1 ? enlargeRows : reduceRows)(source, target, columns, rows, from, to);
    });
}
