#include "imaging/effects/resample.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/vector_loops.h"

namespace {
double kernel(Sampling sampling, double x) {
    x = std::abs(x);
    if (sampling == Sampling::linear) return std::max(0.0, 1 - x);
    if (x < 1) return 1 + x * x * (1.5 * x - 2.5);
    return x < 2 ? 2 + x * (x * (2.5 - 0.5 * x) - 4) : 0;
}

// Which pixels of the source make a pixel of the target along one axis, and how much each counts.
class Axis {
public:
    Axis(int from, int to, double scale, Sampling sampling, bool prefilter)
        : first(size_t(to))
        , counts(size_t(to)) {
        const double step = 1 / scale; // source pixels for one of the target
        const double width = prefilter ? std::max(1.0, step) : 1;
        const double reach = sampling == Sampling::area ? step / 2 : width * (sampling == Sampling::linear ? 1 : 2);
        most = size_t(std::min<double>(from, std::ceil(2 * reach) + 2));
        weights.resize(size_t(to) * most);
        for (int x = 0; x < to; ++x) {
            const double centre = (x + 0.5) * step;
            const int low = std::clamp(int(std::floor(centre - reach)), 0, from - 1);
            const int high = std::clamp(int(std::ceil(centre + reach)), low + 1, from);
            float* out = weights.data() + size_t(x) * most;
            double sum = 0;
            std::vector<double>& exact = scratch;
            exact.clear();
            for (int i = low; i < high; ++i) {
                exact.push_back(sampling == Sampling::area ? std::max(0.0, std::min(i + 1.0, centre + reach) -
                                                                               std::max<double>(i, centre - reach))
                                                           : kernel(sampling, (i + 0.5 - centre) / width));
                sum += exact.back();
            }
            size_t skipped = 0; // pixels at either end that count nothing
            while (skipped + 1 < exact.size() && std::abs(exact[skipped]) < 1e-9)
                ++skipped;
            while (exact.size() > skipped + 1 && std::abs(exact.back()) < 1e-9)
                exact.pop_back();
            first[size_t(x)] = low + int(skipped);
            counts[size_t(x)] = int(exact.size() - skipped);
            for (size_t i = skipped; i < exact.size(); ++i)
                *out++ = float(exact[i] / sum);
        }
    }

    int start(int x) const { return first[size_t(x)]; }
    int count(int x) const { return counts[size_t(x)]; }
    const float* weight(int x) const { return weights.data() + size_t(x) * most; }

private:
    std::vector<int> first, counts;
    std::vector<float> weights;
    std::vector<double> scratch;
    size_t most;
};

// Sums of weighted rows. The samples in hand stay small enough for the nearest cache.
VECTOR_LOOP void weighRows(const uint8_t* const* rows, const float* weights, int count, float* __restrict sums,
                           int samples) {
    constexpr int block = 2048;
    for (int from = 0; from < samples; from += block) {
        const int to = std::min(samples, from + block);
        int i = 0;
        if (count % 2) {
            const uint8_t* __restrict row = rows[i];
            const float weight = weights[i++];
            for (int x = from; x < to; ++x)
                sums[x] = float(row[x]) * weight;
        } else {
            std::fill(sums + from, sums + to, 0.f);
        }
        for (; i < count; i += 2) {
            const uint8_t* __restrict a = rows[i], * __restrict b = rows[i + 1];
            const float weightA = weights[i], weightB = weights[i + 1];
            for (int x = from; x < to; ++x)
                sums[x] += float(a[x]) * weightA + float(b[x]) * weightB;
        }
    }
}

void weighColumns(const float* sums, int step, const Axis& axis, uint8_t* out, int width) {
    for (int x = 0; x < width; ++x, out += step) {
        const float* from = sums + ptrdiff_t(axis.start(x)) * step;
        const float* weights = axis.weight(x);
        const int count = axis.count(x);
        if (step == 1) {
            float sum = 0;
            for (int i = 0; i < count; ++i)
                sum += from[i] * weights[i];
            *out = toByte(sum);
        } else {
            Quad sum{};
            for (int i = 0; i < count; ++i, from += step)
                sum += load(from) * weights[i];
            for (int i = 0; i < 3; ++i)
                out[i] = toByte(sum[i]);
        }
    }
}

void takeNearest(const ImageView& source, ImageView target, Scale scale) {
    const auto nearest = [](int x, double factor, int size) { return std::min(int((x + 0.5) / factor), size - 1); };
    std::vector<int> columns(size_t(target.w));
    for (int x = 0; x < target.w; ++x)
        columns[size_t(x)] = nearest(x, scale.x, source.w) * source.stepX;
    parallelRows(target.h, size_t(target.w) * size_t(target.stepX), [&](int from, int to) {
        for (int y = from; y < to; ++y) {
            const uint8_t* row = source.row(nearest(y, scale.y, source.h));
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

void resample(const ImageView& source, ImageView target, Sampling sampling, Scale scale) {
    const auto covered = [](int size, double factor) { return int(std::max(1.0, std::round(size * factor))); };
    target = target.part(0, 0, std::min(target.w, covered(source.w, scale.x)),
                         std::min(target.h, covered(source.h, scale.y)));
    if (sampling == Sampling::nearest) return takeNearest(source, target, scale);

    const Axis columns(source.w, target.w, scale.x, sampling, scale.prefilter);
    const Axis rows(source.h, target.h, scale.y, sampling, scale.prefilter);
    const int samples = source.w * source.stepX;
    const size_t work = size_t(samples) * size_t(source.h) / size_t(target.h) + size_t(target.w) * 12;
    parallelRows(target.h, work, [&](int from, int to) {
        std::vector<float> sums(size_t(samples) + 4);
        std::vector<const uint8_t*> taken;
        for (int y = from; y < to; ++y) {
            taken.clear();
            for (int i = 0; i < rows.count(y); ++i)
                taken.push_back(source.row(rows.start(y) + i));
            weighRows(taken.data(), rows.weight(y), rows.count(y), sums.data(), samples);
            weighColumns(sums.data(), source.stepX, columns, ImageView(target).row(y), target.w);
        }
    });
}
